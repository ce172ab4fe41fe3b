/*
 * Builds an online and an offline image from the detector's parameter table and pins what stored
 * data sets and windows rely on: the bytes and order of a new image, the names, the enumerations,
 * the members of groups and the rules of visibility. The fixture defines the standard HART
 * parameters and then the detector's own in each image. Both images report to one listener, which
 * keeps the events of single parameters as text in one string. So the tests check the order and
 * number of events, and clear the string before the step that counts.
 */
#include "DtmSpecific/ParameterTable.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/GroupParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/Parameters.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// The bytes of a new image, as stored data sets begin.
constexpr auto kInitialBytes =
    u"0000000000000000000000010000000000000000393900010001000001010000000000000000000000000000000000000000"
    u"0000000004040000000000000000000000000000000000000000000000000000000000000000000000000000000000000000"
    u"0000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000"
    u"0000000000000000010164010164010164010164000000000000000000000000000000000000000000000000000000000000"
    u"0000000000000000000000000000000000000000000001016400000000000000000000000000000000000000000000000000"
    u"0000000000000000000000000000000000000000000000000000000000000000000000000000010164000000000000000000"
    u"0000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000"
    u"0000000000000000000000000000000000000000000000000000000000000000000000010004000100140001000300070003"
    u"0001000100030001000800010001000700010001000200010000000100010002000600010001000100010001001300010001"
    u"0001001500EF00EE00D200E900EB0001000200ED006700E900F800DE00E200E400C800C800EB00C800E000EE00ED00E400D0"
    u"00ED0064006400EF00E0000100EE00EB00DF00EE00DE00EF00EF00EF00EE00E0003C0003007F007B007D00EF007F00610001"
    u"00EF0088000100740076007D00EF007F007A0077007F00D3000100700001007F0002007C00EF0078002E00010000007F0001"
    u"007F0001007F007F007F007A0001007C00EF0001002100740001008000800080008000800080008000800080008000800080"
    u"008000800080E082E083E084E085E088E08AE08BE08CE08DE081E08EE08FE090E091E092E093E095E09CE09DE0A0E0A1E0A2"
    u"E0A5E0ABE0ACE0ADE0AEE0AFE0B2E0B3E0B6E0BBE0BDE0BEE0C0E0C1E0C2E0C3E0C4E0C6E0C7E0CAE0CDE0D1E0D3E0D5E0D7"
    u"E0DBE0DCE0DEE0E0E0E1E0E2E0E3E0E6E0E9E0EAE0040300002020010F14282C323C465A367545447F2639992427258F3895"
    u"6B65AA000000000000010000000100000400000000010001010101010100F300010000010000010000000100000008535500"
    u"0000000000000001000000000000000053550001010100000000000000000000000000000000000000000001010000086000"
    u"002EE30000000000000000000000000000000000040300000403000000000007000000000000000000000000000000000000"
    u"0000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000000"
    u"0000000000000000000000000000000000000000000001016400000000000000000000000000000000000000000000000000"
    u"0000000000";

class Listener : public IUIManager {
 public:
  void NotifyControl(std::u16string_view, NotificationCode code, std::u16string_view id) override {
    // An event becomes its code, a colon, the id and a blank, so "110:48 " is code 110 for
    // parameter 48. The name of the control is dropped.
    events += std::to_string(static_cast<std::int32_t>(code)) + ":" + ToUtf8(id) + " ";
  }
  bool HasControl(std::u16string_view) const override { return true; }
  void NotifyAllControls(NotificationCode, std::u16string_view) override {}
  std::string events;
};

// Both images, as a device model creates them.
class DetectorParameters : public testing::Test {
 protected:
  DetectorParameters() {
    for (auto* image : {&online_, &offline_}) {
      image->SetEventSink(&listener_);
      image->AddListener(u"ui");
      // The names are looked up in these services later. The offline image defines the same ids
      // and names, but passes null here.
      auto* services = image == &online_ ? &services_ : nullptr;
      DefineStandardHartParameters(*image, services);
      EXPECT_TRUE(DefineParameters(kDetectorParameters, *image, services));
    }
  }

  // Gives one digit for each id, in the order of the list: "011" means that the first is hidden
  // and the other two are visible.
  static std::string Visible(const CVirtualMemory& image, std::initializer_list<ParameterId> ids) {
    std::string visible;
    for (const auto id : ids) visible += image.GetPrimitiveParameter(id).IsVisible() ? "1" : "0";
    return visible;
  }

  LogCapture log_;
  Listener listener_;
  CCommonServices services_;
  CVirtualMemory online_{services_, u"OnlineParameters", true};
  CVirtualMemory offline_{services_, u"OfflineParameters", false};
};

}  // namespace

// A value has its place in the bytes by the order of definition. A parameter that is put in
// between, or two that change places, would shift what stored data sets hold, so the whole image
// is compared, not only its length.
TEST_F(DetectorParameters, BeginWithTheBytesOfStoredDataSets) {
  EXPECT_EQ(ToUtf8(online_.GetBuffer(false).ToHexString()), ToUtf8(kInitialBytes))
      << "the bytes of a new parameter go to the end; no others ever change";
  EXPECT_EQ(online_.GetBuffer(false), offline_.GetBuffer(false));
  EXPECT_EQ(online_.GetRegisteredIds(), offline_.GetRegisteredIds());
  auto order = online_.GetRegisteredIds();
  EXPECT_EQ(order[2], kDeviceStatus);
  // The device status stands third although its id does not fit there. It has to go before the
  // check, or the rest could not count as sorted.
  order.erase(order.begin() + 2);
  EXPECT_TRUE(std::ranges::is_sorted(order)) << "a stored warning setpoint would become the one for the alarm";
  // The listener was added before the parameters were defined, and still the definition must tell
  // it nothing.
  EXPECT_EQ(listener_.events, "");
  EXPECT_EQ(log_.Take(), std::vector<std::string>());
}

TEST_F(DetectorParameters, AreFoundByTheirNames) {
  for (const auto id : online_.GetRegisteredIds()) {
    const auto* parameter = online_.FindParameter(id);
    // The lookup gives one id for a name. If two parameters shared a name, at least one of them
    // would get the wrong id here.
    EXPECT_EQ(services_.names.GetIDForName(parameter->GetName()), id) << ToUtf8(parameter->GetName());
  }
}

// The two bytes of parameter 482 decide what shows: 73 E3 shows 48 alone, 2E E3 shows 109 and 110,
// and zeros hide all three.
TEST_F(DetectorParameters, ShowWhatBelongsToTheDeviceType) {
  const std::tuple<ParameterId, std::vector<std::uint8_t>, std::string> cases[] = {
      {482, {0x73, 0xE3}, "100"}, {482, {0x2E, 0xE3}, "011"}, {482, {0, 0}, "000"}};
  for (const auto& [id, value, visible] : cases) {
    listener_.events.clear();
    online_.WriteRaw(id, value);
    EXPECT_EQ(Visible(online_, {48, 109, 110}), visible);
    // The dependent parameters are told before 482 itself, and also when nothing changes for them:
    // 48 is hidden after the second case and stays so in the third, yet the same events are
    // expected.
    EXPECT_TRUE(listener_.events.starts_with("110:48 110:48 110:109 110:110 110:109 110:110 130:482 "))
        << listener_.events;
  }
  EXPECT_EQ(Visible(offline_, {48, 109, 110}), "111");
}

TEST_F(DetectorParameters, ShowTheCalibrationOfTheAnalogOutputs) {
  // The rules of visibility take effect only when the updaters run. Without this call both ranges
  // would be hidden, as the last check shows for the online image.
  offline_.RunUpdaters(true);
  EXPECT_EQ(Visible(offline_, {147, 148, 149, 150, 151, 152, 153, 154}), "00000000");
  EXPECT_EQ(Visible(offline_, {155, 156, 157, 158, 159, 160, 161, 162}), "11111111");
  std::u16string message;
  // Parameter 164 switches between the two ranges: at first 155 to 162 show, and after the entry
  // of 1 it is 147 to 154 instead.
  EXPECT_TRUE(offline_.GetPrimitiveParameter(164).SetFromEngineeringValue(u"1", message));
  EXPECT_EQ(Visible(offline_, {147, 148, 149, 150, 151, 152, 153, 154}), "11111111");
  EXPECT_EQ(Visible(offline_, {155, 156, 157, 158, 159, 160, 161, 162}), "00000000");
  EXPECT_EQ(Visible(online_, {147, 155}), "00") << "hidden until its own updaters run";
}

TEST_F(DetectorParameters, HaveTheTablesOfTheStandard) {
  const auto table = [this](ParameterId id) {
    // The cast to a reference throws for a parameter that is no enumeration, so a wrong id ends
    // the test instead of giving an empty table.
    return dynamic_cast<CEnumParameter&>(online_.GetPrimitiveParameter(id)).GetPossibleValues();
  };
  const auto types = table(360);
  ASSERT_EQ(types.size(), 857u);
  EXPECT_EQ(types.front().value, 0x0304u);
  EXPECT_EQ(types.front().description, u"newthermox");
  // At this seam the codes fall from F984 to E080. The table is not sorted as a whole, so nothing
  // may search it as if it were.
  EXPECT_EQ(types[744].value, 0xF984u);
  EXPECT_EQ(types[745].value, 0xE080u);
  EXPECT_EQ(types.back().value, 0xE0EAu);
  EXPECT_EQ(types.back().description, u"f0_series");
  std::set<std::uint32_t> codes;
  for (const auto& type : types) codes.insert(type.value);
  // A set keeps equal codes once. The sizes agree only if no code occurs twice.
  EXPECT_EQ(codes.size(), types.size());

  for (const ParameterId id : {361, 481, 501, 503}) {
    EXPECT_EQ(table(id).size(), 288u);
    // The addresses are compared, not the contents: the four parameters share one array.
    EXPECT_EQ(table(id).data(), table(361).data()) << "one list for all";
  }
  // Place 225 holds code 249, so a code must not be used as an index.
  EXPECT_EQ(table(361)[225].value, 249u);
}

TEST_F(DetectorParameters, ReachTheSensorsThroughTheirGroups) {
  // Each step gives the key of a member. The steps 0 and 21 end at 41000, and one more step 0
  // leads on to 8, so a path may also stop at a group.
  const std::pair<std::vector<PathStep>, ParameterId> cases[] = {{{{0}, {21}, {0}}, 8},
                                                                 {{{0}, {21}}, 41000},
                                                                 {{{0}, {22}, {20}}, 7},
                                                                 {{{0}, {23}, {13}}, 535},
                                                                 {{{1}, {21}, {1}}, 11}};
  for (const auto& [path, expected] : cases) EXPECT_EQ(ResolveParameterPath(online_, 46003, path)->GetId(), expected);
  // Key 22 exists below member 0 but not below member 1. A path that leads nowhere throws and does
  // not give null.
  EXPECT_THROW(ResolveParameterPath(online_, 46003, std::vector<PathStep>{{1}, {22}}), CBaseException);

  for (const auto& group : kDetectorParameters.groups) {
    const auto& parameter = dynamic_cast<CGroupParameter&>(*online_.FindParameter(group.id));
    std::set<std::uint32_t> keys;
    for (const auto& member : group.members) {
      EXPECT_TRUE(keys.insert(member.key).second) << member.key;
      EXPECT_EQ(parameter.GetMemberParameter(member.key).GetId(), member.id);
    }
  }
}

TEST_F(DetectorParameters, ChangeInOneImageAlone) {
  auto& units = online_.GetPrimitiveParameter(10);
  // The unit text of parameter 8 follows the value of parameter 10, but only within the same
  // image.
  online_.WriteRaw(10, std::vector<std::uint8_t>{161});
  EXPECT_EQ(online_.GetPrimitiveParameter(8).GetUnitText(), u"##percent_lel");
  EXPECT_EQ(offline_.GetPrimitiveParameter(8).GetUnitText(), u"##Percent");
  listener_.events.clear();
  units.SetLabel(u"other");
  units.SetLabel(u"other");
  // The same label is told a second time, since the setter does not compare it with the present
  // one.
  EXPECT_EQ(listener_.events, "110:10 110:10 ");
  EXPECT_NE(offline_.GetPrimitiveParameter(10).GetLabel(), u"other");
}

}  // namespace dtm
