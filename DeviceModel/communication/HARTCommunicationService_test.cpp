#include "DeviceModel/communication/HARTCommunicationService.h"

#include <gtest/gtest.h>

#include "DeviceModel/SmallDevice.h"
#include "foundation/errors/LogCapture.h"
#include "platform/Clock.h"

namespace dtm {

namespace {

class HARTCommunicationService : public testing::Test {
 protected:
  // Refuses a command with a response code.
  void Refuse(std::uint8_t command, std::uint8_t code) {
    small_.device.change = [=](std::uint8_t sent, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
      if (sent == command) status.code = code;
    };
  }

  const LogCapture log_;
  SmallDeviceModel small_;
  SmallDevice& device_ = small_.device;
  CHARTCommunicationService& commands_ = small_.Commands();
};

constexpr CCommandIdentifier kReadLevels = {2, 0};

}  // namespace

TEST_F(HARTCommunicationService, ShowsHowAnExchangeEndedBeforeTheDeviceIsGivenUp) {
  std::string shown;
  device_.on_release = [&] { shown += small_.Show(SmallDevice::kLevelA) + " "; };
  commands_.ExecuteCommand(kReadLevels);
  commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {9}}}});
  device_.cut = 1;
  EXPECT_ANY_THROW(commands_.ExecuteCommand(kReadLevels));
  EXPECT_EQ(shown, "3 3 9 9 ? ") << "a write gives the device up in the end, having owned it for each exchange";
}

TEST_F(HARTCommunicationService, WritesNothingButItsValues) {
  const CCommandIdentifier write{3, 0, {{SmallDevice::kLevelA, {9}}}};
  EXPECT_TRUE(commands_.WriteValues(write).IsAccepted());
  EXPECT_EQ(device_.TakeRequests(), "2: 3:0902 ");
  device_.levels[1] = 5;  // by itself
  commands_.WriteValues(write);
  EXPECT_EQ(device_.TakeRequests(), "2: 3:0905 ");
  commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {1}}, {SmallDevice::kLevelB, {2}}}});
  EXPECT_EQ(device_.TakeRequests(), "3:0102 ");
}

TEST_F(HARTCommunicationService, WritesNothingWhileTheOtherValuesAreUnknown) {
  const CCommandIdentifier write{3, 0, {{SmallDevice::kLevelA, {9}}}};
  Refuse(2, 7);
  EXPECT_EQ(commands_.WriteValues(write).code, 7);
  EXPECT_EQ(small_.TakeMessages(), "code dialog ");
  device_.change = nullptr;
  for (const std::size_t cut : {1, 2}) {
    device_.cut = cut;
    EXPECT_ANY_THROW(commands_.WriteValues(write));
  }
  EXPECT_EQ(device_.TakeRequests(), "2: 2: 2: ");
}

TEST_F(HARTCommunicationService, WritesNothingUnknownOfTheOnlineImage) {
  EXPECT_ANY_THROW(commands_.ExecuteCommand({3, 0})) << "never read";
  commands_.ExecuteCommand(kReadLevels);
  std::u16string message;
  small_.Online(SmallDevice::kLevelA).SetFromEngineeringValue(u"9", message);
  EXPECT_ANY_THROW(commands_.ExecuteCommand({3, 0})) << "typed, but not given to the write";
  EXPECT_EQ(device_.TakeRequests(), "2: ");
}

TEST_F(HARTCommunicationService, ReadsTheOtherValuesAgainForABusyDevice) {
  int busy = 2;
  device_.change = [&](std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
    if (command == 3 && busy-- > 0) status.code = 32;
    ++device_.levels[1];
  };
  Clock::SetSpeed(1000);
  EXPECT_TRUE(commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {9}}}}).IsAccepted());
  Clock::SetSpeed(1);
  EXPECT_EQ(device_.TakeRequests(), "2: 3:0903 2: 3:0905 2: 3:0907 ");
}

TEST_F(HARTCommunicationService, LeavesNoOldValuesForCurrentOnes) {
  const std::function<void()> failures[] = {[&] { device_.is_gone = true; }, [&] { Refuse(2, 7); },
                                            [&] { device_.cut = 1; }, [&] { device_.cut = 2; }};
  const std::function<void()> ways[] = {[&] { commands_.ExecuteCommand(kReadLevels); },
                                        [&] { commands_.SendCommand(kReadLevels); }};
  for (const auto& ask : ways) {
    for (const auto& fail : failures) {
      ask();
      EXPECT_EQ(small_.Show(SmallDevice::kLevelB), "2");
      EXPECT_EQ(small_.Show(kDeviceStatus), "0");
      fail();
      try {
        ask();
      } catch (const CBaseException&) {
      }
      EXPECT_EQ(small_.Show(SmallDevice::kLevelB), "?");
      EXPECT_EQ(small_.Show(kDeviceStatus), device_.is_gone ? "?" : "0");
      device_.is_gone = false;
      device_.change = nullptr;
      device_.cut = 0;
    }
  }
}

TEST_F(HARTCommunicationService, TellsTheUserOfARefusalWhenTheAdditionalStatusFails) {
  device_.device_status = 0x10;
  device_.change = [&](std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
    if (command == 48) throw CBaseException(HERE, kErrorNoResponse);
    status.code = 7;
  };
  const CCommandIdentifier write{5, 1, {{SmallDevice::kSetpoint2, {9}}}};
  commands_.WriteValues(write);
  EXPECT_EQ(small_.TakeMessages(), "error code dialog ");
  commands_.SetAdditionalStatus(false);
  commands_.WriteValues(write, Dialogs::kHoldBack);
  EXPECT_EQ(small_.TakeMessages(), "code ");
}

TEST_F(HARTCommunicationService, NeedsAWayToTheDevice) {
  CHARTDeviceModel model(SmallDevice::Description(), {}, u"", u"");
  for (const auto& command : {kReadLevels, CCommandIdentifier{3, 0, {{SmallDevice::kLevelA, {9}}}}}) {
    try {
      model.GetCommandService().WriteValues(command);
      ADD_FAILURE();
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), 528);
    }
  }
}

}  // namespace dtm
