#include <algorithm>
#include <optional>

#include "DeviceModel/methods/MethodRun.h"
#include "DtmSpecific/ParameterIds.h"
#include "DtmSpecific/methods/Methods.h"
#include "foundation/LanguageSupport.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/Format.h"

namespace dtm {

// A sensor that is being calibrated does not measure the gas around it. So a user who leaves one in calibration is
// told, whatever happened: when a method ends, also as it should, and again when he leaves the detector.

namespace {

using std::chrono::seconds;

// Commands, all for one sensor.
constexpr std::int32_t kReadDates = 134;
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

// How often the detector is asked whether a sensor measures again that its user was warned of.
constexpr seconds kLookout(10);

struct Sensor {
  std::uint8_t code;  // on the wire
  ParameterId reading;
  ParameterId unit;
  ParameterId type;
  ParameterId operating_mode;
  ParameterId calibration_mode;
  ParameterId enabled;
  ParameterId zero_date;  // of the latest calibration
  ParameterId span_date;
  std::u16string_view when_started;  // texts
  std::u16string_view while_started;
  std::u16string_view while_continued;
  std::u16string_view next_step;  // the button's label, and the view where it stands
  std::u16string_view view;
};
constexpr Sensor kSensors[] = {
    {0, ids::VAR_sensorValue_1, ids::VAR_sensorUnits_1, ids::VAR_sensorType_1, ids::VAR_sensorOperMode_1,
     ids::VAR_sensorCalMode_1, ids::VAR_sensorEnable_1, ids::VAR_zeroDate_1, ids::VAR_spanDate_1,
     u"METHOD_Calibrate_Start1_1", u"METHOD_Calibrate_Start1_2", u"METHOD_Calibrate_Step1_1",
     u"METHOD_Calibrate_Step1_Label", u"MENU_userCalibration_1_Label"},
    {1, ids::VAR_sensorValue_2, ids::VAR_sensorUnits_2, ids::VAR_sensorType_2, ids::VAR_sensorOperMode_2,
     ids::VAR_sensorCalMode_2, ids::VAR_sensorEnable_2, ids::VAR_zeroDate_2, ids::VAR_spanDate_2,
     u"METHOD_Calibrate_Start2_1", u"METHOD_Calibrate_Start2_2", u"METHOD_Calibrate_Step2_1",
     u"METHOD_Calibrate_Step2_Label", u"MENU_userCalibration_2_Label"},
};

// Numbers of what the user is warned of, besides calibrations, which have the sensors' codes.
constexpr std::uint32_t kSwitches = 0x100;  // one for each sensor
constexpr std::uint32_t kAlarm = 0x200;

// What the detector told last, also when it does not any more.
Mode GetLastMode(const CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& mode = image->GetPrimitiveParameter(sensor.operating_mode);
  return mode.GetChangeTime() == 0 ? std::nullopt : Mode(mode.GetValueWrapper().GetUInt32());
}

// When the detector told its mode, or up to a second earlier.
Clock::milliseconds GetTimeOfMode(const CMethodRun& run, const Sensor& sensor) {
  const auto now = Clock::Elapsed();
  const seconds told(run.GetImage()->GetPrimitiveParameter(sensor.operating_mode).GetChangeTime());
  const auto age = std::chrono::duration_cast<Clock::milliseconds>(Clock::Now().time_since_epoch() - told);
  return now - std::max(age, Clock::milliseconds(0));
}

// None if that may be the mode from before a command, or when the detector did not tell it.
Mode GetMode(CMethodRun& run, const Sensor& sensor) {
  if (!run.GetImage()->GetPrimitiveParameter(sensor.operating_mode).IsUpToDate()) return std::nullopt;
  const auto mode = GetLastMode(run, sensor);
  auto& work = run.GetWork(sensor.code);
  if (mode != work.old_state) work.old_until = {};
  return GetTimeOfMode(run, sensor) < work.old_until ? std::nullopt : mode;
}

// False without an answer.
bool AskForMode(CMethodRun& run, const Sensor& sensor) try {
  run.Send({kReadMode, sensor.code});
  return true;
} catch (...) {
  LogCaught(HERE);
  return false;
}

// Whether the sensor is switched on. None when the detector does not tell it.
std::optional<bool> GetEnabled(const CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& enabled = image->GetPrimitiveParameter(sensor.enabled);
  return enabled.IsUpToDate() ? std::optional(enabled.GetValueWrapper().GetUInt32() != 0) : std::nullopt;
}

// Somebody may have switched it since that was told last.
std::optional<bool> AskWhetherEnabled(CMethodRun& run, const Sensor& sensor) try {
  if (!run.IsConnected()) return std::nullopt;
  run.Send({kReadEnabled, sensor.code});
  return GetEnabled(run, sensor);
} catch (...) {
  LogCaught(HERE);
  return std::nullopt;
}

// Nobody expects such a sensor to measure.
bool IsOff(CMethodRun& run, const Sensor& sensor) { return AskWhetherEnabled(run, sensor) == false; }

std::u16string Advise(CMethodRun& run, const Sensor& sensor, Mode mode) {
  const auto number = sensor.code + 1;
  const auto abort = Translate(u"METHOD_Calibrate_Abort_Label");
  const auto view = Translate(sensor.view);
  if (!run.GetWork(sensor.code).is_begun) {
    return FormatText(Translate(u"METHOD_SENSOR_OF_SOMEBODY"), number,
                      ShowChoice(*run.GetImage(), sensor.operating_mode, *mode), abort, view);
  }
  if (!IsWaiting(mode)) return FormatText(Translate(u"METHOD_SENSOR_MAY_NOT_MEASURE"), number, abort, view);
  return FormatText(Translate(u"METHOD_SENSOR_WAITS"), number, Translate(sensor.next_step), abort, view);
}

// Of one that is in no calibration any more.
std::u16string TellWhetherItMeasures(CMethodRun& run, const Sensor& sensor) {
  const auto is_enabled = AskWhetherEnabled(run, sensor);
  const auto* text = !is_enabled   ? u"METHOD_SENSOR_CALIBRATION_ENDED"
                     : *is_enabled ? u"METHOD_SENSOR_MEASURES"
                                   : u"METHOD_SENSOR_IS_OFF";
  return FormatText(Translate(text), sensor.code + 1);
}

// A user who is at another detector by now reads it when he is back.
void WarnOf(CMethodRun& run, const Sensor& sensor, std::u16string_view warning) {
  auto& work = run.GetWork(sensor.code);
  work.next_look = Clock::Elapsed() + kLookout;
  work.warning = warning;
  if (run.IsDeviceThere()) run.TellUser(warning);
}

WorkState& GetSwitch(CMethodRun& run, const Sensor& sensor) { return run.GetWork(kSwitches + sensor.code); }

// Whoever has seen a sensor switched on learns when it is off, and when it is on again. One that is always off is no
// news. Empty when there is nothing to tell.
std::u16string TakeNewsOfSwitch(CMethodRun& run, const Sensor& sensor) {
  const auto is_enabled = GetEnabled(run, sensor);
  auto& power = GetSwitch(run, sensor);
  if (is_enabled == true) power.is_relied_on = true;
  if (!is_enabled || !power.is_relied_on || *is_enabled == power.warning.empty()) return {};
  const auto news =
      FormatText(Translate(*is_enabled ? u"METHOD_SENSOR_IS_ON" : u"METHOD_SENSOR_IS_OFF"), sensor.code + 1);
  power.warning = *is_enabled ? std::u16string() : news;
  return news;
}

// Somebody has changed settings of the detector, or it was away, since it told whether the sensor is on.
bool MayBeSwitched(CMethodRun& run, const Sensor& sensor) {
  return GetSwitch(run, sensor).is_relied_on && !GetEnabled(run, sensor);
}

// The sensor is in no calibration, and nobody's unfinished work any more.
void Settle(CMethodRun& run, const Sensor& sensor) {
  const auto work = std::exchange(run.GetWork(sensor.code), {});
  if (work.warning.empty() && !work.is_unseen) return;
  const auto doubt = work.is_unseen ? u" " + Translate(u"METHOD_SENSOR_MAY_BE_ADJUSTED") : std::u16string();
  run.TellUser(TellWhetherItMeasures(run, sensor) + doubt);
  TakeNewsOfSwitch(run, sensor);  // he has just read them
}

// Whoever leaves is told of a sensor that does not measure: each time while it waits for a step, or a method has begun
// its calibration, else once for each mode. What a method has begun does not measure until the detector says so, and is
// told also of a sensor that is switched off: it may be switched on before its calibration ends. Of another detector
// than before, and what is left at that one, he learns afterwards.
void Leave(CMethodRun& run, const Sensor& sensor) {
  auto& work = run.GetWork(sensor.code);
  auto mode = GetMode(run, sensor);
  if (mode == kMeasures) return Settle(run, sensor);
  if (!mode && !work.is_begun) mode = GetLastMode(run, sensor).value_or(kMeasures);
  if (mode == kMeasures || (!work.is_begun && IsOff(run, sensor))) {
    work = {};
    return;
  }
  const bool is_known = !work.is_begun && mode && !IsWaiting(mode) && mode == work.told_state;
  work.told_state = mode;
  if (!is_known) WarnOf(run, sensor, Advise(run, sensor, mode));
}

// The same when only the detector can tell. It is asked also after a cancel, but nobody connects for what no method has
// begun.
void AskAndLeave(CMethodRun& run, const Sensor& sensor) {
  const CCancellableWork impatient([] { return true; });
  run.RunToEnd();
  run.IgnoreDeviceStatus();
  if (run.IsConnected() || run.GetWork(sensor.code).is_begun) AskForMode(run, sensor);
  Leave(run, sensor);
}

// A command that the detector did not carry out, with the response code.
struct Refusal {
  std::int32_t command;
  std::uint8_t code;
};

// That a sensor measures does not tell whether it was calibrated: its dates do.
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

// Does these steps of a calibration, and tells when they have ended it. They may raise a Refusal: that ends the method,
// and its user learns why.
template <typename Steps>
void Calibrate(CMethodRun& run, const Sensor& sensor, Steps steps) try {
  const bool has_ended = steps();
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

// What it does not answer now, it may the next time.
void Ask(CMethodRun& run, const CCommandIdentifier& command) {
  const auto result = run.Send(command);
  if (CMethodRun::IsRefusedForGood(result)) throw Refusal{command.command, result.code};
}

// Begins a calibration, or goes on with it. The detector has just told the mode from before.
CCommandResult Order(CMethodRun& run, const Sensor& sensor, const CCommandIdentifier& command) {
  auto& work = run.GetWork(sensor.code);
  const auto before = work;
  const auto requests = run.CountRequests();
  const auto expect_other_mode = [&] { work.old_until = Clock::Elapsed() + kTimeToTellMode; };
  work = {.is_begun = true,
          .is_unseen = true,
          .old_state = GetLastMode(run, sensor).value_or(kMeasures),
          .warning = before.warning,
          .next_look = before.next_look};
  expect_other_mode();
  try {
    auto result = run.Send(command);
    result.IsAccepted() ? expect_other_mode() : void(work = before);
    return result;
  } catch (...) {
    if (run.CountRequests() == requests) work = before;
    throw;
  }
}

CCommandResult Start(CMethodRun& run, const Sensor& sensor, std::uint32_t calibration_mode) {
  Ask(run, {kReadMode, sensor.code});
  return Order(run, sensor,
               {kStart, sensor.code, {{sensor.calibration_mode, {static_cast<std::uint8_t>(calibration_mode)}}}});
}

// Gives the texts what the detector has told of the sensor.
void Describe(CMethodRun& run, const Sensor& sensor) {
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
}

void ShowSensor(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  Ask(run, {9, 0, {{ids::device_variable_code_1, {sensor.code}}}});
  Describe(run, sensor);
  run.Delay(seconds(5), run.GetText(text));
}

// Shows what the sensor does until it measures again, which is true, or waits for the next step.
bool Follow(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  Mode mode;
  while (mode != kMeasures && !IsWaiting(mode)) {
    Ask(run, {kReadMode, sensor.code});
    mode = GetMode(run, sensor);
    ShowSensor(run, sensor, text);
  }
  run.GetWork(sensor.code).is_unseen = false;
  return mode == kMeasures;
}

// Lets the engineer agree to the step that the sensor waits for; anew when somebody has gone on meanwhile. False when
// it waits for none.
bool AgreeOnStep(CMethodRun& run, const Sensor& sensor) {
  for (Mode agreed;;) {
    Ask(run, {kReadMode, sensor.code});
    const auto mode = GetMode(run, sensor);
    Describe(run, sensor);
    if (!IsWaiting(mode)) {
      run.PutMessage(run.GetText(u"METHOD_NO_STEP_AWAITED"));
      return false;
    }
    if (mode == agreed) return true;
    run.ShowStartPage(run.GetText(u"METHOD_STEP_AWAITED") + u"\n\n");
    agreed = mode;
  }
}

// A calibration that has come to its end by itself may have changed the sensor, also for a user who then aborts it.
void NoticeUnseenEnd(CMethodRun& run, const Sensor& sensor) {
  if (!run.GetWork(sensor.code).is_unseen) return;
  if (AskForMode(run, sensor) && GetMode(run, sensor) == kMeasures) Settle(run, sensor);
}

// Tries three times. Gives the reason when the detector does not accept it.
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

// A detector that ends a calibration may need a moment until the sensor measures again, and an answer may get lost.
void AwaitMeasuring(CMethodRun& run, const Sensor& sensor) {
  for (int polls = 0, lost = 0; polls < 12 && lost < 3; ++polls) {
    if (!AskForMode(run, sensor)) ++lost;
    const auto mode = GetMode(run, sensor);
    if (mode == kMeasures || (polls == 0 && !IsWaiting(mode) && IsOff(run, sensor))) return;
    Clock::Sleep(seconds(1));
  }
}

}  // namespace

void CalibrateSensor(CMethodRun& run) {
  run.IgnoreDeviceStatus();
  run.ShowStartPage(run.GetText(u"this_will_affect_snsr_cal") + u"\n\n");
  const auto& sensor =
      kSensors[run.Select(run.GetText(u"METHOD_Calibrate_Sensor_1"), Translate(u"METHOD_Calibrate_Sensor_2"), 2)];
  Calibrate(run, sensor, [&] {
    run.SetValue(u"retry", 1);
    std::u16string reason;
    for (bool is_started = false; !is_started;) {
      Describe(run, sensor);
      const auto mode =
          run.Select(run.GetText(u"METHOD_Calibrate_Sensor_3") + reason, Translate(u"METHOD_Calibrate_Sensor_4"), 4) +
          1;
      run.SetValue(u"mode", mode);
      const auto result = Start(run, sensor, mode);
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
    if (const auto result = Start(run, sensor, kGuidedMode); !result.IsAccepted()) throw Refusal{kStart, result.code};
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
  run.IgnoreDeviceStatus();
  run.RunToEnd();
  bool has_succeeded = true;
  std::u16string ended;
  for (const auto& sensor : kSensors) {
    NoticeUnseenEnd(run, sensor);
    const auto problem = EndCalibration(run, sensor);
    problem ? void(AskForMode(run, sensor)) : AwaitMeasuring(run, sensor);
    auto& work = run.GetWork(sensor.code);
    const auto mode = GetMode(run, sensor);
    const bool is_off = mode != kMeasures && IsOff(run, sensor);
    // Whoever has begun it. Another mode may be the sensor's own, and one that is off may tell none.
    const bool goes_on = IsWaiting(mode) || (!mode && !is_off);
    if (goes_on || (is_off && !problem)) work.is_begun = goes_on;
    if (!problem) work.is_unseen = false;
    work.told_state.reset();
    if (mode == kMeasures || (is_off && !work.is_begun)) {
      ended += TellWhetherItMeasures(run, sensor) + u"\n";
      Settle(run, sensor);
    } else if (!problem) {
      Leave(run, sensor);
    } else {
      WarnOf(run, sensor, FormatText(Translate(u"METHOD_SENSOR_STAYS_IN_CALIBRATION"), sensor.code + 1, *problem));
      has_succeeded = false;
    }
  }
  if (!ended.empty()) run.Conclude(ended);
  if (!has_succeeded) throw MethodEnd();
}

void FollowSensors(CMethodRun& run) {
  const auto is_due = [](WorkState& work) {
    const auto now = Clock::Elapsed();
    if (now < work.next_look) return false;
    work.next_look = now + kLookout;
    return true;
  };
  for (const auto& sensor : kSensors) {
    auto& work = run.GetWork(sensor.code);
    if (!work.warning.empty() && is_due(work)) AskForMode(run, sensor);
    if (MayBeSwitched(run, sensor) && is_due(GetSwitch(run, sensor))) AskWhetherEnabled(run, sensor);
  }
}

void NoticeSensors(CMethodRun& run) {
  for (const auto& sensor : kSensors) {
    if (GetMode(run, sensor) == kMeasures) Settle(run, sensor);
    if (const auto news = TakeNewsOfSwitch(run, sensor); !news.empty()) run.TellUser(news);
  }
  const bool has_alarm = run.GetImage()->GetPrimitiveParameter(kSensors[0].reading).HasAlarm();
  run.GetWork(kAlarm).warning = has_alarm ? Translate(u"DEVICE_REPORTS_ALARM") : std::u16string();
}

void LeaveDetector(CMethodRun& run) {
  for (const auto& sensor : kSensors) {
    AskAndLeave(run, sensor);
    if (MayBeSwitched(run, sensor)) AskWhetherEnabled(run, sensor);
    const auto news = TakeNewsOfSwitch(run, sensor);
    const auto& text = news.empty() ? GetSwitch(run, sensor).warning : news;
    if (!text.empty()) run.TellUser(text);
  }
}

}  // namespace dtm
