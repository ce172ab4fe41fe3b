#include <bit>
#include <gmock/gmock.h>
#include <locale>
#include <regex>
#include <set>

#include "DeviceModel/HARTDeviceModel.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth_test.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"
#include "platform/System.h"
#include "platform/com/Waits.h"

namespace dtm {

using testing::AllOf;
using testing::AnyOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;
using testing::UnorderedElementsAre;

namespace {

using End = CTransferResult::End;

constexpr std::uint8_t kNotImplemented = 64;

bool IsAboutSecondSensor(std::uint16_t command, std::span<const std::uint8_t> data) {
  // In these commands the first byte is taken as the index of the sensor, from 0. Command 136 with
  // the data 01 01 and so on matches; with 00 in front it does not, and neither does command 18.
  return command > 128 && !data.empty() && data[0] == 1;
}

bool IsWrite(std::uint16_t command) {
  // The command must be in the detector's table, because the result is used without a test for
  // null.
  return GetDetectorCommands().FindTransaction(command, 0)->use == TransactionDefinition::Use::kWrites;
}

// The way to the detector, on which an answer can be changed, and a telegram lost.
class Line : public IHartDevice {
 public:
  enum class Lost : std::uint8_t { kNothing, kRequest, kAnswer };

  // The order of the steps is what the tests build on. A refused telegram reaches neither the
  // detector nor the hook for losses. A lost request never gets to the detector, while a lost
  // answer means that the detector has already done the work. An answer is altered last, so the
  // detector itself knows nothing of it.
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    // A request is kept as the command in decimal, a colon and the data in hexadecimal digits,
    // like "171:0081". It is recorded before the refusal is decided, so a hook that counts
    // requests finds the present one included.
    requests.push_back(std::to_string(command) + ":" + ToUtf8(CConversions::ByteArrayToString(data)));
    if (refuse && refuse(command, data)) return HartAnswer{code, 0, {}};
    const auto lost = lose ? lose(command) : Lost::kNothing;
    if (lost == Lost::kRequest) return std::nullopt;
    auto answer = detector.Exchange(command, data);
    // Runs only after the detector has accepted the command, and also when the answer is lost
    // afterwards.
    if (act && answer && answer->response_code == 0) act(command, data);
    if (lost == Lost::kAnswer) return std::nullopt;
    if (answer && change) change(command, *answer);
    return answer;
  }
  // The text has to include the colon: "13" would count 136 and 138, too. More digits narrow it
  // down, as "136:01" does to one sensor.
  std::ptrdiff_t CountOf(std::string_view command) const {
    return std::ranges::count_if(requests, [&](const auto& request) { return request.starts_with(command); });
  }

  SimulatedDetector detector;
  std::vector<std::string> requests;
  std::function<bool(std::uint16_t command, std::span<const std::uint8_t> data)> refuse;
  std::uint8_t code = kNotImplemented;                                                 // the response code of a refusal
  std::function<void(std::uint16_t command, std::span<const std::uint8_t> data)> act;  // after what it has taken
  std::function<void(std::uint16_t command, HartAnswer& answer)> change;
  std::function<Lost(std::uint16_t command)> lose;
};

class Transfer : public testing::Test {
 protected:
  Transfer() {
    GetLanguageSupport().SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
    // Waiting times and time limits pass a hundred times faster. Clock and texts are shared by the
    // whole program, so the destructor puts both back for the tests that follow.
    Clock::SetSpeed(100);
  }
  ~Transfer() override {
    Clock::SetSpeed(1);
    GetLanguageSupport().Clear();
  }

  // Afterwards, only what the upload has brought counts as current in the online image.
  CTransferResult Upload() {
    Online()->InvalidateAll();
    return model_.GetUploadService().PerformUploadFromDevice(*model_.GetUploadService().PrepareUpload(u"1"));
  }
  // Downloads with a user who agrees to the question, if there is any.
  CTransferResult Download() {
    line_.requests.clear();
    // Entries must be committed before this. With open edits PrepareDownload can give no request,
    // and the next line needs one.
    const auto request = model_.GetDownloadService().PrepareDownload(u"2");
    const auto result = model_.GetDownloadService().PerformDownloadToDevice(*request);
    question_ = ToUtf8(result.question);
    // Performing the same request a second time is the user's consent. The question of the first
    // attempt is kept, and is empty if there was none.
    return result.end == End::kAsks ? model_.GetDownloadService().PerformDownloadToDevice(*request) : result;
  }
  // The commands of the last download that write, each as often as it was sent.
  std::vector<std::string> Written() {
    auto writes = line_.requests;
    // The conversion stops at the colon, so "171:0081" gives 171.
    std::erase_if(writes, [](const auto& request) { return !IsWrite(static_cast<std::uint16_t>(std::stoi(request))); });
    return writes;
  }
  LockedImage Offline() { return model_.GetParameters().GetVirtualMemory(kOfflineImage); }
  LockedImage Online() { return model_.GetParameters().GetVirtualMemory(kOnlineImage); }
  bool IsCurrent(ParameterId id) { return Online()->GetPrimitiveParameter(id).IsUpToDate(); }
  // Goes the way of a user's entry, as text. The value remains an open edit until CommitEdit.
  void Enter(ParameterId id, std::u16string_view text) {
    std::u16string message;
    EXPECT_TRUE(Offline()->GetPrimitiveParameter(id).SetFromEngineeringValue(text, message)) << ToUtf8(message);
  }
  // Asks the detector over the line. A hook that still refuses or alters answers would falsify the
  // result, so the tests clear such hooks first.
  std::string Held(ParameterId id) { return ToUtf8(truth_.Read().GetPrimitiveParameter(id).GetEngineeringValue()); }
  // What the frame is told, except the progress and the events for controls.
  std::vector<std::string> Told() {
    // Taking the events empties the list, and the ones that are filtered out are gone as well. A
    // call whose result is ignored thus forgets all that happened before.
    auto events = dtm_.TakeEvents();
    std::erase_if(events, [](const std::string& event) {
      return !event.starts_with("data set") && !event.starts_with("error") && !event.starts_with("dialog");
    });
    return events;
  }
  std::vector<std::string> Progress() {
    auto events = dtm_.TakeEvents();
    std::erase_if(events, [](const std::string& event) { return !event.starts_with("progress"); });
    return events;
  }

  const LogCapture log_{0};
  Line line_;
  BusyStandIn dtm_{line_};
  CHARTDeviceModel model_{GetDetectorDescription(), dtm_.Interfaces(), u"Offline", u"Online"};
  Truth truth_{line_};
  std::string question_;  // that the user was asked before the last download
};

}  // namespace

TEST_F(Transfer, AnUploadBringsEverythingButTheEventLogRecord) {
  Clock::SetSpeed(1);  // else 30 seconds are soon over, and the device is identified again
  constexpr std::int32_t kReadLog = 145;
  for (const bool is_source : {true, false}) {
    line_.change = [&](std::uint16_t command, HartAnswer& answer) {
      // The upload runs with either value of this flag and must bring the same result both times.
      if (command == 199) answer.data = {0, is_source};
    };
    line_.requests.clear();
    const auto result = Upload();
    EXPECT_EQ(result.end, End::kSuccess);
    // Counts and removes the requests for identification, one for the start and one for the end.
    // Each of the others may occur once only.
    EXPECT_EQ(std::erase(line_.requests, "0:"), 2) << "one asks who is there";
    // Sorting puts equal requests side by side, where adjacent_find discovers them.
    std::ranges::sort(line_.requests);
    const auto repeated = std::ranges::adjacent_find(line_.requests);
    EXPECT_TRUE(repeated == line_.requests.end()) << *repeated << " is sent twice";
    const auto& held = truth_.Read();
    const auto& device = model_.GetDevice();
    for (const auto id : device.upload) {
      if (!device.selector.HasReadCommand(id)) continue;
      const bool is_log = device.selector.GetCommandIdentifierForParameterRead(id).command == kReadLog;
      const auto& value = Offline()->GetPrimitiveParameter(id);
      // A value of the log record must not be current after an upload, and every other value that
      // has a read command must be. The values in kMoving are checked no further, because they may
      // differ by the time of the comparison.
      EXPECT_NE(IsCurrent(id), is_log) << ToUtf8(value.GetName());
      if (is_log || kMoving.contains(id)) continue;
      EXPECT_EQ(value.GetEngineeringValue(), held.GetPrimitiveParameter(id).GetEngineeringValue())
          << ToUtf8(value.GetName());
    }
    EXPECT_THAT(Told(), ElementsAre("data set: allDataLoaded", "data set: modified", "data set: published"));
  }
}

TEST_F(Transfer, ADownloadGivesTheDetectorTheOfflineSettings) {
  Upload();
  Enter(ids::VAR_alarmSetpoint_2, u"12.5");
  Enter(ids::VAR_relayZone, u"1");
  Enter(ids::VAR_outputLevel_Fault, u"2.25");
  Enter(ids::descriptor, u"HALL 2");
  Offline()->CommitEdit();
  // These values were states of the detector when it was uploaded, and no settings.
  for (const auto id : {ids::VAR_sensorCalMode_1, ids::VAR_rtcHours, ids::VAR_relayStatus}) {
    Offline()->WriteRaw(id, std::vector<std::uint8_t>{3});
  }
  const auto settings = Offline()->SaveBytes();
  // The detector has another value of each setting.
  Truth detector(line_.detector);
  Random random(1);
  for (const auto id : model_.GetDevice().download) {
    const auto& value = Offline()->GetPrimitiveParameter(id);
    if (value.Attributes().handling == Handling::kRead) continue;
    // A random value can equal the one in the data set. It is drawn again until the two differ, or
    // the download would have nothing to prove for this setting.
    while (detector.Read().GetPrimitiveParameter(id).GetEngineeringValue() == value.GetEngineeringValue()) {
      detector.Set(id, TypeValue(value, random));
    }
  }
  line_.detector.Exchange(171, std::vector<std::uint8_t>{0, 0xAC});  // with bits that the data set does not know
  Told();

  EXPECT_EQ(Download().end, End::kSuccess);
  // The byte 69 is made of three parts: 40 for zone 1, 01 for the normal state of the relay, and
  // 28, which the detector had in its AC. Writing 41 alone would clear bits that belong to the
  // detector.
  EXPECT_THAT(line_.requests, Contains("171:0069"));
  EXPECT_THAT(Told(), ElementsAre("data set: validModified", "data set: allDataLoaded", "data set: published"));
  EXPECT_EQ(Offline()->SaveBytes(), settings);
  EXPECT_EQ(line_.CountOf("159:"), 1) << "what it has written is read back once";
  // These telegrams would carry the three states that were set to 3 above. A download must not
  // send them as if they were settings.
  EXPECT_THAT(line_.requests, Not(Contains(AnyOf(StartsWith("149:"), StartsWith("192:"), StartsWith("171:03")))));

  const auto& held = truth_.Read();
  for (const auto id : model_.GetDevice().download) {
    const auto& value = Offline()->GetPrimitiveParameter(id);
    if (value.Attributes().handling == Handling::kRead) continue;
    EXPECT_EQ(held.GetPrimitiveParameter(id).GetEngineeringValue(), value.GetEngineeringValue())
        << ToUtf8(value.GetName());
    EXPECT_TRUE(IsCurrent(id)) << ToUtf8(value.GetName());
  }
}

// Many a detector holds a setting against others, or changes others along with it and counts that as one change.
TEST_F(Transfer, OneDownloadIsEnough) {
  // Reads and sets the detector directly, so neither the hooks nor the list of requests notice it.
  Truth detector(line_.detector);
  const auto get = [&](ParameterId id) {
    return ToUtf8(detector.Read().GetPrimitiveParameter(id).GetEngineeringValue());
  };
  const auto get_number = [&](ParameterId id) { return std::stof(get(id)); };
  const auto read_limit = [](std::span<const std::uint8_t> data) {
    // The limit follows as a float with its highest byte first: 42 70 00 00 is 60.
    return std::bit_cast<float>(data[2] << 24 | data[3] << 16 | data[4] << 8 | data[5]);
  };
  const auto is_limit = [](std::uint16_t command, std::span<const std::uint8_t> data) {
    // Byte 0 is the index of the sensor, so this is about the second one. Byte 1 tells the warning
    // limit (0) from the alarm limit (1).
    return command == 136 && data[0] == 1;
  };
  int moved = 0;  // changes that the detector does not count
  const auto move = [&](ParameterId id, std::u16string_view text) {
    detector.Set(id, text);
    ++moved;
  };
  using Texts = std::vector<std::pair<ParameterId, std::u16string_view>>;
  // The values in "has" are set at the detector before the upload, and the entries are made in the
  // data set after it. Without a matcher of its own, a case expects no error at all.
  const struct {
    const char* detector;
    Texts has;  // before
    Texts entries;
    std::function<bool(std::uint16_t command, std::span<const std::uint8_t> data)> refuses;
    std::function<void(std::uint16_t command, std::span<const std::uint8_t> data)> moves;
    testing::Matcher<std::string> told = IsEmpty();
  } cases[] = {
      {"refuses a limit above the full scale",
       {},
       {{ids::VAR_alarmSetpoint_2, u"60"}, {ids::VAR_fullScaleValue_2, u"80"}},
       [&](auto command, auto data) {
         // The new limit of 60 has to wait until the full scale of 80 has arrived, so it must go
         // out again if it was refused before.
         return is_limit(command, data) && read_limit(data) > get_number(ids::VAR_fullScaleValue_2);
       }},
      {"refuses a warning limit above the alarm limit",
       {},
       {{ids::VAR_warnSetpoint_2, u"20"}, {ids::VAR_alarmSetpoint_2, u"30"}},
       [&](auto command, auto data) {
         // The detector holds an alarm limit of 15 at first. A warning limit of 20 is above it and
         // gets through only after the alarm limit has become 30.
         return is_limit(command, data) && data[1] == 0 && read_limit(data) > get_number(ids::VAR_alarmSetpoint_2);
       }},
      {"refuses the limits of a sensor that is off, and one limit above the other",
       {{ids::VAR_sensorEnable_2, u"0"}},
       {{ids::VAR_sensorEnable_2, u"1"}, {ids::VAR_warnSetpoint_2, u"35"}, {ids::VAR_alarmSetpoint_2, u"45"}},
       [&](auto command, auto data) {
         // Two conditions depend on each other here: the sensor must be on before it takes any
         // limit, and the alarm limit of 45 must be there before the warning limit of 35.
         return is_limit(command, data) && (get(ids::VAR_sensorEnable_2) == "0" ||
                                            (data[1] == 0 && read_limit(data) > get_number(ids::VAR_alarmSetpoint_2)));
       }},
      {"refuses a tag beside a date that was never set, and one description",
       {{ids::date, u"2000-01-01"}},
       {{ids::tag, u"GD-9"}, {ids::date, u"2026-12-24"}, {ids::descriptor, u"HALL 2"}},
       [&](auto command, auto data) {
         // The bytes 1, 1 and 100 are day, month and year since 1900, which is the date of
         // 2000-01-01 above. The command holds six bytes of tag, twelve of descriptor and three of
         // date. Every new descriptor is refused, so tag and date must get through beside the old
         // one.
         const std::vector<std::uint8_t> never_set = {1, 1, 100};
         const auto& known = detector.Read().GetPrimitiveParameter(ids::descriptor).GetRawValue();
         return command == 18 &&
                (std::ranges::equal(data.last(3), never_set) || !std::ranges::equal(data.subspan(6, 12), known));
       },
       {},
       AllOf(HasSubstr(": Descriptor ("), Not(HasSubstr(";")))},
      {"moves the limits along with the full scale",
       {},
       {{ids::VAR_fullScaleValue_2, u"25"}},
       {},
       [&](auto command, auto data) {
         // After the full scale the detector has an alarm limit of 7.5, which nobody entered. The
         // download has to bring back the one of the data set.
         if (command == 191 && data[0] == 1) move(ids::VAR_alarmSetpoint_2, u"7.5");
       }},
      {"sets its own limits when a sensor goes on",
       {{ids::VAR_sensorEnable_2, u"0"}},
       {{ids::VAR_sensorEnable_2, u"1"}},
       {},
       [&](auto command, auto data) {
         if (command == 181 && data[0] == 1) move(ids::VAR_alarmSetpoint_2, u"99");
       }},
      {"sets its own output levels when the range changes",
       {},
       {{ids::VAR_outputLevel_Cal, u"4"}},
       {},
       [&](auto command, auto) {
         // The level of 4 is replaced by 2 whenever the range is written, so it has to be sent
         // after the range.
         if (command == 170) move(ids::VAR_outputLevel_Cal, u"2");
       }},
      {"rounds a limit",
       {},
       {{ids::VAR_alarmSetpoint_2, u"12.5"}},
       {},
       [&](auto command, auto data) {
         // The detector never holds 12.5, however often it is sent. The download must end all the
         // same, and name this one limit and no other.
         if (is_limit(command, data) && data[1] == 1) move(ids::VAR_alarmSetpoint_2, u"12");
       },
       AllOf(HasSubstr(": Sensor 2 alarm setpoint (the device has another value)"), Not(HasSubstr(";")))},
      {"moves each of two limits along with the other",
       {},
       {},
       {},
       [&](auto command, auto data) {
         // Each limit spoils the other, so no order of writing can satisfy both. The warning limit
         // is the one that remains wrong and is named.
         if (is_limit(command, data)) move(data[1] ? ids::VAR_warnSetpoint_2 : ids::VAR_alarmSetpoint_2, u"5");
       },
       AllOf(HasSubstr(": Sensor 2 warning setpoint (the device has another value)"), Not(HasSubstr(";")))},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.detector);
    for (const auto& [id, text] : test.has) detector.Set(id, text);
    Upload();
    for (const auto& [id, text] : test.entries) Enter(id, text);
    Offline()->CommitEdit();
    Told();
    line_.code = 3;
    line_.refuse = test.refuses;
    line_.act = test.moves;
    line_.change = [&](std::uint16_t command, HartAnswer& answer) {
      if (command != 0) return;
      // Bytes 14 and 15 are the counter of changes, highest byte first. The simulated detector
      // counts what the test itself moves, so that is taken off: 01 05 with two moves becomes 01
      // 03.
      const int counted = (answer.data.at(14) << 8 | answer.data.at(15)) - moved;
      answer.data[14] = static_cast<std::uint8_t>(counted >> 8);
      answer.data[15] = static_cast<std::uint8_t>(counted);
    };
    EXPECT_EQ(Download().end, End::kSuccess);
    line_.refuse = nullptr;
    line_.act = nullptr;
    std::string told;
    for (const auto& text : Told()) {
      if (text.starts_with("error")) told += text;
    }
    EXPECT_THAT(told, test.told);
    for (const auto id : model_.GetDevice().download) {
      const auto& value = Offline()->GetPrimitiveParameter(id);
      if (value.Attributes().handling == Handling::kRead) continue;
      const auto name = ToUtf8(Translate(value.GetLabel()));
      const bool is_named = told.find(name + " (") != told.npos;
      // Holds in both directions: a setting that differs must be named, and one that agrees must
      // not be. The bracket after the name keeps a longer label with the same beginning from
      // counting.
      EXPECT_EQ(get(id) != ToUtf8(value.GetEngineeringValue()), is_named) << name;
    }
  }
}

// The detector refuses limits above the full scale. So they go out again after it.
class SecondRound : public Transfer {
 protected:
  SecondRound() {
    line_.code = 3;
    line_.refuse = [this](std::uint16_t command, std::span<const std::uint8_t> data) {
      // Floats from 32 up to just below 128 begin with the byte 42. So 50 and 60 are refused until
      // the full scale is 80, while 10 and 15 pass.
      return command == 136 && data[0] == 1 && data[2] == 0x42 && HeldNow(ids::VAR_fullScaleValue_2) != "80.00";
    };
  }
  void Prepare() {
    // Puts the detector back to where each run begins. The full scale has to be low again, else
    // the limits would be taken at the first attempt and no second round would follow.
    detector_.Set(ids::VAR_fullScaleValue_2, u"50");
    detector_.Set(ids::VAR_warnSetpoint_2, u"10");
    detector_.Set(ids::VAR_alarmSetpoint_2, u"15");
    detector_.Set(ids::VAR_alarmSetpoint_1, u"40");
    Upload();
    Enter(ids::VAR_warnSetpoint_2, u"50");
    Enter(ids::VAR_alarmSetpoint_2, u"60");
    Enter(ids::VAR_fullScaleValue_2, u"80");
    Offline()->CommitEdit();
  }
  // Not over the line.
  std::string HeldNow(ParameterId id) {
    return ToUtf8(detector_.Read().GetPrimitiveParameter(id).GetEngineeringValue());
  }
  std::string HeldLimits() { return HeldNow(ids::VAR_warnSetpoint_2) + " " + HeldNow(ids::VAR_alarmSetpoint_2); }

  Truth detector_{line_.detector};
};

TEST_F(SecondRound, LeavesALimitThatSomebodyLowersMeanwhile) {
  // Each run lets the change happen one exchange later. The loop ends when the moment lies beyond
  // the number of exchanges that the last run had, so the change falls on each exchange after the
  // first round.
  for (int moment = 1, exchanges = 1; exchanges >= moment; ++moment) {
    Prepare();
    exchanges = 0;
    bool is_first_over = false;
    line_.lose = [&](std::uint16_t command) {
      // The command that ends the first round is not counted itself, since the flag is set only in
      // the line below. The counter moves only while the flag holds.
      if (is_first_over && ++exchanges == moment) detector_.Set(ids::VAR_alarmSetpoint_1, u"30");
      is_first_over = is_first_over || command == 19;  // the last command that writes
      return Line::Lost::kNothing;
    };
    Download();
    line_.lose = nullptr;
    EXPECT_EQ(HeldNow(ids::VAR_alarmSetpoint_1), exchanges >= moment ? "30.00" : "40.00") << moment;
  }
}

TEST_F(SecondRound, ComesAlsoWhenAnAnswerGetsLost) {
  // Loses the answer to the first write, then to the second and so on, until a download has no
  // further write. The detector has taken the value each time, and the limits must still arrive in
  // the second round.
  for (int lost = 1, writes = 1; writes >= lost; ++lost) {
    Prepare();
    writes = 0;
    line_.lose = [&](std::uint16_t command) {
      return IsWrite(command) && ++writes == lost ? Line::Lost::kAnswer : Line::Lost::kNothing;
    };
    Download();
    line_.lose = nullptr;
    EXPECT_EQ(HeldLimits(), "50.00 60.00") << lost;
  }
}

// The detector has all settings, and only has to tell them.
TEST_F(Transfer, ADownloadIsConfirmedAlsoAfterAShortOutage) {
  using enum Line::Lost;
  Upload();
  std::optional<Clock::milliseconds> begin;
  // The outage begins with the first answer to command 138 and lasts eight seconds of the test's
  // clock. Before that, nothing is disturbed.
  const auto is_out = [&] { return begin && Clock::Elapsed() - *begin < std::chrono::seconds(8); };
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"no answer", [&] { line_.lose = [&](auto) { return is_out() ? kRequest : kNothing; }; }},
      {"a busy detector", [&] { line_.refuse = [&](auto, auto) { return is_out(); }; }},
      {"a connection that the channel ends", [&] { dtm_.Channel().LoseConnection(); }},
  };
  line_.code = kDeviceBusy;
  for (const auto& [name, happen] : cases) {
    SCOPED_TRACE(name);
    Told();
    begin.reset();
    // The handler is copied into the hook, which lives longer than the names of this loop.
    line_.change = [&, act = happen](std::uint16_t command, HartAnswer&) {
      if (command != 138 || begin) return;  // which only reads, and is not the first
      begin = Clock::Elapsed();
      act();
    };
    EXPECT_EQ(Download().end, End::kSuccess);
    EXPECT_TRUE(begin);
    EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
    line_.change = nullptr;
    line_.lose = nullptr;
    line_.refuse = nullptr;
  }
}

// The detector does not count the write of a value that it has already. So the change of somebody else could pass for
// it.
TEST_F(Transfer, ADownloadOfFewEntriesLeavesWhatSomebodySetsMeanwhile) {
  // Nothing was uploaded, so the data set holds these two entries and no more.
  Enter(ids::VAR_language, u"0");
  Enter(ids::VAR_alarmAction_2, u"5");
  Offline()->CommitEdit();
  std::uint8_t uncounted = 0;
  line_.change = [&](std::uint16_t command, HartAnswer& answer) {
    // The language is 0 already, and a real detector would not count this write. The simulated one
    // does, so one is taken off the counter below. What remains is the change of the other person,
    // and the counter then looks as if the download had caused it.
    if (command == 185 && ++uncounted == 1) Truth(line_.detector).Set(ids::VAR_alarmAction_2, u"3");
    if (command == 0) answer.data.at(15) = static_cast<std::uint8_t>(answer.data[15] - uncounted);
  };
  Download();
  line_.change = nullptr;
  EXPECT_EQ(Held(ids::VAR_alarmAction_2), "3");
  EXPECT_THAT(Told(), Contains(HasSubstr("(the device has another value)")));
}

// The detector makes 12 of 12.5 each time, and does not count that.
TEST_F(SecondRound, TellsWhatOthersChangeAlsoWhenItBringsNothing) {
  Prepare();
  // Both limits are below 32, so the fixture's rule lets them pass and only the rounding keeps the
  // download from its goal.
  Enter(ids::VAR_warnSetpoint_2, u"10");
  Enter(ids::VAR_alarmSetpoint_2, u"12.5");
  Offline()->CommitEdit();
  std::uint8_t rounded = 0;
  line_.act = [&](std::uint16_t command, std::span<const std::uint8_t> data) {
    if (command != 136 || data[0] != 1 || data[1] != 1) return;
    detector_.Set(ids::VAR_alarmSetpoint_2, u"12");
    // The second time that the limit goes out it brings nothing new, and just then somebody
    // changes the first sensor. The download must report this although its own second round was in
    // vain.
    if (++rounded == 2) detector_.Set(ids::VAR_fullScaleValue_1, u"90");
  };
  line_.change = [&](std::uint16_t command, HartAnswer& answer) {
    // The rounding goes through Set, which the simulated detector counts. It is taken off again,
    // so that only the change of the full scale stands out.
    if (command == 0) answer.data.at(15) = static_cast<std::uint8_t>(answer.data[15] - rounded);
  };
  Told();
  Download();
  EXPECT_EQ(rounded, 2);
  EXPECT_THAT(Told(), Contains(HasSubstr("Sensor 1 full scale")));
}

// Otherwise the download seems to hang, and whoever cancels it then does not know what the detector has.
TEST_F(SecondRound, LetsTheProgressGoOn) {
  Prepare();
  std::string shown;
  int exchanges = 0, most = 0;
  // The hook serves only to look on, as it is called once for each telegram that is not refused.
  // It counts the telegrams since the progress last changed, and keeps the highest count.
  line_.lose = [&](std::uint16_t) {
    const auto news = Progress();
    if (!news.empty() && std::exchange(shown, news.back()) != news.back()) exchanges = 0;
    most = std::max(most, ++exchanges);
    return Line::Lost::kNothing;
  };
  Download();
  EXPECT_EQ(HeldLimits(), "50.00 60.00");
  EXPECT_LT(most, 10);
}

TEST_F(Transfer, ADownloadLeavesWhatIsNoSetting) {
  Upload();
  // The entry differs from the detector's address on purpose. If the download wrote it, the
  // detector could no longer be found at the address 5.
  Enter(ids::polling_address, u"7");
  Offline()->CommitEdit();
  line_.detector.Exchange(189, std::vector<std::uint8_t>{0, 0, 9});  // the first sensor grows old
  line_.detector.Exchange(6, std::vector<std::uint8_t>{5, 0});       // the detector moves to another address
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(Held(ids::VAR_sensorLife_1), "9");
  EXPECT_EQ(Held(ids::polling_address) + " " + Held(ids::loop_current_mode), "5 0") << "which belong to the wiring";
}

TEST_F(Transfer, ADataSetWithoutAnUploadChangesOnlyWhatWasEntered) {
  // The zone shares its command with the normal state of the relay, and the tag shares one with
  // descriptor and date. The neighbours were never entered, so they have to be filled in with what
  // the detector holds.
  Enter(ids::VAR_relayZone, u"2");
  Enter(ids::tag, u"GD-9");
  Offline()->CommitEdit();
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(Held(ids::VAR_relayZone) + " " + Held(ids::tag), "2 GD-9");
  EXPECT_EQ(Held(ids::VAR_relayNormal_1) + " " + Held(ids::descriptor), "1 COMPRESSOR HALL") << "their neighbours";
  EXPECT_EQ(Held(ids::VAR_sensorEnable_1) + " " + Held(ids::VAR_alarmSetpoint_1), "1 40.00");
  EXPECT_EQ(line_.CountOf("181:") + line_.CountOf("136:"), 0);
  EXPECT_THAT(Told(), Not(Contains("data set: allDataLoaded"))) << "it has only these two";

  // A text that is taken out again looks like one that nobody has entered.
  const auto texts = {ids::tag, ids::longTag, ids::message};
  // The second pass empties the texts that the first one entered. Afterwards they must not be
  // written, or the tag on the detector would be erased.
  for (const auto* text : {u"GD-7", u""}) {
    for (const auto id : texts) Enter(id, text);
    Offline()->CommitEdit();
  }
  EXPECT_EQ(Download().end, End::kSuccess);
  // Zone 2 is 80 in this byte, and 01 is the normal state that the detector had. The entry goes
  // out although the detector has it from the download before.
  EXPECT_THAT(Written(), ElementsAre("171:0081"));
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
  EXPECT_EQ(Held(ids::tag), "GD-9");
}

TEST_F(Transfer, WhatIsEnteredCountsThoughItStoodThere) {
  const auto enter_zeros = [&] {
    // Entered and taken back: this must leave no trace, while the same entry with a commit below
    // has to count.
    Enter(ids::VAR_relayNormal_1, u"0");
    EXPECT_TRUE(Offline()->HasEditChanges());
    Offline()->CancelEdit();
    EXPECT_FALSE(Offline()->HasEditChanges());
    for (const auto id : {ids::VAR_relayNormal_1, ids::VAR_sensorEnable_2}) Enter(id, u"0");
    // The stored value was 0 before and is 0 now. The commit must still see a change, as it is the
    // entry that matters and not the difference.
    EXPECT_TRUE(Offline()->CommitEdit());
    EXPECT_FALSE(Offline()->HasEditChanges());
    // Storing and loading must keep the mark that these zeros were entered.
    model_.GetPersistence().SetValue(model_.GetPersistence().GetValue());
    EXPECT_EQ(Download().end, End::kSuccess);
    EXPECT_EQ(Held(ids::VAR_relayNormal_1) + Held(ids::VAR_sensorEnable_2), "00");
  };
  enter_zeros();
  EXPECT_EQ(Held(ids::VAR_relayZone) + Held(ids::VAR_sensorEnable_1), "11") << "what nobody entered";
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));

  // Both values are 1 again at the detector, so the second run can show that the zeros are really
  // written.
  line_.detector.Exchange(171, std::vector<std::uint8_t>{0, 1});
  line_.detector.Exchange(181, std::vector<std::uint8_t>{1, 1});
  // The upload cannot read the two values and leaves them without a value in the data set.
  // Entering them must be enough to make them valid again, without an error.
  line_.refuse = [](std::uint16_t command, std::span<const std::uint8_t>) { return command == 146 || command == 161; };
  Upload();
  line_.refuse = nullptr;
  Told();
  enter_zeros();
  EXPECT_THAT(Told(), Not(Contains(AnyOf(HasSubstr("Relay 1 normal state"), HasSubstr("Sensor 2 enabled")))));
}

// Data sets of earlier versions hold zeros where nobody has entered anything, without a mark that these values are
// missing.
TEST_F(Transfer, ADataSetOfAnEarlierVersionKeepsItsZeros) {
  Enter(ids::VAR_relayZone, u"2");
  Offline()->CommitEdit();
  // Cuts everything between the start of the additional data and the end of the model, and puts an
  // empty element there. The values themselves stay as they are.
  auto saved = ToUtf8(model_.GetPersistence().GetValue());
  const auto marks = saved.find("<AdditionalData>");
  saved.replace(marks, saved.find("</DeviceModel>") - marks, "<AdditionalData/>");
  model_.GetPersistence().SetValue(FromUtf8(saved));
  EXPECT_EQ(Download().end, End::kSuccess);
  // The zeros without a mark count as not entered: only the zone is written, and no error speaks
  // of values that are not there.
  EXPECT_THAT(Written(), ElementsAre("171:0081"));
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
}

TEST_F(Transfer, ADownloadWritesEachValueInItsUnitOrNot) {
  Upload();
  Enter(ids::VAR_alarmSetpoint_1, u"30");
  Offline()->CommitEdit();
  // The detector now measures the first sensor in percent by volume, where 40 % LEL reads as 2.
  // The 30 of the data set would be a far higher limit in that unit, so it must not be sent.
  line_.detector.ChangeUnit();
  Told();
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(Held(ids::VAR_alarmSetpoint_1), "2.00") << "percent by volume, which is as much gas as at first";
  // Only the first sensor is spared. The 41 70 00 00 for the second one is its limit of 15, whose
  // unit has not changed.
  EXPECT_THAT(Written(), AllOf(Not(Contains(StartsWith("136:0001"))), Contains("136:010141700000")));
  EXPECT_THAT(Told(), Contains(AllOf(HasSubstr("Sensor 1 alarm setpoint (the device has another unit)"),
                                     Not(HasSubstr("Sensor 2")))));

  // The data set brings its unit with it.
  line_.change = [&](std::uint16_t command, HartAnswer&) {
    // Stands for a detector that takes the unit of the data set with this command. The limit that
    // follows has the right unit and may be written.
    if (command == 188) line_.detector.ChangeUnit();
  };
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(Held(ids::VAR_alarmSetpoint_1), "30.00");
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
}

// A setting for one gas is wrong for another gas, whichever detector has the sensor.
TEST_F(Transfer, ADownloadSparesTheSettingsOfAnotherSensor) {
  const auto is_sensor_type = [](std::uint16_t command, std::span<const std::uint8_t> data) {
    // The answer with the type of the first sensor, which a test can damage or change here.
    return command == 129 && data[0] == 0;
  };
  const struct {
    std::u16string_view entry;
    int damaged_answers;
    bool has_other_sensor;
    const char* reason;  // none when the values are written
  } cases[] = {{u"30", 0, false, ""},
               {u"31", 1, false, ""},
               {u"32", 1, true, "(the device has another type of sensor)"},
               {u"33", 99, false, "(not confirmed)"}};
  for (const auto& [entry, damaged_answers, has_other_sensor, reason] : cases) {
    SCOPED_TRACE(reason);
    line_.change = nullptr;
    Upload();
    const ParameterId settings[] = {ids::VAR_alarmSetpoint_1, ids::VAR_spanValue_1, ids::VAR_fullScaleValue_1,
                                    ids::VAR_alarmSetpoint_2};
    // Each case enters another number, so a value left over from the case before cannot pass for
    // one that was written now.
    for (const auto id : settings) Enter(id, entry);
    Offline()->CommitEdit();
    int answers = 0;
    line_.change = [&](std::uint16_t command, HartAnswer& answer) {
      if (!is_sensor_type(command, answer.data)) return;
      // The type is altered before the answer is cut, so the detector seems to have the other
      // sensor as soon as an answer arrives whole. One damaged answer is asked for again; with 99
      // the type stays unknown for the whole download.
      if (has_other_sensor) answer.data.at(1) ^= 1;
      if (answers++ < damaged_answers) answer.data.resize(3);
    };
    Told();
    Download();
    const auto told = Told();
    line_.change = nullptr;
    for (const auto id : settings) {
      // The limit of the second sensor is written in all cases. Doubts about one sensor must not
      // hold back the settings of the other.
      const bool is_spared = *reason && id != ids::VAR_alarmSetpoint_2;
      const auto name = ToUtf8(Translate(Offline()->GetPrimitiveParameter(id).GetLabel()));
      EXPECT_EQ(Held(id) != ToUtf8(entry) + ".00", is_spared) << name;
      const auto is_named = [&](const auto& line) { return line.find(name + " " + reason) != line.npos; };
      EXPECT_EQ(std::ranges::any_of(told, is_named), is_spared) << name;
    }
  }
}

TEST_F(Transfer, ANewDataSetHasTheUnitThatItShows) {
  // The data set has learned no unit from a detector and shows its own, percent by volume. The
  // detector uses % LEL, so 3 would mean something else there, and nothing may be written.
  Enter(ids::VAR_alarmSetpoint_1, u"3");
  Offline()->CommitEdit();
  EXPECT_EQ(Offline()->GetPrimitiveParameter(ids::VAR_alarmSetpoint_1).GetUnitText(), u"%");
  EXPECT_EQ(Download().end, End::kFailed);
  EXPECT_THAT(Written(), IsEmpty());
  EXPECT_THAT(Told(), Contains(HasSubstr("Sensor 1 alarm setpoint")));
  line_.detector.ChangeUnit();
  EXPECT_EQ(Download().end, End::kSuccess);
  // 40 40 00 00 is 3. With the same unit on both sides the entry goes out as it stands.
  EXPECT_THAT(Written(), ElementsAre("136:000140400000"));
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
  EXPECT_EQ(Held(ids::VAR_alarmSetpoint_1), "3.00");
}

// Somebody changes the unit before one of the exchanges. Each exchange has its turn, also when the device does not tell
// the unit again at the end.
TEST_F(Transfer, AnUploadMixesNoUnits) {
  for (const bool tells_again : {true, false}) {
    // Starts with the second exchange, and each run moves the change of unit one exchange further.
    for (int moment = 2; moment <= 68; ++moment) {
      int exchange = 0;
      line_.refuse = [&](std::uint16_t command, std::span<const std::uint8_t>) {
        // Command 9 is refused in the second half, so the upload cannot check at its end whether
        // the unit is still the one it began with.
        if (++exchange == moment) line_.detector.ChangeUnit();
        return command == 9 && !tells_again;
      };
      const auto end = Upload().end;
      const auto get = [&](ParameterId id) {
        return ToUtf8(Offline()->GetPrimitiveParameter(id).GetEngineeringValue());
      };
      const bool has_setpoint = IsCurrent(ids::VAR_alarmSetpoint_1);
      // A limit counts only if the unit was confirmed after reading it. In doubt it is left out,
      // for a number with the wrong unit is worse than none.
      EXPECT_EQ(has_setpoint, end == End::kSuccess && tells_again) << moment;
      if (has_setpoint) {
        // Code 57 is percent, where the same amount of gas reads 2.00 instead of 40.00 % LEL. Unit
        // and number have to come from the same side of the change.
        EXPECT_EQ(get(ids::VAR_alarmSetpoint_1), get(ids::VAR_sensorUnits_1) == "57" ? "2.00" : "40.00") << moment;
      }
    }
  }
}

// A detector may tell the limits of its sensor in another unit than the readings, or say that they have none.
TEST_F(Transfer, TheUnitOfTheLimitsIsNotThatOfTheReadings) {
  for (const int unit : {57, 250}) {
    line_.change = [unit](std::uint16_t command, HartAnswer& answer) {
      // Byte 3 of this answer is the unit of the sensor's limits. 57 is percent, and 250 says that
      // there is no unit.
      if (command == 14) answer.data.at(3) = static_cast<std::uint8_t>(unit);
    };
    EXPECT_EQ(Upload().end, End::kSuccess);
    EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
    model_.GetCommunicationService().ReadParameter(ids::VAR_sensorUSL_1);
    for (const auto key : {kOfflineImage, kOnlineImage}) {
      const auto image = model_.GetParameters().GetVirtualMemory(key);
      // The unit from command 14 must not spill over to the reading. The limits keep their
      // numbers, and the minimum span shows no unit.
      EXPECT_EQ(image->GetPrimitiveParameter(ids::VAR_sensorValue_1).GetUnitText(), u"% LEL");
      EXPECT_EQ(image->GetPrimitiveParameter(ids::VAR_sensorUSL_1).GetEngineeringValue(), u"100.00");
      EXPECT_EQ(image->GetPrimitiveParameter(ids::VAR_sensorMinimumSpan_1).GetEngineeringValue(), u"10.00");
      EXPECT_EQ(image->GetPrimitiveParameter(ids::VAR_sensorMinimumSpan_1).GetUnitText(), u"");
    }
  }
}

TEST_F(Transfer, NothingIsLeftOfTheDetectorBefore) {
  Upload();
  // Another detector answers now, and it tells nothing of its second sensor. The values of the
  // first detector must not remain there, as they would look like those of the new one.
  line_.detector.SetDeviceId(7);
  line_.refuse = IsAboutSecondSensor;
  Upload();
  line_.refuse = nullptr;
  const auto saved = model_.GetPersistence().GetValue();
  Upload();
  // A complete upload lies between storing and loading. The stored data set must replace all of
  // it, also where it has no value itself.
  model_.GetPersistence().SetValue(saved);
  EXPECT_EQ(Offline()->GetPrimitiveParameter(ids::VAR_alarmSetpoint_2).GetEngineeringValue(), u"0.00");

  // Warning and alarm limit of one sensor, of which only the first gets a value. It is written
  // alone, and the detector keeps its 15 for the other.
  Enter(ids::VAR_warnSetpoint_2, u"5");
  Offline()->CommitEdit();
  Told();
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_THAT(Told(), Contains(AllOf(HasSubstr("Sensor 2 alarm setpoint (the data set has no value)"),
                                     Not(HasSubstr("Sensor 2 warning setpoint")))));
  EXPECT_EQ(Held(ids::VAR_warnSetpoint_2) + " " + Held(ids::VAR_alarmSetpoint_2), "5.00 15.00");
}

// The engineer uploads once more before he replaces the sensor.
TEST_F(Transfer, AnUploadLeavesTheSettingsOfASensorThatHasFailed) {
  const auto get = [&](ParameterId id) {
    const auto& value = Offline()->GetPrimitiveParameter(id);
    // Gives the value with its unit. For a value without a unit a blank remains at the end, hence
    // the "3 " in the cases.
    return Offline()->IsMissing(id) ? "missing" : ToUtf8(value.GetEngineeringValue() + u" " + value.GetUnitText());
  };
  const auto tells_units = [](std::uint16_t command) { return command == 1 || command == 3 || command == 9; };
  const struct {
    const char* now;  // what the detector tells of its first sensor
    // Says which commands the failed sensor still answers. Everything else that concerns it is
    // refused.
    std::function<bool(std::uint16_t command)> tells;
    std::function<void()> happen;
    const char* setpoint;
    const char* action;
  } cases[] = {
      {"nothing", [](auto) { return false; }, [] {}, "40.00 % LEL", "3 "},
      {"the same unit", tells_units, [] {}, "40.00 % LEL", "3 "},
      {"the same type", [](auto command) { return command == 129; }, [] {}, "40.00 % LEL", "3 "},
      {"another unit", tells_units, [&] { line_.detector.ChangeUnit(); }, "missing", "3 "},
  };
  for (const auto& [now, tells, happen, setpoint, action] : cases) {
    SCOPED_TRACE(now);
    Upload();
    happen();
    line_.refuse = [&, tells = tells](std::uint16_t command, std::span<const std::uint8_t> data) {
      // Commands above 128 name the sensor in their first byte. The other numbers are the
      // universal commands that also tell of the first sensor.
      const bool is_about_it = (command > 128 && !data.empty() && data[0] == 0) || command == 14 || command == 15 ||
                               command == 1 || command == 3 || command == 9;
      return is_about_it && !tells(command);
    };
    EXPECT_EQ(Upload().end, End::kSuccess);
    line_.refuse = nullptr;
    // The old limit stays as long as nothing speaks against its unit. Once the detector tells
    // another unit, the number would be wrong and is dropped. The action has no unit and stays in
    // all cases.
    EXPECT_EQ(get(ids::VAR_alarmSetpoint_1), setpoint);
    EXPECT_EQ(get(ids::VAR_alarmAction_1), action);
  }
}

// Somebody uses one data set for several detectors, or changes settings at the panel before the sensor fails.
TEST_F(Transfer, WhatAnUploadLeavesReachesNoDetectorUnasked) {
  // 41 40 00 00 is 12: the alarm limit of the second sensor, set without the data set.
  const std::vector<std::uint8_t> panel_sets_12 = {1, 1, 0x41, 0x40, 0, 0};
  // Writes the entry to a second detector and then brings back the first. The data set now belongs
  // to the second one, so an upload from the first may not keep values from it.
  const auto enter_for_another = [&] {
    Enter(ids::VAR_alarmSetpoint_2, u"49");
    Offline()->CommitEdit();
    line_.detector.SetDeviceId(7);
    Download();
    line_.detector.SetDeviceId(662316);
  };
  const auto lose_note = [&] {  // as in data sets of earlier versions
    const auto text = ToUtf8(model_.GetPersistence().GetValue());
    model_.GetPersistence().SetValue(
        FromUtf8(std::regex_replace(text, std::regex("<MetDevice.*</ItemsChecksum>"), "")));
  };
  const struct {
    std::function<void()> happen;
    const char* left;
  } cases[] = {{[] {}, "15.00"}, {lose_note, "15.00"}, {enter_for_another, "0.00"}};
  for (const auto& [happen, left] : cases) {
    SCOPED_TRACE(&left - &cases[0].left);
    // Sets the limit back to 15, which the case before had left at 12.
    line_.detector.Exchange(136, std::vector<std::uint8_t>{1, 1, 0x41, 0x70, 0, 0});
    Upload();
    happen();
    line_.detector.Exchange(136, panel_sets_12);
    line_.refuse = IsAboutSecondSensor;
    Told();
    Upload();
    // The data set counts as loaded from the device only in the last case, where nothing of the
    // old values is kept.
    EXPECT_EQ(Told().front() == "data set: allDataLoaded", *left == '0') << "what is left may differ from the device";
    line_.refuse = nullptr;
    EXPECT_EQ(Offline()->GetPrimitiveParameter(ids::VAR_alarmSetpoint_2).GetEngineeringValue(), FromUtf8(left));
    const auto request = model_.GetDownloadService().PrepareDownload(u"2");
    // Performed only once, unlike in Download, so the question stays without an answer. The 12
    // from the panel must still be there after it.
    const auto end = model_.GetDownloadService().PerformDownloadToDevice(*request).end;
    // Without a value left over there is no question, and the download simply does not touch this
    // limit.
    EXPECT_EQ(end == End::kAsks, *left != '0');
    EXPECT_EQ(Held(ids::VAR_alarmSetpoint_2), "12.00");
  }
}

TEST_F(Transfer, AWarningIsNoRefusal) {
  // In HART these response codes are warnings: the command was carried out. Each answer gets such
  // a code, and neither transfer may treat it as a refusal.
  for (const int code : {8, 14, 30, 112}) {
    line_.change = [code](std::uint16_t, HartAnswer& answer) {
      answer.response_code = static_cast<std::uint8_t>(code);
    };
    EXPECT_EQ(Upload().end, End::kSuccess);
    EXPECT_TRUE(IsCurrent(ids::VAR_alarmSetpoint_1));
    EXPECT_EQ(Download().end, End::kSuccess);
    // 42 20 00 00 is 40, the alarm limit that the upload brought.
    EXPECT_THAT(Written(), Contains("136:000142200000"));
    EXPECT_THAT(Told(), Not(Contains(StartsWith("error")))) << code;
  }
}

TEST_F(Transfer, ARefusedCommandIsNamedAtTheEnd) {
  line_.refuse = IsAboutSecondSensor;
  EXPECT_EQ(Upload().end, End::kSuccess);
  EXPECT_TRUE(IsCurrent(ids::VAR_alarmSetpoint_1));
  EXPECT_FALSE(IsCurrent(ids::VAR_alarmSetpoint_2));
  const auto told = Told();
  // The next check takes the second element, so the test has to stop here if there are fewer.
  ASSERT_EQ(told.size(), 4);
  EXPECT_THAT(told[1], AllOf(StartsWith("error: "), HasSubstr("Sensor 2 alarm setpoint"), Not(HasSubstr("Sensor 1"))));

  // The upload brought no values of the second sensor, so the download names them again and still
  // succeeds with the rest.
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_THAT(Told(), Contains(AllOf(StartsWith("error: "), HasSubstr("Sensor 2 alarm setpoint"))));
}

// A detector refuses a command as a whole. Its date was never set, and it refuses that date, too.
TEST_F(Transfer, ADownloadNamesOnlyWhatTheDetectorLacks) {
  const auto never_set = [](std::uint16_t command, HartAnswer& answer) {
    // The last three bytes of this answer are the date. Zeros there are no valid date, but the
    // data set takes them over with the upload.
    if (command == 13) std::fill(answer.data.end() - 3, answer.data.end(), 0);
  };
  line_.code = 9;
  // The last byte of the command is the year of the date. With a year of 0 the detector refuses
  // tag, descriptor and date together.
  line_.refuse = [](std::uint16_t command, auto data) { return command == 18 && data.back() == 0; };
  line_.change = never_set;
  Upload();
  Told();
  const auto download = [&] {
    Offline()->CommitEdit();
    const auto result = Download();
    EXPECT_EQ(result.end, End::kSuccess);
    auto told = Told();
    std::erase_if(told, [](const auto& text) { return !text.starts_with("error"); });
    return told;
  };
  EXPECT_THAT(download(), IsEmpty()) << "it has all values of this command";
  Enter(ids::tag, u"GD-9");
  // Of the three values in the refused command only the tag differs from the detector, so only the
  // tag is named.
  EXPECT_THAT(download(), ElementsAre(AllOf(HasSubstr(": Tag (The date is not valid)"), Not(HasSubstr(";")))));

  line_.change = nullptr;  // somebody has set the date
  // Now the detector holds a valid date, with which the tag gets through. The invalid date of the
  // data set is the only thing left to name.
  EXPECT_THAT(download(), ElementsAre(AllOf(HasSubstr(": Date (The date is not valid)"), Not(HasSubstr(";")))));
  EXPECT_EQ(Held(ids::tag), "GD-9");
  Enter(ids::date, u"2026-12-24");
  line_.code = 3;
  // The level begins at byte 4. For 5, which is 40 A0 00 00, byte 5 is A0, so just this level is
  // refused and the level of 4 is taken.
  line_.refuse = [](std::uint16_t command, auto data) { return command == 169 && data[5] == 0xA0; };
  Enter(ids::VAR_outputLevel_Cal, u"4");
  Enter(ids::VAR_outputLevel_Fault, u"5");  // 40A00000
  EXPECT_THAT(download(), ElementsAre(AllOf(HasSubstr("(The value is too large)"), Not(HasSubstr(";")))));
  EXPECT_EQ(Held(ids::date) + " " + Held(ids::VAR_outputLevel_Cal) + " " + Held(ids::VAR_outputLevel_Fault),
            "2026-12-24 4.00 2.00");
}

TEST_F(Transfer, ADownloadOfWhichTheDetectorTakesNothingHasFailed) {
  Upload();
  Enter(ids::VAR_alarmSetpoint_1, u"20");
  Offline()->CommitEdit();
  line_.code = 16;
  // The single new value is refused. That the detector already has all the others must not turn
  // this into a success.
  line_.refuse = [](std::uint16_t command, auto) { return IsWrite(command); };
  EXPECT_EQ(Download().end, End::kFailed) << "all other values were there before";
}

TEST_F(Transfer, ACancelledDownloadWritesNoMore) {
  Upload();
  for (const auto id : {ids::VAR_outputLevel_Cal, ids::VAR_outputLevel_Fault, ids::VAR_outputLevel_Setup}) {
    Enter(id, u"4.25");
  }
  Offline()->CommitEdit();
  line_.code = 3;
  line_.refuse = [&](std::uint16_t command, auto) {
    // Cancels in the middle of an exchange that is refused as well. The other levels must not go
    // out after that, so command 169 is counted once.
    if (command == 169) model_.GetDownloadService().Cancel(u"2");
    return command == 169;
  };
  EXPECT_EQ(Download().end, End::kCanceled);
  EXPECT_EQ(line_.CountOf("169:"), 1);

  // The detector refuses two limits. It takes the first of them when that goes out again, and the user cancels.
  line_.refuse = [&](std::uint16_t command, auto data) {
    if (command != 136 || data[0] == 0) return false;
    // The present request is already in the list. The first two are refused, one for each limit,
    // and the third is the warning limit on its second way.
    if (line_.CountOf("136:01") < 3) return true;
    model_.GetDownloadService().Cancel(u"2");
    return false;
  };
  Enter(ids::VAR_warnSetpoint_2, u"20");
  Enter(ids::VAR_alarmSetpoint_2, u"30");
  Offline()->CommitEdit();
  Told();
  EXPECT_EQ(Download().end, End::kCanceled);
  EXPECT_EQ(line_.CountOf("136:01"), 3);
  // One message has to say all three things: the user cancelled, the values written are not
  // confirmed, and the alarm limit was refused and did not go out again.
  EXPECT_THAT(Told(), Contains(AllOf(HasSubstr("it is not confirmed"), HasSubstr("was cancelled"),
                                     HasSubstr(": Sensor 2 alarm setpoint (The value is too large)"))));
}

TEST_F(Transfer, AnUploadFromADetectorThatRefusesEverythingLeavesTheDataSet) {
  Upload();
  const auto settings = Offline()->SaveBytes();
  line_.detector.SetDeviceId(7);
  line_.code = 16;
  // The detector still identifies itself and answers two more commands, so the connection seems
  // fine. Not one setting arrives.
  line_.refuse = [](std::uint16_t command, auto) { return command != 0 && command != 7 && command != 48; };
  Told();
  EXPECT_EQ(Upload().end, End::kFailed);
  EXPECT_THAT(Told(), Contains(HasSubstr("The device tells none of its values.")));
  // The data set keeps the values of the earlier detector, for an upload without any value must
  // not empty it.
  EXPECT_EQ(Offline()->SaveBytes(), settings);
}

TEST_F(Transfer, NoticesWhatOthersChangeMeanwhile) {
  const auto change_alarm_during = [&](int command) {
    line_.change = [this, command](std::uint16_t answered, HartAnswer&) {
      // Sets the alarm limit of the first sensor to 90, which is 42 B4 00 00. It goes straight to
      // the detector and so does not appear among the requests of the transfer.
      if (answered == command) line_.detector.Exchange(136, std::vector<std::uint8_t>{0, 1, 0x42, 0xB4, 0, 0});
    };
  };
  Upload();
  change_alarm_during(146);
  // An upload with values from before and after the change would be a mixture, so it fails as a
  // whole.
  EXPECT_EQ(Upload().end, End::kFailed);
  EXPECT_THAT(Told(), Contains(HasSubstr("Somebody changed settings")));

  change_alarm_during(178);  // before the download comes to the alarms
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(Held(ids::VAR_alarmSetpoint_1), "40.00");
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));

  // By the time of this command the limits are written. The 90 came later than the 40 of the
  // download, and is reported but not overwritten.
  change_alarm_during(22);
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_THAT(Written(), Contains(StartsWith("136:0000")));
  EXPECT_THAT(Told(), Contains(AllOf(HasSubstr(": Sensor 1 alarm setpoint (the device has another value)"),
                                     Not(HasSubstr(";")))));
  EXPECT_EQ(Held(ids::VAR_alarmSetpoint_1), "90.00") << "it is somebody else's";
}

TEST_F(Transfer, ADetectorThatCountsNoChangesKeepsThoseOfOthers) {
  line_.change = [this](std::uint16_t command, HartAnswer& answer) {
    // Somebody changes the action while the language is being written.
    if (command == 185) Truth(line_.detector).Set(ids::VAR_alarmAction_2, u"3");
    if (command != 0) return;
    // Cuts the answer before bytes 14 and 15, where the counter would be. The download can then
    // notice the change only by comparing values.
    answer.data.resize(12);
    answer.data[4] = 5;  // the revision
  };
  Enter(ids::VAR_alarmAction_2, u"5");
  Enter(ids::VAR_language, u"2");
  Offline()->CommitEdit();
  EXPECT_EQ(Download().end, End::kSuccess);
  line_.change = nullptr;
  // Each entry goes out once. Sending the action again would overwrite the 3 of the other person,
  // as nothing shows that it came later.
  EXPECT_THAT(Written(), UnorderedElementsAre("141:010105", "185:02"));
  EXPECT_THAT(Told(), Contains(AllOf(HasSubstr(": Sensor 2 alarm action (the device has another value)"),
                                     Not(HasSubstr(";")))));
  EXPECT_EQ(Held(ids::VAR_alarmAction_2) + Held(ids::VAR_language), "32");
}

TEST_F(Transfer, AnUploadEndsWhenTheDetectorRestarts) {
  line_.change = [&](std::uint16_t command, HartAnswer& answer) {
    // In HART this bit of the device status reports a cold start. Values read before and after it
    // need not belong together.
    if (command == 20) answer.device_status |= 0x20;
  };
  EXPECT_EQ(Upload().end, End::kFailed);
  EXPECT_THAT(Told(), Contains(HasSubstr("The device has restarted meanwhile.")));
}

TEST_F(Transfer, ADownloadEndsThoughSomebodyGoesOnChangingSettings) {
  Upload();
  Told();
  int changes = 0;
  line_.change = [&](std::uint16_t command, HartAnswer&) {
    // Each identification brings a new change of the language, so the counter never comes to rest.
    // The limit of 20 ends the test if the download would not give up by itself.
    if (command != 0 || ++changes > 20) return;
    line_.detector.Exchange(185, std::vector<std::uint8_t>{static_cast<std::uint8_t>(changes % 8)});
  };
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_LT(changes, 10);
  // The download succeeds, but the data set must not be marked as equal to the device while
  // changes go on.
  EXPECT_THAT(Told(),
              AllOf(Contains(HasSubstr("Somebody keeps changing settings")), Not(Contains("data set: allDataLoaded"))));
}

// The detector has the values, and only its last answers are damaged.
TEST_F(Transfer, ADownloadAsksAgainWhatItCouldNotConfirm) {
  for (const int damaged_answers : {1, 99}) {
    Upload();
    Told();
    int answers = 0;
    bool is_written = false;
    line_.change = [&](std::uint16_t command, HartAnswer& answer) {
      is_written = is_written || command == 19;  // the last command that writes
      // These answers carry the units. Cut to three bytes they tell none, and a limit without its
      // unit cannot be confirmed.
      if (is_written && (command == 1 || command == 3 || command == 9) && answers++ < damaged_answers)
        answer.data.resize(3);
    };
    EXPECT_EQ(Download().end, End::kSuccess);
    // Makes sure that the hook was reached at all, since the checks below would prove nothing
    // otherwise.
    EXPECT_GT(answers, 0);
    const auto named = Contains(HasSubstr("Sensor 1 alarm setpoint (not confirmed)"));
    if (damaged_answers == 1)
      EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
    else
      EXPECT_THAT(Told(), named);
    line_.change = nullptr;
  }
}

// All is written when the detector's answer to who it is gets damaged.
TEST_F(Transfer, ADownloadThatWroteEverythingSaysSo) {
  for (const int damaged_answers : {1, 99}) {
    Upload();
    Told();
    int answers = 0;
    bool is_written = false;
    line_.change = [&](std::uint16_t command, HartAnswer& answer) {
      is_written = is_written || command == 19;  // the last one
      // In HART a first status byte with its highest bit set reports a fault of the transmission
      // instead of a response code. Here that is 88, and the answer has no data.
      if (is_written && command == 0 && answers++ < damaged_answers) answer = {0x88, 0, {}};
    };
    const bool is_confirmed = damaged_answers == 1;
    EXPECT_EQ(Download().end, is_confirmed ? End::kSuccess : End::kFailed);
    EXPECT_GT(answers, 0);
    const auto told = Told();
    // Every write was answered, so the failure concerns only the confirmation. The message must
    // not claim that the detector lacks something.
    EXPECT_THAT(told, Not(Contains(HasSubstr("only a part"))));
    // The expected count is a yes or no used as a number: no error when the second answer confirms
    // the device, and exactly one when none does.
    EXPECT_EQ(std::ranges::count_if(told, [](const auto& text) { return text.starts_with("error"); }), !is_confirmed)
        << testing::PrintToString(told);
    line_.change = nullptr;
  }
}

TEST_F(Transfer, AnUploadAsksAgainWhatArrivedDamaged) {
  int answers = 0;
  line_.change = [&](std::uint16_t command, HartAnswer& answer) {
    // Only the first answer is damaged. The type must be read once more, and not be left without a
    // value.
    if (command == 129 && answers++ == 0) answer.data.resize(3);
  };
  Upload();
  EXPECT_FALSE(Offline()->IsMissing(model_.GetDevice().sensors[0].sensor_type)) << "it tells for what the limits are";
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
}

TEST_F(Transfer, AnAnswerThatIsNoneStopsNoUpload) {
  const std::function<void(HartAnswer&)> faults[] = {
      [](HartAnswer& answer) { answer.data.pop_back(); },
      [](HartAnswer& answer) { answer.data[0] = 1; },  // the answer is about the other sensor
  };
  for (const auto& fault : faults) {
    line_.change = [&](std::uint16_t command, HartAnswer& answer) {
      // Limits the fault to the answer about the first sensor. It is a byte too short in one case,
      // and speaks of the second sensor in the other.
      if (command == 138 && answer.data[0] == 0) fault(answer);
    };
    EXPECT_EQ(Upload().end, End::kSuccess);
    // The second sensor has its own good answer. The false one must not end the upload, and its
    // content must not be taken for either sensor.
    EXPECT_TRUE(IsCurrent(ids::VAR_spanValue_2));
    EXPECT_FALSE(IsCurrent(ids::VAR_spanValue_1));
    EXPECT_THAT(Told(), Contains(AllOf(StartsWith("error"), HasSubstr("ones: Sensor 1 span gas value"))));
  }
}

TEST_F(Transfer, ADataSetThatIsLoadedMeanwhileHindersNoDownload) {
  const auto saved = model_.GetPersistence().GetValue();
  Upload();
  Told();
  dtm_.on_notification = [&](NotificationCode code) {
    // The stored data set is from before the upload and has no values. It replaces the present one
    // in the middle of the download, which must go on with the values it started with.
    if (code == NotificationCode::kResponseCode) model_.GetPersistence().SetValue(saved);
  };
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_THAT(Written(), Contains("136:000142200000"));
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
}

// Of each telegram of an upload, and of each write of a download, two in a row get lost.
TEST_F(Transfer, GoesOnWhenTelegramsGetLost) {
  for (const auto lost : {Line::Lost::kRequest, Line::Lost::kAnswer}) {
    std::map<std::string, int> losses;
    auto use = TransactionDefinition::Use::kReads;
    line_.lose = [&](std::uint16_t command) {
      const bool is_meant = command != 0 && GetDetectorCommands().FindTransaction(command, 0)->use == use;
      // Counts by the whole text of the request. The first two sendings are lost and the third
      // passes, then it begins anew. The identification is left out, and "use" is changed later to
      // turn from reads to writes.
      return is_meant && losses[line_.requests.back()]++ % 3 < 2 ? lost : Line::Lost::kNothing;
    };
    EXPECT_EQ(Upload().end, End::kSuccess);
    use = TransactionDefinition::Use::kWrites;
    // Two setpoints, so that each download has a change of its own. After a lost answer the write
    // is repeated, and the counter of the detector must not look as if somebody else had been
    // there.
    for (const auto* setpoint : {"12.50", "13.50"}) {
      Enter(ids::VAR_alarmSetpoint_2, FromUtf8(setpoint));
      Offline()->CommitEdit();
      EXPECT_EQ(Download().end, End::kSuccess);
      EXPECT_EQ(question_, "") << "nobody else has changed anything";
      EXPECT_EQ(Held(ids::VAR_alarmSetpoint_2), setpoint);
    }
    line_.lose = nullptr;
    EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
  }
}

// A telegram of a download gets lost, and somebody changes another setting at this moment. The detector counts both
// changes alike.
TEST_F(Transfer, ALostTelegramHidesNoChangeOfOthers) {
  for (const auto lost : {Line::Lost::kRequest, Line::Lost::kAnswer}) {
    for (const bool has_changed : {false, true}) {
      SCOPED_TRACE(has_changed);
      // Picks a value that the detector does not have, so that the write is a real change in each
      // run.
      const auto value = Held(ids::VAR_relayZone) == "1" ? u"2" : u"1";
      // Starts each run with the data set of a new model, which knows no detector yet and holds no
      // other entries.
      model_.GetPersistence().SetValue(
          CHARTDeviceModel(GetDetectorDescription(), dtm_.Interfaces(), u"", u"").GetPersistence().GetValue());
      Enter(ids::VAR_relayZone, value);
      Offline()->CommitEdit();
      int writes = 0;
      line_.lose = [&](std::uint16_t command) {
        if (command != 171 || ++writes > 1) return Line::Lost::kNothing;
        // A change of another setting at the very moment of the loss. If the request was lost,
        // this change raises the counter just as the download's own write would have.
        if (has_changed) line_.detector.Exchange(185, std::vector<std::uint8_t>{3});
        return lost;
      };
      EXPECT_EQ(Download().end, End::kSuccess);
      EXPECT_THAT(Written(), Each(StartsWith("171:")));
      EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
      line_.lose = nullptr;
      EXPECT_EQ(Held(ids::VAR_relayZone), ToUtf8(value));
      Download();
      EXPECT_THAT(question_, has_changed ? HasSubstr("were changed") : HasSubstr(""));
      // The first download reports nothing, but the next one has to ask exactly when there was
      // such a change.
      EXPECT_EQ(question_.empty(), !has_changed);
    }
  }
}

// After the limit has gone out, somebody lowers it. At that moment a telegram gets lost, and later the detector.
TEST_F(Transfer, AnUnconfirmedDownloadKnowsNoChangeOfOthers) {
  Upload();
  bool is_lost = false;
  line_.lose = [&](std::uint16_t command) {
    // Loses only the first of these telegrams. The exchange sets the flag and gives its old value,
    // so the repeated one passes.
    if (command != 171 || std::exchange(is_lost, true)) return Line::Lost::kNothing;
    Truth(line_.detector).Set(ids::VAR_alarmSetpoint_1, u"20");
    return Line::Lost::kRequest;
  };
  line_.change = [&](std::uint16_t command, HartAnswer&) {
    // Command 138 only reads and comes after the writes. The detector vanishes there, and the
    // download never learns what it holds in the end.
    if (command == 138) line_.detector.SetGone(true);
  };
  EXPECT_EQ(Download().end, End::kFailed);
  EXPECT_TRUE(is_lost);
  line_.change = nullptr;
  line_.detector.SetGone(false);
  Download();
  // The change could not be told apart during the first download. The second one must therefore
  // ask, and not take the counter as its own work.
  EXPECT_THAT(question_, HasSubstr("were changed"));
}

TEST_F(Transfer, AWriteWithoutAnAnswerMayHaveReachedTheDetector) {
  Upload();
  int writes = 0;
  line_.code = 7;  // protected against changes, right after the detector has taken the first value
  // The first sending passes because nothing is counted yet. The hook for losses then counts it
  // and swallows the answer, so the repetition meets the protection.
  line_.refuse = [&](std::uint16_t command, std::span<const std::uint8_t>) { return command == 178 && writes > 0; };
  line_.lose = [&](std::uint16_t command) {
    return command == 178 && ++writes == 1 ? Line::Lost::kAnswer : Line::Lost::kNothing;
  };
  Told();
  EXPECT_EQ(Download().end, End::kFailed);
  // The refusal of the repetition does not mean that nothing was written: the first telegram had
  // reached the detector.
  EXPECT_THAT(Told(), Contains(HasSubstr("got only a part")));

  // A sensor refuses its settings all the time. That says nothing of the lost answer.
  line_.refuse = nullptr;
  Upload();
  line_.refuse = IsAboutSecondSensor;
  line_.code = 16;
  writes = 0;
  line_.lose = [&](std::uint16_t command) {
    return command == 185 && ++writes == 1 ? Line::Lost::kAnswer : Line::Lost::kNothing;
  };
  // The first download must settle what became of the lost write. If it did not, the second one
  // would ask about a change that was its own.
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(question_, "") << "nobody else has changed anything";
}

// The detector takes its time to store a long tag.
TEST_F(Transfer, ADownloadWaitsForADelayedAnswer) {
  Upload();
  Told();
  int answers = 0;
  line_.change = [&](std::uint16_t command, HartAnswer& answer) {
    // In HART 33 says that a delayed response has begun, and 34 that it is still running. The host
    // has to send the command again until the result comes: three such answers and then the real
    // one make four.
    if (command == 22 && ++answers < 4) answer = {static_cast<std::uint8_t>(answers == 1 ? 33 : 34), 0, {}};
  };
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(answers, 4);
  EXPECT_THAT(Told(), Not(Contains(StartsWith("error"))));
}

// Each reason ends both transfers at once, with one message.
TEST_F(Transfer, FailsWithTheReason) {
  Upload();
  const auto settings = Offline()->SaveBytes();
  struct Case {
    std::function<void()> begin;
    std::string reason;
    bool hinders_reading = true;
  };
  int requests = 0;
  // Gives a function that starts the fault: five requests pass and all later ones get this code.
  // So the transfer has begun before it meets the fault.
  const auto refuse_later = [&](std::uint8_t code) {
    return [&, code] {
      requests = 0;
      line_.code = code;
      line_.refuse = [&](std::uint16_t, std::span<const std::uint8_t>) { return ++requests > 5; };
    };
  };
  const Case cases[] = {
      {refuse_later(32), "The device stays busy."},
      {[&] { line_.detector.SetWriteProtected(true); },
       "Nothing can be transferred. The device is protected against changes.", false},
      {[&] {
         line_.code = 32;
         line_.refuse = [is_written = false](std::uint16_t command, auto) mutable {
           // The exchange gives the old state of the flag. Command 19 itself still passes, and
           // everything after it is refused, so all is written and nothing can be confirmed.
           return std::exchange(is_written, is_written || command == 19);  // the last command that writes
         };
       },
       "it is not confirmed that it has them. The device stays busy.", false},
      {[&] {
         requests = 0;
         line_.refuse = [&](std::uint16_t, std::span<const std::uint8_t>) {
           // From the fifth request on there is no answer any more.
           if (++requests == 5) line_.detector.SetGone(true);
           return false;
         };
       },
       "Communication error"},
  };
  for (const auto& [begin, reason, hinders_reading] : cases) {
    for (const bool is_upload : {true, false}) {
      // A protection against changes does not hinder an upload, so this case is tried with the
      // download only.
      if (is_upload && !hinders_reading) continue;
      begin();
      Told();
      const auto result = is_upload ? Upload() : Download();
      EXPECT_EQ(result.end, End::kFailed) << reason;
      auto told = Told();
      // Only a download marks the data set as possibly different from the device, since it may
      // have written something before it failed.
      EXPECT_EQ(std::erase(told, "data set: validModified"), is_upload ? 0 : 1) << "the device may have a part";
      ASSERT_FALSE(told.empty());
      EXPECT_THAT(told.front(), AllOf(StartsWith("error: "), HasSubstr(reason)));
      EXPECT_EQ(told.size(), is_upload ? 3 : 2) << "with what is published";
      EXPECT_EQ(told.back(), "data set: published");
      EXPECT_EQ(Offline()->SaveBytes(), settings);
      line_.refuse = nullptr;
      line_.detector.SetGone(false);
      line_.detector.SetWriteProtected(false);
    }
  }
  EXPECT_EQ(Upload().end, End::kSuccess);
}

TEST_F(Transfer, GoesOverOneConnection) {
  // Between two commands, another detector of the same type may take the place of the first.
  class Frame : public IDTMNotification {
   public:
    void SignalError(std::u16string_view text) override { error = ToUtf8(text); }
    void SignalProgress(std::u16string_view, std::uint16_t percent, bool) override {
      // Breaks the connection halfway through the upload. The upload must fail, and not open a new
      // connection and go on with whatever device answers there.
      if (percent == 50) channel->LoseConnection();
    }
    CommunicationChannel* channel = nullptr;
    std::string error;
  };
  Frame frame;
  frame.channel = &dtm_.Channel();
  auto interfaces = dtm_.Interfaces();
  interfaces.notification = &frame;
  CHARTDeviceModel model(GetDetectorDescription(), interfaces, u"Offline", u"Online");
  auto& upload = model.GetUploadService();
  EXPECT_EQ(upload.PerformUploadFromDevice(*upload.PrepareUpload(u"1")).end, End::kFailed);
  EXPECT_THAT(frame.error, HasSubstr("The connection was aborted"));
}

TEST_F(Transfer, NeedsTheExpectedDevice) {
  line_.detector.SetIdentity(1, 2, 3);
  EXPECT_EQ(Upload().end, End::kFailed);
  EXPECT_EQ(Download().end, End::kFailed);
  EXPECT_THAT(Told(), ElementsAre(HasSubstr("Another device"), HasSubstr("Another device")));
  // This model gets only the first of the interfaces. Its upload has to fail with a message and
  // must not wait for a channel.
  CHARTDeviceModel lonely(GetDetectorDescription(), {&dtm_}, u"", u"");
  EXPECT_EQ(lonely.GetUploadService().PerformUploadFromDevice(*lonely.GetUploadService().PrepareUpload(u"1")).end,
            End::kFailed);
  EXPECT_THAT(Told(), ElementsAre(HasSubstr("There is no connection")));
}

// Another detector may take the first one's place without a loss of the connection. Two device types number their
// devices independently.
TEST_F(Transfer, BelongsToOneDevice) {
  Clock::SetSpeed(1);  // else 30 seconds are soon over, and the device is identified again
  // The first exchange alters only the device id to 1. The second keeps the id 1 and alters the
  // type, so a comparison of ids alone would not notice it.
  const std::function<void()> exchanges[] = {[&] { line_.detector.SetDeviceId(1); },
                                             [&] { line_.detector.SetIdentity(227, 46, 1); }};
  for (const auto& exchange : exchanges) {
    model_.GetCommunicationService().ReadParameter(ids::tag);
    EXPECT_TRUE(IsCurrent(ids::tag));
    exchange();
    EXPECT_TRUE(model_.GetIdentificationService()->IsExpectedDeviceTypeConnected());
    // The type is an expected one in both cases, but the tag was read from another device and must
    // not count as current.
    EXPECT_FALSE(IsCurrent(ids::tag));
  }

  for (const bool is_refused : {true, false}) {
    for (const bool is_upload : {true, false}) {
      int identifications = 0;
      line_.change = [&](std::uint16_t command, HartAnswer& answer) {
        // Disturbs only the second identification, which is the one at the end of the transfer. It
        // is refused, or byte 11 of the answer gives another device id.
        if (command != 0 || ++identifications != 2) return;
        if (is_refused) answer = {kNotImplemented, 0, {}};
        if (!is_refused) answer.data[11] = 2;
      };
      EXPECT_EQ((is_upload ? Upload() : Download()).end, End::kFailed);
      EXPECT_THAT(Told(), Contains(HasSubstr("did not identify itself again")));
    }
  }
}

TEST_F(Transfer, ADetectorThatTakesThePlaceOfTheFirstGetsNothing) {
  Upload();
  Enter(ids::VAR_alarmSetpoint_1, u"49");
  Enter(ids::VAR_language, u"5");
  Offline()->CommitEdit();
  Told();
  line_.change = [&](std::uint16_t command, HartAnswer&) {
    if (command != 188) return;  // the gas tables and the units are written by then
    // The place is taken in the middle of the download, and the service is told to identify the
    // device again. Everything that comes after the units must be held back.
    line_.detector.SetDeviceId(1);
    model_.GetIdentificationService()->CheckAgain();
  };
  EXPECT_EQ(Download().end, End::kFailed);
  EXPECT_EQ(Held(ids::VAR_alarmSetpoint_1) + " " + Held(ids::VAR_language), "40.00 0");
  EXPECT_THAT(Told(), Contains(AllOf(HasSubstr("GD-4711"), HasSubstr("662316"), HasSubstr("got only a part"))));
}

TEST_F(Transfer, ACancelledRequestChangesNothingAndHindersNoOther) {
  Upload();
  Enter(ids::message, u"NOT YET APPLIED");
  const auto settings = Offline()->SaveBytes();
  auto& upload = model_.GetUploadService();
  // Empties the list of events, so that the exact sequence below belongs to this upload alone.
  Progress();
  line_.change = [&](std::uint16_t command, HartAnswer&) {
    if (command == 146) upload.Cancel(u"1");
  };
  EXPECT_EQ(Upload().end, End::kCanceled);
  // A cancelled upload still closes its progress with 99 and 100, or the display would remain
  // open.
  EXPECT_THAT(Progress(), ElementsAre("progress 0", "progress 0", "progress 1", "progress 99", "progress 100"));
  EXPECT_EQ(Offline()->SaveBytes(), settings);
  EXPECT_TRUE(Offline()->HasEditChanges());
  line_.change = nullptr;

  // No upload with this id is running any more. The call must not be kept for the next one that
  // uses the same id.
  upload.Cancel(u"1");  // too late
  EXPECT_EQ(Upload().end, End::kSuccess);

  const auto cancelled = upload.PrepareUpload(u"1");
  upload.Cancel(u"1");
  const auto same_id = upload.PrepareUpload(u"1");
  // A cancellation concerns the requests that exist with this id when it comes. The first is
  // cancelled, the second was prepared afterwards, and "2" fits neither.
  upload.Cancel(u"2");
  EXPECT_EQ(upload.PerformUploadFromDevice(*cancelled).end, End::kCanceled) << "before it began";
  EXPECT_EQ(upload.PerformUploadFromDevice(*same_id).end, End::kSuccess);
}

TEST_F(Transfer, AnUploadLeavesWhatIsNotYetApplied) {
  Upload();
  Enter(ids::message, u"NOT YET APPLIED");
  Enter(ids::VAR_alarmSetpoint_1, u"30");
  Enter(ids::VAR_alarmSetpoint_2, u"31");
  // Changes the unit of the first sensor only. The open edit of 30 was meant as % LEL and is
  // dropped, while the edits of the message and of the second sensor remain.
  line_.detector.ChangeUnit();
  EXPECT_EQ(Upload().end, End::kSuccess);
  EXPECT_THAT(Offline()->GetEditedIds(), UnorderedElementsAre(ids::message, ids::VAR_alarmSetpoint_2));
  EXPECT_EQ(Offline()->GetPrimitiveParameter(ids::VAR_alarmSetpoint_1).GetEngineeringValue(), u"2.00")
      << "nobody entered 30 percent by volume";
  Offline()->CommitEdit();
  EXPECT_EQ(Offline()->GetPrimitiveParameter(ids::message).GetEngineeringValue(), u"NOT YET APPLIED");
}

TEST_F(Transfer, ADownloadAsksBeforeItDropsEdits) {
  Upload();
  Enter(ids::message, u"NOT YET APPLIED");
  Told();
  // The default answer keeps the edits. There is then no request to perform, so a caller has to
  // test for null.
  EXPECT_EQ(model_.GetDownloadService().PrepareDownload(u"2"), nullptr) << "the user presses the default button";
  EXPECT_THAT(Told(), ElementsAre(StartsWith("dialog: Some changes")));
  EXPECT_TRUE(Offline()->HasEditChanges());
}

// Settings that somebody has changed at the detector since the last transfer are not overwritten without a question.
TEST_F(Transfer, ADownloadAsksWhenTheDataSetDoesNotKnowTheDevice) {
  std::uint8_t language = 0;
  // Each call sets a new language, since writing the present one again would not prove a change.
  const auto change_at_panel = [&] { line_.detector.Exchange(185, std::vector<std::uint8_t>{++language}); };
  const auto break_off = [this](const std::function<CTransferResult()>& transfer) {
    int requests = 0;
    line_.refuse = [&](std::uint16_t, std::span<const std::uint8_t>) {
      // The detector vanishes with the 30th request, when the transfer is under way but not
      // finished.
      if (++requests == 30) line_.detector.SetGone(true);
      return false;
    };
    EXPECT_EQ(transfer().end, End::kFailed);
    line_.refuse = nullptr;
    line_.detector.SetGone(false);
  };
  const std::string newer = "detector \"GD-4711\" with the device id 662316 were changed";
  // The cases build on each other. Each begins with the data set and detector that the one before
  // left, so their order must not be changed.
  const struct {
    std::function<void()> happen;
    std::string question;
  } cases[] = {
      {[this] { Enter(ids::VAR_relayZone, u"2"), Offline()->CommitEdit(); }, ""},  // the data set knows no detector yet
      {[] {}, ""},
      {change_at_panel, newer},
      {[] {}, ""},
      {[&] { change_at_panel(), Upload(); }, ""},
      {[&] { break_off([this] { return Download(); }); }, ""},
      {[&] { change_at_panel(), break_off([this] { return Upload(); }); }, newer},
      {[&] { change_at_panel(), model_.GetPersistence().SetValue(model_.GetPersistence().GetValue()); }, newer},
      {[this] { line_.detector.SetDeviceId(7); },
       "Another detector answers: \"GD-4711\" with the device id 7. The data set belongs to the one with the device id "
       "662316."},
      {[] {}, ""},
  };
  for (const auto& [happen, question] : cases) {
    SCOPED_TRACE(&question - &cases[0].question);
    happen();
    // Download agrees to the question. After that the data set knows the state of the detector,
    // and the next case without a change must ask nothing.
    EXPECT_EQ(Download().end, End::kSuccess);
    EXPECT_EQ(question_.empty(), question.empty()) << question_;
    EXPECT_THAT(question_, AllOf(HasSubstr(question), Not(HasSubstr("gets the tag"))));
  }

  Truth(line_.detector).Set(ids::tag, u"GD-8");
  Download();
  EXPECT_THAT(question_, HasSubstr("\"GD-8\" with the device id 7 were changed since the data set was last "
                                   "transferred.\nThe detector gets the tag \"GD-4711\".\n"));
  EXPECT_EQ(Held(ids::tag), "GD-4711");
  Enter(ids::tag, u"");
  Offline()->CommitEdit();
  Truth(line_.detector).Set(ids::tag, u"GD-8");
  Download();
  EXPECT_THAT(question_, HasSubstr("\nThe tag of the detector is erased.\n"));
  // The empty name comes second, because a long tag can only be reported as erased if the data set
  // had been given one before.
  for (const auto* name : {"Hall 2, north", ""}) {
    Enter(ids::longTag, FromUtf8(name));
    Offline()->CommitEdit();
    Truth(line_.detector).Set(ids::longTag, u"Hall 1");
    Download();
    EXPECT_THAT(question_, HasSubstr(*name ? "\nThe detector gets the long tag \"Hall 2, north\".\n"
                                           : "\nThe long tag of the detector is erased.\n"));
  }

  change_at_panel();
  const auto request = model_.GetDownloadService().PrepareDownload(u"2");
  const auto ask = [&] { return model_.GetDownloadService().PerformDownloadToDevice(*request).end; };
  EXPECT_EQ(ask(), End::kAsks);
  EXPECT_EQ(Held(ids::VAR_language), "5") << "before he has answered";
  // The consent covers only the state that the question spoke of. A further change makes it void,
  // and the same request asks once more.
  change_at_panel();
  EXPECT_EQ(ask(), End::kAsks) << "he has agreed to what was there before";
  EXPECT_EQ(ask(), End::kSuccess);
  // The panel has counted up to 6 by now. The data set still has the 2 of its last complete
  // upload, as the later one was broken off at 3, and this 2 is written.
  EXPECT_EQ(Held(ids::VAR_language), "2");
}

// The frame may write numbers as in French: 662 316.
TEST_F(Transfer, ADownloadKnowsItsDeviceInAnyLocale) {
  struct Blanks : std::numpunct<char> {
    char do_thousands_sep() const override { return ' '; }
    std::string do_grouping() const override { return "\3"; }
  };
  // Sets the new locale at once and keeps the earlier one in the deleter, which puts it back at
  // the end of the test. A shared_ptr runs its deleter for a null pointer as well.
  const std::shared_ptr<void> earlier(
      nullptr, [locale = std::locale::global({std::locale(), new Blanks})](void*) { std::locale::global(locale); });
  Enter(ids::VAR_relayZone, u"2");
  Offline()->CommitEdit();
  // The first download notes the device id in the data set. Written with a blank as "662 316", it
  // could not be read back as the same number.
  Download();
  EXPECT_EQ(question_, "");
  line_.detector.SetDeviceId(7);
  Download();
  EXPECT_THAT(question_, HasSubstr("Another detector answers: \"GD-4711\" with the device id 7."));
}

// With the sensor switched off, the detector would no longer watch for gas, and somebody may have switched the sensor
// on since.
TEST_F(Transfer, ADownloadAsksBeforeItSwitchesASensorOff) {
  const auto switch_at_panel = [this](std::uint8_t sensor, std::uint8_t on) {
    line_.detector.Exchange(181, std::vector<std::uint8_t>{sensor, on});
  };
  const auto enter = [this](ParameterId id, std::u16string_view text) {
    Enter(id, text);
    Offline()->CommitEdit();
  };
  const auto first = HasSubstr("Sensor 1 will be switched off"), second = HasSubstr("Sensor 2 will be switched off");
  const auto newer = HasSubstr("\"GD-4711\" with the device id 662316 were changed");
  // These cases follow one another as well. A question is due when the switch differs from the
  // detector, and also when the detector refuses command 161 and so does not tell whether its
  // first sensor is on.
  const struct {
    std::function<void()> happen;
    testing::Matcher<std::string> question;
  } cases[] = {
      {[&] { enter(ids::VAR_sensorEnable_1, u"0"); }, AllOf(first, HasSubstr("id 662316"), Not(second))},
      {[] {}, IsEmpty()},
      {[&] { switch_at_panel(0, 1); }, AllOf(first, newer)},
      {[&] { enter(ids::VAR_sensorEnable_2, u"0"); }, AllOf(second, Not(first))},
      {[this] { line_.refuse = [](auto command, auto data) { return command == 161 && data[0] == 0; }; },
       AllOf(first, Not(second))},
      {[&] { line_.refuse = nullptr, enter(ids::VAR_sensorEnable_1, u"1"); }, IsEmpty()},
  };
  for (const auto& [happen, question] : cases) {
    happen();
    EXPECT_EQ(Download().end, End::kSuccess);
    EXPECT_THAT(question_, question);
  }
  // Sensor 1 was switched on again by the last entry, and sensor 2 stays off as agreed.
  EXPECT_EQ(Held(ids::VAR_sensorEnable_1) + Held(ids::VAR_sensorEnable_2), "10");
}

// The settings of the data set, such as the span gas, would take part in the calibration.
TEST_F(Transfer, ADownloadAsksWhileASensorIsInCalibration) {
  Upload();
  // Puts the first sensor into calibration without the model knowing of it.
  line_.detector.Exchange(192, std::vector<std::uint8_t>{0, 4});
  Clock::Sleep(std::chrono::seconds(30));
  for (int i = 0; i < 4; ++i) model_.GetMethods().FollowSensors();
  model_.GetMethods().UpdateWarnings();
  const auto warning = ToUtf8(model_.GetMethods().GetWarning());
  EXPECT_THAT(warning, HasSubstr("Sensor 1"));
  EXPECT_EQ(Download().end, End::kSuccess);
  // The warning stands first in the question, in the same words as in the windows.
  EXPECT_THAT(question_, StartsWith(warning + "\n\nThe data set goes to the detector"));
  line_.detector.Exchange(193, std::vector<std::uint8_t>{0});
  // The time passes without a call to FollowSensors. The old warning is still there, so the
  // download has to look for itself whether the calibration is over.
  Clock::Sleep(std::chrono::seconds(30));  // no window is open
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_EQ(question_, "");
}

// The user has agreed to the switching off. Other changes that somebody makes before the answer comes need no second
// question.
TEST_F(Transfer, ADownloadAsksOnceWhetherItMaySwitchASensorOff) {
  Enter(ids::VAR_sensorEnable_1, u"0");
  Offline()->CommitEdit();
  const auto request = model_.GetDownloadService().PrepareDownload(u"2");
  const auto ask = [&] { return model_.GetDownloadService().PerformDownloadToDevice(*request).end; };
  EXPECT_EQ(ask(), End::kAsks);
  EXPECT_EQ(Held(ids::VAR_sensorEnable_1), "1") << "before he has answered";
  // A change of the language between question and answer. The consent to switching off remains
  // valid, unlike a consent to overwriting what others changed.
  line_.detector.Exchange(185, std::vector<std::uint8_t>{3});
  EXPECT_EQ(ask(), End::kSuccess);
  EXPECT_EQ(Held(ids::VAR_sensorEnable_1), "0");
}

// Who reads the same question each time soon reads none any more.
TEST_F(Transfer, ADownloadLeavesTheSwitchOfASensorThatWasTakenOut) {
  const auto switch_at_panel = [this](std::uint8_t on) {
    line_.detector.Exchange(181, std::vector<std::uint8_t>{1, on});
  };
  switch_at_panel(0);
  Upload();
  line_.refuse = IsAboutSecondSensor;
  // The detector no longer answers for the second sensor, so the data set keeps the 0 of the
  // upload before. It is a leftover and nobody's wish.
  Upload();
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_THAT(question_, IsEmpty());
  line_.refuse = nullptr;
  switch_at_panel(1);
  EXPECT_EQ(Download().end, End::kSuccess);
  EXPECT_THAT(question_, Not(HasSubstr("switched off")));
  // The new sensor was switched on at the panel. The leftover 0 must neither raise a question nor
  // turn this sensor off.
  EXPECT_EQ(Held(ids::VAR_sensorEnable_2), "1");
}

// The frame may store the data set at any time.
TEST_F(Transfer, ADataSetIsStoredWithTheDeviceOfItsValues) {
  std::set<std::u16string> stored;
  std::atomic<bool> is_over = false;
  Upload();
  // Stores as often as it can while the uploads run, to catch a moment at which the note of the
  // device and the values do not match. The set keeps equal texts once.
  Thread frame([&] {
    while (!is_over) stored.insert(model_.GetPersistence().GetValue());
  });
  for (std::uint32_t device = 1; device <= 30; ++device) {
    line_.detector.SetDeviceId(device);
    Upload();
  }
  is_over = true;
  // The set is filled by the other thread without a lock, so it may be read only after that thread
  // has ended.
  Wait::For(frame, Clock::kForever);
  for (const auto& text : stored) {
    model_.GetPersistence().SetValue(text);
    const auto met = CDeviceState::Read(model_.GetPersistence().GetAdditionalData(u"MetDevice")->GetValue());
    ASSERT_TRUE(met);
    // The id in the note and the id among the values must name the same detector in each stored
    // text, even in the middle of an upload.
    EXPECT_EQ(met->device_id, ReadDeviceId(model_.GetDevice(), *Offline()));
  }
}

// The user agrees to the download to one detector. Before the download begins, another detector takes its place.
TEST_F(Transfer, ADownloadNeedsTheAnswerAboutItsOwnDevice) {
  constexpr std::uint32_t kOwn = 662316, kOther = 7;
  Upload();
  Enter(ids::VAR_language, u"5");
  Offline()->CommitEdit();
  auto& download = model_.GetDownloadService();
  const auto ask = [&](CTransferRequest& request) { return download.PerformDownloadToDevice(request).end; };
  // Tries two devices after the question: the one that the data set belongs to, and one that is
  // new. The consent was for device 7, so even the data set's own device gets nothing.
  for (const auto next : {kOwn, kOther + 1}) {
    line_.detector.SetDeviceId(kOther);
    const auto request = download.PrepareDownload(u"2");
    EXPECT_EQ(ask(*request), End::kAsks);
    line_.detector.SetDeviceId(next);
    EXPECT_EQ(ask(*request), End::kFailed) << next;
    EXPECT_EQ(Held(ids::VAR_language), "0") << next;
  }

  line_.detector.SetDeviceId(kOther);
  const auto cancelled = download.PrepareDownload(u"2");
  EXPECT_EQ(ask(*cancelled), End::kAsks);
  download.Cancel(u"2");
  EXPECT_EQ(ask(*cancelled), End::kCanceled);
  // Neither the cancelled consent nor the question itself may count as a transfer. A new request
  // has to ask again.
  EXPECT_EQ(ask(*download.PrepareDownload(u"2")), End::kAsks) << "it has got nothing yet";
}

// No question is needed for a data set of an earlier version, nor for a device that counts only writes of new values as
// changes.
TEST_F(Transfer, ADownloadAsksNothingWithoutNeed) {
  Upload();
  const auto text = ToUtf8(model_.GetPersistence().GetValue());
  CHARTDeviceModel next(GetDetectorDescription(), dtm_.Interfaces(), u"Offline", u"Online");
  // Removes the note of the device from the stored text, as a data set of an earlier version has
  // none.
  next.GetPersistence().SetValue(FromUtf8(std::regex_replace(text, std::regex("<MetDevice.*</ItemsChecksum>"), "")));
  line_.change = [](std::uint16_t command, HartAnswer& answer) {
    // Holds the low byte of the counter still, so the writes of the download do not raise it. The
    // second pass must not take this for a change by others.
    if (command == 0) answer.data.at(15) = 17;
  };
  auto& download = next.GetDownloadService();
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(download.PerformDownloadToDevice(*download.PrepareDownload(u"2")).end, End::kSuccess);
  }
  line_.change = nullptr;
  // Now the counter shows its real value, which differs from the 17 that was noted. That looks
  // like a change, so this download asks.
  EXPECT_EQ(download.PerformDownloadToDevice(*download.PrepareDownload(u"2")).end, End::kAsks);

  auto interfaces = dtm_.Interfaces();
  interfaces.user_dialog = nullptr;  // the frame asks nobody
  CHARTDeviceModel lonely(GetDetectorDescription(), interfaces, u"Offline", u"Online");
  // The data set comes from the model that has just asked, so the same reason for a question
  // exists here.
  lonely.GetPersistence().SetValue(next.GetPersistence().GetValue());
  Told();
  auto& forced = lonely.GetDownloadService();
  EXPECT_EQ(forced.PerformDownloadToDevice(*forced.PrepareDownload(u"2")).end, End::kSuccess);
  // With nobody to ask, the download goes ahead, and the text of the question is told as an error
  // instead.
  EXPECT_THAT(Told(), Contains(AllOf(StartsWith("error"), HasSubstr("were changed"))));
}

TEST_F(Transfer, AConsistentReadingTellsWhatShows) {
  auto& service = model_.GetConsistencyService();
  const auto notifications = [&] {
    std::string codes;
    for (const auto& event : dtm_.TakeEvents()) {
      // Cuts off the first four letters: "all 142 success" becomes "142 success", and "error:
      // busy" becomes "r: busy". This explains the odd text further down.
      if (event.starts_with("all 14") || event.starts_with("error")) codes += event.substr(4) + "; ";
    }
    return codes;
  };
  service.Abort();  // nothing to abort
  EXPECT_EQ(service.CreateConsistentOnlineDataSet(), End::kSuccess);
  // 141 marks the beginning, 140 carries the progress in percent, and 142 ends the reading with
  // its result.
  EXPECT_EQ(notifications(), "141 ; 140 0; 140 50; 140 100; 140 100; 142 success; ");
  EXPECT_TRUE(service.IsConsistent());
  EXPECT_TRUE(Online()->GetPrimitiveParameter(ids::VAR_adcSlopeSource_1).IsVisible());
  dtm_.Channel().LoseConnection();
  EXPECT_FALSE(service.IsConsistent());
  EXPECT_EQ(service.CreateConsistentOnlineDataSet(), End::kSuccess);
  dtm_.TakeEvents();

  // Aborts at each answer. The progress still goes to 100, but the result is "canceled".
  line_.change = [&](std::uint16_t, HartAnswer&) { service.Abort(); };
  EXPECT_EQ(service.CreateConsistentOnlineDataSet(), End::kCanceled);
  EXPECT_EQ(notifications(), "141 ; 140 0; 140 50; 140 100; 142 canceled; ");
  line_.change = nullptr;
  line_.detector.SetGone(true);
  EXPECT_EQ(service.CreateConsistentOnlineDataSet(), End::kFailed);
  EXPECT_EQ(notifications(), "141 ; 140 0; 140 100; 142 error; ") << "who keeps the link tells the user";
  EXPECT_EQ(service.CreateConsistentOnlineDataSet(), End::kFailed);
  // A second failure in a row is not told again. After it a success sends just its result, without
  // the beginning and the progress.
  EXPECT_EQ(notifications(), "");
  EXPECT_FALSE(service.IsConsistent());
  line_.detector.SetGone(false);
  EXPECT_EQ(service.CreateConsistentOnlineDataSet(), End::kSuccess);
  EXPECT_EQ(notifications(), "142 success; ");
  service.Fail(u"busy");
  EXPECT_EQ(notifications(), "r: busy; 142 error; ");
  // The first call tells that the data are consistent again after the failure. The second has
  // nothing new to tell and stays silent.
  for (const auto* news : {"142 success; ", ""}) {
    service.CheckConsistent();  // as after an upload
    EXPECT_EQ(notifications(), news);
  }
  service.ResetConsistent();
  service.CheckConsistent();
  // After a reset the result is told once more, although the data have not changed.
  EXPECT_EQ(notifications(), "142 success; ") << "a window that waits could not ask for it";

  EXPECT_FALSE(IsCurrent(ids::VAR_alarmSetpoint_1));
  // The selector decides what is read. The alarm limit is not in the list that was used up to
  // here, and becomes current only with this one.
  service.SetReadListSelector(1);
  EXPECT_EQ(service.CreateConsistentOnlineDataSet(), End::kSuccess);
  EXPECT_TRUE(IsCurrent(ids::VAR_alarmSetpoint_1));
}

}  // namespace dtm
