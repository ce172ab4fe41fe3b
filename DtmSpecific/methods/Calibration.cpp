#include <optional>

#include "DeviceModel/methods/MethodRun.h"
#include "DtmSpecific/ParameterIds.h"
#include "DtmSpecific/methods/Methods.h"
#include "foundation/LanguageSupport.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/Format.h"

namespace dtm {

// A sensor that is being calibrated does not watch for gas. So nobody may leave a sensor in that state without knowing.
//
// The life of a calibration, as CalibrationNotes has it:
// 1. A method sends the command that begins the calibration, and notes it as begun (Order).
// 2. The method's pages show the sensor's operating mode, until the sensor measures again or waits for the engineer's
//    next step (Follow). Meanwhile, all windows say below their views that the sensor is being calibrated. Each next
//    step is a method of its own, which begins with 1.
// 3. However the method ends, the mode decides (Leave). When the sensor measures, the notes are cleared (Settle). When
//    it does not, the user gets a warning, and the warning shows below all views.
// 4. The detector is asked for the mode now and then, and the warning follows it (FollowSensors). The warning goes when
//    the sensor measures again, and its user is told (NoticeSensors). Both also watch the sensors while a method waits
//    for its user, but for the one whose calibration this method has begun and shows.
// A calibration that somebody begins at the detector's panel enters this life at 4. Whoever closes the last window is
// told of all sensors that do not watch for gas (LeaveDetector).

namespace {

using std::chrono::seconds;

// Commands, all for one sensor.
constexpr std::int32_t kReadDates = 134;
constexpr std::int32_t kReadSpanGas = 138;
constexpr std::int32_t kReadMode = 158;
constexpr std::int32_t kReadEnabled = 161;
constexpr std::int32_t kStart = 192;
constexpr std::int32_t kEnd = 193;
constexpr std::int32_t kContinue = 194;

constexpr std::uint8_t kGuidedMode = 4;  // of calibration: it waits for the engineer's steps

// Operating modes. All others are the detector's own.
using Mode = std::optional<std::uint32_t>;
constexpr std::uint32_t kMeasures = 1;
bool IsWaiting(Mode mode) { return mode == 6U || mode == 10U; }  // for the engineer's next step

// A detector may need a moment to tell the mode that follows a command.
constexpr seconds kTimeToTellMode(10);

// How often the detector is asked whether a sensor measures. The short interval is for a sensor that a user was warned
// of, or whose state is not known. Each question takes time from the readings.
constexpr seconds kLookout(10);
constexpr seconds kRound(25);

struct Sensor {
  std::uint8_t code;  // on the wire
  ParameterId reading;
  ParameterId unit;
  ParameterId type;
  ParameterId operating_mode;
  ParameterId calibration_mode;
  ParameterId enabled;
  ParameterId span_gas;
  ParameterId zero_date;  // of the latest calibration
  ParameterId span_date;
  // Language keys: texts of the pages, the label of the button for the next step, and the name of its view.
  std::u16string_view when_started;
  std::u16string_view while_started;
  std::u16string_view while_continued;
  std::u16string_view next_step;
  std::u16string_view view;
};
constexpr Sensor kSensors[] = {
    {0, ids::VAR_sensorValue_1, ids::VAR_sensorUnits_1, ids::VAR_sensorType_1, ids::VAR_sensorOperMode_1,
     ids::VAR_sensorCalMode_1, ids::VAR_sensorEnable_1, ids::VAR_spanValue_1, ids::VAR_zeroDate_1, ids::VAR_spanDate_1,
     u"METHOD_Calibrate_Start1_1", u"METHOD_Calibrate_Start1_2", u"METHOD_Calibrate_Step1_1",
     u"METHOD_Calibrate_Step1_Label", u"MENU_userCalibration_1_Label"},
    {1, ids::VAR_sensorValue_2, ids::VAR_sensorUnits_2, ids::VAR_sensorType_2, ids::VAR_sensorOperMode_2,
     ids::VAR_sensorCalMode_2, ids::VAR_sensorEnable_2, ids::VAR_spanValue_2, ids::VAR_zeroDate_2, ids::VAR_spanDate_2,
     u"METHOD_Calibrate_Start2_1", u"METHOD_Calibrate_Start2_2", u"METHOD_Calibrate_Step2_1",
     u"METHOD_Calibrate_Step2_Label", u"MENU_userCalibration_2_Label"},
};

SensorNotes& GetNotes(CMethodRun& run, const Sensor& sensor) { return run.GetNotes()[sensor.code]; }

// Whether this is the mode of a sensor that is not fitted. One that has measured has stopped watching for gas.
bool IsNone(const SensorNotes& notes, std::uint32_t mode) {
  return !notes.has_measured && (mode == 250 || mode == 255);
}

// The operating mode that the detector has told last, also when that does not count as current any more.
Mode GetLastMode(CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& parameter = image->GetPrimitiveParameter(sensor.operating_mode);
  const auto mode = parameter.GetValueWrapper().GetUInt32();
  return !parameter.WasTold() || IsNone(GetNotes(run, sensor), mode) ? std::nullopt : Mode(mode);
}

// When the detector told the operating mode, or earlier: its answer may have been under way for as long as the latest
// question took, and the computer may have slept since.
Clock::milliseconds GetTimeOfMode(CMethodRun& run, const Sensor& sensor) {
  const auto age = run.GetImage()->GetPrimitiveParameter(sensor.operating_mode).GetAge();
  return Clock::Elapsed() - std::max<Clock::milliseconds>(seconds(1), GetNotes(run, sensor).mode_delay) - age;
}

// The present operating mode. Empty when the detector did not tell it, or may have told the mode from before a command.
Mode GetMode(CMethodRun& run, const Sensor& sensor) {
  if (!run.GetImage()->GetPrimitiveParameter(sensor.operating_mode).IsUpToDate()) return std::nullopt;
  const auto mode = GetLastMode(run, sensor);
  auto& calibration = GetNotes(run, sensor).calibration;
  const bool may_be_old = mode == calibration.old_mode || (mode == kMeasures && calibration.begins_anew);
  if (!may_be_old) calibration.old_mode_until = {};
  return GetTimeOfMode(run, sensor) < calibration.old_mode_until ? std::nullopt : mode;
}

CCommandResult SendForMode(CMethodRun& run, const Sensor& sensor) {
  const auto begin = Clock::Elapsed();
  const auto earlier = GetLastMode(run, sensor);
  auto result = run.Send({kReadMode, sensor.code});
  auto& notes = GetNotes(run, sensor);
  notes.mode_delay = Clock::Elapsed() - begin;
  const auto mode = GetLastMode(run, sensor);
  if (mode != earlier && (mode == kMeasures || IsWaiting(mode))) ++notes.mode_changes;
  return result;
}

// Returns false when the detector gives no answer, or has no mode to tell.
bool AskForMode(CMethodRun& run, const Sensor& sensor) try {
  const auto result = SendForMode(run, sensor);
  if (result.IsBusy()) return true;
  auto& notes = GetNotes(run, sensor);
  const bool is_none = !result.data.empty() && IsNone(notes, result.data.back());
  notes.mode_refusals = result.is_refused || is_none ? notes.mode_refusals + 1 : 0;
  return notes.mode_refusals == 0;
} catch (...) {
  LogCaught(HERE);
  return false;
}

// Whether the sensor is switched on. Empty when the detector did not tell it.
std::optional<bool> GetEnabled(const CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& enabled = image->GetPrimitiveParameter(sensor.enabled);
  return enabled.IsUpToDate() ? std::optional(enabled.GetValueWrapper().GetUInt32() != 0) : std::nullopt;
}

// The same after asking the detector: somebody may have switched the sensor meanwhile. Makes no connection.
std::optional<bool> AskWhetherEnabled(CMethodRun& run, const Sensor& sensor) try {
  if (!run.IsConnected()) return std::nullopt;
  run.Send({kReadEnabled, sensor.code});
  return GetEnabled(run, sensor);
} catch (...) {
  LogCaught(HERE);
  return std::nullopt;
}

bool IsOff(CMethodRun& run, const Sensor& sensor) { return AskWhetherEnabled(run, sensor) == false; }

enum class SensorState : std::uint8_t {
  kMeasuring,
  kOff,
  kInCalibration,  // it waits for the next step, or tells nothing
  kUnknown,        // its mode may belong to a calibration, or be its own
};

// What the sensor does, as the detector has told it last.
SensorState GetState(CMethodRun& run, const Sensor& sensor) {
  const auto mode = GetMode(run, sensor);
  if (mode == kMeasures) return SensorState::kMeasuring;
  if (GetEnabled(run, sensor) == false) return SensorState::kOff;
  return !mode || IsWaiting(mode) ? SensorState::kInCalibration : SensorState::kUnknown;
}

// A text that names only the sensor's number.
Warning Say(std::u16string_view text, const Sensor& sensor) {
  return [=, &sensor] { return FormatText(Translate(text), sensor.code + 1); };
}

// The warning of a sensor that does not measure, with what its reader can do.
Warning Advise(CMethodRun& run, const Sensor& sensor, Mode mode) {
  const bool is_begun = GetNotes(run, sensor).calibration.is_begun;
  const auto choice = GetChoice(*run.GetImage(), sensor.operating_mode, mode.value_or(0));
  return [=, &sensor] {
    const auto number = sensor.code + 1;
    const auto abort = Translate(u"METHOD_Calibrate_Abort_Label");
    const auto view = Translate(sensor.view);
    if (!is_begun) return FormatText(Translate(u"METHOD_SENSOR_OF_SOMEBODY"), number, Translate(choice), abort, view);
    if (!IsWaiting(mode)) return FormatText(Translate(u"METHOD_SENSOR_MAY_NOT_MEASURE"), number, abort, view);
    return FormatText(Translate(u"METHOD_SENSOR_WAITS"), number, Translate(sensor.next_step), abort, view);
  };
}

// What the user reads of a sensor whose calibration has ended.
std::u16string TellWhetherItMeasures(CMethodRun& run, const Sensor& sensor) {
  const auto is_enabled = AskWhetherEnabled(run, sensor);
  const auto* text = !is_enabled   ? u"METHOD_SENSOR_CALIBRATION_ENDED"
                     : *is_enabled ? u"METHOD_SENSOR_MEASURES"
                                   : u"METHOD_SENSOR_IS_OFF";
  return FormatText(Translate(text), sensor.code + 1);
}

// Tells the user, unless another detector answers by now: then he reads the warning below the views when this detector
// answers again. The warning does not show there for a sensor that is in a mode of its own, and has never measured.
void WarnOf(CMethodRun& run, const Sensor& sensor, Mode mode, const Warning& warning) {
  auto& notes = GetNotes(run, sensor);
  notes.next_question = Clock::Elapsed() + kLookout;
  notes.calibration.is_told = true;
  notes.calibration.told_mode = mode;
  const bool should_measure = notes.has_measured || notes.calibration.is_begun || !mode || IsWaiting(mode);
  notes.calibration.warning = should_measure ? warning : nullptr;
  if (run.IsDeviceThere()) run.TellUser(warning());
}

// Returns what the user must know when a sensor that was on is switched off, and when it is on again. Empty when there
// is no news, as of a sensor that has always been off.
std::u16string TakeNewsOfSwitch(CMethodRun& run, const Sensor& sensor) {
  const auto is_enabled = GetEnabled(run, sensor);
  auto& power = GetNotes(run, sensor).power;
  if (is_enabled == true) power.was_on = true;
  if (!is_enabled || !power.was_on || *is_enabled == !power.warning) return {};
  const auto news = Say(*is_enabled ? u"METHOD_SENSOR_IS_ON" : u"METHOD_SENSOR_IS_OFF", sensor);
  power.warning = *is_enabled ? nullptr : news;
  return news();
}

// The calibration has ended. The user is told when he was warned of it, or when nobody has seen its end.
void Settle(CMethodRun& run, const Sensor& sensor) {
  const auto calibration = std::exchange(GetNotes(run, sensor).calibration, {});
  if (!calibration.is_told && !calibration.is_end_unseen) return;
  const auto doubt = calibration.is_end_unseen ? u" " + Translate(u"METHOD_SENSOR_MAY_BE_ADJUSTED") : std::u16string();
  const bool was_off = GetNotes(run, sensor).power.warning != nullptr;
  auto news = TellWhetherItMeasures(run, sensor);
  if (was_off && GetEnabled(run, sensor) == false) {  // as the user knows
    news = FormatText(Translate(u"METHOD_SENSOR_CALIBRATION_ENDED"), sensor.code + 1);
  }
  run.TellUser(news + doubt);
  TakeNewsOfSwitch(run, sensor);  // the user has just read this news
}

// Warns a user who leaves the sensor while it does not measure.
// - A calibration that a method has begun counts until the detector says that the sensor measures. That is so for a
//   sensor that is switched off, too: it may be switched on before its calibration ends.
// - A calibration that somebody else has begun is told each time while it waits for a step, and else once for each
//   mode.
void Leave(CMethodRun& run, const Sensor& sensor) {
  auto& notes = GetNotes(run, sensor);
  auto& calibration = notes.calibration;
  calibration.is_followed = false;
  auto mode = GetMode(run, sensor);
  if (mode == kMeasures) return Settle(run, sensor);
  if (!calibration.is_begun) {
    if (!mode && !notes.IsMissing()) mode = GetLastMode(run, sensor);
    if (!mode || mode == kMeasures || IsOff(run, sensor)) {
      calibration = {};
      return;
    }
  }
  const bool is_known = !calibration.is_begun && mode && !IsWaiting(mode) && mode == calibration.told_mode;
  if (!is_known) WarnOf(run, sensor, mode, Advise(run, sensor, mode));
}

// Asks the detector for the mode first, also after a cancel. Makes a connection only for a calibration that a method
// has begun.
void AskAndLeave(CMethodRun& run, const Sensor& sensor) {
  const CCancellableWork impatient([] { return true; });
  run.RunToEnd();
  if (run.IsConnected() || GetNotes(run, sensor).calibration.is_begun) AskForMode(run, sensor);
  Leave(run, sensor);
}

// A command that the detector did not carry out, with the response code.
struct Refusal {
  std::int32_t command;
  std::uint8_t code;
};

// A sensor that measures need not have been calibrated: the dates of its latest calibration tell that.
std::u16string TellDates(CMethodRun& run, const Sensor& sensor) try {
  run.Send({kReadDates, sensor.code});
  const auto image = run.GetImage();
  std::u16string dates;
  for (const auto id : {sensor.zero_date, sensor.span_date}) {
    dates += u"\n" + Translate(image->GetPrimitiveParameter(id).GetLabel()) + u": " + ShowValue(*image, id);
  }
  return dates;
} catch (...) {
  LogCaught(HERE);
  return {};
}

// Runs the steps of a method. They return whether the calibration has ended, which the last page then tells. When they
// raise a Refusal, the method ends and its user learns why.
template <typename Steps>
void Calibrate(CMethodRun& run, const Sensor& sensor, Steps steps) try {
  const bool has_ended = steps();
  if (!GetMode(run, sensor)) AskForMode(run, sensor);  // as after a new connection
  Leave(run, sensor);
  if (!has_ended) return;
  const auto state = TellWhetherItMeasures(run, sensor);
  run.Conclude(state + TellDates(run, sensor));
} catch (const Refusal& refusal) {
  AskAndLeave(run, sensor);
  run.AbortRefused(refusal.command, refusal.code);
} catch (...) {
  AskAndLeave(run, sensor);
  throw;
}

// Raises a Refusal when the detector will never carry out the command. Any other problem may be over the next time.
void RaiseIfRefused(std::int32_t command, const CCommandResult& result) {
  if (CMethodRun::IsRefusedForGood(result)) throw Refusal{command, result.code};
}

void Ask(CMethodRun& run, const CCommandIdentifier& command) { RaiseIfRefused(command.command, run.Send(command)); }

// Sends a command that begins a calibration or its next step, and notes the calibration as begun unless the detector
// surely did not get the command or refused it. Call it when the detector has just told the operating mode.
CCommandResult Order(CMethodRun& run, const Sensor& sensor, const CCommandIdentifier& command) {
  auto& calibration = GetNotes(run, sensor).calibration;
  const auto before = calibration;
  const auto requests = run.CountRequests();
  const auto expect_other_mode = [&] { calibration.old_mode_until = Clock::Elapsed() + kTimeToTellMode; };
  calibration = {.is_begun = true,
                 .is_followed = true,
                 .is_end_unseen = true,
                 .is_told = before.is_told,
                 .warning = Say(u"METHOD_SENSOR_IN_CALIBRATION", sensor),
                 .old_mode = GetLastMode(run, sensor).value_or(kMeasures),
                 .begins_anew = command.command == kStart};
  expect_other_mode();
  run.ShowWarning();
  try {
    auto result = run.Send(command);
    result.IsAccepted() ? expect_other_mode() : void(calibration = before);
    return result;
  } catch (...) {
    if (run.CountRequests() == requests) calibration = before;
    throw;
  }
}

// What an engineer has agreed to: the state of the calibration that his page has shown, by the number of its changes
// until then. When there are more later, somebody else may be at the sensor, and the page comes again.
using Agreement = std::optional<std::uint32_t>;

// The first words of such a page, which may look like the earlier one.
std::u16string TellWhyAgain(const Sensor& sensor, Agreement agreed, std::uint32_t changes) {
  if (!agreed || agreed == changes) return {};
  return FormatText(Translate(u"METHOD_SENSOR_HAS_CHANGED"), sensor.code + 1) + u"\n";
}

// Begins a calibration. When the sensor may be in one already, as far as the detector has told, the engineer has to
// agree first that it begins anew.
CCommandResult Start(CMethodRun& run, const Sensor& sensor, std::uint32_t calibration_mode, Agreement& agreed) {
  for (;;) {
    RaiseIfRefused(kReadMode, SendForMode(run, sensor));
    const auto mode = GetLastMode(run, sensor);
    const auto changes = GetNotes(run, sensor).mode_changes;
    if (!mode || mode == kMeasures || agreed == changes) break;
    const auto shown = Translate(GetChoice(*run.GetImage(), sensor.operating_mode, *mode));
    run.Acknowledge(TellWhyAgain(sensor, agreed, changes) +
                    FormatText(Translate(u"METHOD_SENSOR_BEGINS_ANEW"), sensor.code + 1, shown));
    agreed = changes;
  }
  return Order(run, sensor,
               {kStart, sensor.code, {{sensor.calibration_mode, {static_cast<std::uint8_t>(calibration_mode)}}}});
}

// Gives the texts what the detector has told of the sensor, and returns its operating mode.
Mode Describe(CMethodRun& run, const Sensor& sensor) {
  const auto mode = GetMode(run, sensor);
  const auto image = run.GetImage();
  const auto show = [&](ParameterId id) { return ShowValue(*image, id); };
  const auto is_known = [&](ParameterId id) { return image->GetPrimitiveParameter(id).IsUpToDate(); };
  // A number without its unit is no reading.
  const bool has_reading = is_known(sensor.reading) && is_known(sensor.unit);
  const auto reading = has_reading ? show(sensor.reading) : Translate(u"METHOD_NOT_READ");
  run.SetValue(u"sensor", sensor.code + 1U);
  run.SetValue(u"ddString", show(sensor.calibration_mode));
  run.SetValue(u"operMode", mode.value_or(0));
  const bool is_off = mode == kMeasures && GetEnabled(run, sensor) == false;
  run.SetValue(u"disp_string1", is_off ? Translate(u"METHOD_SWITCHED_OFF")
                                : mode ? show(sensor.operating_mode)
                                       : Translate(u"METHOD_MODE_NOT_TOLD"));
  run.SetValue(u"value", FormatText(u"%5s", reading));
  run.SetValue(u"0", has_reading ? show(sensor.unit) : std::u16string());
  run.SetValue(u"1", show(sensor.type));
  run.SetValue(u"2", reading);
  return mode;
}

// The command that reads the sensor's reading with its unit.
CCommandIdentifier ReadingOf(const Sensor& sensor) { return {9, 0, {{ids::device_variable_code_1, {sensor.code}}}}; }

// Shows a page with what the sensor does, and returns the operating mode that stands there.
Mode ShowSensor(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  Ask(run, ReadingOf(sensor));
  const auto mode = Describe(run, sensor);
  if (mode == kMeasures) GetNotes(run, sensor).calibration.warning = nullptr;
  run.Delay(seconds(5), run.GetText(text));
  return mode;
}

// Shows what the sensor does until it measures again or waits for the next step. Returns whether it measures.
bool Follow(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  Mode mode;
  while (mode != kMeasures && !IsWaiting(mode)) {
    RaiseIfRefused(kReadMode, SendForMode(run, sensor));
    mode = ShowSensor(run, sensor, text);
  }
  GetNotes(run, sensor).calibration.is_end_unseen = false;
  return mode == kMeasures;
}

// Asks the detector which gas it expects for the span calibration, and returns the value with its unit. A detector that
// does not tell it keeps nobody from ending his calibration: the result is then empty.
std::u16string AskForSpanGas(CMethodRun& run, const Sensor& sensor) try {
  run.Send(ReadingOf(sensor));  // brings the unit
  run.Send({kReadSpanGas, sensor.code});
  const auto image = run.GetImage();
  const auto& gas = image->GetPrimitiveParameter(sensor.span_gas);
  const bool is_told = gas.IsUpToDate() && gas.IsUnitKnown();
  return is_told ? gas.GetDisplayText() + u" " + gas.GetUnitText() : std::u16string();
} catch (const CBaseException& error) {
  if (error.GetCode() == kErrorWithText) throw;  // as after a restart, or when another detector answers
  LogCaught(HERE);
  return {};
}

// Lets the engineer agree to the step that the sensor waits for. Asks him again when somebody has gone on or has chosen
// another span gas meanwhile. Returns false when the sensor waits for no step.
bool AgreeOnStep(CMethodRun& run, const Sensor& sensor) {
  std::u16string agreed_gas;
  bool may_be_unknown = false;  // an answer may get lost, but that is asked only once
  for (Agreement agreed;;) {
    const auto gas = AskForSpanGas(run, sensor);
    RaiseIfRefused(kReadMode, SendForMode(run, sensor));
    const auto changes = GetNotes(run, sensor).mode_changes;
    if (!IsWaiting(Describe(run, sensor))) {
      run.Conclude(run.GetText(u"METHOD_NO_STEP_AWAITED"));
      return false;
    }
    const bool is_agreed_gas = gas.empty() ? may_be_unknown : gas == agreed_gas;
    if (agreed == changes && is_agreed_gas) return true;
    run.SetValue(u"spanGas", gas.empty() ? Translate(u"METHOD_NOT_READ") : gas);
    run.ShowStartPage(TellWhyAgain(sensor, agreed, changes) + run.GetText(u"METHOD_STEP_AWAITED") + u"\n\n");
    agreed = changes;
    if (gas.empty()) {
      may_be_unknown = true;
    } else {
      agreed_gas = gas;
    }
  }
}

// Before an abort: a calibration that has ended by itself may have adjusted the sensor, and the user must know that.
void NoticeUnseenEnd(CMethodRun& run, const Sensor& sensor) {
  if (!GetNotes(run, sensor).calibration.is_end_unseen) return;
  if (AskForMode(run, sensor) && GetMode(run, sensor) == kMeasures) Settle(run, sensor);
}

// Tries three times. Returns the reason when the detector does not accept the command.
std::optional<std::u16string> EndCalibration(CMethodRun& run, const Sensor& sensor) {
  std::u16string reason;
  for (int i = 0; i < 3; ++i) {
    try {
      const auto result = run.Send({kEnd, sensor.code});
      if (result.IsAccepted()) return std::nullopt;
      reason = run.Explain(kEnd, result.code);
    } catch (...) {
      LogCaught(HERE);
      reason = Caught(HERE).GetErrorText();
    }
  }
  return reason;
}

// A sensor may need a moment until it measures again. Gives up when three answers were lost or refused.
void AwaitMeasuring(CMethodRun& run, const Sensor& sensor) {
  for (int polls = 0, failures = 0; polls < 12 && failures < 3; ++polls) {
    if (!AskForMode(run, sensor)) ++failures;
    const auto mode = GetMode(run, sensor);
    if (mode == kMeasures || (polls == 0 && !IsWaiting(mode) && IsOff(run, sensor))) return;
    Clock::Sleep(seconds(1));
  }
}

}  // namespace

void CalibrateSensor(CMethodRun& run) {
  run.ShowStartPage(run.GetText(u"this_will_affect_snsr_cal") + u"\n\n");
  const auto& sensor =
      kSensors[run.Select(run.GetText(u"METHOD_Calibrate_Sensor_1"), Translate(u"METHOD_Calibrate_Sensor_2"), 2)];
  Calibrate(run, sensor, [&] {
    run.SetValue(u"retry", 1);
    std::u16string reason;
    Agreement agreed;
    for (bool is_started = false; !is_started;) {
      Describe(run, sensor);
      const auto mode =
          run.Select(run.GetText(u"METHOD_Calibrate_Sensor_3") + reason, Translate(u"METHOD_Calibrate_Sensor_4"), 4) +
          1;
      run.SetValue(u"mode", mode);
      const auto result = Start(run, sensor, mode, agreed);
      is_started = result.IsAccepted();
      if (!is_started && result.code != kDeviceBusy) throw Refusal{kStart, result.code};
      reason = u"\n" + run.Explain(kStart, result.code);
    }
    run.SetValue(u"retry", 0U);
    ShowSensor(run, sensor, u"METHOD_Calibrate_Sensor_5");
    run.SetValue(u"retry", 1);
    return Follow(run, sensor, u"METHOD_Calibrate_Sensor_6");
  });
}

void StartCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  Calibrate(run, sensor, [&] {
    Agreement agreed;
    const auto result = Start(run, sensor, kGuidedMode, agreed);
    if (!result.IsAccepted()) throw Refusal{kStart, result.code};
    ShowSensor(run, sensor, sensor.when_started);
    return Follow(run, sensor, sensor.while_started);
  });
}

void ContinueCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  Calibrate(run, sensor, [&] {
    if (!AgreeOnStep(run, sensor)) return false;
    const auto result = Order(run, sensor, {kContinue, sensor.code});
    if (!result.IsAccepted()) throw Refusal{kContinue, result.code};
    return Follow(run, sensor, sensor.while_continued);
  });
}

void AbortCalibrations(CMethodRun& run) {
  run.RunToEnd();
  bool has_succeeded = true;
  std::u16string ended;
  for (const auto& sensor : kSensors) {
    NoticeUnseenEnd(run, sensor);
    const auto problem = EndCalibration(run, sensor);
    if (!problem) {
      AwaitMeasuring(run, sensor);
    } else if (!AskForMode(run, sensor)) {
      AskForMode(run, sensor);  // the first answer may have been lost
    }
    auto& notes = GetNotes(run, sensor);
    auto& calibration = notes.calibration;
    calibration.told_mode.reset();
    if (notes.mode_refusals > 0 && !calibration.is_begun) {  // as of a sensor that the detector does not have
      Leave(run, sensor);
      continue;
    }
    if (!problem) calibration.is_end_unseen = false;
    const auto mode = GetMode(run, sensor);
    if (mode != kMeasures) AskWhetherEnabled(run, sensor);
    bool has_ended = false;
    switch (GetState(run, sensor)) {
      case SensorState::kMeasuring:
        has_ended = true;
        break;
      case SensorState::kOff:  // without an end, the calibration goes on when the sensor is switched on
        calibration.is_begun |= IsWaiting(mode);
        has_ended = !calibration.is_begun || (!problem && !IsWaiting(mode));
        break;
      case SensorState::kInCalibration:
        calibration.is_begun = true;  // whoever has begun it
        break;
      case SensorState::kUnknown:
        break;
    }
    if (has_ended) {
      ended += TellWhetherItMeasures(run, sensor) + u"\n";
      Settle(run, sensor);
    } else if (!problem) {
      Leave(run, sensor);
    } else {
      WarnOf(run, sensor, mode, [&sensor, reason = *problem] {
        return FormatText(Translate(u"METHOD_SENSOR_STAYS_IN_CALIBRATION"), sensor.code + 1, reason);
      });
      has_succeeded = false;
    }
  }
  if (!ended.empty()) run.Conclude(ended);
  if (!has_succeeded) throw MethodEnd();
}

namespace {

// Warns of a calibration that somebody else has begun, as at the panel, and lets each warning follow the mode.
void NoticeCalibration(CMethodRun& run, const Sensor& sensor) {
  auto& notes = GetNotes(run, sensor);
  auto& calibration = notes.calibration;
  const auto mode = GetMode(run, sensor);
  if (!mode || mode == kMeasures || mode == calibration.told_mode) return;
  if (calibration.warning) {
    calibration.told_mode = mode;
    calibration.warning = Advise(run, sensor, mode);
    return;
  }
  if (calibration.is_begun || !(notes.has_measured || IsWaiting(mode))) return;
  const auto is_enabled = GetEnabled(run, sensor);
  if (is_enabled ? *is_enabled : !IsOff(run, sensor)) WarnOf(run, sensor, mode, Advise(run, sensor, mode));
}

}  // namespace

void FollowSensors(CMethodRun& run) {
  run.SendOnlyOnce();
  bool has_asked = false;  // one question at a time, as the readings wait
  const auto is_due = [&](Clock::milliseconds next_question) {
    return !has_asked && Clock::Elapsed() >= next_question && (has_asked = true);
  };
  for (const auto& sensor : kSensors) {
    auto& notes = GetNotes(run, sensor);
    if (notes.calibration.is_followed) continue;
    if (!GetEnabled(run, sensor) && is_due(notes.power.next_question)) {
      AskWhetherEnabled(run, sensor);
      notes.power.next_question = Clock::Elapsed() + (notes.power.was_on ? kLookout : kRound);
    }
    if (is_due(notes.next_question)) {
      AskForMode(run, sensor);
      const bool is_calm = !notes.calibration.warning && (notes.IsMissing() || GetMode(run, sensor));
      notes.next_question = Clock::Elapsed() + (is_calm ? kRound : kLookout);
    }
    NoticeCalibration(run, sensor);
  }
}

void NoticeSensors(CMethodRun& run) {
  run.SendOnlyOnce();
  for (const auto& sensor : kSensors) {
    auto& notes = GetNotes(run, sensor);
    auto& calibration = notes.calibration;
    if (calibration.is_followed) continue;
    // An abort that got no answer counts a calibration as begun, also at a sensor that is not there.
    const bool is_guess = calibration.old_mode == 0 && !calibration.told_mode;
    if (notes.IsMissing() && (!calibration.is_begun || is_guess)) calibration = {};
    switch (GetState(run, sensor)) {
      case SensorState::kMeasuring:
        notes.has_measured = true;
        Settle(run, sensor);
        break;
      case SensorState::kOff:
        if (!calibration.is_begun) calibration = {};  // that a sensor is off, is told instead
        break;
      case SensorState::kInCalibration:
      case SensorState::kUnknown:
        break;
    }
    if (const auto news = TakeNewsOfSwitch(run, sensor); !news.empty()) run.TellUser(news);
  }
}

void LeaveDetector(CMethodRun& run) {
  for (const auto& sensor : kSensors) {
    AskAndLeave(run, sensor);
    const auto& power = GetNotes(run, sensor).power;
    if (power.was_on) AskWhetherEnabled(run, sensor);
    auto text = TakeNewsOfSwitch(run, sensor);
    if (text.empty() && power.warning) text = power.warning();
    if (!text.empty()) run.TellUser(text);
  }
}

}  // namespace dtm
