/*
 * Runs the persistence service inside a small device model and compares the bytes of both images
 * before and after a load. The tests cover the round trip, damaged texts, texts with fewer or more
 * values, and additional items. Several of them spell out the XML with its checksum, so a change
 * to the layout, to the checksum or to the parameters of the small device shows up here. What the
 * user was told is read from the model's messages, and what was logged from log_.
 */
#include "DeviceModel/storage/PersistenceService.h"

#include <gmock/gmock.h>
#include <utility>

#include "DeviceModel/SmallDevice_test.h"
#include "foundation/errors/LogCapture_test.h"

namespace dtm {

namespace {

class PersistenceService : public testing::Test {
 protected:
  std::string Bytes(std::int32_t key) {
    // Uses the same conversion as the service, so the result can be put directly into the expected
    // XML.
    return ToUtf8(CConversions::ByteArrayToString(small_.Model().GetParameters().GetVirtualMemory(key)->SaveBytes()));
  }
  void SetLevels(std::int32_t key, std::uint8_t level) {
    const auto image = small_.Model().GetParameters().GetVirtualMemory(key);
    // The two levels lie side by side in the image: the level 0x2B appears as 2B2B in the text,
    // which the test with damaged texts searches for.
    for (const auto id : {SmallDevice::kLevelA, SmallDevice::kLevelB}) image->WriteRaw(id, {&level, 1});
  }

  LogCapture log_;
  SmallDeviceModel small_;
  // Belongs to the model, so its images are those that the helpers above change.
  CPersistenceService& service_ = small_.Model().GetPersistence();
};

// Notes each change as parameter and image key in the order of arrival: 13/2 is parameter 13 in
// the online image.
struct Observer : IParameterObserver {
  void OnParameterChanging(ParameterId, std::int32_t) override {}
  void OnParameterChanged(ParameterId id, std::int32_t key) override {
    seen += std::to_string(id) + "/" + std::to_string(key) + " ";
  }
  std::string seen;
};

}  // namespace

TEST_F(PersistenceService, BringsBackWhatItSaved) {
  // Different levels, so that mixing up the images would show.
  SetLevels(kOnlineImage, 0x1A);
  SetLevels(kOfflineImage, 0x2B);
  const auto online = Bytes(kOnlineImage), offline = Bytes(kOfflineImage);
  const auto text = service_.GetValue();
  // The literal checksum fixes the way it is calculated. If it changed, texts that are already
  // stored could no longer be loaded.
  EXPECT_EQ(
      ToUtf8(text),
      "<DeviceModel version=\"1\"><OnlineData>" + online + "</OnlineData><OfflineData>" + offline +
          "</OfflineData><TestData/><AdditionalData><Checksum>2404646325</Checksum></AdditionalData></DeviceModel>");

  SetLevels(kOnlineImage, 3);
  SetLevels(kOfflineImage, 4);
  std::u16string message;
  // Leaves two kinds of change for the load to undo: this one is committed, and the one to the
  // setpoint stays pending.
  small_.Offline(SmallDevice::kLevelA).SetFromEngineeringValue(u"5", message);
  small_.Model().GetParameters().GetVirtualMemory(kOfflineImage)->CommitEdit();
  small_.Offline(SmallDevice::kSetpoint1).SetFromEngineeringValue(u"6", message);
  EXPECT_TRUE(service_.IsModified());
  Observer observer;
  small_.Online(SmallDevice::kLevelB).AddObserver(observer);
  small_.Offline(SmallDevice::kLevelA).AddObserver(observer);
  service_.SetValue(text);
  EXPECT_EQ(Bytes(kOnlineImage), online);
  EXPECT_EQ(Bytes(kOfflineImage), offline);
  EXPECT_FALSE(service_.IsModified());
  EXPECT_FALSE(small_.Model().GetParameters().GetVirtualMemory(kOfflineImage)->HasEditChanges());
  EXPECT_EQ(small_.Show(SmallDevice::kLevelA), "?") << "nobody asked the device";
  // Each observed parameter is reported once, and the online image comes first because it is
  // restored first.
  EXPECT_EQ(observer.seen, "13/2 12/1 ");
  EXPECT_EQ(small_.TakeMessages(), "");
}

TEST_F(PersistenceService, TakesADamagedTextAsAWholeOrNotAtAll) {
  SetLevels(kOfflineImage, 0x2B);
  const auto good = ToUtf8(service_.GetValue());
  // The images now differ from the good text, so a load that wrongly succeeds, even in part,
  // changes the bytes.
  SetLevels(kOfflineImage, 9);
  const auto online = Bytes(kOnlineImage), offline = Bytes(kOfflineImage);
  const auto replace = [&](std::string_view part, std::string_view other) {
    auto text = good;
    // Replaces the first occurrence. A part that is not found raises an error, so a row cannot
    // pass without its damage.
    return text.replace(text.find(part), part.size(), other);
  };
  const std::string texts[] = {
      "",
      good.substr(0, good.size() / 2),
      replace("version=\"1\"", "version=\"0\""),
      replace("version=\"1\"", ""),
      replace("OnlineData>", "Online>").replace(good.find("</OnlineData>") - 4, 13, "</Online>"),
      replace("2B2B", "2B2"),
      replace("2B2B", "2B"),
      replace("2B2B", "2B2B00"),
      replace("2B2B", "2B G"),
      replace("2B2B", "2B3B"),
  };
  for (const auto& text : texts) {
    EXPECT_THROW(service_.SetValue(FromUtf8(text)), CBaseException) << text;
    EXPECT_EQ(Bytes(kOnlineImage), online) << text;
    EXPECT_EQ(Bytes(kOfflineImage), offline) << text;
    // The user is told once for each text, not once for each stage that it fails.
    EXPECT_EQ(small_.TakeMessages(), "error ") << text;
  }
  // Earlier versions wrote no checksum.
  const auto checksum = good.find("<Checksum>");
  // Cuts from the checksum to the end of the additional data. The sizes still match those of the
  // images, so the text is accepted.
  const auto without = std::string(good).erase(checksum, good.find("</AdditionalData>") - checksum);
  service_.SetValue(FromUtf8(without));
  // Saving adds the checksum again, which makes the text equal to the good one.
  EXPECT_EQ(FromUtf8(good), service_.GetValue());
  SetLevels(kOfflineImage, 9);
  auto small_letters = good;
  for (auto& letter : small_letters) {
    // B stands in no element name of this text, so only the digits of the values change.
    if (letter == 'B') letter = 'b';
  }
  service_.SetValue(FromUtf8(small_letters));
  EXPECT_EQ(FromUtf8(good), service_.GetValue());
}

// The earlier version did not have the setpoints yet. Without a checksum, the values may as well have been cut.
TEST_F(PersistenceService, LoadsTheFewerValuesOfAnEarlierVersion) {
  // The last two of the 12 bytes are the levels: 3 and 2 online, 7 and 8 offline.
  std::string text =
      "<DeviceModel version='1'><OnlineData>05000000000000008B0A0302</OnlineData>"
      "<OfflineData>05000000000000008B0A0708</OfflineData><AdditionalData><MissingValue id='11'/>"
      "<Checksum>696481400</Checksum></AdditionalData></DeviceModel>";
  SetLevels(kOfflineImage, 9);
  service_.SetValue(FromUtf8(text));
  EXPECT_EQ(small_.Offline(SmallDevice::kLevelA).GetEngineeringValue(), u"7");
  // The text names only 11 as missing. Values that the stored bytes do not reach count as missing
  // as well.
  EXPECT_THAT(small_.Model().GetParameters().GetVirtualMemory(kOfflineImage)->GetMissingIds(),
              testing::ElementsAre(SmallDevice::kReading, SmallDevice::kSensor, SmallDevice::kSetpoint1,
                                   SmallDevice::kSetpoint2, SmallDevice::kMoreStatus, SmallDevice::kSecret));
  // The 30 characters are the whole checksum element. Without it, the shorter data must have the
  // exact size and are refused.
  text.erase(text.find("<Checksum>"), 30);
  EXPECT_THROW(service_.SetValue(FromUtf8(text)), CBaseException);
}

TEST_F(PersistenceService, TellsDataOfAnotherVersionFromDamagedOnes) {
  // The checksum is right, so the surplus bytes cannot be damage and must be reported as another
  // version.
  constexpr auto kWithOneMoreValue =
      u"<DeviceModel "
      u"version='1'><OnlineData>05000000000000008B0A0302000000000001</"
      u"OnlineData><OfflineData>05000000000000008B0A0708000000000001</OfflineData>"
      u"<AdditionalData><Checksum>761005399</Checksum></AdditionalData></DeviceModel>";
  // The first text fails at its version number and the second at its size. The third has the right
  // version but no data, which counts as damage.
  for (const auto& [text, message] : {std::pair(u"<DeviceModel version='2'/>", "data version mismatch"),
                                      {kWithOneMoreValue, "data version mismatch"},
                                      {u"<DeviceModel version='1'/>", "Error during loading Device Model data.|"}}) {
    // Empties the log, so that the one entry expected below stems from this load.
    log_.Take();
    EXPECT_THROW(service_.SetValue(text), CBaseException);
    EXPECT_THAT(log_.Take(), testing::ElementsAre(testing::HasSubstr(message)));
    EXPECT_EQ(small_.TakeMessages(), "error ");
  }
}

TEST_F(PersistenceService, StoresWhatOthersAdd) {
  const auto text_without = service_.GetValue();
  CStringObject detector, version, latecomer;
  // The device model's own element has an attribute of this name, and the two must not be
  // confused.
  service_.AddAdditionalData(version, u"version");
  service_.AddAdditionalData(detector, u"Detector");
  // The name is taken, so this item is ignored and the first one stays.
  service_.AddAdditionalData(latecomer, u"Detector");
  EXPECT_EQ(service_.GetAdditionalData(u"Detector"), &detector);
  EXPECT_EQ(service_.GetAdditionalData(u"detector"), nullptr);

  // Holds characters that XML must escape, which have to come back unchanged.
  detector.Update(u"7 \"<");
  version.Update(u"2");
  EXPECT_TRUE(service_.IsModified());
  service_.ResetModified();
  EXPECT_FALSE(service_.IsModified());
  const auto text = service_.GetValue();
  // Detector stands before version although it was added later, since the items are sorted by
  // name.
  EXPECT_THAT(ToUtf8(text),
              testing::HasSubstr("</Checksum><Detector Detector=\"7 &quot;&lt;\"/><version version=\"2\"/>"));

  detector.Update(u"8");
  version.Update(u"3");
  service_.SetValue(text);
  EXPECT_EQ(detector.GetValue(), u"7 \"<");
  EXPECT_EQ(version.GetValue(), u"2") << "not that of the device model";
  EXPECT_FALSE(service_.IsModified());
  // This text was saved before the items were added, so it has neither their elements nor a
  // checksum for them.
  service_.SetValue(text_without);
  EXPECT_EQ(detector.GetValue(), u"7 \"<") << "an earlier version had none";
}

TEST_F(PersistenceService, RaisesWhatItCannotSave) {
  const CCommonServices services;
  const CParameters no_images;
  // No image is registered, so the error arises while the values are fetched. The temporary
  // interfaces live until the end of the whole expression, which includes the call to GetValue.
  EXPECT_THROW(CPersistenceService({}, services, no_images).GetValue(), CBaseException);
}

}  // namespace dtm
