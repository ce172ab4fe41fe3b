#include <algorithm>
#include <optional>
#include <utility>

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
constexpr std::int32_t kReadMode = 158;
constexpr std::int32_t kStart = 192;
constexpr std::int32_t kEnd = 193;
constexpr std::int32_t kContinue = 194;

constexpr std::uint8_t kGuidedMode = 4;  // of calibration: it waits for the engineer's steps

// Operating modes: the sensor measures again, or waits for the next step.
using Modes = std::initializer_list<std::uint32_t>;
constexpr std::uint32_t kMeasures = 1;
constexpr Modes kWaits = {6, 10};
constexpr Modes kEndsOfStep = {kMeasures, 6, 10};

struct Sensor {
  std::uint8_t code;  // on the wire
  ParameterId reading;
  ParameterId unit;
  ParameterId type;
  ParameterId operating_mode;
  ParameterId calibration_mode;
  std::u16string_view when_started;  // texts
  std::u16string_view while_started;
  std::u16string_view while_continued;
  std::u16string_view next_step;  // the button's label, and the view where it stands
  std::u16string_view view;
};
constexpr Sensor kSensors[] = {
    {0, ids::VAR_sensorValue_1, ids::VAR_sensorUnits_1, ids::VAR_sensorType_1, ids::VAR_sensorOperMode_1,
     ids::VAR_sensorCalMode_1, u"METHOD_Calibrate_Start1_1", u"METHOD_Calibrate_Start1_2", u"METHOD_Calibrate_Step1_1",
     u"METHOD_Calibrate_Step1_Label", u"MENU_userCalibration_1_Label"},
    {1, ids::VAR_sensorValue_2, ids::VAR_sensorUnits_2, ids::VAR_sensorType_2, ids::VAR_sensorOperMode_2,
     ids::VAR_sensorCalMode_2, u"METHOD_Calibrate_Start2_1", u"METHOD_Calibrate_Start2_2", u"METHOD_Calibrate_Step2_1",
     u"METHOD_Calibrate_Step2_Label", u"MENU_userCalibration_2_Label"},
};

CCommandIdentifier StartIn(const Sensor& sensor, std::uint8_t calibration_mode) {
  return {kStart, sensor.code, {{sensor.calibration_mode, {calibration_mode}}}};
}

// The operating mode as the detector told it last, or none when it did not.
std::optional<std::uint32_t> GetMode(const CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& mode = image->GetPrimitiveParameter(sensor.operating_mode);
  return mode.IsUpToDate() ? std::optional(mode.GetValueWrapper().GetUInt32()) : std::nullopt;
}

bool IsIn(std::optional<std::uint32_t> mode, Modes modes) {
  return mode && std::ranges::find(modes, *mode) != modes.end();
}

// Asks the detector. Without an answer, the sensor does not count as one that measures.
bool Measures(CMethodRun& run, const Sensor& sensor) try {
  run.Send({kReadMode, sensor.code});
  return GetMode(run, sensor) == kMeasures;
} catch (...) {
  LogCaught(HERE);
  return false;
}

// A detector that ends a calibration may need a moment until the sensor measures again, and an answer may get lost.
bool MeasuresSoon(CMethodRun& run, const Sensor& sensor) {
  for (int polls = 0, lost = 0; polls < 10 && lost < 3; ++polls) {
    if (Measures(run, sensor)) return true;
    if (!GetMode(run, sensor)) ++lost;
    Clock::Sleep(seconds(1));
  }
  return false;
}

// Tells that a sensor may not measure, and what to do; but nothing that would be done to another detector by now. Of
// that one and what is left here, the user learns afterwards.
void Warn(CMethodRun& run, const Sensor& sensor, std::u16string_view advice) {
  run.SetUnfinished(sensor.code);
  if (run.IsDeviceThere()) run.TellUser(advice);
}

// What a method leaves behind: the user is told of a sensor that does not measure.
void Leave(CMethodRun& run, const Sensor& sensor, bool measures) {
  if (measures) return run.SetFinished(sensor.code);
  const auto number = sensor.code + 1;
  const auto view = Translate(sensor.view);
  const auto abort = Translate(u"METHOD_Calibrate_Abort_Label");
  Warn(run, sensor,
       IsIn(GetMode(run, sensor), kWaits)
           ? FormatText(Translate(u"METHOD_SENSOR_WAITS"), number, Translate(sensor.next_step), abort, view)
           : FormatText(Translate(u"METHOD_SENSOR_MAY_NOT_MEASURE"), number, abort, view));
}

// The same when only the detector can tell. It is asked also after a cancel.
void AskAndLeave(CMethodRun& run, const Sensor& sensor) {
  const CCancellableWork impatient([] { return true; });
  run.RunToEnd();
  run.IgnoreDeviceStatus();
  const bool measures = Measures(run, sensor);
  // A detector that was gone before it got a single command has begun nothing.
  if (run.WasDeviceAsked() || run.IsUnfinished(sensor.code)) Leave(run, sensor, measures);
}

// A command that the detector did not carry out, with the response code.
struct Refusal {
  std::int32_t command;
  std::uint8_t code;
};

// Does these steps of a calibration, which may raise a Refusal. That ends the method, and tells why.
template <typename Steps>
void Calibrate(CMethodRun& run, const Sensor& sensor, Steps steps) try {
  steps();
  Leave(run, sensor, GetMode(run, sensor) == kMeasures);
} catch (const Refusal& refusal) {
  AskAndLeave(run, sensor);
  run.AbortRefused(refusal.command, refusal.code);
} catch (...) {
  AskAndLeave(run, sensor);
  throw;
}

// Begins a calibration, or goes on with it.
void Order(CMethodRun& run, const CCommandIdentifier& command) {
  if (const auto code = run.Send(command).code; code != 0) throw Refusal{command.command, code};
}

// What it does not answer now, it may the next time.
void Ask(CMethodRun& run, const CCommandIdentifier& command) {
  const auto result = run.Send(command);
  if (CMethodRun::IsRefusedForGood(result)) throw Refusal{command.command, result.code};
}

// The text with what the detector has just told of the sensor.
std::u16string Describe(const CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  const auto image = run.GetImage();
  const auto show = [&](ParameterId id) { return ShowValue(*image, id); };
  const auto is_known = [&](ParameterId id) { return image->GetPrimitiveParameter(id).IsUpToDate(); };
  // A number without its unit is no reading.
  const bool has_reading = is_known(sensor.reading) && is_known(sensor.unit);
  const auto reading = has_reading ? show(sensor.reading) : Translate(u"METHOD_NOT_READ");
  return ExpandMessage(Translate(text), {{u"sensor", FormatText(u"%d", sensor.code + 1)},
                                         {u"ddString", show(sensor.calibration_mode)},
                                         {u"disp_string1", show(sensor.operating_mode)},
                                         {u"value", FormatText(u"%5s", reading)},
                                         {u"0", has_reading ? show(sensor.unit) : std::u16string()},
                                         {u"1", show(sensor.type)},
                                         {u"2", reading}});
}

void ShowSensor(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  Ask(run, {9, 0, {{ids::device_variable_code_1, {sensor.code}}}});
  run.Delay(seconds(5), Describe(run, sensor, text));
}

// Shows what the sensor does until it is in one of these operating modes.
void Follow(CMethodRun& run, const Sensor& sensor, std::u16string_view text, Modes ends) {
  std::optional<std::uint32_t> mode;
  while (!IsIn(mode, ends)) {
    Ask(run, {kReadMode, sensor.code});
    mode = GetMode(run, sensor);
    ShowSensor(run, sensor, text);
  }
}

// Tries three times. Gives the reason when the detector does not accept it.
std::optional<std::u16string> EndCalibration(CMethodRun& run, const Sensor& sensor) {
  std::u16string reason;
  for (int i = 0; i < 3; ++i) {
    try {
      const auto code = run.Send({kEnd, sensor.code}).code;
      if (code == 0) return std::nullopt;
      reason = run.Explain(kEnd, code);
    } catch (...) {
      LogCaught(HERE);
      reason = Caught(HERE).GetErrorText();
    }
  }
  return reason;
}

}  // namespace

void CalibrateSensor(CMethodRun& run) {
  run.IgnoreDeviceStatus();
  run.Acknowledge(Translate(u"this_will_affect_snsr_cal"));
  const auto& sensor =
      kSensors[run.Select(Translate(u"METHOD_Calibrate_Sensor_1"), Translate(u"METHOD_Calibrate_Sensor_2"), 2)];
  Calibrate(run, sensor, [&] {
    std::uint8_t code = CMethodRun::kBusy;
    for (auto question = Translate(u"METHOD_Calibrate_Sensor_3"); code == CMethodRun::kBusy;) {
      const auto mode = run.Select(question, Translate(u"METHOD_Calibrate_Sensor_4"), 4) + 1;
      code = run.Send(StartIn(sensor, static_cast<std::uint8_t>(mode))).code;
      question = Translate(u"METHOD_Calibrate_Sensor_3") + u"\n" + run.Explain(kStart, code);
    }
    if (code != 0) throw Refusal{kStart, code};
    ShowSensor(run, sensor, u"METHOD_Calibrate_Sensor_5");
    Follow(run, sensor, u"METHOD_Calibrate_Sensor_6", {kMeasures});
  });
}

void StartCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  Calibrate(run, sensor, [&] {
    Order(run, StartIn(sensor, kGuidedMode));
    ShowSensor(run, sensor, sensor.when_started);
    Follow(run, sensor, sensor.while_started, kEndsOfStep);
  });
}

void ContinueCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  run.SetUnfinished(sensor.code);  // whoever has begun it
  Calibrate(run, sensor, [&] {
    Order(run, {kContinue, sensor.code});
    Follow(run, sensor, sensor.while_continued, kEndsOfStep);
  });
}

void AbortCalibrations(CMethodRun& run) {
  run.IgnoreDeviceStatus();
  run.RunToEnd();
  bool has_succeeded = true;
  for (const auto& sensor : kSensors) {
    const auto problem = EndCalibration(run, sensor);
    const bool measures = problem ? Measures(run, sensor) : MeasuresSoon(run, sensor);
    if (!problem || measures) {
      Leave(run, sensor, measures);
    } else {
      Warn(run, sensor, FormatText(Translate(u"METHOD_SENSOR_STAYS_IN_CALIBRATION"), sensor.code + 1, *problem));
      has_succeeded = false;
    }
  }
  if (!has_succeeded) throw MethodEnd();
}

void LeaveDetector(CMethodRun& run) {
  for (const auto& sensor : kSensors) {
    if (run.IsUnfinished(sensor.code)) AskAndLeave(run, sensor);
  }
}

}  // namespace dtm
