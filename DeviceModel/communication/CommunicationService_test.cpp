/*
 * Runs the parameter service against a simulated device and checks how readings and writings end,
 * what is sent, and what the images show afterwards. Each test gets a model of its own from the
 * fixture. The tests disturb the device through `change`, a function that can alter the status and
 * the answer of a command, or by setting its values directly. They then compare the result, the
 * values in the device, the shown text or the list of requests. TakeRequests also empties that
 * list, so the next call returns just what was sent since.
 */
#include "DeviceModel/communication/CommunicationService.h"

#include <gtest/gtest.h>

#include "DeviceModel/SmallDevice_test.h"
#include "foundation/errors/LogCapture_test.h"

namespace dtm {

namespace {

class CommunicationService : public testing::Test {
 protected:
  // Writes one byte that no user has entered: it counts in the unit that the online image shows at
  // that moment, and is not read again afterwards.
  CParameterResult Write(ParameterId id, std::uint8_t value) { return service_.WriteParameter(id, {value}, false); }

  // Declared before the model, so it is there while the model is built and still there while the
  // model is destroyed.
  const LogCapture log_;
  SmallDeviceModel small_;
  SmallDevice& device_ = small_.device;
  CCommunicationService& service_ = small_.Service();
};

}  // namespace

TEST_F(CommunicationService, TellsHowItEnded) {
  using enum CParameterResult::End;
  // The inner function copies both arguments, because the device keeps it after this call has
  // returned.
  const auto answer = [&](bool answered, std::uint8_t code) {
    device_.change = [=](std::uint8_t, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
      status.answered = answered;
      status.code = code;
    };
  };
  // A disturbance stays until the next case replaces it; the first case runs on an undisturbed
  // device.
  const std::tuple<std::function<void()>, CParameterResult::End, int> cases[] = {
      {[] {}, kDone, 0},
      {[&] { answer(true, 7); }, kRefused, 7},
      {[&] { answer(false, 0x88); }, kNoData, 0x88},
      {[&] {
         // Command 1 stays whole, so that it is the setpoint's own answer that comes without data,
         // and not the question for the unit.
         device_.change = [&](std::uint8_t command, CDataExchangeStatus&, std::vector<std::uint8_t>&) {
           device_.cut = command == 1 ? 0 : 2;  // the unit comes
         };
       },
       kNoData, 0},
  };
  for (const auto& [prepare, end, code] : cases) {
    prepare();
    // The list is evaluated from left to right: the reading brings the unit that the write then
    // compares with the device's.
    for (const auto& result : {service_.ReadParameter(SmallDevice::kSetpoint1), Write(SmallDevice::kSetpoint1, 9)}) {
      EXPECT_EQ(result.end, end);
      EXPECT_EQ(result.code, code);
    }
  }
  device_.TakeRequests();
  EXPECT_EQ(service_.ReadParameter(SmallDevice::kSecret).end, kNotPossible);
  EXPECT_EQ(Write(SmallDevice::kReading, 9).end, kNotPossible);
  EXPECT_EQ(device_.TakeRequests(), "");
}

TEST_F(CommunicationService, AWriteChangesWhatItWasGiven) {
  // The command carries both levels, and the image does not know level B yet. The write has to
  // fetch it from the device, or it would overwrite the 2.
  Write(SmallDevice::kLevelA, 9);
  EXPECT_EQ(device_.levels[1], 2) << "on a fresh model";

  device_.change = [](std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
    if (command == 3) status.code = 7;
  };
  EXPECT_EQ(Write(SmallDevice::kLevelA, 200).code, 7);
  device_.change = nullptr;
  // The image was asked to send 200 for level A, but the device still has 9, and that is what must
  // go back with level B.
  Write(SmallDevice::kLevelB, 5);
  EXPECT_EQ(device_.levels[0], 9) << "the refused level does not go out with its neighbour";

  // Both values are typed before the first is written.
  const auto a = small_.Online(SmallDevice::kLevelA).ReadEntry(u"11");
  const auto b = small_.Online(SmallDevice::kLevelB).ReadEntry(u"12");
  // When the 12 was typed, the device still had 9 for level A. Its write must carry the 11 that
  // this line puts there.
  service_.WriteParameter(SmallDevice::kLevelA, a.value, false);
  service_.WriteParameter(SmallDevice::kLevelB, b.value, false);
  EXPECT_EQ(device_.levels[0], 11);
  EXPECT_EQ(device_.levels[1], 12);
  EXPECT_EQ(small_.Show(SmallDevice::kLevelA) + small_.Show(SmallDevice::kLevelB), "1112");
}

TEST_F(CommunicationService, ADownloadWritesWhatTheOfflineImageHolds) {
  service_.ReadParameter(SmallDevice::kLevelA);
  EXPECT_EQ(small_.Show(SmallDevice::kLevelA), "3");
  auto& parameters = small_.Model().GetParameters();
  std::u16string message;
  small_.Offline(SmallDevice::kLevelA).SetFromEngineeringValue(u"7", message);
  small_.Offline(SmallDevice::kLevelB).SetFromEngineeringValue(u"8", message);
  auto& settings = *parameters.GetVirtualMemory(kOfflineImage);
  settings.CommitEdit();
  constexpr ParameterId kLevels[] = {SmallDevice::kLevelA, SmallDevice::kLevelB};
  EXPECT_TRUE(service_.DownloadParameters(kLevels, settings, {}).IsDone());
  // The 2 is the reading at the start of the test. The download gives both levels itself, so it
  // has nothing to read before it sends 07 and 08.
  EXPECT_EQ(device_.TakeRequests(), "2: 3:0708 ");
  EXPECT_EQ(small_.Show(SmallDevice::kLevelA) + small_.Show(SmallDevice::kLevelB), "78");

  small_.Commands().ExecuteCommand({3, 0}, parameters.GetImage(kOfflineImage), {});
  EXPECT_EQ(small_.Show(SmallDevice::kLevelA), "?") << "the answer stands in the other image";
}

TEST_F(CommunicationService, ShowsAValueWithTheDevicesUnitOrNone) {
  const auto reading = small_.Commands().GetOptimizer().NeedsRead(SmallDevice::kUnit);
  EXPECT_TRUE(reading) << "another thread asks for it";
  service_.ReadParameter(SmallDevice::kSetpoint2);
  EXPECT_EQ(small_.Show(SmallDevice::kSetpoint2), "40##ppm");

  device_.change = [](std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
    if (command == 1) status.code = 7;
  };
  // The unit is refused this time, so the ppm of the first reading must not be shown beside the
  // new 40.
  service_.ReadParameter(SmallDevice::kSetpoint2);
  EXPECT_EQ(small_.Show(SmallDevice::kSetpoint2), "40");
  EXPECT_EQ(small_.Offline(SmallDevice::kSetpoint2).GetUnitText(), u"##Percent");
}

TEST_F(CommunicationService, FollowsAUnitThatChanges) {
  // Switches between the units 139 and 57 and converts the setpoint, as a device would: 20 in the
  // one is 2 in the other.
  const auto change_unit = [&] {
    device_.unit = device_.unit == 57 ? 139 : 57;
    device_.setpoints[0] = device_.unit == 57 ? 2 : 20;
  };
  service_.ReadParameter(SmallDevice::kSetpoint1);
  EXPECT_EQ(small_.Show(SmallDevice::kSetpoint1), "20##ppm");
  change_unit();
  // This answer brings the unit but not the setpoint, so the setpoint in the image is out of date
  // without having been read.
  service_.ReadParameter(SmallDevice::kReading);
  EXPECT_EQ(small_.Show(SmallDevice::kSetpoint1), "?") << "no longer 20, and not 20 percent";

  service_.ReadParameter(SmallDevice::kSetpoint1);
  change_unit();
  const auto reading = small_.Commands().GetOptimizer().NeedsRead(SmallDevice::kUnit);  // of another thread
  service_.ReadParameter(SmallDevice::kSetpoint1);
  EXPECT_EQ(small_.Show(SmallDevice::kSetpoint1), "20##ppm");
}

TEST_F(CommunicationService, WritesAValueInTheUnitThatWasShown) {
  using enum CParameterResult::End;
  device_.TakeRequests();
  EXPECT_EQ(Write(SmallDevice::kSetpoint1, 25).end, kOtherUnit) << "none was shown";
  EXPECT_EQ(Write(SmallDevice::kSetpoint1, 25).end, kDone);
  // The first write asked for the unit and stopped there. Its answer filled the image, so the
  // second finds the same unit and sends 25, which is 0x19.
  EXPECT_EQ(device_.TakeRequests(), "1: 1: 5:0019 ");
  device_.unit = 57;
  EXPECT_EQ(Write(SmallDevice::kSetpoint1, 30).end, kOtherUnit);
  EXPECT_EQ(device_.TakeRequests(), "1: ");
  EXPECT_EQ(small_.Show(SmallDevice::kSetpoint1), "?");

  // Typed as percent, and the device counts in ppm before it is written.
  std::u16string message;
  small_.Online(SmallDevice::kSetpoint1).EnterForDevice(u"2", message);
  device_.unit = 139;
  service_.ReadParameter(SmallDevice::kUnit);
  // The entry keeps the unit in which it was typed, although the image has ppm by now.
  const auto entry = small_.Online(SmallDevice::kSetpoint1).GetWaitingEntry();
  EXPECT_EQ(service_.WriteParameter(SmallDevice::kSetpoint1, *entry, false).end, kOtherUnit);

  // The answer that confirms the value gets lost, and another device gives the next one.
  service_.ReadParameter(SmallDevice::kSetpoint1);
  small_.Online(SmallDevice::kSetpoint1).EnterForDevice(u"30", message);
  bool is_other = false;
  // The first command 4 raises an error, and from then on command 0 identifies another device. Its
  // 40 must count neither as the written 30 nor as a changed value.
  device_.change = [&](std::uint8_t command, CDataExchangeStatus&, std::vector<std::uint8_t>& answer) {
    if (command == 4 && !std::exchange(is_other, true)) throw CBaseException(HERE, kErrorCommunication);
    if (command == 4) answer = {0, 40};
    if (command == 0 && is_other) answer = {254, 1, 2, 5, 5, 3, 0, 0, 0, 0, 0, 9};
  };
  const auto next = small_.Online(SmallDevice::kSetpoint1).GetWaitingEntry();
  EXPECT_EQ(service_.WriteParameter(SmallDevice::kSetpoint1, *next, false).end, kNoData);
}

TEST_F(CommunicationService, TakesNoOtherSensorsSetpoint) {
  // The same answer is given whichever setpoint is asked for. For kSetpoint2 it raises an error,
  // and the image must take nothing from it.
  device_.change = [](std::uint8_t command, CDataExchangeStatus&, std::vector<std::uint8_t>& answer) {
    if (command == 4) answer = {0, 20};
  };
  try {
    service_.ReadParameter(SmallDevice::kSetpoint2);
    ADD_FAILURE();
  } catch (const CBaseException& error) {
    EXPECT_EQ(error.GetCode(), 555);
  }
  EXPECT_EQ(small_.Online(SmallDevice::kSetpoint2).GetEngineeringValue(), u"0");
  EXPECT_EQ(small_.Show(SmallDevice::kSetpoint2), "?");
}

}  // namespace dtm
