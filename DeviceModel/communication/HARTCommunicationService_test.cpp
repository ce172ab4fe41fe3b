/*
 * Runs the command service against a simulated device and checks three things: the requests that
 * reach the device, what the online image then shows, and what the user and the controls are told.
 * A test bends the device through its hook and its flags, calls the service, and compares
 * TakeRequests, Show or TakeMessages with a literal text. In the request texts, each command
 * number is followed by a colon and its data in hexadecimal, so "3:0902 " is command 3 with the
 * bytes 9 and 2.
 */
#include "DeviceModel/communication/HARTCommunicationService.h"

#include <gtest/gtest.h>

#include "DeviceModel/SmallDevice_test.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/Clock.h"

namespace dtm {

namespace {

// GoogleTest builds a new fixture for each test, so hooks, flags and levels that one test leaves
// behind do not reach the next.
class HARTCommunicationService : public testing::Test {
 protected:
  // Refuses a command with a response code.
  void Refuse(std::uint8_t command, std::uint8_t code) {
    // The lambda copies its two arguments, as it runs long after this call has returned. It
    // replaces a hook that was set before, and stays until the test sets another or nullptr.
    small_.device.change = [=](std::uint8_t sent, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
      if (sent == command) status.code = code;
    };
  }

  // Members are built in this order: the log capture comes before the model and outlives it, and
  // the two references below need small_ to exist.
  const LogCapture log_;
  SmallDeviceModel small_;
  SmallDevice& device_ = small_.device;
  CHARTCommunicationService& commands_ = small_.Commands();
};

constexpr CCommandIdentifier kReadLevels = {2, 0};

}  // namespace

// Looks at level A at the moment the device is released, which proves that the image is up to date
// before anybody else can ask. The write adds a single 9 although it also reads first, since both
// requests share one ownership. The damaged reading is tried three times and shows "?" at each
// release.
TEST_F(HARTCommunicationService, ShowsHowAnExchangeEndedBeforeTheDeviceIsGivenUp) {
  std::string shown;
  device_.on_release = [&] { shown += small_.Show(SmallDevice::kLevelA) + " "; };
  commands_.ExecuteCommand(kReadLevels);
  commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {9}}}});
  device_.cut = 1;
  EXPECT_ANY_THROW(commands_.ExecuteCommand(kReadLevels));
  EXPECT_EQ(shown, "3 9 ? ? ? ") << "asks three times";
}

TEST_F(HARTCommunicationService, WritesNothingButItsValues) {
  const CCommandIdentifier write{3, 0, {{SmallDevice::kLevelA, {9}}}};
  EXPECT_TRUE(commands_.WriteValues(write).IsAccepted());
  EXPECT_EQ(device_.TakeRequests(), "2: 3:0902 ");
  // The next write must carry 5 and not the 2 that the image still holds from the reading before.
  device_.levels[1] = 5;  // the device changes this by itself
  commands_.WriteValues(write);
  EXPECT_EQ(device_.TakeRequests(), "2: 3:0905 ");
  // With both levels given, nothing is left to ask the device for, so command 2 is not sent.
  commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {1}}, {SmallDevice::kLevelB, {2}}}});
  EXPECT_EQ(device_.TakeRequests(), "3:0102 ");
}

TEST_F(HARTCommunicationService, StartsAWriteOverOnANewConnection) {
  device_.change = [&](std::uint8_t command, CDataExchangeStatus&, std::vector<std::uint8_t>& answer) {
    // Acts once: after the first reading level B is 8, and the second reading passes through
    // unchanged.
    if (command != 2 || device_.levels[1] == 8) return;
    // The service gets the old pair, so a write built on this reading would carry 2. The lost
    // connection makes it start over: command 0 identifies the device, command 2 brings 8, and the
    // write is 0908.
    answer = {3, 2};
    device_.is_connected = false;  // and another device takes the place of this one
    device_.levels[1] = 8;
  };
  EXPECT_TRUE(commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {9}}}}).IsAccepted());
  EXPECT_EQ(device_.TakeRequests(), "2: 0: 2: 3:0908 ");
}

TEST_F(HARTCommunicationService, StartsAWriteOverWhenSomebodyChangesSettings) {
  std::uint8_t changes = 0;
  int rivals = 1;
  // Captures by reference, so the new values of rivals and changes further down take effect in
  // this same hook. With one rival, the first reading raises the count to 1, command 0 reveals it,
  // and the second round finds it unchanged and writes.
  device_.change = [&](std::uint8_t command, CDataExchangeStatus&, std::vector<std::uint8_t>& answer) {
    if (command == 2 && rivals-- > 0) ++changes;
    if (command == 0) answer = {254, 1, 2, 5, 7, 3, 0, 0, 0, 0, 0, 1, 0, 0, 0, changes, 0};
  };
  const CCommandIdentifier write{3, 0, {{SmallDevice::kLevelA, {9}}}};
  EXPECT_TRUE(commands_.WriteValues(write, {}, {}, {.is_asked = true}).IsAccepted());
  EXPECT_EQ(device_.TakeRequests(), "2: 0: 2: 0: 3:0902 ");
  rivals = 100;
  changes = 2;  // the write counts as well
  const auto result = commands_.WriteValues(write, {}, {}, {.is_asked = true});
  EXPECT_TRUE(result.is_refused);
  EXPECT_EQ(result.remark, u"DEVICE_KEEPS_CHANGING");
  // Four rounds of reading and asking, each spoiled by another change, and no command 3.
  EXPECT_EQ(device_.TakeRequests(), "2: 0: 2: 0: 2: 0: 2: 0: ");
}

// The hook runs in the middle of an exchange, when the service already owns the device. A second
// write from there has to raise an error without disturbing the outer one.
TEST_F(HARTCommunicationService, RefusesARequestInsideAnother) {
  int code = 0;
  device_.change = [&](std::uint8_t command, CDataExchangeStatus&, std::vector<std::uint8_t>&) {
    if (command != 2) return;
    try {
      // Gives both levels, so that it needs no reading, which would call this hook again.
      commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {7}}, {SmallDevice::kLevelB, {7}}}});
    } catch (const CBaseException& error) {
      code = error.GetCode();
    }
  };
  EXPECT_TRUE(commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {9}}}}).IsAccepted());
  EXPECT_EQ(code, 538);
  EXPECT_EQ(device_.TakeRequests(), "2: 3:0902 ");
  EXPECT_EQ(small_.Show(SmallDevice::kLevelA) + small_.Show(SmallDevice::kLevelB), "92");
}

TEST_F(HARTCommunicationService, WritesNothingWhileTheOtherValuesAreUnknown) {
  const CCommandIdentifier write{3, 0, {{SmallDevice::kLevelA, {9}}}};
  Refuse(2, 7);
  EXPECT_EQ(commands_.WriteValues(write).code, 7);
  // A refused reading is reported to the user like a refused command.
  EXPECT_EQ(small_.TakeMessages(), "code dialog ");
  device_.change = nullptr;
  for (const std::size_t cut : {1, 2}) {
    device_.cut = cut;
    EXPECT_ANY_THROW(commands_.WriteValues(write));
  }
  // The cut of 2 from the loop is still in force. Here the missing unit gives a refused result
  // instead of an exception, after three tries of command 1.
  const auto untold =
      commands_.WriteValues({5, 0, {{SmallDevice::kSetpoint1, {9}}}}, {}, {{SmallDevice::kUnit, {139}}});
  EXPECT_TRUE(untold.is_refused && !untold.has_other_unit) << "an answer without data tells no other unit";
  EXPECT_EQ(device_.TakeRequests(), "2: 2: 2: 2: 2: 2: 2: 1: 1: 1: ");
}

TEST_F(HARTCommunicationService, WritesNothingOfTheOnlineImage) {
  // Fills the image first, so that the errors below cannot come from unknown values.
  commands_.ExecuteCommand(kReadLevels);
  for (const auto& write : {CCommandIdentifier{3, 0}, CCommandIdentifier{3, 0, {{SmallDevice::kLevelA, {9}}}}}) {
    EXPECT_ANY_THROW(commands_.ExecuteCommand(write));
    EXPECT_ANY_THROW(commands_.SendCommand(write));
  }
  EXPECT_EQ(device_.TakeRequests(), "2: ");
}

TEST_F(HARTCommunicationService, ForgetsWhatTheDeviceHeldBeforeItsRestart) {
  const std::function<void()> ways[] = {
      [&] {
        commands_.ExecuteCommand({1, 0});
      },
      [&] { small_.Model().GetIdentificationService()->IsExpectedDeviceTypeConnected(); }};
  for (const auto& ask : ways) {
    // Reads the levels anew for each way, so that the "?" below can only come from the restart.
    commands_.ExecuteCommand(kReadLevels);
    EXPECT_EQ(small_.Show(SmallDevice::kLevelA), "3");
    device_.device_status = 0x20;
    ask();
    EXPECT_EQ(small_.Show(SmallDevice::kLevelA), "?");
    // Otherwise the next reading would itself report a restart.
    device_.device_status = 0;
  }
  EXPECT_EQ(small_.Show(SmallDevice::kReading), "?");
}

// Codes that the command does not define itself.
TEST_F(HARTCommunicationService, TakesAnAnswerOnlyWithAGoodCode) {
  // Neighbours such as 23 and 24, 27 and 28, or 95 and 96 pin the edges between refusals and
  // warnings.
  for (const auto& [code, is_good] : {std::pair{8, true},
                                      {9, false},
                                      {14, true},
                                      {23, false},
                                      {24, true},
                                      {27, true},
                                      {28, false},
                                      {30, true},
                                      {33, false},
                                      {95, false},
                                      {96, true},
                                      {127, true}}) {
    // Puts 2 back into level B, so that a 9 from an earlier code cannot pass for a new one.
    commands_.ExecuteCommand(kReadLevels);
    device_.change = [code = code](std::uint8_t, CDataExchangeStatus& status, std::vector<std::uint8_t>& answer) {
      status.code = static_cast<std::uint8_t>(code);
      // The data is complete even for a refusal, so a "?" shows that it was ignored because of the
      // code.
      answer = {9, 9};
    };
    EXPECT_EQ(commands_.ExecuteCommand(kReadLevels).IsAccepted(), is_good) << code;
    EXPECT_EQ(small_.Show(SmallDevice::kLevelB), is_good ? "9" : "?") << code;
    device_.change = nullptr;
  }
}

TEST_F(HARTCommunicationService, ReadsTheOtherValuesAgainForABusyDevice) {
  int busy = 2;
  device_.change = [&](std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
    if (command == 3 && busy-- > 0) status.code = 32;
    // Level B rises with each request, thus by two from one reading to the next: the writes carry
    // 3, 5 and 7. Repeating the busy write without a new reading would send 3 again.
    ++device_.levels[1];
  };
  Clock::SetSpeed(100);
  EXPECT_TRUE(commands_.WriteValues({3, 0, {{SmallDevice::kLevelA, {9}}}}).IsAccepted());
  // The speed is no part of the fixture and would stay for later tests.
  Clock::SetSpeed(1);
  EXPECT_EQ(device_.TakeRequests(), "2: 3:0903 2: 3:0905 2: 3:0907 ");
}

TEST_F(HARTCommunicationService, LeavesNoOldValuesForCurrentOnes) {
  const std::u16string_view no_answer = u"##COMMUNICATION_SERVICE_ERROR_COMM_SYNC";
  const std::pair<std::function<void()>, std::u16string_view> failures[] = {
      {[&] { device_.is_gone = true; }, no_answer},
      {[&] { Refuse(2, 7); }, u"##DEVICE_REFUSES_VALUE"},
      {[&] { device_.cut = 1; }, no_answer},
      {[&] { device_.cut = 2; }, no_answer}};
  const std::function<void()> ways[] = {[&] { commands_.ExecuteCommand(kReadLevels); },
                                        [&] { commands_.SendCommand(kReadLevels); }};
  for (const auto& ask : ways) {
    for (const auto& [fail, reason] : failures) {
      // Also shows that a good answer clears the refusal which the previous failure left.
      ask();
      EXPECT_EQ(small_.Online(SmallDevice::kLevelB).GetRefusal(), u"");
      EXPECT_EQ(small_.Show(SmallDevice::kLevelB), "2");
      EXPECT_EQ(small_.Show(kDeviceStatus), "0");
      fail();
      // Some failures raise and a refusal does not; what counts here is the state of the image
      // afterwards.
      try {
        ask();
      } catch (const CBaseException&) {
      }
      EXPECT_EQ(small_.Show(SmallDevice::kLevelB), "?");
      EXPECT_EQ(small_.Online(SmallDevice::kLevelB).GetRefusal(), reason);
      // A refused or damaged answer still brings the device status, so that becomes unknown only
      // when no device answers.
      EXPECT_EQ(small_.Show(kDeviceStatus), device_.is_gone ? "?" : "0");
      device_.is_gone = false;
      device_.change = nullptr;
      device_.cut = 0;
    }
  }
}

TEST_F(HARTCommunicationService, TellsTheUserOfARefusalWhenTheAdditionalStatusFails) {
  // This status makes the service send command 48 after the write, and the hook lets that fail.
  // The error comes first, yet the refusal with code 7 must still reach the user.
  device_.device_status = 0x10;
  device_.change = [&](std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
    if (command == 48) throw CBaseException(HERE, kErrorNoResponse);
    if (command == 5) status.code = 7;
  };
  const CCommandIdentifier write{5, 1, {{SmallDevice::kSetpoint2, {9}}}};
  commands_.WriteValues(write);
  EXPECT_EQ(small_.TakeMessages(), "error code dialog ");
  // Without messages, the controls still learn the response code.
  commands_.WriteValues(write, {.shows_messages = false});
  EXPECT_EQ(small_.TakeMessages(), "code ");
}

TEST_F(HARTCommunicationService, NeedsAWayToTheDevice) {
  CHARTDeviceModel model(SmallDevice::Description(), {}, u"", u"");
  for (const auto& command : {kReadLevels, CCommandIdentifier{3, 0, {{SmallDevice::kLevelA, {9}}}}}) {
    try {
      model.GetCommandService().WriteValues(command);
      // Without this, a call that raises nothing would pass unnoticed.
      ADD_FAILURE();
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), 528);
    }
  }
}

// None of the bits speaks of gas: without them, nothing is told to be all right.
TEST_F(HARTCommunicationService, TellsWhatTheDeviceSaysOfItself) {
  // The gravest state wins: 0x0F contains the bits of 0x04 and 0x01, which alone mean off
  // specification, but gives a functional check, and 0x8F gives a failure. The last case shows
  // that an earlier diagnosis goes away again.
  constexpr std::pair<std::uint8_t, Diagnosis> kCases[] = {
      {0x8F, Diagnosis::kFailure},
      {0x0F, Diagnosis::kFunctionalCheck},
      {0x04, Diagnosis::kOffSpecification},
      {0x01, Diagnosis::kOffSpecification},
      {0x50, Diagnosis::kNone},
  };
  for (const auto& [status, diagnosis] : kCases) {
    device_.device_status = status;
    commands_.SendCommand(kReadLevels);
    EXPECT_EQ(commands_.GetDiagnosis(), diagnosis) << int{status};
  }
}

}  // namespace dtm
