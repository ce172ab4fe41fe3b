/*
 * Sends requests written as hexadecimal digits and compares the answers as text, so an expected
 * string fixes every byte. Ask turns the three possible outcomes into one string: the data, a
 * refusal with its response code, or silence. Each test has a detector of its own that starts from
 * the initial memory, but within a test the order of requests matters, as counters, alarms and
 * logs carry over. Tests that have to wait speed up the clock.
 */
#include "frame/SimulatedDetector.h"

#include <gmock/gmock.h>
#include <string>
#include <thread>
#include <vector>

#include "foundation/data/BinaryBuffer.h"
#include "platform/Text.h"

namespace dtm {

namespace {

using ::testing::StartsWith;

// The answer's data as hexadecimal digits, or why there are none.
std::string Ask(IHartDevice& device, std::uint16_t command, std::u16string_view request = u"") {
  CBinaryBuffer data;
  data.FromHexString(request);
  const auto answer = device.Exchange(command, data.GetBytes());
  if (!answer) return "silence";
  // A refusal can carry data too, as command 48 does on a mismatch; it is dropped here.
  if (answer->response_code != 0) return "refused: " + std::to_string(answer->response_code);
  CBinaryBuffer bytes;
  bytes.Write(0, answer->data);
  return ToUtf8(bytes.ToHexString());
}

// Needs a detector that answers, as the optional is not checked. This is a request like any other
// and uses up a pending cold start.
std::uint8_t StatusOf(IHartDevice& device) { return device.Exchange(0, {})->device_status; }

// Lets the clock run fast as long as this object lives.
struct FastClock {
  explicit FastClock(double times) { Clock::SetSpeed(times); }
  // Goes back to normal speed, not to the speed before, so these objects must not be nested. It
  // also runs when a failed assertion leaves the test early.
  ~FastClock() { Clock::SetSpeed(1); }
};

TEST(SimulatedDetector, AnswersByteByByte) {
  struct Telegram {
    std::uint16_t command;
    const char16_t* request;
    const char* answer;
  };
  // Fractional numbers are IEEE floats with the high byte first: 41A00000 is 20 and 42200000 is
  // 40. The moving readings are left out, since their bytes differ from run to run.
  const Telegram telegrams[] = {
      {0, u"", "FEE3730507010C18010A1B2C06010011006008600801"},
      {11, u"1C4B74DF1C60", "FEE3730507010C18010A1B2C06010011006008600801"},
      {7, u"", "0001"},
      {8, u"", "5A510000"},
      {13, u"",
       "1C4B74DF1C60"
       "0CF3504854D33D280804C320"
       "0E037D"},
      {14, u"", "100001A142C80000C0A0000041200000"},
      {15, u"", "0100A142C80000000000003FC0000000FA00"},
      {129, u"00", "000400012112"},
      {129, u"01", "010601023407"},
      {131, u"0000", "000041A00000"},
      {131, u"0001", "000142200000"},
      {131, u"0100", "010041200000"},
      {131, u"0101", "010141700000"},
      {132, u"0100", "010002"},
      {134, u"01", "0104027E06027E"},
      {146, u"", "0041"},
      {154, u"", "02040109"},
      {155, u"01", "01010000000000000000"},
  };
  SimulatedDetector detector;
  for (const auto& [command, request, answer] : telegrams) {
    EXPECT_EQ(Ask(detector, command, request), answer) << "command " << command;
  }
}

TEST(SimulatedDetector, TakesEachSlotFromTheVariableThatIsAskedFor) {
  SimulatedDetector detector;
  const std::string answer = Ask(detector, 9, u"01000001");
  std::string slots;
  // One byte precedes the slots, and each slot takes 8 bytes, or 16 digits. The value and its
  // status follow the three bytes compared here and are skipped.
  for (std::size_t slot = 0; slot < 4; ++slot) slots += answer.substr(2 + 16 * slot, 6) + " ";  // code, class, units
  EXPECT_EQ(slots, "01518B 005AA1 005AA1 01518B ");
}

TEST(SimulatedDetector, KeepsWhatIsWritten) {
  struct Write {
    std::uint16_t command;
    const char16_t* request;
    std::uint16_t read_command;
    const char16_t* read_request;
  };
  const Write writes[] = {
      {6, u"0500", 7, u""},
      {17, u"000102030405060708090A0B0C0D0E0F1011121314151617", 12, u""},
      {18,
       u"010203040506"
       u"0708090A0B0C0D0E0F101112"
       u"1F0C63",
       13, u""},
      {19, u"012345", 16, u""},
      {22, u"4142434445464748494A4B4C4D4E4F505152535455565758595A303132333435", 20, u""},
      {136, u"010041400000", 131, u"0100"},
      {141, u"010105", 132, u"0101"},
      {166, u"0101", 165, u"01"},
      {169, u"4040000040400000404000004040000040400000", 152, u""},
      {170, u"04", 153, u""},
      {171, u"0082", 146, u""},
      {176, u"0A07", 133, u""},
      {178, u"0032", 135, u"00"},
      {180, u"01", 140, u""},
      {181, u"0100", 161, u"01"},
      {185, u"03", 159, u""},
      {188, u"FF", 167, u""},
      {189, u"0101F4", 147, u"01"},
      {190, u"0042700000", 138, u"00"},
      {191, u"0142700000", 160, u"01"},
      {192, u"0103", 156, u"01"},
      {200, u"01", 201, u""},
  };
  SimulatedDetector detector;
  for (const auto& [command, request, read_command, read_request] : writes) {
    EXPECT_EQ(Ask(detector, command, request), ToUtf8(request)) << "command " << command;
    // Only the beginning is compared, because a read command may return more than was written.
    EXPECT_THAT(Ask(detector, read_command, read_request), StartsWith(ToUtf8(request))) << "command " << read_command;
  }
}

TEST(SimulatedDetector, RefusesWhatADeviceRefuses) {
  struct Refusal {
    std::uint16_t command;
    const char16_t* request;
    const char* answer;
  };
  // The refusals arise at different points: most from checking the data, those of 38, 145 and 194
  // from Act, and that of 48 from comparing the composed status. Silence is decided before all of
  // these.
  const Refusal refusals[] = {
      {142, u"", "refused: 64"},             // no such command
      {131, u"00", "refused: 5"},            // the setpoint type is missing
      {131, u"0200", "refused: 2"},          // no third sensor
      {9, u"00000002", "refused: 2"},        //
      {136, u"000043480000", "refused: 3"},  // 200 % of the lower explosive limit
      {136, u"0000BF800000", "refused: 4"},  // -1
      {149, u"0E037D180000", "refused: 3"},  // 24 o'clock
      {149, u"1E027D000000", "refused: 2"},  // 30 February
      {18, u"0102030405060708090A0B0C0D0E0F1011121E027D", "refused: 9"},
      {6, u"0502", "refused: 12"},   // no such loop current mode
      {178, u"0009", "refused: 2"},  // a gas table between those that exist
      {145, u"6400", "refused: 3"},  // no hundredth entry
      {38, u"0000", "refused: 9"},   // another change counter
      {48, u"010000000000000000", "refused: 14"},
      {194, u"00", "refused: 2"},        // no calibration waits for a step
      {11, u"000000000000", "silence"},  // another device's tag
  };
  SimulatedDetector detector;
  for (const auto& [command, request, answer] : refusals) {
    EXPECT_EQ(Ask(detector, command, request), answer) << "command " << command;
  }
  // Of the refused 0502 only the second byte was wrong. Had the first been stored before the
  // check, 05 would stand here.
  EXPECT_EQ(Ask(detector, 7), "0001") << "a refused request changes nothing";
}

TEST(SimulatedDetector, IsBusyProtectedAnotherOrGoneWhenTold) {
  SimulatedDetector detector;
  // Command 140 uses up the first refusal, command 7 none, and command 180 the second. The 00 at
  // the end shows that the refused 180 stored nothing.
  detector.SetBusy(2);
  EXPECT_EQ(Ask(detector, 140), "refused: 32");
  EXPECT_EQ(Ask(detector, 7), "0001") << "must always be answered";
  EXPECT_EQ(Ask(detector, 180, u"01"), "refused: 32");
  EXPECT_EQ(Ask(detector, 140), "00");

  detector.SetWriteProtected(true);
  EXPECT_EQ(Ask(detector, 180, u"01"), "refused: 7");
  EXPECT_EQ(Ask(detector, 140), "00");
  // Digits 30 and 31 are the byte that tells the write protection.
  EXPECT_EQ(Ask(detector, 15).substr(30, 2), "01");
  detector.SetWriteProtected(false);

  detector.SetIdentity(0x26, 0x2E, 3);
  EXPECT_EQ(Ask(detector, 0), "FE262E0507030C18010A1B2C06010011006008600801");

  detector.SetGone(true);
  EXPECT_EQ(Ask(detector, 0), "silence");
}

TEST(SimulatedDetector, TellsThatItsConfigurationChangedUntilThatIsCleared) {
  SimulatedDetector detector;
  EXPECT_EQ(StatusOf(detector), 0);
  Ask(detector, 180, u"01");
  EXPECT_EQ(StatusOf(detector), 0x40);
  // The counter starts at 0011, and the one write before raised it to 0012.
  EXPECT_EQ(Ask(detector, 38, u"0012"), "0012");
  EXPECT_EQ(StatusOf(detector), 0);

  Ask(detector, 42);
  EXPECT_EQ(StatusOf(detector), 0x20) << "the first answer after a restart";
  EXPECT_EQ(StatusOf(detector), 0);
}

TEST(SimulatedDetector, ItsReadingsMove) {
  SimulatedDetector detector;
  // Has no time limit: if the readings stood still, the test would hang instead of failing.
  const std::string first = Ask(detector, 3);
  while (Ask(detector, 3) == first) Clock::Sleep(Clock::milliseconds(1));
}

TEST(SimulatedDetector, ItsAlarmsFollowGasAndSetpoints) {
  SimulatedDetector detector;
  // One byte for each log in the order of LogType: 1 alarm, 2 warnings, 2 calibrations and 1
  // restart.
  EXPECT_EQ(Ask(detector, 143), "010200020001");

  detector.SetGasPresent(true);
  EXPECT_EQ(Ask(detector, 1), "A142960000");
  EXPECT_EQ(StatusOf(detector), 0x10);
  EXPECT_EQ(Ask(detector, 48), "0F0000000000020000");
  // 0D lacks the bit of setpoint 1, so it is not the present status and leaves the alarms unknown.
  EXPECT_EQ(Ask(detector, 48, u"0D0000000000020000"), "refused: 14");
  EXPECT_EQ(StatusOf(detector), 0x10);
  EXPECT_EQ(Ask(detector, 48, u"0F0000000000020000"), "0F0000000000020000");
  EXPECT_EQ(StatusOf(detector), 0) << "somebody knows, and the alarm goes on";
  EXPECT_EQ(Ask(detector, 146), "1E41");
  // Both sensors passed both setpoints, so the alarm and warning logs grew by two each.
  EXPECT_EQ(Ask(detector, 143), "030400020001");
  EXPECT_EQ(Ask(detector, 145, u"0100").substr(16, 8), "00000001") << "the last alarm but one is that of sensor 1";

  Ask(detector, 139);
  EXPECT_EQ(Ask(detector, 146), "0041") << "acknowledged";

  // 80 is above the reading of 75, so this one alarm ends and 0F becomes 0D.
  Ask(detector, 136, u"000142A00000");  // the alarm of sensor 1 at 80
  EXPECT_EQ(Ask(detector, 48).substr(0, 2), "0D");
  // The mask keeps other bits out of the comparison, such as 0x40 after a write.
  EXPECT_EQ(StatusOf(detector) & 0x10, 0x10) << "news";

  detector.SetGasPresent(false);
  EXPECT_EQ(Ask(detector, 48), "000000000000000000");
}

TEST(SimulatedDetector, ItsClockRunsOnFromWhatIsSet) {
  const FastClock fast(100);
  SimulatedDetector detector;
  // 31 December 2025, 23:59:59. Two seconds later day, month, year and hour must all have rolled
  // over; 7E is 2026.
  Ask(detector, 149, u"1F0C7D173B3B");
  Clock::Sleep(std::chrono::seconds(2));
  EXPECT_THAT(Ask(detector, 150), StartsWith("01017E00"));
}

TEST(SimulatedDetector, AGuidedCalibrationWaitsForEachStep) {
  const FastClock fast(1000);
  SimulatedDetector detector;
  // The requests themselves drive the calibration on, because the detector moves when it is asked.
  const auto wait_for_mode = [&detector](const char* answer) {
    while (Ask(detector, 158, u"01") != answer) Clock::Sleep(std::chrono::seconds(1));
  };
  // Noon leaves twelve hours, or 43 s at this speed, before the date checked below could change.
  Ask(detector, 149, u"0102800C0000");  // 1 February 2028, noon

  EXPECT_EQ(Ask(detector, 192, u"0104"), "0104");
  wait_for_mode("0106");
  EXPECT_EQ(Ask(detector, 194, u"01"), "01");
  wait_for_mode("010A");
  // At 1000 times the speed, the 2 s in which the old mode is still told would last 2 ms and could
  // pass between two requests.
  Clock::SetSpeed(1);
  EXPECT_EQ(Ask(detector, 194, u"01"), "01");
  EXPECT_EQ(Ask(detector, 158, u"01"), "010A") << "it tells the new mode after a moment";
  Clock::SetSpeed(1000);
  EXPECT_TRUE(detector.Measures(1));
  wait_for_mode("0101");
  EXPECT_EQ(Ask(detector, 134, u"01"), "01010280010280");
  // Entry 0 of log 3 is the calibration just finished: mode 4 on the second sensor.
  EXPECT_EQ(Ask(detector, 145, u"0003").substr(16, 8), "00140002");

  Ask(detector, 192, u"0104");
  EXPECT_EQ(Ask(detector, 193, u"01"), "01");
  EXPECT_TRUE(detector.Measures(1));
}

TEST(SimulatedDetector, TakesTheTimeOfTheLink) {
  const FastClock fast(1000);
  SimulatedDetector detector;
  detector.SetLinkSpeed(1200);
  const auto begin = Clock::Elapsed();
  Ask(detector, 0);
  // The request has 5 preambles and 9 bytes of frame, the answer 6 preambles, 9 bytes of frame, 2
  // of status and 22 of data. At 1200 bits per second that makes 485 ms.
  EXPECT_GE(Clock::Elapsed() - begin, Clock::milliseconds(480)) << "53 bytes of 11 bits";
}

TEST(SimulatedDetector, GivesEachThreadItsOwnAnswer) {
  SimulatedDetector detector;
  // Each thread has a setpoint to itself, so none can change what another reads back, and an
  // answer that reached the wrong thread would show.
  const char16_t* const requests[] = {u"000041A00000", u"000141B00000", u"010041C00000", u"010141D00000"};
  // Declared after the detector, so the threads are joined before it is destroyed.
  std::vector<std::jthread> threads;
  for (const char16_t* const request : requests) {
    threads.emplace_back([&detector, request] {
      for (int i = 0; i < 200; ++i) {
        ASSERT_EQ(Ask(detector, 136, request), ToUtf8(request));
        ASSERT_EQ(Ask(detector, 131, std::u16string_view(request).substr(0, 4)), ToUtf8(request));
      }
    });
  }
}

}  // namespace

}  // namespace dtm
