#include "DeviceModel/methods/MethodRun.h"

#include <gtest/gtest.h>

#include "DeviceModel/SmallDevice_test.h"
#include "DeviceModel/methods/Operations.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/LogCapture_test.h"

namespace dtm {

namespace {

std::string passed;  // what the methods did

void Fail(CMethodRun&) {
  passed += "fail ";
  throw std::runtime_error("A method fails");
}
void End(CMethodRun&) {
  passed += "end ";
  throw MethodEnd();
}
void Note(CMethodRun&) { passed += "note "; }

enum : MethodId { kFail = 1, kEnd, kNote, kLeave, kWork, kTexts };

// The user leaves this method.
void Leave(CMethodRun& run) {
  for (const auto method : {kFail, kEnd}) EXPECT_TRUE(run.AddAbortMethod(method));
  for (int i = 2; i < 20; ++i) EXPECT_TRUE(run.AddAbortMethod(kNote));
  EXPECT_FALSE(run.AddAbortMethod(kNote));
  throw MethodEnd();
}

void Work(CMethodRun& run) {
  run.Send({2, 0});
  passed += ToUtf8(ShowValue(*run.GetImage(), SmallDevice::kLevelA) + u" " +
                   ShowValue(*run.GetImage(), SmallDevice::kReading));
}

void ShowTexts(CMethodRun& run) {
  run.SetValue(u"mode", 4);
  passed += ToUtf8(run.GetText(u"Texts_1"));
  run.Send({1, 0});
}

constexpr MethodDefinition kMethods[] = {
    {kFail, u"Fail", {}, {}, Fail},
    {kEnd, u"End", {}, {}, End},
    {kNote, u"Note", {}, {}, Note},
    {kLeave, u"Leave", {}, {}, Leave, 0, false},
    {kTexts, u"Texts", {}, {}, ShowTexts, 0, false},
    {kWork, u"Work", {}, {}, Work, 0, false, true},
};
constexpr MethodValue kValues[] = {{u"mode"}, {u"count"}};

class MethodRun : public testing::Test, private IUIManager {
 protected:
  MethodRun() : model_(description_, {nullptr, this, nullptr, nullptr, &device_, {}}, u"", u"") { passed.clear(); }
  ~MethodRun() override { GetLanguageSupport().Clear(); }

  static DeviceDescription Describe() {
    auto description = SmallDevice::Description();
    description.methods = kMethods;
    description.method_values = kValues;
    return description;
  }
  bool Run(MethodId method) { return model_.GetMethods().StartMethod(method, u"View"); }

  LogCapture log_;
  SmallDevice device_;
  const DeviceDescription description_ = Describe();
  CHARTDeviceModel model_;

 private:
  void NotifyControl(std::u16string_view, NotificationCode code, std::u16string_view) override {
    if (code == NotificationCode::kMethodPage) passed += "page ";
  }
  void NotifyAllControls(NotificationCode, std::u16string_view) override {}
  bool HasControl(std::u16string_view) const override { return true; }
};

}  // namespace

TEST_F(MethodRun, EndsWithAllItsAbortMethods) {
  EXPECT_FALSE(Run(kLeave));
  std::string expected = "fail end ";
  for (int i = 2; i < 20; ++i) expected += "note ";
  EXPECT_EQ(passed, expected);
}

TEST_F(MethodRun, CanWorkOnACopyOfTheImage) {
  const auto read = [&](ParameterId id) { model_.GetCommunicationService().ReadParameter(id); };
  read(SmallDevice::kReading);
  read(SmallDevice::kLevelA);
  device_.levels[0] = 9;
  EXPECT_TRUE(Run(kWork));
  EXPECT_EQ(passed, "9 10");
  const auto online = model_.GetParameters().GetVirtualMemory(kOnlineImage);
  EXPECT_EQ(online->GetPrimitiveParameter(SmallDevice::kLevelA).GetEngineeringValue(), u"3");
}

TEST_F(MethodRun, SendsNothingWhenATextNamesAnUnknownValue) {
  GetLanguageSupport().SetText(u"Texts_1", u"%{mode} of %{count}");
  EXPECT_TRUE(Run(kTexts));
  EXPECT_EQ(passed, "4 of 0");
  device_.TakeRequests();
  GetLanguageSupport().SetText(u"Texts_2", u"%{odd}");
  EXPECT_FALSE(Run(kTexts));
  EXPECT_EQ(passed, "4 of 0");
  EXPECT_EQ(device_.TakeRequests(), "");
}

TEST_F(MethodRun, LogsAnAnswerThatComesTooLate) {
  log_.Take();
  EXPECT_FALSE(model_.GetMethods().SetMethodResponse(u"<MethodPage/>"));
  EXPECT_EQ(log_.Take(),
            std::vector<std::string>{"1 There was a response for a method which is not running|<MethodPage/>"});
}

}  // namespace dtm
