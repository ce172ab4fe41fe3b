/*
 * Runs the identification service against a simulated device and checks which commands go out, in
 * which order, and which online values survive. TakeRequests returns the command numbers sent
 * since it was last called, so "0: 1: " means that the device was asked who it is before a reading
 * was fetched. Show gives "?" for a value that no longer counts as current. Faults come from the
 * fields of the device or from its change hook, which can replace an answer or throw in its place.
 * Waiting is shortened through the speed of the clock, which some tests set anew because it also
 * decides which errors count as late.
 */
#include "DeviceModel/communication/HARTIdentificationService.h"

#include <gtest/gtest.h>

#include "DeviceModel/SmallDevice_test.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/LogCapture_test.h"

namespace dtm {

// The speed belongs to the shared clock and not to the fixture, so the destructor has to put it
// back for the tests that follow.
class HARTIdentificationService : public testing::Test {
 protected:
  HARTIdentificationService() { Clock::SetSpeed(1000); }
  ~HARTIdentificationService() override { Clock::SetSpeed(1); }
};

TEST_F(HARTIdentificationService, TellsWhyADeviceIsNotTheExpectedOne) {
  const LogCapture log;
  // Only this text is set, so the other expected texts show their key behind ##.
  GetLanguageSupport().SetText(u"ERROR_MISMATCH_COMMAND_0", u"%d %d %d, not %d %d %d");
  SmallDeviceModel small;
  auto& identification = *small.Model().GetIdentificationService();
  EXPECT_TRUE(identification.IsExpectedDeviceTypeConnected());

  // The changes add up from case to case, which is why the second one first sets the type back to
  // 2.
  const std::pair<std::function<void()>, const char16_t*> others[] = {
      {[&] { small.device.type = 9; }, u"1 2 3, not 1 9 3"},
      {[&] { small.device.type = 2, small.device.cut = 12; }, u"##ERROR_IDENTIFICATION"},
      {[&] { small.device.cut = 1; }, u"##CANNOT_CONNECT_TO_DEVICE"},
      {[&] { small.device.is_gone = true; }, u"##CANNOT_CONNECT_TO_DEVICE"},
  };
  for (const auto& [become, text] : others) {
    const std::uint8_t old = 5;
    // Gives each case a current value that the failed check has to drop; without it, "?" would
    // prove nothing after the first case.
    small.Model().GetParameters().GetVirtualMemory(kOnlineImage)->WriteRaw(SmallDevice::kLevelA, {&old, 1});
    become();
    EXPECT_FALSE(identification.IsExpectedDeviceTypeConnected());
    EXPECT_EQ(small.Show(SmallDevice::kLevelA), "?");
    // Each request takes three characters, so this allows at most 12 of them and shows that the
    // repeating comes to an end.
    EXPECT_LE(small.device.TakeRequests().size(), 12 * std::string("0: ").size());
    EXPECT_EQ(identification.GetErrorText(), text);
  }
  // The texts are shared with other tests, which expect the bare keys.
  GetLanguageSupport().Clear();
}

TEST_F(HARTIdentificationService, ChecksADeviceToWhichAnExchangeConnects) {
  const LogCapture log;
  SmallDeviceModel small;
  auto& device = small.device;
  small.Service().ReadParameter(SmallDevice::kLevelA);
  // No command 0 here, as the connection is already known and was checked less than 30 s ago.
  EXPECT_EQ(device.TakeRequests(), "2: ");

  device.is_connected = false;
  small.Service().ReadParameter(SmallDevice::kReading);
  EXPECT_EQ(device.TakeRequests(), "0: 1: ");
  // The reading was fetched over the new connection, but the level came over the old one and may
  // belong to another device.
  EXPECT_EQ(small.Show(SmallDevice::kLevelA), "?") << "read over the lost connection";

  small.Service().ReadParameter(SmallDevice::kLevelA);
  device.TakeRequests();
  device.Close();
  device.ConnectWithStoredParameters();  // as somebody else does
  small.Service().ReadParameter(SmallDevice::kReading);
  EXPECT_EQ(device.TakeRequests(), "0: 1: ");
  EXPECT_EQ(small.Show(SmallDevice::kLevelA), "?");

  device.type = 9;
  device.is_connected = false;
  // The second round shows that the first has left nothing behind that would let the foreign
  // device pass unasked.
  for (int i = 0; i < 2; ++i) {
    try {
      small.Service().ReadParameter(SmallDevice::kReading);
      ADD_FAILURE() << "takes another device's reading";
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetErrorText(), u"##ERROR_MISMATCH_COMMAND_0");
    }
    // Command 1 is missing: the foreign device is never asked for the reading.
    EXPECT_EQ(device.TakeRequests(), "0: ");
    EXPECT_FALSE(device.is_connected);
    EXPECT_EQ(small.Show(SmallDevice::kReading), "?");
    EXPECT_EQ(small.Show(kDeviceStatus), "?");
  }
  device.type = 2;
  EXPECT_TRUE(small.Service().ReadParameter(SmallDevice::kReading).IsDone());
}

// A device that answers is there, also when one answer brings nothing.
TEST_F(HARTIdentificationService, AsksAgainAfterADamagedOrBusyAnswer) {
  SmallDeviceModel small;
  small.Service().ReadParameter(SmallDevice::kLevelA);
  small.device.TakeRequests();
  auto& identification = *small.Model().GetIdentificationService();
  // No answer, a busy device, and an answer of 6 bytes. The last one carries the expected identity
  // 1 2 3, so only its length gives the damage away.
  const std::pair<CDataExchangeStatus, std::vector<std::uint8_t>> answers[] = {
      {{.answered = false, .code = 0x88}, {}},
      {{.code = kDeviceBusy}, {}},
      {{}, {254, 1, 2, 5, 7, 3}},
  };
  for (const auto& answer : answers) {
    // Counts the answers still to be spoilt; the hook sees the later assignments because it holds
    // a reference.
    int left = 0;
    small.device.change = [&](std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>& data) {
      if (command == 0 && left-- > 0) std::tie(status, data) = answer;
    };
    left = 1;
    EXPECT_TRUE(identification.IsExpectedDeviceTypeConnected());
    EXPECT_EQ(small.device.TakeRequests(), "0: 0: ");
    left = 1;
    // Needed because the check above has just succeeded, and EnsureConnection would not ask again
    // within its 30 s.
    identification.CheckAgain();
    EXPECT_TRUE(small.Service().ReadParameter(SmallDevice::kReading).IsDone());
    EXPECT_EQ(small.device.TakeRequests(), "0: 0: 1: ");
    EXPECT_EQ(small.Show(SmallDevice::kLevelA), "3") << "still current";
  }
}

// The device is asked once more before anybody takes it for gone.
TEST_F(HARTIdentificationService, LeavesTheValuesWhenASingleAnswerIsMissing) {
  SmallDeviceModel small;
  small.Service().ReadParameter(SmallDevice::kLevelA);
  auto& identification = *small.Model().GetIdentificationService();
  // Longer than the 8 s for which FollowChanges relies on the last answer, so it has to ask.
  Clock::Sleep(std::chrono::seconds(9));
  small.device.is_gone = true;
  // This sends one question and keeps the values; the insisting call below asks again before it
  // drops them.
  EXPECT_FALSE(identification.FollowChanges());
  EXPECT_EQ(small.Show(SmallDevice::kLevelA), "3");
  EXPECT_FALSE(identification.IsExpectedDeviceTypeConnected());
  EXPECT_EQ(small.Show(SmallDevice::kLevelA), "?");
}

// The third try goes over a new connection, as the old one may have ended without a word. Afterwards, one try is enough
// for a while.
TEST_F(HARTIdentificationService, AsksAgainWhenAnAnswerGetsLost) {
  constexpr auto kQuick = std::chrono::seconds(0), kLong = std::chrono::seconds(6);
  const struct {
    const char* what;
    std::uint16_t error;
    std::chrono::seconds delay;
    int losses;
    std::string requests;
    std::uint32_t connections;
    bool ends = false;  // the connection, with each error
  } cases[] = {
      {"one answer", kErrorCommunication, kQuick, 1, "0: 0: ", 0},
      {"a dead connection", kErrorCommunication, kQuick, 2, "0: 0: 0: ", 1},
      {"a connection that ends", kErrorCommunication, kQuick, 1, "0: 0: ", 1, true},
      {"a late error", kErrorCommunication, kLong, 1, "0: 0: ", 0},
      {"cancelled work", kErrorNoResponse, kQuick, 1, "0: ", 0},
      {"a device that is gone", kErrorCommunication, kQuick, 99, "0: 0: 0: ", 1},
      {"a device that is gone, on a slow channel", kErrorCommunication, kLong, 99, "0: 0: ", 0},
  };
  for (const auto& [what, error, delay, losses, requests, connections, ends] : cases) {
    SCOPED_TRACE(what);
    // At 1000 times the speed, 5 ms of real delay would already count as a late error, so the
    // quick cases run in real time.
    Clock::SetSpeed(delay == kLong ? 1000 : 1);
    const LogCapture log;
    SmallDeviceModel small;
    auto& identification = *small.Model().GetIdentificationService();
    int left = losses;
    small.device.change = [&, code = error, time = delay, ends = ends](std::uint8_t, CDataExchangeStatus&, auto&) {
      // Once the planned losses are used up, the device answers as usual.
      if (left-- <= 0) return;
      Clock::Sleep(time);
      if (ends) small.device.is_connected = false;
      throw CBaseException(HERE, code);
    };
    const auto before = small.device.connections;
    // Three losses in a row exhaust the tries. The error of cancelled work does not count as a
    // lost answer and ends the check after one question.
    EXPECT_EQ(identification.IsExpectedDeviceTypeConnected(), losses < 3 && error == kErrorCommunication);
    EXPECT_EQ(small.device.TakeRequests(), requests);
    EXPECT_EQ(small.device.connections - before, connections);
    if (losses < 99) continue;
    // The earlier losses still count, so the service closes the connection first, asks once over a
    // new one and gives up.
    EXPECT_FALSE(identification.IsExpectedDeviceTypeConnected());
    EXPECT_EQ(small.device.TakeRequests(), "0: ");
    EXPECT_EQ(small.device.connections - before, connections + 1);
    Clock::SetSpeed(1000);
    // After 10 s the losses are forgotten. Otherwise the single loss that follows would be enough
    // to give up.
    Clock::Sleep(std::chrono::seconds(10));
    left = 1;
    EXPECT_TRUE(identification.IsExpectedDeviceTypeConnected()) << "a single loss, long after";
  }
}

// Nobody waits for more errors than it takes to know that the device is gone. Two late ones are enough, and a single
// one over a connection on which nobody has answered yet.
TEST_F(HARTIdentificationService, CountsWhatWasJustAskedInVain) {
  constexpr std::chrono::seconds kQuick(0), kLong(6);  // until the channel reports an error
  const auto identify = [](SmallDeviceModel& small) {
    EXPECT_FALSE(small.Model().GetIdentificationService()->IsExpectedDeviceTypeConnected());
  };
  const auto connect = [&](SmallDeviceModel& small) {
    // A higher number looks to the service like a connection that somebody else has made, on which
    // nobody has answered yet.
    ++small.device.connections;
    identify(small);
  };
  const auto look = [&](SmallDeviceModel& small) {
    // The loss of this single question is remembered, so the insisting call needs one question
    // less: two when errors are quick, one when they are late.
    EXPECT_FALSE(small.Model().GetIdentificationService()->IsStillConnected());
    identify(small);
  };
  const auto read = [](SmallDeviceModel& small) {
    // The lost read is no question about identity and leaves three tries. But when it was late,
    // one more late loss is enough, hence "2: 0: ".
    EXPECT_THROW(small.Service().ReadParameter(SmallDevice::kLevelA), CBaseException);
  };
  const struct {
    std::chrono::seconds delay;
    std::function<void(SmallDeviceModel&)> act;
    const char* requests;
  } cases[] = {{kQuick, connect, "0: 0: 0: "}, {kQuick, look, "0: 0: 0: "}, {kQuick, read, "2: 0: 0: 0: "},
               {kLong, connect, "0: "},        {kLong, look, "0: 0: "},     {kLong, read, "2: 0: "}};
  // A delay of 6 s takes 60 ms here, while quick errors have 50 ms of real time before they would
  // count as late.
  Clock::SetSpeed(100);
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    const LogCapture log;
    SmallDeviceModel small;
    small.device.change = [&](std::uint8_t, CDataExchangeStatus&, auto&) {
      Clock::Sleep(test.delay);
      throw CBaseException(HERE, kErrorCommunication);
    };
    test.act(small);
    EXPECT_EQ(small.device.TakeRequests(), test.requests);
  }
}

// Somebody may have taken the laptop to another device.
TEST_F(HARTIdentificationService, ChecksTheDeviceAfterTheComputerHasSlept) {
  // At the fixture's speed, 30 ms between the reads would be enough to cause a new check, and the
  // test would not show that the sleep did.
  Clock::SetSpeed(1);
  SmallDeviceModel small;
  small.Service().ReadParameter(SmallDevice::kReading);
  EXPECT_EQ(small.device.TakeRequests(), "1: ");
  Clock::Suspend(std::chrono::minutes(1));
  small.Service().ReadParameter(SmallDevice::kReading);
  EXPECT_EQ(small.device.TakeRequests(), "0: 1: ");
}

TEST_F(HARTIdentificationService, ForgetsALostDevice) {
  SmallDeviceModel small;
  small.Service().ReadParameter(SmallDevice::kLevelA);
  small.Model().GetIdentificationService()->ForgetDevice();
  EXPECT_EQ(small.Show(SmallDevice::kLevelA), "?");

  // The loss is told while the last answer is still on its way.
  small.device.change = [&](std::uint8_t, CDataExchangeStatus&, std::vector<std::uint8_t>&) {
    // The hook runs before the answer is stored, so this ForgetDevice comes too early for the new
    // value. EndExchange has to drop it when it finds the connection gone.
    small.device.is_connected = false;
    small.Model().GetIdentificationService()->ForgetDevice();
  };
  // The read itself succeeds, although its value does not stay current.
  EXPECT_TRUE(small.Service().ReadParameter(SmallDevice::kLevelA).IsDone());
  EXPECT_EQ(small.Show(SmallDevice::kLevelA), "?");
}

}  // namespace dtm
