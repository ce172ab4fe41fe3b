/*
 * Runs the detector's methods to their end against a simulated detector, and checks what goes over
 * the wire, what the pages say and what the user is told. Engineer stands at both ends: it answers
 * the requests of the device model and presses OK on its pages. Requests and pages go into one
 * list in the order in which they come, and a hook after each entry lets a test cancel, break the
 * link or change the detector at just that moment. The fixture builds the model around the
 * engineer, starts a method by name and trims the list for comparison. Time runs faster than real
 * time, so tests that depend on what happens in between set the speed themselves.
 */
#include <bit>
#include <gmock/gmock.h>

#include "DeviceModel/HARTDeviceModel.h"
#include "DtmSpecific/CommandTable.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/ParameterIds.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth_test.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"
#include "platform/Format.h"
#include "platform/System.h"

namespace dtm {

using testing::_;
using testing::AnyOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;
using testing::StrEq;

namespace {

constexpr auto kWarning =
    "This affects the calibration of the sensor, which may not watch for gas meanwhile. Make sure that the area is "
    "watched by other means.";
// Run cuts pages where this begins, so the expected texts can leave it out.
constexpr auto kHint = "\nOnly in operating mode 1 does the sensor watch for gas.";

// An engineer at a control, and the link to his detector. What passes stands in one list: "192:0004" for a request, and
// the text of each page. He makes his choices one after another, and presses OK.
class Engineer : public IHartDevice, public DtmStandIn {
 public:
  // The other base gets a reference to the first one. IHartDevice stands first in the list of
  // bases, so it is constructed by then.
  Engineer() : DtmStandIn(static_cast<IHartDevice&>(*this)) {}

  // The entry is made before the request is answered. What on_step does at this entry therefore
  // already holds for this very request: it may clear a refusal, or change the detector that is
  // going to answer.
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    // As time passes, the DTM asks now and then who answers. These requests are left out.
    if (command != 0) Pass(std::to_string(command) + ":" + ToUtf8(CConversions::ByteArrayToString(data)));
    // A refused command reaches neither the link nor the detector, so the detector's state stays
    // as it was. The answer has a code and no data.
    if (const auto code = refused.find(command); code != refused.end()) return HartAnswer{code->second, 0, {}};
    auto answer = link ? link(command, data) : detector.Exchange(command, data);
    // Only a mode that gets through with both its bytes is noted. So this is what the DTM can
    // know, which may differ from what the sensor does: CheckThatTheUserKnows needs that
    // difference.
    if (command == 158 && answer && answer->data.size() == 2) told_modes[data[0]] = answer->data[1];
    return answer;
  }

  // A closed control is one of the ways to end a method, so tests clear is_open while a method
  // runs.
  bool HasControl(std::u16string_view name) const override { return is_open && name == u"Online"; }
  // Pages are answered from within the notification, so no thread is needed for the user. What
  // belongs to other controls is left out of the list.
  void NotifyControl(std::u16string_view control, NotificationCode code, std::u16string_view text) override {
    if (control != u"Online") return;
    if (code == NotificationCode::kMethodEnded) Pass("end");
    if (code == NotificationCode::kMethodPage) Answer(XmlDocument::FromText(text));
  }

  SimulatedDetector detector;
  std::map<std::uint16_t, std::uint8_t> refused;  // commands with their response codes
  std::function<std::optional<HartAnswer>(std::uint16_t command, std::span<const std::uint8_t> request)> link;
  // The step is the length of the list, so the first entry is step 1. That is the raw list, in
  // which the first page still stands, unlike in the result of Run.
  std::function<void(std::size_t step)> on_step;  // called after each entry of the list
  std::atomic<bool> is_open = true;               // the control
  int told_modes[2] = {1, 1};                     // of the sensors, as they have come through
  bool is_waiting = false;                        // for what comes after the latest page
  COperations* operations = nullptr;
  // Used up from the front, one for each page that asks for a value.
  std::vector<std::string> choices;
  std::vector<std::string> passed;

 private:
  // The hook comes last, when the entry is in the list already, so it can look at passed.back().
  void Pass(std::string what) {
    passed.push_back(std::move(what));
    if (on_step) on_step(passed.size());
  }

  void Answer(const XmlDocument& page) {
    // Choices and entries have their text beside them.
    auto label = page.Select(u"//ControlData/@label").Text();
    // A page with a list of options has its label at another place than a page with plain text.
    if (label.empty()) label = page.Select(u"//FdtComboBoxControl/@label").Text();
    // This page makes no entry, as its coming depends on time. The flag tells a test that no page
    // with a cancel for an earlier step is left while a command is on its way.
    is_waiting = label == u"Please wait";
    if (is_waiting) return;
    Pass(ToUtf8(label));
    // A page without an OK button goes on by itself after its delay, and an answer to it is not
    // wanted.
    if (!page.Select(u"//FdtButtonControl[@tag='ok']")) return;
    // When no choice is left, the page goes back with the value that it came with. So a case
    // without choices accepts what the method offers, as the action that the detector has.
    if (auto value = page.Select(u"//Response/Value/@value"); value && !choices.empty()) {
      value.SetText(FromUtf8(choices.front()));
      choices.erase(choices.begin());
    }
    operations->SetMethodResponse(page.Xml());
  }
};

class Methods : public testing::Test {
 protected:
  static constexpr double kFastest = 20000;  // of the clock

  // The texts have to be there before a method shows a page, and the operations before the
  // engineer can answer one. The connection is made here, so that the requests for it do not fall
  // into the first method of a test.
  Methods() {
    GetLanguageSupport().SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
    Clock::SetSpeed(1000);
    engineer_.operations = &model_.GetMethods();
    model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
  }
  // The speed of the clock and the texts belong to the whole process. Without this, the next test
  // would begin with what this one has left.
  ~Methods() override {
    Clock::SetSpeed(1);
    GetLanguageSupport().Clear();
  }

  // Returns what the user is told of the device that answers next.
  std::vector<std::string> Reconnect() {
    // The events of the connection itself are thrown away. What remains is only what
    // UpdateWarnings finds to say about the detector that answers now.
    engineer_.Channel().LoseConnection();
    model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
    engineer_.TakeEvents();
    engineer_.operations->UpdateWarnings();
    return engineer_.TakeEvents();
  }

  // Does what each reading of a window does, whatever its view shows.
  void FollowSensors(int readings) {
    // A reading takes two seconds of the clock, so 5 readings are 10 seconds, and 20 are 40
    // seconds. That matters, as the sensors are asked only now and then.
    for (; readings > 0; --readings) {
      engineer_.operations->FollowSensors();
      engineer_.operations->UpdateWarnings();
      Clock::Sleep(std::chrono::seconds(2));
    }
  }
  std::string GetWarning() const { return ToUtf8(engineer_.operations->GetWarning()); }

  // Returns what passed after the first page. Of a page that is shown again each second, only the first is kept.
  std::vector<std::string> Run(std::u16string_view name, std::vector<std::string> choices = {}) {
    // What an earlier run or the preparation has left must not count for this method, neither its
    // entries nor its events.
    engineer_.passed.clear();
    engineer_.TakeEvents();
    engineer_.choices = std::move(choices);
    const auto methods = GetDetectorDescription().methods;
    // StartMethod comes back when the method has ended, so the list is complete below. The result
    // tells whether the method came to its normal end.
    has_succeeded_ =
        engineer_.operations->StartMethod(std::ranges::find(methods, name, &MethodDefinition::name)->id, u"Online");
    std::vector<std::string> passed;
    for (auto text : engineer_.passed) {
      // Cuts the text at whichever of these comes first: the countdown, which changes each second,
      // the part after an empty line, and the hint about mode 1. What is not found leaves the
      // length as it is.
      for (const auto* last_line : {"\nDelay for ", "\n\n", kHint})
        text.resize(std::min(text.size(), text.find(last_line)));
      std::ranges::replace(text, '\n', '/');
      // Equal pages in a row are one page that was shown again. Equal requests are separate
      // sendings and all stay, so that tests can count them: 31 times "139:" remains 31.
      if (passed.empty() || passed.back() != text || std::isdigit(text[0])) passed.push_back(text);
    }
    passed.erase(passed.begin());
    return passed;
  }

  // Lets the sensors that the method works on wait for the next step of their calibration, and the others measure.
  void PrepareFor(std::u16string_view method) {
    // All this goes straight to the detector, so the list shows nothing of it and the DTM has not
    // been told.
    const bool ends = method == u"METHOD_Calibrate_Abort";
    for (std::uint8_t sensor = 0; sensor < 2; ++sensor) {
      // Any calibration from before is ended first, so each sensor begins from the same state,
      // whatever the method before it has done.
      engineer_.detector.Exchange(193, std::array{sensor});
      if (ends || method == (sensor == 0 ? u"METHOD_Calibrate_Step1" : u"METHOD_Calibrate_Step2")) {
        // Begins calibration mode 4, the guided one. After the 13 seconds below, the sensor is in
        // mode 6 and waits for its engineer. For METHOD_Calibrate_Step2, that holds for sensor 2,
        // while sensor 1 measures.
        engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{sensor, 4});
      }
    }
    Clock::Sleep(std::chrono::seconds(13));
  }
  // Makes the first sensor tell this operating mode, whatever is done to it.
  void LetSensorTell(const std::uint8_t& mode) {
    // The link keeps a reference to the mode. A test changes its own variable to change what the
    // sensor tells, so that variable has to live as long as the link is used.
    engineer_.link = [this, &mode](std::uint16_t command, std::span<const std::uint8_t> request) {
      auto answer = *engineer_.detector.Exchange(command, request);
      if (command == 158 && request[0] == 0) answer.data[1] = mode;
      return answer;
    };
  }
  // A method that began its work names each sensor that does not measure, however it ended, unless nobody can know.
  void CheckThatTheUserKnows() {
    // A method that ended before its first request has learned nothing about the sensors, and owes
    // no warning.
    if (std::ranges::none_of(engineer_.passed, IsRequest)) return;
    const auto events = engineer_.TakeEvents();
    for (std::uint8_t sensor = 0; sensor < 2; ++sensor) {
      const auto name = "Sensor " + std::to_string(sensor + 1);
      const auto is_named = Contains(StartsWith("error: " + name + " may not be measuring"));
      const auto is_start = StartsWith("192:0" + std::to_string(sensor));
      // A sensor that is off watches for no gas, whatever its mode says. So neither an event nor a
      // page may say that it measures again. A warning is asked for below only if this method
      // began a calibration there.
      if (engineer_.detector.Exchange(161, std::array{sensor})->data[1] == 0) {
        const auto is_said_to_measure = Contains(HasSubstr(name + " measures again"));
        EXPECT_THAT(events, Not(is_said_to_measure)) << "it is switched off";
        EXPECT_THAT(engineer_.passed, Not(is_said_to_measure)) << "it is switched off";
        if (!testing::Value(engineer_.passed, Contains(is_start))) continue;  // somebody else's calibration
      }
      // The user can be warned only of what the DTM may know: either the last mode that came
      // through was not 1, or the method itself sent a start or a next step for this sensor. A
      // sensor that somebody else took into calibration after its last answer is left out.
      const bool can_know =
          engineer_.told_modes[sensor] != 1 ||
          testing::Value(engineer_.passed, Contains(testing::AnyOf(is_start, "194:0" + std::to_string(sensor))));
      // The detector itself says what is true here, not the answers that came over the disturbed
      // link. The warning has to come as an event, and also to stay in all windows.
      if (!engineer_.detector.Measures(sensor)) {
        if (!can_know) continue;
        EXPECT_THAT(events, is_named);
        EXPECT_THAT(ToUtf8(engineer_.operations->GetWarning()), HasSubstr(name + " may not be measuring"));
      } else if (has_succeeded_) {
        EXPECT_THAT(events, Not(is_named));
      }
    }
  }
  // All windows warn of each sensor that does not watch for gas, and of no other.
  void CheckThatWindowsWarn() {
    for (std::uint8_t sensor = 0; sensor < 2; ++sensor) {
      // Only a sensor that is switched on and measures may go without a warning. Off, in
      // calibration or both, it needs one.
      const auto is_right = [&] {
        const bool is_warned = GetWarning().find("Sensor " + std::to_string(sensor + 1)) != std::string::npos;
        const bool is_on = engineer_.detector.Exchange(161, std::array{sensor})->data[1] != 0;
        return is_warned == !(is_on && engineer_.detector.Measures(sensor));
      };
      // At least two rounds of 10 seconds pass, so that a warning which is right only by chance at
      // the beginning does not count. After that, the first right state ends the loop, and after
      // 20 rounds the test gives up.
      for (int round = 0; round < 20 && (round < 2 || !is_right()); ++round) {
        if (round == 10) Clock::SetSpeed(200);  // a slow machine has asked about the same sensor again and again
        FollowSensors(5);
      }
      // The speed may have been lowered in the loop, and the runs that follow are meant to be
      // fast.
      Clock::SetSpeed(kFastest);
      EXPECT_TRUE(is_right()) << "sensor " << sensor + 1 << ": " << GetWarning();
    }
  }
  // Requests begin with the number of their command, and the pages of these methods with a letter.
  static bool IsRequest(const std::string& passed) { return std::isdigit(passed[0]); }

  // The order counts: the model takes its interfaces from the engineer, so the engineer is
  // constructed before it and destroyed after it.
  LogCapture log_;
  Engineer engineer_;
  CHARTDeviceModel model_{GetDetectorDescription(), engineer_.Interfaces(), u"Offline", u"Online"};
  bool has_succeeded_ = false;
};

}  // namespace

// Bytes on the wire and pages, to the end of each method. The detector tells a new reading each time.
TEST_F(Methods, DoWhatTheyAreFor) {
  std::vector<std::uint8_t> modes;  // the modes that the detector tells, one after another
  std::size_t polls = 0;
  float reading = 0;
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    auto answer = *engineer_.detector.Exchange(command, request);
    // The modes come one after another and then from the beginning: with 5, 9, 1, the abort sees
    // sensor 1 reach mode 1 at its third question, and sensor 2 starts with 5 again. A method that
    // asks for the mode needs at least one entry here, as the remainder of a division by zero is
    // undefined.
    if (command == 158) answer.data[1] = modes.at(polls++ % modes.size());
    // Day, month and year since 1900: 3, 2, 126 is 2026-02-03, and the second date is two days
    // later.
    if (command == 134) answer.data = {request[0], 3, 2, 126, 5, 2, 126};
    if (command != 9) return answer;
    // Each answer is 2.5 higher than the one before, so the pages show 2.50, 5.00, 7.50 and so on.
    // A page that repeated an old reading would stand out.
    const auto bits = std::bit_cast<std::uint32_t>(reading += 2.5F);
    // After one byte of status, the answer has slots of eight bytes: the code of the variable
    // first, its unit two bytes later, and its value from the fourth byte on, highest byte first.
    // Slots for another variable than the first one stay as they are.
    for (std::size_t slot = 1; slot < answer.data.size() - 4; slot += 8) {
      if (answer.data[slot] != answer.data[1]) continue;
      for (std::size_t i = 0; i < 4; ++i) answer.data[slot + 3 + i] = static_cast<std::uint8_t>(bits >> (24 - 8 * i));
    }
    return answer;
  };
  // The modes stand last and may be left out, for methods that do not ask for any.
  struct Case {
    std::u16string_view method;
    std::vector<std::string> choices;
    std::vector<std::string> passed;
    std::vector<std::uint8_t> modes = {};
  };
  constexpr auto kAwaited = " waits for the next step of its calibration, in operating mode ";
  constexpr const char* kEnds[] = {
      "Sensor 1 measures again./Sensor 1 last zero calibration: 2026-02-03/Sensor 1 last span calibration: 2026-02-05",
      "Sensor 2 measures again./Sensor 2 last zero calibration: 2026-02-03/Sensor 2 last span calibration: 2026-02-05"};
  // Choices count from 0, while sensors and modes count from 1. So "1" and "2" in the first case
  // mean sensor 2 and calibration mode 3, and the request is 192:0103. Of the modes 1, 5, 9, 1,
  // the first one answers the question before the start, and the last one ends the calibration.
  const Case cases[] = {
      {u"METHOD_Calibrate_Sensor",
       {"1", "2"},
       {"Which sensor do you want to calibrate?", "How do you want to calibrate it?", "158:01", "192:0103",
        "9:01000000",
        "The calibration of sensor 2 begins: Calibration mode 3/Reading: 2.50 ppm",  //
        "158:01", "9:01000000",
        "Sensor 2: Operating mode 5/Reading:  5.00 ppm",  //
        "158:01", "9:01000000",
        "Sensor 2: Operating mode 9/Reading:  7.50 ppm",  //
        "158:01", "9:01000000", "Sensor 2: Mode 1: measures/Reading: 10.00 ppm", "161:01", "134:01", kEnds[1], "end"},
       {1, 5, 9, 1}},
      {u"METHOD_Calibrate_Start1",
       {},
       {"158:00", "192:0004", "9:00000000",
        "The calibration of sensor 1 begins: Calibration mode 4/Reading: 2.50 % LEL",  //
        "158:00", "9:00000000", "Sensor 1: Operating mode 5/Reading:  5.00 % LEL",     //
        "158:00", "9:00000000", "Sensor 1: Operating mode 9/Reading:  7.50 % LEL",     //
        "158:00", "9:00000000", "Sensor 1: Mode 1: measures/Reading: 10.00 % LEL", "161:00", "134:00", kEnds[0], "end"},
       {1, 5, 9, 1}},
      {u"METHOD_Calibrate_Start2",
       {},
       {"158:01", "192:0104", "9:01000000",
        "The calibration of sensor 2 begins: Calibration mode 4/Reading: 2.50 ppm",  //
        "158:01", "9:01000000", "Sensor 2: Operating mode 5/Reading:  5.00 ppm",     //
        "158:01", "9:01000000", "Sensor 2: Operating mode 9/Reading:  7.50 ppm",     //
        "158:01", "9:01000000", "Sensor 2: Mode 1: measures/Reading: 10.00 ppm", "161:01", "134:01", kEnds[1], "end"},
       {1, 5, 9, 1}},
      {u"METHOD_Calibrate_Step", {}, {"end"}},
      {u"METHOD_Calibrate_Step1",
       {},
       {"138:00",
        "158:00",
        std::string("Sensor 1") + kAwaited + "6./Span gas value: 50.00 % LEL",  //
        "9:00000000",
        "138:00",
        "158:00",
        "194:00",
        "158:00",
        "9:00000000",
        "Sensor 1: Operating mode 5/Reading:  7.50 % LEL",  //
        "158:00",
        "9:00000000",
        "Sensor 1: Operating mode 9/Reading: 10.00 % LEL",  //
        "158:00",
        "9:00000000",
        "Sensor 1: Mode 1: measures/Reading: 12.50 % LEL",
        "161:00",
        "134:00",
        kEnds[0],
        "end"},
       {6, 6, 5, 9, 1}},
      {u"METHOD_Calibrate_Step2",
       {},
       {"138:01",
        "158:01",
        std::string("Sensor 2") + kAwaited + "10./Span gas value: 25.00 ppm",  //
        "9:01000000",
        "138:01",
        "158:01",
        "194:01",
        "158:01",
        "9:01000000",
        "Sensor 2: Operating mode 5/Reading:  7.50 ppm",  //
        "158:01",
        "9:01000000",
        "Sensor 2: Operating mode 9/Reading: 10.00 ppm",  //
        "158:01",
        "9:01000000",
        "Sensor 2: Mode 1: measures/Reading: 12.50 ppm",
        "161:01",
        "134:01",
        kEnds[1],
        "end"},
       {10, 10, 5, 9, 1}},
      {u"METHOD_Calibrate_Abort",
       {},
       {"193:00", "158:00", "161:00", "158:00", "158:00", "161:00",  //
        "193:01", "158:01", "161:01", "158:01", "158:01", "161:01",  //
        "Sensor 1 measures again./Sensor 2 measures again./", "end"},
       {5, 9, 1}},
      {u"METHOD_Alarm_Acknowledge",
       {},
       {"The alarms will be acknowledged.", "139:", "The detector is told.", "The alarms are acknowledged.", "end"}},
      {u"METHOD_Reset_Datasheet",
       {"2"},
       {"Which data sheet do you want to reset? This can set the alarm limits back.", kWarning, "179:FF",
        "The data sheet is reset. Check the alarm limits and the calibration.", "end"}},
      {u"METHOD_Clear_Config_Chg_Flag", {}, {"38:", "The mark that the configuration was changed is cleared.", "end"}},
      {u"METHOD_Clear_Event_Log_Counters", {}, {"144:", "The event logs are cleared.", "end"}},
      {u"METHOD_Read_Event_Logs",
       {"4"},
       {"143:", "Which event log do you want to see?", "143:", "Faults/This event log is empty.", "end"}},
      {u"METHOD_Read_Xmtr_Version", {}, {"154:", "end"}},
      {u"return_to_normal", {}, {"The loop may be returned to automatic control.", "end"}},
      {u"warning_message", {}, {"Take the loop out of automatic control before you go on.", "end"}},
      {u"SetWarningAction1", {"5"}, {"132:0000", "Sensor 1 warning action", "132:0000", "141:000005", "end"}},
      {u"SetAlarmAction1", {"0"}, {"132:0001", "Sensor 1 alarm action", "132:0001", "141:000100", "end"}},
      {u"SetWarningAction2", {}, {"132:0100", "Sensor 2 warning action", "132:0100", "141:010002", "end"}},
      {u"SetAlarmAction2", {"7"}, {"132:0101", "Sensor 2 alarm action", "132:0101", "141:010107", "end"}},
  };
  // If the method kept the image to itself while its page is open, this thread would not finish,
  // and the test would stand still at that entry.
  engineer_.on_step = [&](std::size_t) {
    // Views read the image while a page waits.
    Thread view([&] { model_.GetParameters().GetVirtualMemory(kOnlineImage); });
    EXPECT_TRUE(Wait::For(view, Clock::kForever));
  };
  // A method that is added to the description needs a case here too.
  EXPECT_EQ(std::size(cases), GetDetectorDescription().methods.size());
  for (const auto& [method, choices, passed, told] : cases) {
    modes = told;
    polls = 0;
    reading = 0;
    // Both sensors wait in a guided calibration before each case. The link nevertheless tells the
    // modes of the case, so the methods see only those.
    for (const auto command : {u"0004", u"0104"}) {
      engineer_.detector.Exchange(192, CConversions::to_byte_array(command));
    }
    Clock::Sleep(std::chrono::seconds(13));  // each sensor waits for the next step
    EXPECT_EQ(Run(method, choices), passed) << ToUtf8(method);
    EXPECT_TRUE(has_succeeded_) << ToUtf8(method);
    // No warning and no doubt may be left behind. The one event that is allowed may also be
    // missing, as an empty list fulfils this.
    EXPECT_THAT(engineer_.TakeEvents(), Each("modified in device")) << ToUtf8(method);
  }
  // The method for the version shows no page of its own for it, so its result is looked up in the
  // image.
  EXPECT_EQ(model_.GetParameters()
                .GetVirtualMemory(kOnlineImage)
                ->GetPrimitiveParameter(ids::VAR_localXmtrVersion)
                .GetEngineeringValue(),
            u"2.4.265");
}

// Each case lets the detector refuse one command, and checks the requests until the method gives
// up, the reason on its page and what the user hears of the sensors.
TEST_F(Methods, TellWhatTheDetectorRefuses) {
  struct Case {
    std::u16string_view method;
    std::uint16_t command;
    std::uint8_t code;
    std::vector<std::string> passed;
    std::vector<std::string> events;  // of the frame, as they begin
    bool has_succeeded = false;
  };
  const std::string kLastError = "The detector did not carry out the command. The method ends here.";
  const std::string kReturn = "The loop may be returned to automatic control.";
  const std::string kRestricted = "The detector answers: Access is restricted";
  const std::string kAnew =
      "Sensor 2 is in \"Mode 6: waits for step\", so a calibration may be under way: yours, or that of somebody at the "
      "detector. Press OK only if it shall begin anew.";
  const std::string kBlind = "error: Sensor 2 may not be measuring gas: its calibration ";
  const std::string kOfSomebody = "error: Sensor 2 may not be measuring gas: it is in \"Mode 6: waits for step\".";
  // Advice to abort is given where this DTM counts the calibration as its own. For one of somebody
  // else, the other text is used.
  const std::string kGoesOn =
      kBlind + "has not come to its end. Choose \"Abort calibration\" in the view " + "\"Calibration of sensor 2\".";
  // The cases build on each other. Sensor 2 stays in its calibration, as its end is refused too,
  // and sensor 1 measures. That is why the end for sensor 1 succeeds although each of its three
  // tries was refused, while sensor 2 leads to a warning. The third case sends no step, so the
  // refusal does not meet it, and it succeeds.
  const Case cases[] = {
      {u"METHOD_Calibrate_Start1",
       192,
       7,
       {"158:00", "192:0004", "158:00", "The detector answers: The device is write-protected", kLastError, "end"},
       {}},
      {u"METHOD_Calibrate_Start2",
       192,
       7,
       {"158:01", kAnew, "158:01", "192:0104", "158:01", "161:01",
        "The detector answers: The device is write-protected", kLastError, "end"},
       {kOfSomebody}},
      {u"METHOD_Calibrate_Step1",
       194,
       2,
       {"138:00", "158:00",
        "Sensor 1 waits for no step: Mode 1: measures. Nothing was sent./Only in operating modes 6 and 10 does a "
        "calibration wait for you.",
        "end"},
       {},
       true},
      {u"METHOD_Calibrate_Step2",
       194,
       2,
       {"138:01", "158:01",
        "Sensor 2 waits for the next step of its calibration, in operating mode 6./Span gas value: 25.00 ppm",
        "9:01000000", "138:01", "158:01", "194:01", "158:01", "161:01",
        "The detector answers: The selection is not valid", kLastError, "end"},
       {kOfSomebody}},
      {u"METHOD_Calibrate_Abort",
       193,
       7,
       {"193:00", "193:00", "193:00", "158:00", "161:00", "193:01", "193:01", "193:01", "158:01", "161:01",
        "Sensor 1 measures again./", "end"},
       {"error: Sensor 2 may not be measuring gas: its calibration could not be ended (The detector answers: The "
        "device is write-protected). Make sure that the area is watched by other means."}},
      {u"METHOD_Calibrate_Step2", 158, 16, {"138:01", "158:01", "158:01", kRestricted, kLastError, "end"}, {kGoesOn}},
      {u"METHOD_Calibrate_Start2",
       9,
       16,
       {"158:01", kAnew, "158:01", "192:0104", "9:01000000", "158:01", kRestricted, kLastError, "end"},
       {"modified in device", kBlind}},  // what comes next depends on the time
      {u"METHOD_Alarm_Acknowledge",
       139,
       2,
       {"The alarms will be acknowledged.", "139:", "The detector is told.",
        "The detector answers: The selection is not valid", kLastError, kReturn, "end"},
       {}},
      {u"METHOD_Reset_Datasheet",
       179,
       77,
       {"Which data sheet do you want to reset? This can set the alarm limits back.", kWarning, "179:00",
        "The detector answers: 77", kLastError, kReturn, "end"},
       {}},
      {u"SetAlarmAction1",
       141,
       7,
       {"132:0001", "Sensor 1 alarm action", "132:0001", "141:000103",
        "The detector answers: The device is write-protected", kLastError, "end"},
       {}},
      {u"METHOD_Read_Event_Logs", 143, 6, {"143:", "The detector answers: 6", kLastError, "end"}, {}},
  };
  // Begun straight at the detector, so that the DTM takes it for somebody else's calibration until
  // a method has begun it anew.
  engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{1, 4});
  Clock::Sleep(std::chrono::seconds(13));
  for (const auto& [method, command, code, passed, events, has_succeeded] : cases) {
    engineer_.refused = {{command, code}};
    EXPECT_EQ(Run(method), passed) << ToUtf8(method);
    EXPECT_EQ(has_succeeded_, has_succeeded) << ToUtf8(method);
    const auto told = engineer_.TakeEvents();
    // The events need only begin as expected, but their number and order have to be the same.
    const auto begins = [](const std::string& event, const std::string& begin) { return event.starts_with(begin); };
    EXPECT_TRUE(std::ranges::equal(told, events, begins)) << ToUtf8(method) << testing::PrintToString(told);
  }
}

// Readings and states that a calibration shows have just come.
TEST_F(Methods, ShowNoOldReadingAndNoOldState) {
  // Until the 20th entry, both questions bring a code and no data. The method has to go on with
  // pages that say so, and it succeeds when the answers are whole again.
  engineer_.refused = {{158, 8}, {9, 8}};
  engineer_.on_step = [&](std::size_t step) {
    if (step == 20) engineer_.refused.clear();
  };
  EXPECT_THAT(Run(u"METHOD_Calibrate_Start1"),
              Contains("Sensor 1: its operating mode is not known yet/Reading: not known "));
  EXPECT_TRUE(has_succeeded_);

  std::uint8_t warning = 8;  // the values in the answer are old
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    auto answer = *engineer_.detector.Exchange(command, request);
    if (command == 9) answer.response_code = warning;
    return answer;
  };
  // The bytes of the reading are in this answer as usual. Code 8 alone keeps them off the page.
  EXPECT_THAT(Run(u"METHOD_Calibrate_Start1"), Contains("Sensor 1: Mode 6: waits for step/Reading: not known "));
  warning = 30;  // about some of the values
  EXPECT_THAT(Run(u"METHOD_Calibrate_Start1"), Contains("Sensor 1: Mode 6: waits for step/Reading:  0.00 % LEL"));
  EXPECT_TRUE(has_succeeded_);
}

TEST_F(Methods, NoticeWhatWasChangedBeforeTheyClearTheMarkForIt) {
  // At normal speed, hardly any time passes between the two checks. So it is the method that makes
  // the value old, and not its age.
  Clock::SetSpeed(1);
  model_.GetCommunicationService().ReadParameter(ids::VAR_swapDelay);
  const auto is_current = [&] {
    return model_.GetParameters()
        .GetVirtualMemory(kOnlineImage)
        ->GetPrimitiveParameter(ids::VAR_swapDelay)
        .IsUpToDate();
  };
  EXPECT_TRUE(is_current());
  // Changed at the detector itself: the DTM still holds the earlier value as current. Only the
  // mark tells of the change, and the method is about to clear it.
  engineer_.detector.Exchange(180, std::array<std::uint8_t, 1>{1});
  Run(u"METHOD_Clear_Config_Chg_Flag");
  EXPECT_FALSE(is_current());
}

TEST_F(Methods, GoOnAfterAWarning) {
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    auto answer = *engineer_.detector.Exchange(command, request);
    if (command == 192) answer.response_code = 8;  // the detector took the nearest value
    return answer;
  };
  // Such a page comes after the start, so the code 8 was not taken for a refusal.
  EXPECT_THAT(Run(u"METHOD_Calibrate_Start1"), Contains(StartsWith("Sensor 1: ")));
  EXPECT_TRUE(has_succeeded_);
}

// Before a calibration, in its middle, and at its end, another detector takes the place of the first one. Its sensors
// measure.
TEST_F(Methods, KeepToTheDetectorThatTheyBeganWith) {
  // A case has the method, the beginning of the page at which the detectors are exchanged, what
  // passes, and how many sensors of the first detector the user has to be told of. The 13 reads
  // the tag of the new detector, for the message that names it. After it, nothing more may be
  // sent.
  const std::tuple<std::u16string_view, const char*, std::vector<std::string>, int> cases[] = {
      {u"METHOD_Calibrate_Start1", "Starts the calibration", {"13:", "end"}, 0},
      {u"METHOD_Calibrate_Step1",
       "Sensor 1 waits",
       {"138:00", "158:00",
        "Sensor 1 waits for the next step of its calibration, in operating mode 6./Span gas value: 50.00 % LEL",
        "13:", "end"},
       0},
      {u"METHOD_Calibrate_Start1",
       "The calibration of sensor 1 begins",
       {"158:00", "192:0004", "9:00000000",
        "The calibration of sensor 1 begins: Calibration mode 4/Reading: 0.00 % LEL", "13:", "end"},
       1},
      {u"METHOD_Calibrate_Abort", "Ends the calibrations of both sensors", {"13:", "end"}, 2}};
  for (const auto& [method, page, passed, sensors] : cases) {
    PrepareFor(method);
    SimulatedDetector other;
    bool has_changed = false;
    engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
      auto answer = (has_changed ? other : engineer_.detector).Exchange(command, request);
      // One changed bit in the last byte of the device id makes it another detector, of the same
      // type.
      if (has_changed && command == 0) answer->data[11] ^= 1;  // the device id
      return answer;
    };
    // Happens once, at the first entry that fits. The lost connection makes the DTM ask who is
    // there before it sends anything else.
    engineer_.on_step = [&, begin = page](std::size_t) {
      if (has_changed || !engineer_.passed.back().starts_with(begin)) return;
      has_changed = true;
      engineer_.Channel().LoseConnection();
    };
    EXPECT_EQ(Run(method), passed);
    EXPECT_FALSE(has_succeeded_);
    const auto events = engineer_.TakeEvents();
    EXPECT_THAT(events, Contains(StartsWith("error: Another detector answers now than before")).Times(1));
    for (int sensor = 1; sensor <= sensors; ++sensor) {
      EXPECT_THAT(events, Contains(HasSubstr(" Sensor " + std::to_string(sensor) + " of the detector with")).Times(1));
      EXPECT_THAT(events, Not(Contains(HasSubstr("Choose")))) << "it would be done to the other one";
    }
    if (sensors == 0) {
      EXPECT_THAT(events, Not(Contains(HasSubstr("may not be measuring"))));
    }
    // The link refers to variables of this round, so it has to go before they do. The reconnection
    // then brings the first detector back for the next case.
    engineer_.link = {};
    Reconnect();
  }
}

// A calibration that ends with the power of its detector has not come to its end, although the sensor measures. The
// detector tells it once, whatever it is asked: for the mode, for more of its status, or on a new connection, who it
// is.
TEST_F(Methods, EndWhenTheDetectorRestarts) {
  engineer_.detector.SetGasPresent(true);  // there is more status
  // The three commands through which the news of a restart can come: the mode, more status, and
  // the identity.
  for (const int teller : {158, 48, 0}) {
    bool has_begun = false;
    bool has_restarted = false;
    engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
      // The restart happens right before the teller's first answer after the calibration has
      // begun. The exchange is reached only then, so it does not happen earlier, and not twice.
      if (has_begun && command == teller && !std::exchange(has_restarted, true)) engineer_.detector.Exchange(42, {});
      return engineer_.detector.Exchange(command, request);
    };
    engineer_.on_step = [&](std::size_t) {
      if (!engineer_.passed.back().starts_with("The calibration") || std::exchange(has_begun, true)) return;
      // The identity is asked on a new connection, so this teller needs one.
      if (teller == 0) engineer_.Channel().LoseConnection();
    };
    Run(u"METHOD_Calibrate_Start1");
    EXPECT_THAT(engineer_.TakeEvents(), Contains(HasSubstr("The detector has restarted"))) << teller;
    EXPECT_FALSE(has_succeeded_) << teller;
  }
}

TEST_F(Methods, EndACalibrationAlsoOverABadLink) {
  engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{0, 4});
  int requests = 0;
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) -> std::optional<HartAnswer> {
    ++requests;
    // The first two tries fail, each in another way, and SendEnd has three.
    if (requests == 1) return HartAnswer{0x88, 0, {}};  // the request arrived damaged
    if (requests == 2) return std::nullopt;
    return engineer_.detector.Exchange(command, request);
  };
  Run(u"METHOD_Calibrate_Abort");
  EXPECT_TRUE(has_succeeded_);
  EXPECT_EQ(engineer_.detector.Exchange(158, std::array<std::uint8_t, 1>{0})->data[1], 1);
}

// Of each question, two answers in a row get lost. A command that does something is sent once, whatever becomes of it.
TEST_F(Methods, AskAgainWhenAnAnswerGetsLost) {
  using enum TransactionDefinition::Use;
  // The command table knows which commands only read. Losing an answer to one of these does no
  // harm, so they may be sent again; all others change something.
  const auto asks = [](std::uint16_t command) {
    const auto use = GetDetectorCommands().FindTransaction(command, 0)->use;
    return use == kReads || use == kReadsSelected;
  };
  std::map<std::uint16_t, int> losses;
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) -> std::optional<HartAnswer> {
    auto answer = engineer_.detector.Exchange(command, request);
    // For each command, answers 1 and 2 are lost and the third comes through, then the same again.
    // Command 0 is spared, else the connection would be in question, too.
    if (command != 0 && asks(command) && losses[command]++ % 3 < 2) return std::nullopt;
    return answer;
  };
  for (const auto& method : GetDetectorDescription().methods) {
    PrepareFor(method.name);
    Run(method.name);
    EXPECT_TRUE(has_succeeded_) << ToUtf8(method.name);
  }

  const std::pair<std::u16string_view, std::uint16_t> acting[] = {{u"METHOD_Calibrate_Start1", 192},
                                                                  {u"METHOD_Calibrate_Step1", 194},
                                                                  {u"METHOD_Alarm_Acknowledge", 139},
                                                                  {u"METHOD_Reset_Datasheet", 179},
                                                                  {u"SetAlarmAction1", 141}};
  for (const auto& [method, command] : acting) {
    PrepareFor(method);
    // The detector has carried the command out, and just its answer is lost. A second sending
    // would do the thing twice, so one entry is expected, and the method has to fail, as it does
    // not know.
    engineer_.link = [&, lost = command](std::uint16_t sent, std::span<const std::uint8_t> request) {
      auto answer = engineer_.detector.Exchange(sent, request);
      return sent == lost ? std::nullopt : answer;
    };
    const auto passed = Run(method);
    const auto is_it = [&, begin = std::to_string(command) + ":"](const auto& text) { return text.starts_with(begin); };
    EXPECT_EQ(std::ranges::count_if(passed, is_it), 1) << ToUtf8(method);
    EXPECT_FALSE(has_succeeded_) << ToUtf8(method);
  }

  std::vector<int> sent_after_cancel;
  bool is_cancelled = false;
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    // This stands before the cancel below. So the command during which the user cancels is not
    // counted, and the list holds only what comes after it.
    if (is_cancelled) sent_after_cancel.push_back(command);
    if (command != 132) return engineer_.detector.Exchange(command, request);
    engineer_.operations->CancelMethod(u"Online");
    is_cancelled = true;
    return std::optional<HartAnswer>();
  };
  Run(u"SetWarningAction1");
  EXPECT_THAT(sent_after_cancel, ElementsAre()) << "nobody waits for the answer";
}

// As with a failed sensor, or a new one: what methods do is needed most just then.
TEST_F(Methods, AreThereForADetectorThatFails) {
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    auto answer = *engineer_.detector.Exchange(command, request);
    // The highest bit of the device status is the one for a malfunction of the device.
    answer.device_status |= 0x80;
    return answer;
  };
  for (const auto& method : GetDetectorDescription().methods) {
    PrepareFor(method.name);
    Run(method.name);
    EXPECT_TRUE(has_succeeded_) << ToUtf8(method.name);
    EXPECT_THAT(engineer_.TakeEvents(), Not(Contains(HasSubstr("malfunction")))) << ToUtf8(method.name);
  }
}

TEST_F(Methods, AskAgainForWhatIsNoValue) {
  // The first entry is no number. A page says so, the same question comes again, and the next
  // choice is used. Nothing is written in between.
  EXPECT_THAT(Run(u"SetWarningAction1", {"x", "5"}),
              ElementsAre("132:0000", "Sensor 1 warning action", _, "Sensor 1 warning action", "132:0000", "141:000005",
                          "end"));
}

TEST_F(Methods, RepeatWhatABusyDetectorDidNotDo) {
  // The next 30 requests are answered as busy, so the command goes out 30 times in vain and once
  // with success.
  engineer_.detector.SetBusy(30);
  auto passed = Run(u"METHOD_Alarm_Acknowledge");
  EXPECT_EQ(std::ranges::count(passed, "139:"), 31);
  EXPECT_TRUE(has_succeeded_);

  // This method lets the engineer choose anew.
  engineer_.detector.SetBusy(24);
  passed = Run(u"METHOD_Calibrate_Sensor", {"0", "0", "1"});
  EXPECT_EQ(std::ranges::count(passed, "192:0001"), 12);
  EXPECT_EQ(std::ranges::count(passed, "192:0002"), 1);
  EXPECT_TRUE(has_succeeded_);
}

// The sensor waits in a calibration that began earlier.
TEST_F(Methods, TellOfABlindSensorAlsoWhenTheyDidNothing) {
  PrepareFor(u"METHOD_Calibrate_Step1");
  engineer_.detector.SetBusy(24);
  // The cancel comes at the menu that gives the reason. Until then no start was accepted, so the
  // method has done nothing to the sensor, and yet the user has to hear of it.
  engineer_.on_step = [&](std::size_t) {
    if (engineer_.passed.back().ends_with("The detector answers: The device is busy")) {
      engineer_.operations->CancelMethod(u"Online");
    }
  };
  Run(u"METHOD_Calibrate_Sensor");
  EXPECT_THAT(engineer_.TakeEvents(), ElementsAre(StartsWith("error: Sensor 1 may not be measuring gas")));
}

// The engineer takes his modem to the next detector, and ends a calibration there. When he leaves, each sensor is named
// once, wherever it is, also if nobody has noticed which detector answers.
TEST_F(Methods, RememberWhichDetectorWasLeftInCalibration) {
  // Does what happens when the last window closes. Only errors are kept, as other events may come
  // with the requests.
  const auto tell = [&] {
    engineer_.operations->TellUnfinishedWork();
    auto events = engineer_.TakeEvents();
    std::erase_if(events, [](const std::string& event) { return !event.starts_with("error"); });
    return events;
  };
  // One simulated detector plays all of them: only its id changes, and its sensors keep their
  // state. Nothing connects here, so the DTM has yet to find out who answers.
  const auto take_modem_to = [&](std::uint32_t device_id) {
    engineer_.detector.SetDeviceId(device_id);
    engineer_.Channel().LoseConnection();
  };
  const auto connect_to = [&](std::uint32_t device_id) {
    take_modem_to(device_id);
    return Reconnect();
  };
  EXPECT_THAT(connect_to(7), ElementsAre()) << "the first one";
  Run(u"METHOD_Calibrate_Start1");
  const auto is_left = HasSubstr(" Sensor 1 of the detector with the device id 7 may not be measuring gas");
  EXPECT_THAT(connect_to(8), ElementsAre(is_left));
  // The same detector as before answers. The user has been told at the exchange and is not told
  // again.
  EXPECT_THAT(connect_to(8), ElementsAre());
  Run(u"METHOD_Calibrate_Abort");
  Clock::Sleep(std::chrono::seconds(30));
  EXPECT_THAT(tell(), ElementsAre(is_left)) << "he may have forgotten it";
  // Begun at the detector while it has the id 8. It then answers as 7, whose calibration this DTM
  // has begun and remembers.
  engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{0, 4});
  Clock::Sleep(std::chrono::seconds(3));
  take_modem_to(7);
  const auto* first = "error: Another detector answers now than before. Its tag is \"GD-4711\", its device id 7.";
  EXPECT_THAT(tell(), ElementsAre(first, StartsWith("error: Sensor 1 may not be measuring gas: its calibration")));
  EXPECT_THAT(connect_to(8), ElementsAre(is_left)) << "each time that another one takes its place";
}

// A sensor that stays blind has its warning in all windows, also when its user was at another detector as it was left.
TEST_F(Methods, WarnAsLongAsASensorIsBlind) {
  const auto is_warned = [&] {
    return engineer_.operations->GetWarning().starts_with(u"Sensor 1 may not be measuring");
  };
  const auto take_modem_to = [&](std::uint32_t device_id) {
    engineer_.detector.SetDeviceId(device_id);
    Reconnect();
  };
  take_modem_to(7);
  engineer_.on_step = [&](std::size_t) {
    // The entry comes before the answer. So the start is already on its way when the other
    // detector takes over, and the method ends without having seen what became of it.
    if (engineer_.passed.back() != "192:0004") return;
    engineer_.detector.SetDeviceId(8);
    engineer_.Channel().LoseConnection();
  };
  Run(u"METHOD_Calibrate_Start1");
  engineer_.on_step = {};
  EXPECT_FALSE(is_warned()) << "this one measures";
  take_modem_to(7);
  EXPECT_TRUE(is_warned());
  take_modem_to(8);
  EXPECT_FALSE(is_warned());
  take_modem_to(7);
  EXPECT_TRUE(is_warned());

  // Ended at the detector, without the DTM. It learns that only by asking, which the closing of a
  // window makes it do.
  engineer_.detector.Exchange(193, std::array<std::uint8_t, 1>{0});
  Clock::Sleep(std::chrono::seconds(13));
  engineer_.TakeEvents();
  engineer_.operations->TellUnfinishedWork();
  EXPECT_THAT(engineer_.TakeEvents(), Contains(StartsWith("error: Sensor 1 measures again.")));
  EXPECT_FALSE(is_warned()) << "also in windows that stay open without a connection";
}

// The mode from before the calibration says that the sensor measures, and nobody asks again for some seconds.
TEST_F(Methods, TakeNoOldModeForANewOne) {
  Clock::SetSpeed(50);
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    const auto answer = engineer_.detector.Exchange(command, request);
    // The answer is taken first and held back for three seconds, so it tells a state that may have
    // passed by the time it arrives.
    if (command == 158) Clock::Sleep(std::chrono::seconds(3));
    return answer;
  };
  engineer_.on_step = [&](std::size_t) {
    if (engineer_.passed.back() == "192:0004") engineer_.operations->CancelMethod(u"Online");
  };
  Run(u"METHOD_Calibrate_Start1");
  EXPECT_THAT(engineer_.TakeEvents(), Contains(StartsWith("error: Sensor 1 may not be measuring")));
  // Somebody sets the clock of the computer back by a minute. If ages were taken from the time of
  // day, an old mode would look newer than the start of the calibration.
  Clock::ShiftTimeOfDay(std::chrono::minutes(-1));
  for (int reading = 0; reading < 20; ++reading) {
    engineer_.operations->FollowSensors();
    engineer_.operations->UpdateWarnings();
    Clock::Sleep(std::chrono::seconds(1));
  }
  EXPECT_THAT(engineer_.TakeEvents(), Each(Not(HasSubstr("measures again"))));
  EXPECT_NE(engineer_.operations->GetWarning(), u"");
}

// The user cancels, reads the warning, and closes the window a second later.
TEST_F(Methods, TellAlsoWhoLeavesAtOnce) {
  std::uint8_t mode = 1;
  LetSensorTell(mode);
  engineer_.on_step = [&](std::size_t) {
    // The sensor leaves its measuring just as the start is sent, and the user cancels at the same
    // entry.
    if (engineer_.passed.back() != "192:0004") return;
    mode = 5;
    engineer_.operations->CancelMethod(u"Online");
  };
  Run(u"METHOD_Calibrate_Start1");
  // The first round finds the warning of the method itself. The second one finds what the user was
  // told when he left right after it.
  for (int i = 0; i < 2; ++i) {
    EXPECT_THAT(engineer_.TakeEvents(), Contains(StartsWith("error: Sensor 1 may not be measuring"))) << i;
    engineer_.operations->TellUnfinishedWork();
  }
}

// In the guided mode, the sensor waits for its engineer, who has to choose another method.
TEST_F(Methods, EndWhereACalibrationWaits) {
  // The choices are sensor 1 and calibration mode 4, the guided one.
  const auto passed = Run(u"METHOD_Calibrate_Sensor", {"0", "3"});
  EXPECT_TRUE(has_succeeded_);
  // Run leaves out the first page, so it is looked up in the raw list.
  EXPECT_THAT(engineer_.passed.front(), AllOf(StartsWith(kWarning), HasSubstr("Press OK to begin"))) << "on one page";
  EXPECT_THAT(passed, Contains(StartsWith("Sensor 1: Mode 6: waits for step")));
  EXPECT_THAT(engineer_.TakeEvents(),
              Contains(HasSubstr("waits for the next step. Choose \"Next calibration step of sensor 1\" or \"Abort")));
}

// Below each page of a guided calibration stands what holds then, also in other windows. A new connection in the last
// seconds of a step changes nothing.
TEST_F(Methods, TellTheSameBelowAPageAsOnIt) {
  // The first beginning that fits counts. So the page of a sensor that measures has to stand
  // before the general "Sensor 1: ", which would fit it as well. An empty text means that there is
  // no warning at all.
  const std::pair<const char*, std::string> lines[] = {
      {"Starts the calibration", ""},
      {"The calibration of sensor 1 begins", "it is being calibrated."},
      {"Sensor 1 waits", "its calibration waits for the next step."},
      {"Sensor 1: Mode 1: measures", ""},
      {"Sensor 1: ", "it is being calibrated."},
      {"Sensor 1 measures", ""},
  };
  engineer_.on_step = [&](std::size_t) {
    const auto& page = engineer_.passed.back();
    const auto line = std::ranges::find_if(lines, [&](const auto& text) { return page.starts_with(text.first); });
    if (line == std::end(lines)) return;
    const auto expected = (line->second.empty() ? "" : "Sensor 1 may not be measuring gas: ") + line->second;
    // With a text, only the beginning of the warning is compared. Without one, the whole warning
    // is, so it has to be empty.
    EXPECT_EQ(GetWarning().substr(0, expected.empty() ? std::string::npos : expected.size()), expected) << page;
    if (!page.starts_with("Sensor 1: Mode 6")) return;
    // The sensor waits already when the connection is lost and comes back, so the method has to
    // end as if nothing had happened.
    engineer_.Channel().LoseConnection();
    model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
  };
  const auto waits = HasSubstr("waits for the next step");
  // One calibration through its three methods: the start leads to mode 6, the next step to mode
  // 10, and the last one to a sensor that measures.
  const std::tuple<std::u16string_view, testing::Matcher<std::string>> steps[] = {
      {u"METHOD_Calibrate_Start1", waits},
      {u"METHOD_Calibrate_Step1", waits},
      {u"METHOD_Calibrate_Step1", StrEq("error: Sensor 1 measures again.")}};
  for (const auto& [method, told] : steps) {
    Run(method);
    EXPECT_TRUE(has_succeeded_);
    auto events = engineer_.TakeEvents();
    std::erase_if(events, [](const std::string& event) { return !event.starts_with("error"); });
    EXPECT_THAT(events, ElementsAre(told));
  }
}

constexpr const char* kAgain =
    "Nothing was sent yet: the operating mode of sensor 1 has changed since the last page, so somebody may be at it./";

// Who presses the wrong button with the span gas on the sensor, or while somebody works at the panel, learns it first.
TEST_F(Methods, BeginNoCalibrationAnewWithoutAQuestion) {
  // With a text before it, this matches the page that comes again because the mode has changed.
  const auto question = [](const char* mode, const char* before = "") {
    return StartsWith(before + ("Sensor 1 is in \"" + std::string(mode) + "\", so a calibration may be under way"));
  };
  const auto use_panel = [&](std::uint16_t command) {
    engineer_.detector.Exchange(command, std::array<std::uint8_t, 2>{0, 4});
    Clock::Sleep(std::chrono::seconds(13));
  };
  const auto set_busy = [&](int requests) { return [&, requests] { engineer_.detector.SetBusy(requests); }; };
  // The change happens while the engineer reads the page.
  const auto run = [&](std::u16string_view method, std::function<void()> change = {},
                       const char* page = "Sensor 1 is in") {
    PrepareFor(u"METHOD_Calibrate_Step1");
    engineer_.on_step = [&](std::size_t) {
      // The change is taken out before it is called, so it happens at the first fitting page only,
      // although that page may come again.
      if (change && engineer_.passed.back().starts_with(page)) std::exchange(change, {})();
    };
    auto passed = Run(method);
    // Only the starts and the questions remain, as their order is what counts here.
    std::erase_if(passed, [](const auto& text) {
      return !text.starts_with("192:") && text.find("so a calibration may be under way") == text.npos;
    });
    return passed;
  };
  const auto waits = question("Mode 6: waits for step");
  EXPECT_THAT(run(u"METHOD_Calibrate_Start1"), ElementsAre(waits, "192:0004"));
  // The detector is busy as soon as the first page is shown, so it does not tell the mode. The
  // question then rests on the mode that it told last.
  EXPECT_THAT(run(u"METHOD_Calibrate_Start1", set_busy(12), "Starts"), ElementsAre(waits, "192:0004"))
      << "as told last";
  EXPECT_THAT(run(u"METHOD_Calibrate_Sensor"), ElementsAre(waits, "192:0001"));
  EXPECT_THAT(run(u"METHOD_Calibrate_Start1", [&] { engineer_.operations->CancelMethod(u"Online"); }),
              ElementsAre(waits));
  // The technician's step takes the sensor from mode 6 to 10 while the page is open. The agreement
  // was about mode 6, so it does not hold any more.
  EXPECT_THAT(run(u"METHOD_Calibrate_Start1", [&] { use_panel(194); }),
              ElementsAre(waits, question("Mode 10: waits for step", kAgain), "192:0004"));
  // After the end at the panel, the sensor measures. Nothing would be lost by a new start, so
  // there is no second question.
  EXPECT_THAT(run(u"METHOD_Calibrate_Start1", [&] { use_panel(193); }), ElementsAre(waits, "192:0004"));
  // The detector gets busy after the engineer has agreed. The start is sent several times, but the
  // state is the one that he agreed to, so he is asked once.
  const auto passed = run(u"METHOD_Calibrate_Sensor", set_busy(24));
  EXPECT_GT(std::ranges::count(passed, "192:0001"), 1);
  EXPECT_EQ(std::ranges::count_if(passed, [](const auto& text) { return !IsRequest(text); }), 1) << "he has agreed";
}

// A detector may end the earlier calibration first, and has modes of its own.
TEST_F(Methods, FollowACalibrationThatBeginsAnew) {
  Clock::SetSpeed(100);
  // A minute ago, so that the first eight seconds after a start are long over before there was
  // one.
  Clock::milliseconds began = -std::chrono::minutes(1);
  std::uint8_t own_mode = 0;
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    auto answer = engineer_.detector.Exchange(command, request);
    if (command == 192) began = Clock::Elapsed();
    if (command != 158 || request[0] != 0) return answer;
    // For eight seconds after a start, the detector tells mode 1, as if the sensor measured. No
    // page may say so, and the method has to wait for the calibration.
    if (Clock::Elapsed() - began < std::chrono::seconds(8)) {
      answer->data[1] = 1;
    } else if (own_mode != 0) {
      answer->data[1] = own_mode = 7 - own_mode;  // 3, 4, 3...
    }
    return answer;
  };
  engineer_.on_step = [&](std::size_t) {
    const bool is_sent = engineer_.passed.back() == "192:0004";
    // The empty text fits any warning, so the check means something only at the start itself.
    EXPECT_THAT(GetWarning(), HasSubstr(is_sent ? "it is being calibrated" : ""));
  };
  // The first round starts from a sensor that measures, the second from one that waits in the
  // calibration of the first.
  for (int i = 0; i < 2; ++i) {
    EXPECT_THAT(Run(u"METHOD_Calibrate_Start1"), Not(Contains(HasSubstr("measures"))));
    EXPECT_THAT(GetWarning(), HasSubstr("waits for the next step"));
  }

  // From now on each answer has another mode than the one before: 4, 3, 4 and so on. The engineer
  // must not be asked anew each time.
  own_mode = 3;
  engineer_.on_step = [&](std::size_t) {
    if (engineer_.passed.back() == "192:0004") engineer_.operations->CancelMethod(u"Online");
  };
  const auto passed = Run(u"METHOD_Calibrate_Start1");
  EXPECT_EQ(std::ranges::count_if(passed, [](const auto& text) { return text.starts_with("Sensor 1 is in"); }), 1);
}

// Whoever cancels after the last step has a sensor that measures, and reads so.
TEST_F(Methods, BelieveASensorThatMeasuresAfterItsLastStep) {
  PrepareFor(u"METHOD_Calibrate_Step1");
  // One step ahead of the method, so that the step it sends is the last one and the sensor
  // measures after it.
  engineer_.detector.Exchange(194, std::array<std::uint8_t, 1>{0});
  Clock::Sleep(std::chrono::seconds(13));
  Clock::SetSpeed(100);
  engineer_.on_step = [&](std::size_t) {
    const auto& page = engineer_.passed.back();
    // Waits until mode 1 has come through, and cancels at the first page of the sensor after that.
    if (!page.starts_with("Sensor 1: ") || engineer_.told_modes[0] != 1) return;
    EXPECT_THAT(page, StartsWith("Sensor 1: Mode 1: measures"));
    engineer_.operations->CancelMethod(u"Online");
  };
  Run(u"METHOD_Calibrate_Step1");
  EXPECT_THAT(engineer_.TakeEvents(), ElementsAre(StartsWith("error: Sensor 1 measures again.")));
}

// The technician at the panel goes on while the engineer reads his page.
TEST_F(Methods, SendOnlyTheStepThatTheirUserHasSeen) {
  PrepareFor(u"METHOD_Calibrate_Step1");
  const auto go_on = [&] {
    engineer_.detector.Exchange(194, std::array<std::uint8_t, 1>{0});
    Clock::Sleep(std::chrono::seconds(13));
  };
  int steps_at_panel = 1;
  engineer_.on_step = [&](std::size_t) {
    const bool is_page = engineer_.passed.back().find("Sensor 1 waits") != std::string::npos;
    // The counter goes down only at pages that wait for the step. With 1, the panel is ahead once,
    // with 2 also while the second page is open.
    if (is_page && steps_at_panel-- > 0) go_on();
  };
  const auto waits_in = [](const char* mode, const char* before = "") {
    return StartsWith(before +
                      ("Sensor 1 waits for the next step of its calibration, in operating mode " + std::string(mode)));
  };
  const auto run = [this] {
    auto passed = Run(u"METHOD_Calibrate_Step1");
    std::erase_if(passed, [](const auto& text) { return IsRequest(text) && !text.starts_with("194:"); });
    return passed;
  };
  auto passed = run();
  // Until the step is sent. What the sensor does after it is not the matter here.
  passed.resize(3);
  EXPECT_THAT(passed, ElementsAre(waits_in("6."), waits_in("10.", kAgain), "194:00"));

  PrepareFor(u"METHOD_Calibrate_Step1");
  // Two steps at the panel bring the calibration from 6 over 10 to its end, so no step is left to
  // send.
  steps_at_panel = 2;
  EXPECT_THAT(run(), ElementsAre(waits_in("6."), waits_in("10.", kAgain),
                                 StartsWith("Sensor 1 waits for no step: Mode 1: measures. Nothing was sent."), "end"));
}

// While the engineer reads his page, another system changes the value or the unit of the span gas.
TEST_F(Methods, SendNoStepForASpanGasThatTheirUserHasNotSeen) {
  for (const std::uint8_t sensor : {std::uint8_t{0}, std::uint8_t{1}}) {
    const auto number = std::to_string(sensor + 1);
    const std::u16string method = sensor == 0 ? u"METHOD_Calibrate_Step1" : u"METHOD_Calibrate_Step2";
    const auto page = [&](const char* gas) {
      return "Sensor " + number +
             " waits for the next step of its calibration, in operating mode 6./Span gas value: " + gas;
    };
    const auto step = "194:0" + std::to_string(sensor);
    constexpr std::uint8_t kPpm = 139, kPercentOfLimit = 161;
    std::uint8_t unit = kPpm;
    std::optional<HartAnswer> problem;  // in place of the value
    bool is_lost = false;
    engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
      // An empty problem is an answer that got lost, so this line serves both the refused and the
      // lost case.
      if (command == 138 && (problem || is_lost)) return problem;
      auto answer = engineer_.detector.Exchange(command, request);
      if (command == 9) {
        // The unit stands in the third byte of each slot of eight bytes. The four slots begin at
        // bytes 1, 9, 17 and 25.
        for (std::size_t slot = 1; slot < 33; slot += 8) answer->data[slot + 2] = unit;
      }
      return answer;
    };
    // A case has its name, what happens while the first page is open, and the pages until the
    // step. A changed value or unit, or one that is not told any more, brings the page once more.
    // A lost connection alone does not. After a restart, there is no step at all.
    const std::tuple<const char*, std::function<void()>, std::vector<std::string>> cases[] = {
        {"nothing", [] {}, {page("50.00 ppm"), step}},
        {"connection", [&] { engineer_.Channel().LoseConnection(); }, {page("50.00 ppm"), step}},
        {"value",
         [&] {
           // The four bytes are 25.0 as a float, highest byte first.
           engineer_.detector.Exchange(190, std::array<std::uint8_t, 5>{sensor, 0x41, 0xC8, 0, 0});
         },
         {page("50.00 ppm"), page("25.00 ppm"), step}},
        {"unit", [&] { unit = kPercentOfLimit; }, {page("50.00 ppm"), page("50.00 % LEL"), step}},
        {"refused",
         [&] {
           problem = HartAnswer{64, 0, {}};
         },
         {page("50.00 ppm"), page("not known"), step}},
        {"lost", [&] { is_lost = true; }, {page("50.00 ppm"), page("not known"), step}},
        {"too short",
         [&] {
           // The sensor's number without a value after it.
           problem = HartAnswer{0, 0, {sensor}};
         },
         {page("50.00 ppm"), page("not known"), step}},
        {"restart", [&] { engineer_.detector.Exchange(42, {}); }, {page("50.00 ppm"), "end"}},
    };
    for (const auto& [what, change, expected] : cases) {
      PrepareFor(method);
      // 0x42480000 is 50.0, so each case begins with the same span gas, whatever the case before
      // has set.
      engineer_.detector.Exchange(190, std::array<std::uint8_t, 5>{sensor, 0x42, 0x48, 0, 0});
      unit = kPpm;
      problem.reset();
      is_lost = false;
      bool has_changed = false;
      engineer_.on_step = [&, &happen = change](std::size_t) {
        if (engineer_.passed.back().find("waits for the next") != std::string::npos &&
            !std::exchange(has_changed, true))
          happen();
      };
      auto passed = Run(method);
      std::erase_if(passed, [](const auto& text) { return IsRequest(text) && !text.starts_with("194:"); });
      // What follows the step is cut off. If too little had passed, empty texts would fill the
      // list, and the comparison would fail.
      passed.resize(expected.size());
      EXPECT_EQ(passed, expected) << what;
      // The method succeeds just in those cases that end with the step.
      EXPECT_EQ(has_succeeded_, expected.back() == step) << what;
    }
  }
}

// Somebody else has begun the calibration, or this DTM has begun it before it was loaded anew.
TEST_F(Methods, TellWhoLeavesWhatTheyDidNotBegin) {
  // The events from before are dropped, so the result is what the leaving user is told, and
  // nothing else.
  const auto leave = [&] {
    engineer_.TakeEvents();
    engineer_.operations->TellUnfinishedWork();
    return engineer_.TakeEvents();
  };
  EXPECT_THAT(leave(), ElementsAre()) << "both measure";
  Clock::SetSpeed(20);
  engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{0, 4});
  // Three seconds after the start, the sensor is in mode 5, in which it works on its own.
  Clock::Sleep(std::chrono::seconds(3));
  const auto is_in = [](const char* mode) {
    return ElementsAre(
        "error: Sensor 1 may not be measuring gas: it is in \"" + std::string(mode) +
        "\". Unless you have begun that, somebody may be at it: choose \"Abort calibration\" in the view "
        "\"Calibration of sensor 1\" only in case nobody is.");
  };
  Clock::SetSpeed(1);  // the sensor stays in that mode
  EXPECT_THAT(leave(), is_in("Operating mode 5"));
  EXPECT_THAT(leave(), ElementsAre()) << "he knows it";
  Clock::SetSpeed(1000);
  Clock::Sleep(std::chrono::seconds(13));
  // While the sensor waits for somebody, the reminder comes each time that a user leaves. In mode
  // 5 above, it came once.
  for (int i = 0; i < 2; ++i) EXPECT_THAT(leave(), is_in("Mode 6: waits for step"));

  // Without a connection, the last known mode has to do. The empty list below shows that no
  // request was sent.
  engineer_.Channel().LoseConnection();
  engineer_.passed.clear();
  EXPECT_THAT(leave(), is_in("Mode 6: waits for step")) << "as it told last";
  EXPECT_THAT(engineer_.passed, ElementsAre()) << "nobody connects for that";
  engineer_.detector.Exchange(181, std::array<std::uint8_t, 2>{0, 0});
  model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
  EXPECT_THAT(leave(), ElementsAre("error: Sensor 1 is switched off: it does not watch for gas."));
}

// The sensor has measured since it was told of, as a window's readings show. What it does now is news again, and may be
// somebody else's calibration.
TEST_F(Methods, TellAnewOfASensorThatHasMeasuredMeanwhile) {
  std::uint8_t mode = 5;
  LetSensorTell(mode);
  const auto leave = [&] {
    engineer_.TakeEvents();
    engineer_.operations->TellUnfinishedWork();
    return engineer_.TakeEvents();
  };
  // Lets the sensor measure long enough for the readings to notice it, which clears what was noted
  // about it.
  const auto measure_for_a_while = [&] {
    mode = 1;
    engineer_.TakeEvents();
    Clock::Sleep(std::chrono::seconds(10));
    for (int reading = 0; reading < 2; ++reading) {
      engineer_.operations->FollowSensors();
      engineer_.operations->UpdateWarnings();
    }
    EXPECT_THAT(engineer_.TakeEvents(), ElementsAre("error: Sensor 1 measures again.")) << "whoever was warned";
  };
  const auto is_of_somebody = ElementsAre(HasSubstr("Unless you have begun that"));
  EXPECT_THAT(leave(), is_of_somebody);
  measure_for_a_while();
  mode = 5;
  EXPECT_THAT(leave(), is_of_somebody);

  mode = 6;
  // This method begins the calibration, so the text is the one for a calibration of one's own.
  // After the sensor has measured, the same mode counts as somebody else's again.
  Run(u"METHOD_Calibrate_Start1");
  EXPECT_THAT(leave(), ElementsAre(HasSubstr("its calibration")));
  measure_for_a_while();
  mode = 6;
  EXPECT_THAT(leave(), is_of_somebody);
}

// A user who cancels while a command is on its way, or hears no answer, does not know what has become of the command.
TEST_F(Methods, TellWhatTheyMayHaveDone) {
  struct Case {
    std::u16string_view method;
    std::uint16_t command;
    const char* told;
  };
  const Case cases[] = {
      {u"METHOD_Reset_Datasheet", 179, "error: Sensor data sheets may have been reset"},
      {u"METHOD_Clear_Config_Chg_Flag", 38, "error: The mark that the configuration was changed may have been"},
      {u"METHOD_Clear_Event_Log_Counters", 144, "error: The event logs may have been cleared"},
      {u"METHOD_Alarm_Acknowledge", 139, "error: The alarms may have been acknowledged"},
      {u"SetAlarmAction1", 141, "error: \"Sensor 1 alarm action\" may have been changed"},
  };
  for (const auto& [method, changing, told] : cases) {
    // The command is carried out in both rounds. In one, the user cancels while the answer is on
    // its way; in the other, the answer is lost.
    for (const bool is_cancelled : {true, false}) {
      engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
        auto answer = engineer_.detector.Exchange(command, request);
        if (command != changing) return answer;
        // While the command is under way, the page that asked before it must be gone, or the user
        // could cancel something that is already done.
        EXPECT_TRUE(engineer_.is_waiting || method == u"METHOD_Alarm_Acknowledge")
            << "an old page would offer a cancel";
        if (!is_cancelled) return std::optional<HartAnswer>();
        engineer_.operations->CancelMethod(u"Online");
        return answer;
      };
      Run(method);
      // An action is set with that answer, and nothing is left to cancel.
      const bool has_ended = is_cancelled && method == u"SetAlarmAction1";
      EXPECT_EQ(has_succeeded_, has_ended);
      EXPECT_THAT(engineer_.TakeEvents(), Contains(StartsWith(told)).Times(has_ended ? 0 : 1)) << is_cancelled;
    }
    // With a refusal the outcome is known, so the doubt that was set before the sending has to be
    // dropped.
    engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
      if (command == changing) return std::optional(HartAnswer{7, 0, {}});
      return engineer_.detector.Exchange(command, request);
    };
    Run(method);
    EXPECT_THAT(engineer_.TakeEvents(), Not(Contains(StartsWith(told)))) << "the detector has refused it";
  }
}

// Somebody else has changed the action since this user did.
TEST_F(Methods, BeginWithTheActionThatTheDetectorHas) {
  Run(u"SetAlarmAction1", {"4"});
  engineer_.detector.Exchange(141, std::array<std::uint8_t, 3>{0, 1, 6});
  // No choice is given, so the page goes back with the value that it offered. That is the 6 of the
  // detector, and not the 4 that this user set last.
  EXPECT_THAT(Run(u"SetAlarmAction1"), ElementsAre("132:0001", _, "132:0001", "141:000106", "end"));

  // Somebody changes the action once more while the user looks at it.
  engineer_.on_step = [&](std::size_t step) {
    // Entry 3 is the page: before it come the first page and the request for the value. The
    // detector has 7 by the time the entry of 2 is checked, so the 2 is not sent. The question
    // comes again and offers 7, and without another choice that is what goes out.
    if (step == 3) engineer_.detector.Exchange(141, std::array<std::uint8_t, 3>{0, 1, 7});
  };
  EXPECT_THAT(Run(u"SetAlarmAction1", {"2"}),
              ElementsAre("132:0001", _, "132:0001", StartsWith("The device has another value by now"), _, "132:0001",
                          "141:000107", "end"));
}

// The detector accepts the end of a calibration, and goes on with it: its step runs on, or the next one is awaited. It
// may also not tell.
TEST_F(Methods, TellOfACalibrationWhoseEndWasOnlyAccepted) {
  // The pairs say whether the sensor waits for a step or is still in one, and whether it tells its
  // mode afterwards.
  for (const auto& [waits, tells] : {std::pair(true, true), {false, true}, {true, false}}) {
    PrepareFor(waits ? u"METHOD_Calibrate_Step1" : u"");
    if (!waits) engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{0, 4});
    Clock::Sleep(std::chrono::seconds(3));
    engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) -> std::optional<HartAnswer> {
      // The end is accepted with an echo of the request, but the detector does not get it, so the
      // calibration goes on.
      if (command == 193) return HartAnswer{0, 0, {request.begin(), request.end()}};
      if (command == 158 && request[0] == 0 && !tells) return std::nullopt;
      return engineer_.detector.Exchange(command, request);
    };
    Run(u"METHOD_Calibrate_Abort");
    EXPECT_THAT(engineer_.TakeEvents(), ElementsAre(StartsWith("error: Sensor 1 may not be measuring gas")))
        << waits << tells;
    engineer_.link = {};
  }
}

// The sensor has a mode of its own, as a sensor that is not fitted, and no calibration to end.
TEST_F(Methods, LeaveNoWorkAtASensorThatNobodyCalibrates) {
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    auto answer = *engineer_.detector.Exchange(command, request);
    // Sensor 2 tells mode 3 whatever is done, so no abort makes it measure.
    if (command == 158 && request[0] == 1) answer.data[1] = 3;
    return answer;
  };
  Run(u"METHOD_Calibrate_Abort");
  EXPECT_THAT(engineer_.TakeEvents(), ElementsAre(HasSubstr("Sensor 2 may not be measuring gas: it is in")));
  engineer_.detector.SetDeviceId(8);
  // The mode is told once where it is found. It is not a calibration that somebody left, so it
  // does not follow the user to the next detector.
  EXPECT_THAT(Reconnect(), Each(Not(HasSubstr("Sensor 2"))));
}

// As in a mode in which the detector waits for nobody.
TEST_F(Methods, TellThatACancelledCalibrationMayHaveComeToItsEnd) {
  // In the one case, the abort ends the calibration. In the other, it has come to its end by
  // itself after the cancel, and may have adjusted the sensor.
  const auto cancel_and = [&](bool ends_it) {
    Clock::SetSpeed(5);  // else a busy machine lets the calibration end before it is cancelled
    engineer_.on_step = [&](std::size_t) {
      if (engineer_.passed.back().starts_with("The calibration")) engineer_.operations->CancelMethod(u"Online");
    };
    // Sensor 2 in calibration mode 1, which runs to its end without waiting for an engineer.
    Run(u"METHOD_Calibrate_Sensor", {"1", "0"});
    engineer_.on_step = {};
    EXPECT_THAT(engineer_.TakeEvents(), Contains(StartsWith("error: Sensor 2 may not be measuring gas")));
    if (!ends_it) {
      // A minute is enough for the calibration to end. NoticeUnseenEnd asks for the mode before
      // the abort sends anything, and so finds that out.
      Clock::SetSpeed(1000);
      Clock::Sleep(std::chrono::seconds(60));
    }
    Run(u"METHOD_Calibrate_Abort");
    return engineer_.TakeEvents();
  };
  EXPECT_THAT(cancel_and(true), ElementsAre("error: Sensor 2 measures again."));
  EXPECT_THAT(cancel_and(false),
              ElementsAre("error: Sensor 2 measures again. The detector may have finished the calibration after its "
                          "page was cancelled or closed, so the sensor's adjustment may have changed."));
}

// Nobody may rely on a sensor that is switched off, nor forget its calibration: it may be switched on meanwhile.
TEST_F(Methods, TellOfASensorThatIsSwitchedOff) {
  // Done at the detector itself, so the DTM has to ask before it knows.
  const auto switch_to = [&](std::uint8_t is_on) {
    engineer_.detector.Exchange(181, std::array<std::uint8_t, 2>{0, is_on});
  };
  const std::string kOff = "Sensor 1 is switched off: it does not watch for gas.";
  switch_to(0);
  EXPECT_THAT(Run(u"METHOD_Calibrate_Abort"), Contains(kOff + "/Sensor 2 measures again./"));
  EXPECT_THAT(Run(u"METHOD_Calibrate_Sensor", {"0", "0"}), Contains(StartsWith(kOff)));

  Run(u"METHOD_Calibrate_Start1");
  const auto waits = StartsWith("Sensor 1 may not be measuring gas: its calibration waits for the next step.");
  EXPECT_THAT(ToUtf8(engineer_.operations->GetWarning()), waits);
  switch_to(1);
  // Here the DTM asks whether the sensor is on. The warning must keep to the calibration, which
  // still waits now that the sensor has power again.
  model_.GetCommandService().ExecuteCommand({161, 0});
  engineer_.operations->UpdateWarnings();
  engineer_.TakeEvents();
  engineer_.operations->TellUnfinishedWork();
  EXPECT_THAT(engineer_.TakeEvents(), ElementsAre(HasSubstr("its calibration waits for the next step.")));
  switch_to(0);
  std::string warning;  // beside the latest page
  engineer_.on_step = [&](std::size_t) {
    if (engineer_.passed.back() != "end") warning = GetWarning();
  };
  // With the calibration ended, the fact that the sensor is off is all that is left to tell, on
  // the page, in the event and in the windows.
  EXPECT_THAT(Run(u"METHOD_Calibrate_Abort"), Contains(kOff + "/Sensor 2 measures again./"));
  EXPECT_EQ(warning, kOff);
  EXPECT_THAT(engineer_.TakeEvents(), ElementsAre("error: " + kOff)) << "once";
  EXPECT_EQ(ToUtf8(engineer_.operations->GetWarning()), kOff);

  // Whether the sensors are on cannot be learned any more. So the page may say that the
  // calibrations have ended, but not that the sensors measure.
  engineer_.refused = {{161, 64}};
  EXPECT_THAT(Run(u"METHOD_Calibrate_Abort"),
              Contains("The calibration of sensor 1 has ended./The calibration of sensor 2 has ended./"));
}

// A sensor may be switched off for an hour's work, and be forgotten. A sensor that is always off is no news.
TEST_F(Methods, RemindOfASensorThatWasSwitchedOff) {
  const std::string kOff = "Sensor 1 is switched off: it does not watch for gas.";
  // Unlike at the panel, the DTM sends this itself. The events of the writing are dropped, so only
  // those of UpdateWarnings are returned.
  const auto switch_to = [&](std::uint8_t is_on) {
    model_.GetCommandService().ExecuteCommand({181, 0, {{ids::VAR_sensorEnable_1, {is_on}}}});
    engineer_.TakeEvents();
    engineer_.operations->UpdateWarnings();
    return engineer_.TakeEvents();
  };
  const auto leave = [&] {
    engineer_.operations->TellUnfinishedWork();
    return engineer_.TakeEvents();
  };
  // The sensor was not seen switched on before, so this may be how it always is. Only after it has
  // been on does switching it off become news.
  EXPECT_THAT(switch_to(0), IsEmpty());
  EXPECT_THAT(switch_to(1), IsEmpty());
  EXPECT_THAT(switch_to(0), ElementsAre("error: " + kOff));
  EXPECT_EQ(ToUtf8(engineer_.operations->GetWarning()), kOff);
  for (int i = 0; i < 2; ++i) EXPECT_THAT(leave(), ElementsAre("error: " + kOff));
  const auto is_on_again = ElementsAre("error: Sensor 1 is switched on again.");
  EXPECT_THAT(switch_to(1), is_on_again);
  EXPECT_EQ(engineer_.operations->GetWarning(), u"");
  EXPECT_THAT(leave(), IsEmpty());

  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    auto answer = *engineer_.detector.Exchange(command, request);
    // The counter of changes in the identity stays at 0, so the DTM has no sign that something was
    // changed at the panel.
    if (command == 0) answer.data[15] = 0;  // the panel's changes are not counted
    return answer;
  };
  model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
  model_.GetCommandService().ExecuteCommand({161, 0});
  engineer_.detector.Exchange(181, std::array<std::uint8_t, 2>{0, 0});
  // The last answer said that the sensor is on. The warning shows that leaving asks once more and
  // does not rely on that answer.
  EXPECT_THAT(leave(), ElementsAre("error: " + kOff)) << "at the panel, a moment ago";
  engineer_.link = {};
  engineer_.detector.Exchange(181, std::array<std::uint8_t, 2>{0, 1});
  model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
  engineer_.operations->FollowSensors();
  engineer_.TakeEvents();
  engineer_.operations->UpdateWarnings();
  EXPECT_THAT(engineer_.TakeEvents(), is_on_again) << "whatever his view shows";
}

// Somebody at the panel takes a sensor into calibration, or switches it off. The detector does not count the former as
// a change, and no view need show the sensor.
TEST_F(Methods, WarnOfASensorThatSomebodyCalibratesAtThePanel) {
  // The sensors have to be seen measuring first, so that what comes after is a change. Mode 1 at
  // both is no reason for a warning.
  FollowSensors(5);
  EXPECT_EQ(GetWarning(), "");
  engineer_.TakeEvents();
  for (std::uint8_t sensor = 0; sensor < 2; ++sensor) {
    const auto name = "Sensor " + std::to_string(sensor + 1);
    engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{sensor, 4});
    // Forty seconds, in which both sensors have their turn. The warning stays all that time, and
    // the event comes once.
    FollowSensors(20);
    EXPECT_THAT(GetWarning(), StartsWith(name + " may not be measuring gas: it is in \"Mode 6: waits for step\"."));
    EXPECT_THAT(engineer_.TakeEvents(), ElementsAre(StartsWith("error: " + name + " may not be measuring gas")))
        << "once";
    engineer_.detector.Exchange(193, std::array{sensor});
    FollowSensors(20);
    EXPECT_EQ(GetWarning(), "");
    EXPECT_THAT(engineer_.TakeEvents(), ElementsAre("error: " + name + " measures again."));
  }
  engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{0, 4});
  FollowSensors(20);
  // The texts are replaced after the warning has come up. It is put together each time that it is
  // asked for, so it changes with them.
  GetLanguageSupport().SetText(u"METHOD_SENSOR_OF_SOMEBODY", u"Sensor %d ist in \"%s\": \"%s\" beendet es");
  GetLanguageSupport().SetText(u"VAR_sensorOperMode_1_6_EnumDescr", u"Modus 6");
  GetLanguageSupport().SetText(u"METHOD_Calibrate_Abort_Label", u"Abbrechen");
  EXPECT_EQ(GetWarning(), "Sensor 1 ist in \"Modus 6\": \"Abbrechen\" beendet es") << "in the language of the moment";
}

TEST_F(Methods, TellOnceThatASensorIsOff) {
  FollowSensors(5);
  Run(u"METHOD_Calibrate_Start1");  // which then waits for the next step
  engineer_.TakeEvents();
  engineer_.detector.Exchange(181, std::array<std::uint8_t, 2>{0, 0});
  // A new connection makes the DTM notice that the settings were changed at the panel.
  model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
  FollowSensors(20);
  EXPECT_THAT(engineer_.TakeEvents(), Contains("error: Sensor 1 is switched off: it does not watch for gas."));
  engineer_.detector.Exchange(193, std::array<std::uint8_t, 1>{0});
  FollowSensors(20);
  EXPECT_THAT(engineer_.TakeEvents(), Contains("error: The calibration of sensor 1 has ended."));
  // Two things were wrong with the sensor, and one is over. The warning must not go with the
  // calibration.
  EXPECT_EQ(GetWarning(), "Sensor 1 is switched off: it does not watch for gas.");
  GetLanguageSupport().SetText(u"METHOD_SENSOR_IS_OFF", u"Sensor %d ist aus");
  EXPECT_EQ(GetWarning(), "Sensor 1 ist aus") << "in the language of the moment";
}

// A mode of the sensor's own is no news, unless the sensor has left its measuring for it.
TEST_F(Methods, WarnOfAModeOnlyInPlaceOfMeasuring) {
  std::uint8_t mode = 3;
  LetSensorTell(mode);
  const auto is_warned_in = [&](std::uint8_t next) {
    mode = next;
    FollowSensors(20);
    return !GetWarning().empty();
  };
  EXPECT_FALSE(is_warned_in(3));
  // Telling the leaving user about mode 3 must not turn it into something that the windows warn
  // of.
  engineer_.operations->TellUnfinishedWork();
  EXPECT_FALSE(is_warned_in(3)) << "it was told to who left";
  EXPECT_TRUE(is_warned_in(10));
  EXPECT_FALSE(is_warned_in(1));
  // The same mode 3 as at the beginning, but now the sensor measured just before, so it has
  // stopped watching for gas.
  EXPECT_TRUE(is_warned_in(3));
}

// A detector that is busy with its settings still tells its readings, which may not wait for anything else.
TEST_F(Methods, HoldUpNoReadingWhileTheyFollowTheSensors) {
  // Both questions about the sensors get the answer for busy, which would invite repeating them at
  // once.
  engineer_.refused = {{158, 32}, {161, 32}};
  model_.GetIdentificationService()->ForgetDevice();
  engineer_.passed.clear();
  FollowSensors(1);
  // The first reading may send one request at most, though nothing is known of the detector yet.
  EXPECT_LE(engineer_.passed.size(), 1u);
  const auto begin = Clock::Elapsed();
  FollowSensors(29);
  // On average, at least three seconds pass between two requests, so the readings of the window
  // keep their place on the link.
  EXPECT_LE(engineer_.passed.size() * std::chrono::seconds(3), Clock::Elapsed() - begin);
}

TEST_F(Methods, WarnOfASensorThatHasNoModeAnyMore) {
  for (const int none : {250, 255}) {
    std::uint8_t mode = 1;
    LetSensorTell(mode);
    // In these 80 seconds the sensor is seen measuring. Without that, a sensor without a mode
    // would count as one that is not fitted.
    FollowSensors(40);
    EXPECT_EQ(GetWarning(), "");
    mode = static_cast<std::uint8_t>(none);
    // Four minutes, more than elsewhere, until the missing mode is taken as lasting.
    FollowSensors(120);
    EXPECT_THAT(GetWarning(), StartsWith("Sensor 1 may not be measuring gas")) << none;
  }
}

// A detector with one sensor refuses every request about the other, or tells that there is no value.
TEST_F(Methods, FearNothingForASensorThatIsNotThere) {
  std::uint8_t no_value = 0;  // when 0, it refuses
  const auto without_sensor = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    // Commands above 128 are the detector's own, and those about a sensor have its number in the
    // first byte.
    const bool is_about_it = command > 128 && !request.empty() && request[0] == 1;
    if (is_about_it && no_value == 0) return std::optional(HartAnswer{16, 0, {}});
    auto answer = engineer_.detector.Exchange(command, request);
    // The first byte keeps the number of the sensor, so the answer still fits the request. All
    // values after it say that there is none.
    if (is_about_it) std::fill(answer->data.begin() + 1, answer->data.end(), no_value);
    return answer;
  };
  const auto leave = [&] {
    engineer_.operations->TellUnfinishedWork();
    return engineer_.TakeEvents();
  };
  // Before the detector refuses for the first time, the answer is lost once, damaged twice, or
  // busy twelve times. None of that may leave a warning behind.
  const std::pair<std::optional<HartAnswer>, int> faults[] = {
      {{}, 1}, {HartAnswer{0x88, 0, {}}, 2}, {HartAnswer{32, 0, {}}, 12}};
  for (const auto& [fault, times] : faults) {
    engineer_.link = [&, &answer = fault, left = times](std::uint16_t command, auto request) mutable {
      const bool is_mode = command == 158 && request[0] == 1;
      // The counter goes down only at questions for the mode of sensor 2. When it is used up, the
      // detector refuses them as usual.
      return is_mode && --left >= 0 ? answer : without_sensor(command, request);
    };
    Run(u"METHOD_Calibrate_Abort");
    EXPECT_TRUE(has_succeeded_) << times;
    EXPECT_EQ(GetWarning(), "") << times;
    EXPECT_THAT(leave(), IsEmpty()) << times;
  }
  for (const int none : {250, 255}) {
    no_value = static_cast<std::uint8_t>(none);
    engineer_.link = without_sensor;
    Reconnect();
    EXPECT_THAT(leave(), IsEmpty()) << none;
    FollowSensors(20);
    Run(u"METHOD_Calibrate_Abort");
    EXPECT_EQ(GetWarning(), "") << none;
    EXPECT_THAT(leave(), IsEmpty()) << none;
  }
  no_value = 0;

  // With a new id, no earlier refusal is remembered.
  engineer_.detector.SetDeviceId(0x9999);  // nothing is known of its sensors
  Reconnect();
  engineer_.link = [&](std::uint16_t command, auto request) {
    const bool is_lost = command > 128 && request[0] == 1;
    return is_lost ? std::nullopt : without_sensor(command, request);
  };
  Run(u"METHOD_Calibrate_Abort");
  // Silence is not a refusal: a sensor that gives no answer at all may be there and in
  // calibration, so there is a warning.
  EXPECT_THAT(GetWarning(), StartsWith("Sensor 2 may not be measuring gas"));
  engineer_.link = without_sensor;
  FollowSensors(40);
  EXPECT_EQ(GetWarning(), "") << "the link is whole again";

  engineer_.link = {};
  engineer_.detector.Exchange(192, std::array<std::uint8_t, 2>{1, 4});
  FollowSensors(20);
  EXPECT_THAT(GetWarning(), StartsWith("Sensor 2 may not be measuring gas"));
  // The detector now refuses everything about a sensor that was in calibration a moment ago.
  // Nobody can end that calibration any more, so the warning goes.
  engineer_.link = without_sensor;
  FollowSensors(20);
  EXPECT_EQ(GetWarning(), "") << "somebody has taken the sensor out";
  engineer_.TakeEvents();
  EXPECT_THAT(leave(), IsEmpty());

  engineer_.link = {};
  engineer_.detector.Exchange(193, std::array<std::uint8_t, 1>{1});
  Run(u"METHOD_Calibrate_Start2");
  // The same refusals, but this time a method has begun the calibration. It counts as open until
  // its end is known, so the warning has to stay.
  engineer_.refused = {{158, 16}, {193, 16}};
  Run(u"METHOD_Calibrate_Abort");
  EXPECT_THAT(leave(), Contains(StartsWith("error: Sensor 2 may not be measuring gas"))) << "a method has begun it";
}

// The abort is the only method that lets a sensor measure again.
TEST_F(Methods, EndACalibrationAlsoWithATextThatNamesAnUnknownValue) {
  PrepareFor(u"METHOD_Calibrate_Step1");
  // The text asks for a value that no method sets. The problem belongs in the log and must not
  // stop the method.
  GetLanguageSupport().SetText(u"METHOD_Calibrate_Abort_Help", u"Ends %{both}");
  // Empties the log, so that the entry found below comes from this run.
  log_.Take();
  Run(u"METHOD_Calibrate_Abort");
  EXPECT_TRUE(has_succeeded_);
  EXPECT_TRUE(engineer_.detector.Measures(0));
  EXPECT_THAT(log_.Take(), Contains(HasSubstr("METHOD_Calibrate_Abort_Help")));
}

TEST_F(Methods, ShowTheRecordsOfAnEventLog) {
  struct Case {
    const char* log;
    const char* name;
    std::array<std::uint8_t, 4> cause;
    const char* text;
  };
  // The cause has four bytes, highest first. In the faults, {0, 3, 0, 1} is code 3 at sensor 1,
  // and with 0 in the last byte the same code is one of the system.
  const Case cases[] = {
      {"0", "Alarms", {0, 0, 0, 1}, "Sensor 1"},
      {"1", "Warnings", {0, 0, 0, 2}, "Sensor 2"},
      {"1", "Warnings", {0, 0, 0, 3}, "Sensor 1 & 2"},
      {"2", "Maintenance", {0, 1, 0, 1}, "Sensor1:Mode=Calibration mode 1:Result=0"},
      {"3", "Calibrations", {0, 0x13, 0, 2}, "Sensor2:Mode=Calibration mode 3:Result=1"},
      {"4", "Faults", {0, 3, 0, 1}, "Sensor1:Fault=Fault code 3"},
      {"4", "Faults", {0, 3, 0, 0}, "Fault=System fault code 3"},
      {"5", "Restarts", {0, 0, 0, 0x1F}, "Restart 0x1F"},
  };
  for (const auto& [log, name, cause, text] : cases) {
    engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
      auto answer = *engineer_.detector.Exchange(command, request);
      // Six counters, one for each log, all at 25. So there are more records than the ten that are
      // shown.
      if (command == 143) answer.data.assign(6, 25);
      if (command != 145) return answer;
      // The detector does not have record 1. Its place says so, and record 2 still follows.
      if (request[0] == 1) return HartAnswer{5, 0, {}};
      // The index and the log, then day, month, year since 1900, hour, minute and second. The
      // cause follows, and zeros fill the answer up to 16 bytes.
      answer = {0, 0, {request[0], request[1], 14, 3, 126, 8, 5, 9}};
      answer.data.insert(answer.data.end(), cause.begin(), cause.end());
      answer.data.resize(16);
      return answer;
    };
    const auto passed = Run(u"METHOD_Read_Event_Logs", {log});
    // Counters, page, counters, ten records, the newest one again, the page with the log, and the
    // end: 1 + 1 + 1 + 10 + 1 + 1 + 1 = 16. So entry 12 is the last record, with index 9, and
    // entry 14 is the log.
    ASSERT_EQ(passed.size(), 16u) << "ten records, the newest one again, counters and pages";
    EXPECT_EQ(passed[12], "145:090" + std::string(log));
    EXPECT_THAT(passed[14], StartsWith(std::string(name) + "/Logs are displayed newest to oldest.\r/\r/" +  //
                                       "0 2026-03-14 08:05:09\r/ " + text + "\r/" +                         //
                                       "1 not known\r/" +                                                   //
                                       "2 2026-03-14 08:05:09\r/ " + text + "\r/"));
  }
}

// A record comes while the log is read, once or each time. The log is full, so its counter stays.
TEST_F(Methods, ShowAnEventLogThatMoves) {
  for (const bool is_quiet_soon : {true, false}) {
    std::uint8_t newest = 20;  // its second; each earlier record has the one before
    engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
      auto answer = *engineer_.detector.Exchange(command, request);
      // The counters stay at 255, so they give no hint that a record came.
      if (command == 143) answer.data.assign(6, 255);
      if (command != 145) return answer;
      // The new record comes in the middle of the reading. Records 0 to 4 have the seconds 20 to
      // 16, and record 5 then has 21 - 5 = 16 again, so one record would stand there twice. The
      // check at the end finds 21 in place of 20, and the second try shows 21 to 12 without a gap.
      if (request[0] == 5 && (newest == 20 || !is_quiet_soon)) ++newest;
      const auto second = static_cast<std::uint8_t>(newest - request[0]);
      answer = {0, 0, {request[0], request[1], 14, 3, 126, 8, 5, second, 0, 0, 0, 1, 0, 0, 0, 0}};
      return answer;
    };
    const auto passed = Run(u"METHOD_Read_Event_Logs", {"0"});
    const auto& log = passed[passed.size() - 2];
    // When a record comes in each try, the log is shown after the third one all the same, with a
    // word about it.
    EXPECT_THAT(log, StartsWith(is_quiet_soon ? "Alarms/Logs are displayed" : "Alarms/New records came"));
    if (!is_quiet_soon) continue;
    for (int i = 0; i < 10; ++i) {
      EXPECT_THAT(log, HasSubstr(std::to_string(i) + " 2026-03-14 08:05:" + std::to_string(21 - i)));
    }
  }
}

TEST_F(Methods, EndAnEventLogThatTheDetectorDoesNotGive) {
  const std::pair<std::optional<std::uint8_t>, const char*> cases[] = {
      {std::nullopt, "error: Read event log: "},
      {0x88, "error: Read event log: "},
      {64, "The detector answers: "},
      {32, "The detector answers: The device is busy"},
  };
  for (const auto& [code, reason] : cases) {
    engineer_.link = [&, answered = code](std::uint16_t command, std::span<const std::uint8_t> request) {
      auto answer = engineer_.detector.Exchange(command, request);
      if (command == 143) answer->data.assign(6, 25);
      if (command == 145) answer = answered ? std::optional(HartAnswer{*answered, 0, {}}) : std::nullopt;
      return answer;
    };
    auto told = Run(u"METHOD_Read_Event_Logs");
    EXPECT_FALSE(has_succeeded_);
    // Each of these problems would meet the other nine records as well, so the first one has to
    // end the reading.
    EXPECT_THAT(told, Not(Contains("145:0100"))) << "it asked for the next record";
    // Lost answers are told as an event, refusals on a page. Both go into one list, so that one
    // check fits all cases.
    std::ranges::move(engineer_.TakeEvents(), std::back_inserter(told));
    EXPECT_THAT(told, Contains(StartsWith(reason)));
  }
}

TEST_F(Methods, RunOneAtATime) {
  auto& methods = *engineer_.operations;
  // Without a running method there is nobody to answer, and no method has the id 1.
  EXPECT_FALSE(methods.SetMethodResponse(u"<MethodPage/>"));
  EXPECT_FALSE(methods.StartMethod(1, u"Online"));
  bool is_second_refused = false;
  engineer_.on_step = [&](std::size_t step) {
    // Called from within the first method, while its page is open.
    if (step == 1) is_second_refused = !methods.StartMethod(20014, {});
  };
  Run(u"warning_message");
  EXPECT_TRUE(has_succeeded_ && is_second_refused);

  // The count is taken before the cancel. A start that brings an older count was asked for before
  // the user cancelled, so it must not run. A start without a count is a new wish.
  const auto asked_for = methods.CountCancels(u"Online");
  methods.CancelMethod(u"Online");
  EXPECT_FALSE(methods.StartMethod(20014, u"Online", asked_for)) << "the cancel came while it waited";
  EXPECT_TRUE(methods.StartMethod(20014, u"Online"));
  // After this, no method starts any more until it is allowed again.
  EXPECT_TRUE(methods.EndMethods());
  EXPECT_FALSE(methods.StartMethod(20014, u"Online"));
}

// Whatever a method is just doing, it ends at once and sends nothing more. Only the end of calibrations goes on.
TEST_F(Methods, EndWhenTheUserWantsIt) {
  Clock::SetSpeed(kFastest);
  // The cancel button on a page, a cancel from outside, and a control that is closed.
  const std::function<void()> ways[] = {
      [&] { engineer_.operations->SetMethodResponse(u"<MethodPage><Response clicked='cancel'/></MethodPage>"); },
      [&] { engineer_.operations->CancelMethod(u"Online"); },
      [&] { engineer_.is_open = false; },
  };
  for (const auto& method : GetDetectorDescription().methods) {
    for (const auto& way : ways) {
      // The way is tried at each entry of the method, one run for each. The first round has no
      // length yet, and later ones take it from the run before.
      for (std::size_t step = 1; step <= engineer_.passed.size() || step == 1; ++step) {
        SCOPED_TRACE(ToUtf8(method.name) + ", step " + std::to_string(step) + ", way " + std::to_string(&way - ways));
        PrepareFor(method.name);
        engineer_.is_open = true;
        engineer_.on_step = [&](std::size_t now) {
          if (now == step) way();
        };
        Run(method.name);
        engineer_.on_step = {};
        const std::span passed(engineer_.passed);
        // How often a sensor is asked depends on time, so a run can be shorter than the one before
        // it.
        if (step > passed.size()) break;  // this time it took fewer steps
        // At a page that is not the last entry, the method has to end without success. At a
        // request, the answer may still complete what the method had to do, so nothing is said of
        // it.
        if (!IsRequest(passed[step - 1]) && step < passed.size()) {
          EXPECT_FALSE(has_succeeded_);
        }
        // Before its first page is confirmed, the abort can be cancelled like the others. After
        // that it runs to its end, as it is what makes the sensors measure again.
        const bool finishes = method.name == u"METHOD_Calibrate_Abort" && step > 1;
        // Asking for the mode and whether the sensor is on changes nothing, and the ending method
        // needs both to tell the user what he leaves behind.
        const auto changes = [](const std::string& text) {
          return IsRequest(text) && !text.starts_with("158:") && !text.starts_with("161:");
        };
        EXPECT_TRUE(finishes || std::ranges::none_of(passed.subspan(step), changes));
        EXPECT_FALSE(engineer_.operations->IsMethodRunning());
        CheckThatTheUserKnows();
      }
    }
  }
}

// For a moment, the detector still tells the mode from before. Here, the frame keeps this answer back.
TEST_F(Methods, BelieveNoLateAnswerThatTheSensorMeasures) {
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
    auto answer = engineer_.detector.Exchange(command, request);
    // The detector has answered already, and the answer arrives 15 seconds later. What it says
    // about the sensor may be long out of date.
    if (command == 158 && !engineer_.detector.Measures(0)) Clock::Sleep(std::chrono::seconds(15));
    return answer;
  };
  engineer_.on_step = [&](std::size_t) {
    if (engineer_.passed.back().starts_with("192:")) engineer_.operations->CancelMethod(u"Online");
  };
  Run(u"METHOD_Calibrate_Start1");
  CheckThatTheUserKnows();
}

// Before each try of a command, the detector may be asked who it is, which can take seconds. Here it is busy at first.
TEST_F(Methods, SendNothingThatIsCancelledWhileTheDetectorTellsWhoItIs) {
  constexpr std::uint16_t kChanging[] = {38, 139, 141, 144, 179, 192, 194};
  // Makes the DTM ask for the identity again after each entry, so that a question comes before
  // each sending.
  engineer_.on_step = [&](std::size_t) { model_.GetIdentificationService()->CheckAgain(); };
  int stopped = 0;
  for (const auto& method : GetDetectorDescription().methods) {
    bool is_cancelled = true;
    // Each round cancels at a later question than the one before. The first round without a cancel
    // has had fewer questions than that, and ends the search for this method.
    for (int question = 1; is_cancelled; ++question) {
      SCOPED_TRACE(ToUtf8(method.name) + ", question " + std::to_string(question));
      engineer_.link = {};
      Run(u"METHOD_Calibrate_Abort");  // nothing is known as begun
      PrepareFor(method.name);
      is_cancelled = false;
      bool was_busy = false, has_changed = false;
      int questions = 0;
      engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> request) {
        // Questions count only from the first entry of the method on. Those before it belong to no
        // command.
        if (command == 0 && !engineer_.passed.empty() && ++questions == question) {
          is_cancelled = true;
          engineer_.operations->CancelMethod(u"Online");
        }
        if (std::ranges::count(kChanging, command) > 0) {
          EXPECT_FALSE(is_cancelled);
          // The first changing command is answered as busy and not carried out. So the questions
          // before its repetition are tried as well.
          if (!std::exchange(was_busy, true)) return std::optional(HartAnswer{32, 0, {}});
          has_changed = true;
        }
        return engineer_.detector.Exchange(command, request);
      };
      Run(method.name);
      // A command that was carried out before the cancel may leave a doubt. Only the runs in which
      // nothing was done must end without one.
      if (has_changed) continue;
      ++stopped;
      EXPECT_THAT(engineer_.TakeEvents(), Each(Not(AnyOf(HasSubstr("its calibration"), HasSubstr("may have been")))));
    }
  }
  // If the cancels missed the commands, the checks above would hold for no reason.
  EXPECT_GT(stopped, 20);
}

// Everything goes wrong at random: the link, the detector, the user and his control. Another thread ends methods, too.
TEST_F(Methods, LeaveNoSensorBlindWithoutAWord) {
  constexpr int kRuns = 2000;
  FollowSensors(5);  // the DTM sees both sensors measure
  Clock::SetSpeed(kFastest);
  // With a fixed seed, the faults are drawn from the same series each time. The second thread
  // still makes the runs differ.
  Random random(1);
  const auto happens = [&](std::uint32_t rarity) { return random.Below(rarity) == 0; };
  engineer_.link = [&](std::uint16_t command, std::span<const std::uint8_t> data) -> std::optional<HartAnswer> {
    // At this speed, the detector is asked who it is before each command.
    const auto fault = random.Below(command == 0 ? 12000 : 120);
    // Out of 120 requests, on average one gets lost, one arrives damaged, one is refused and three
    // find the detector busy. In all these cases the detector does nothing.
    if (fault == 0) return std::nullopt;
    if (fault == 1) return HartAnswer{0x88, 0, {}};  // the request arrived damaged
    if (fault == 2) return HartAnswer{7, 0, {}};
    if (fault < 6) return HartAnswer{32, 0, {}};
    auto answer = engineer_.detector.Exchange(command, data);
    // Here the detector has done what it was asked, and only the answer is missing. To the method,
    // that looks like a lost request, so it must not conclude that nothing has happened.
    if (fault == 6) return std::nullopt;
    if (fault == 7) answer->device_status |= 0x80;
    // Any length is possible, from no data at all to the whole answer.
    if (fault == 8) answer->data.resize(random.Below(static_cast<std::uint32_t>(answer->data.size()) + 1));
    return answer;
  };
  Event other_has_enough(Event::Reset::kAutomatic);
  engineer_.on_step = [&](std::size_t) {
    if (happens(150)) engineer_.operations->SetMethodResponse(u"<MethodPage><Response clicked='cancel'/></MethodPage>");
    if (happens(300)) engineer_.is_open = false;
    if (happens(300)) other_has_enough.Set();
  };
  std::atomic<bool> is_over = false;
  // Cancels from another thread, at moments that on_step chooses but cannot time exactly. If the
  // methods were ended successfully, they have to be allowed again, or all later runs would be
  // refused.
  Thread other([&] {
    while (Wait::For(other_has_enough, Clock::kForever) && !is_over) {
      engineer_.operations->CancelMethod(u"Online");
      if (engineer_.operations->EndMethods()) engineer_.operations->AllowMethods();
    }
  });

  const auto methods = GetDetectorDescription().methods;
  std::map<std::u16string_view, int> successes;
  for (int i = 0; i < kRuns && !HasFailure(); ++i) {
    const auto& method = methods[random.Below(static_cast<std::uint32_t>(methods.size()))];
    SCOPED_TRACE(std::to_string(i) + " " + ToUtf8(method.name));
    PrepareFor(method.name);
    for (std::uint8_t sensor = 0; sensor < 2; ++sensor) {
      // In one run out of four, a sensor is switched off. That is drawn for each sensor
      // separately.
      engineer_.detector.Exchange(181, std::array<std::uint8_t, 2>{sensor, !happens(4)});
    }
    engineer_.is_open = true;
    // Valid and invalid choices are mixed, and a method that runs out of them gets its pages back
    // unchanged.
    Run(method.name, {std::to_string(random.Below(3)), std::to_string(random.Below(5)), "1"});
    EXPECT_FALSE(engineer_.operations->IsMethodRunning());
    // However a method ends, the control has to hear of it, or it would wait for the next page.
    EXPECT_EQ(engineer_.passed.back(), "end");
    CheckThatTheUserKnows();
    // This check lets a lot of time pass, so it follows only each eighth run.
    if (i % 8 == 0) CheckThatWindowsWarn();
    successes[method.name] += has_succeeded_;
  }
  // The flag comes first, so that the thread finds it set when it wakes up. It uses variables of
  // this test, so the test has to wait for its end.
  is_over = true;
  other_has_enough.Set();
  Wait::For(other, Clock::kForever);
  // Each method was drawn, and each came to its normal end at least once. Otherwise the faults
  // would be so frequent that the runs say little about whole methods.
  EXPECT_EQ(successes.size(), methods.size());
  for (const auto& [method, count] : successes) EXPECT_GT(count, 0) << ToUtf8(method);
}

}  // namespace dtm
