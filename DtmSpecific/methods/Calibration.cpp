#include <optional>

#include "DtmSpecific/methods/Methods.h"
#include "DtmSpecific/methods/SensorWatch.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

// A sensor that is being calibrated does not watch for gas. So nobody may leave a sensor in that state without knowing.
//
// The life of a calibration, as CalibrationNotes has it:
// 1. A method sends the command that begins the calibration, and notes it as begun (SendStep).
// 2. The method's pages show the sensor's operating mode, until the sensor measures again or waits for the engineer's
//    next step (Follow). Meanwhile, all windows say below their views that the sensor is being calibrated. Each next
//    step is a method of its own, which begins with 1.
// 3. However the method ends, the mode decides (LeaveSensor). When the sensor measures, the notes are cleared
//    (SettleCalibration). When it does not, the user gets a warning, and the warning shows below all views.
// 4. The detector is asked for the mode now and then, and the warning follows it (FollowSensors). The warning goes when
//    the sensor measures again, and its user is told (NoticeSensors). Both also watch the sensors while a method waits
//    for its user, but for the one whose calibration this method has begun and shows.
// A calibration that somebody begins at the detector's panel enters this life at 4. Whoever closes the last window is
// told of all sensors that do not watch for gas (LeaveDetector).
//
// Here stand the methods with their pages. Sensors.h knows what the detector has told, SensorWatch.h what users know.

namespace {

using std::chrono::seconds;

// Commands, all for one sensor.
constexpr std::int32_t kReadDates = 134;
constexpr std::int32_t kReadSpanGas = 138;
constexpr std::int32_t kEndCalibration = 193;

constexpr std::uint8_t kGuidedMode = 4;  // of calibration: it waits for the engineer's steps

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
  LeaveSensor(run, sensor);
  if (!has_ended) return;
  const auto state = TellWhetherItMeasures(run, sensor);
  run.Conclude(state + TellDates(run, sensor));
} catch (const Refusal& refusal) {
  AskAndLeaveSensor(run, sensor);
  run.AbortRefused(refusal.command, refusal.code);
} catch (...) {
  AskAndLeaveSensor(run, sensor);
  throw;
}

// Raises a Refusal when the detector will never carry out the command. Any other problem may be over the next time.
void RaiseIfRefused(std::int32_t command, const CCommandResult& result) {
  if (CMethodRun::IsRefusedForGood(result)) throw Refusal{command, result.code};
}

void Ask(CMethodRun& run, const CCommandIdentifier& command) { RaiseIfRefused(command.command, run.Send(command)); }

// What an engineer has agreed to: the state of the calibration that his page has shown, by the number of its changes
// until then. When there are more later, somebody else may be at the sensor, and the page comes again.
using Agreement = std::optional<std::uint32_t>;

// The first words of such a page, which may look like the earlier one.
std::u16string TellWhyAgain(const Sensor& sensor, Agreement agreed, std::uint32_t changes) {
  if (!agreed || agreed == changes) return {};
  return TextAbout(sensor, u"METHOD_SENSOR_HAS_CHANGED")() + u"\n";
}

// Begins a calibration. When the sensor may be in one already, as far as the detector has told, the engineer has to
// agree first that it begins anew.
CCommandResult Start(CMethodRun& run, const Sensor& sensor, std::uint32_t calibration_mode, Agreement& agreed) {
  for (;;) {
    RaiseIfRefused(kReadMode, SendForMode(run, sensor));
    const auto mode = GetLastMode(run, sensor);
    const auto changes = GetNotes(run, sensor).mode.changes;
    if (!mode || mode == kMeasures || agreed == changes) break;
    const auto shown = Translate(GetChoice(*run.GetImage(), sensor.operating_mode, *mode));
    run.Acknowledge(TellWhyAgain(sensor, agreed, changes) +
                    FormatText(Translate(u"METHOD_SENSOR_BEGINS_ANEW"), sensor.code + 1, shown));
    agreed = changes;
  }
  return SendStep(
      run, sensor,
      {kStartCalibration, sensor.code, {{sensor.calibration_mode, {static_cast<std::uint8_t>(calibration_mode)}}}});
}

// Gives the texts what the detector has told of the sensor, and returns its operating mode.
OperatingMode Describe(CMethodRun& run, const Sensor& sensor) {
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
OperatingMode ShowSensor(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  Ask(run, ReadingOf(sensor));
  const auto mode = Describe(run, sensor);
  if (mode == kMeasures) GetNotes(run, sensor).calibration.warning = nullptr;
  run.Delay(seconds(5), run.GetText(text));
  return mode;
}

// Shows what the sensor does until it measures again or waits for the next step. Returns whether it measures.
bool Follow(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  OperatingMode mode;
  while (mode != kMeasures && !WaitsForStep(mode)) {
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
    const auto changes = GetNotes(run, sensor).mode.changes;
    if (!WaitsForStep(Describe(run, sensor))) {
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
  if (AskForMode(run, sensor) && GetMode(run, sensor) == kMeasures) SettleCalibration(run, sensor);
}

// Tries three times. Returns the reason when the detector does not accept the command.
std::optional<std::u16string> SendEnd(CMethodRun& run, const Sensor& sensor) {
  std::u16string reason;
  for (int i = 0; i < 3; ++i) {
    try {
      const auto result = run.Send({kEndCalibration, sensor.code});
      if (result.IsAccepted()) return std::nullopt;
      reason = run.Explain(kEndCalibration, result.code);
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
    if (mode == kMeasures || (polls == 0 && !WaitsForStep(mode) && AskWhetherEnabled(run, sensor) == false)) return;
    Clock::Sleep(seconds(1));
  }
}

// Returns whether the calibration is over, after the detector has accepted or refused the command that ends it. One
// that goes on counts as begun, whoever has begun it.
bool AskWhetherOver(CMethodRun& run, const Sensor& sensor, bool is_accepted) {
  const auto mode = GetMode(run, sensor);
  if (mode == kMeasures) return true;
  AskWhetherEnabled(run, sensor);
  const bool is_off = GetEnabled(run, sensor) == false;
  const bool goes_on = WaitsForStep(mode) || (!mode && !is_off);
  auto& is_begun = GetNotes(run, sensor).calibration.is_begun;
  if (goes_on) is_begun = true;
  // A calibration that was begun and not ended goes on when a sensor that is off is switched on.
  return is_off && !goes_on && (is_accepted || !is_begun);
}

// Ends the calibration of a sensor, whoever has begun it. When it is over, adds that to the text for the last page.
// When the sensor may not measure, warns the user. Returns false when the detector does not end the calibration.
bool AbortCalibration(CMethodRun& run, const Sensor& sensor, std::u16string& ended) {
  NoticeUnseenEnd(run, sensor);
  const auto problem = SendEnd(run, sensor);
  if (!problem) {
    AwaitMeasuring(run, sensor);
  } else if (!AskForMode(run, sensor)) {
    AskForMode(run, sensor);  // the first answer may have been lost
  }
  auto& notes = GetNotes(run, sensor);
  notes.calibration.told_mode.reset();                           // so its user is told again
  if (notes.mode.refusals > 0 && !notes.calibration.is_begun) {  // as of a sensor that the detector does not have
    LeaveSensor(run, sensor);
    return true;
  }
  if (!problem) notes.calibration.is_end_unseen = false;
  if (AskWhetherOver(run, sensor, !problem)) {
    ended += TellWhetherItMeasures(run, sensor) + u"\n";
    SettleCalibration(run, sensor);
    return true;
  }
  if (!problem) {
    LeaveSensor(run, sensor);
    return true;
  }
  WarnOfSensor(run, sensor, GetMode(run, sensor), [&sensor, reason = *problem] {
    return FormatText(Translate(u"METHOD_SENSOR_STAYS_IN_CALIBRATION"), sensor.code + 1, reason);
  });
  return false;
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
      if (!is_started && result.code != kDeviceBusy) throw Refusal{kStartCalibration, result.code};
      reason = u"\n" + run.Explain(kStartCalibration, result.code);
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
    if (!result.IsAccepted()) throw Refusal{kStartCalibration, result.code};
    ShowSensor(run, sensor, sensor.when_started);
    return Follow(run, sensor, sensor.while_started);
  });
}

void ContinueCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  Calibrate(run, sensor, [&] {
    if (!AgreeOnStep(run, sensor)) return false;
    const auto result = SendStep(run, sensor, {kContinueCalibration, sensor.code});
    if (!result.IsAccepted()) throw Refusal{kContinueCalibration, result.code};
    return Follow(run, sensor, sensor.while_continued);
  });
}

void AbortCalibrations(CMethodRun& run) {
  run.RunToEnd();
  bool has_succeeded = true;
  std::u16string ended;
  for (const auto& sensor : kSensors) {
    if (!AbortCalibration(run, sensor, ended)) has_succeeded = false;
  }
  if (!ended.empty()) run.Conclude(ended);
  if (!has_succeeded) throw MethodEnd();
}

}  // namespace dtm
