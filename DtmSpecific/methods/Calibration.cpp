#include <algorithm>
#include <optional>

#include "DeviceModel/methods/MethodRun.h"
#include "DtmSpecific/ParameterIds.h"
#include "DtmSpecific/methods/Methods.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

// A sensor that is being calibrated does not measure the gas around it. So a calibration that is left before its end is
// told to the user, whatever happened: its next step may follow, or he ends it.

namespace {

using std::chrono::seconds;

// Commands, all for one sensor.
constexpr std::int32_t kReadMode = 158;
constexpr std::int32_t kStart = 192;
constexpr std::int32_t kEnd = 193;
constexpr std::int32_t kContinue = 194;

constexpr std::uint8_t kBusy = 32;
constexpr std::uint8_t kLastingRefusal = 0x50;  // bits of response codes: no access, or no such command
constexpr std::uint8_t kGuidedMode = 4;         // of calibration: it waits for the engineer's steps

// Operating modes: the sensor measures again, or waits for the next step.
using Modes = std::initializer_list<std::uint32_t>;
constexpr std::uint32_t kMeasures = 1;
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
};
constexpr Sensor kSensors[] = {
    {0, ids::VAR_sensorValue_1, ids::VAR_sensorUnits_1, ids::VAR_sensorType_1, ids::VAR_sensorOperMode_1,
     ids::VAR_sensorCalMode_1, u"METHOD_Calibrate_Start1_1", u"METHOD_Calibrate_Start1_2", u"METHOD_Calibrate_Step1_1"},
    {1, ids::VAR_sensorValue_2, ids::VAR_sensorUnits_2, ids::VAR_sensorType_2, ids::VAR_sensorOperMode_2,
     ids::VAR_sensorCalMode_2, u"METHOD_Calibrate_Start2_1", u"METHOD_Calibrate_Start2_2", u"METHOD_Calibrate_Step2_1"},
};

CCommandIdentifier StartIn(const Sensor& sensor, std::uint8_t calibration_mode) {
  return {kStart, sensor.code, {{sensor.calibration_mode, {calibration_mode}}}};
}

void TellThatItMayNotMeasure(const CMethodRun& run, const Sensor& sensor) {
  run.TellUser(FormatText(Translate(u"METHOD_SENSOR_MAY_NOT_MEASURE"), sensor.code + 1,
                          Translate(u"METHOD_Calibrate_Abort_Label")));
}

// Begins a calibration, or goes on with it. Gives the response code.
std::uint8_t Calibrate(CMethodRun& run, const Sensor& sensor, const CCommandIdentifier& command) try {
  return run.Send(command).code;
} catch (const MethodEnd&) {
  throw;  // nothing was sent
} catch (...) {
  TellThatItMayNotMeasure(run, sensor);  // the detector may have done it, although its answer was lost
  throw;
}

// The operating mode as the detector told it last, or none when it did not.
std::optional<std::uint32_t> GetMode(const CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& mode = image->GetPrimitiveParameter(sensor.operating_mode);
  return mode.IsUpToDate() ? std::optional(mode.GetValueWrapper().GetUInt32()) : std::nullopt;
}

// Asks the detector. Without an answer, the sensor does not count as one that measures.
bool Measures(CMethodRun& run, const Sensor& sensor) try {
  run.Send({kReadMode, sensor.code});
  return GetMode(run, sensor) == kMeasures;
} catch (...) {
  LogCaught(HERE);
  return false;
}

// For a detector that does not do what it is told. It may refuse that because the sensor is in calibration already.
[[noreturn]] void EndRefused(CMethodRun& run, const Sensor& sensor, std::int32_t command, std::uint8_t code) {
  if (!Measures(run, sensor)) TellThatItMayNotMeasure(run, sensor);
  run.AbortRefused(command, code);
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
  run.Send({9, 0, {{ids::device_variable_code_1, {sensor.code}}}});
  run.Delay(seconds(5), Describe(run, sensor, text));
}

// Shows what the sensor does until it is in one of these operating modes. Gives the response code of a detector that
// does not tell the mode, and will not the next time, or 0.
std::uint8_t Watch(CMethodRun& run, const Sensor& sensor, std::u16string_view text, Modes ends) {
  for (;;) {
    const auto code = run.Send({kReadMode, sensor.code}).code;
    if ((code & kLastingRefusal) != 0) return code;
    const auto mode = GetMode(run, sensor);
    ShowSensor(run, sensor, text);
    if (mode && std::ranges::find(ends, *mode) != ends.end()) return 0;
  }
}

// Follows a calibration that goes on. The first text shows once, unless it is empty.
void Follow(CMethodRun& run, const Sensor& sensor, std::u16string_view first_text, std::u16string_view text,
            Modes ends) {
  std::uint8_t refusal = 0;
  try {
    if (!first_text.empty()) ShowSensor(run, sensor, first_text);
    refusal = Watch(run, sensor, text, ends);
  } catch (...) {
    if (GetMode(run, sensor) != kMeasures) TellThatItMayNotMeasure(run, sensor);
    throw;
  }
  if (refusal != 0) EndRefused(run, sensor, kReadMode, refusal);
}

// Tries three times. When the sensor does not measure even then, gives the reason.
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
  return Measures(run, sensor) ? std::nullopt : std::optional(reason);
}

}  // namespace

void CalibrateSensor(CMethodRun& run) {
  run.IgnoreDeviceStatus();
  run.Acknowledge(Translate(u"this_will_affect_snsr_cal"));
  const auto& sensor =
      kSensors[run.Select(Translate(u"METHOD_Calibrate_Sensor_1"), Translate(u"METHOD_Calibrate_Sensor_2"), 2)];
  std::uint8_t code = kBusy;
  while (code == kBusy) {
    const auto choice = run.Select(Translate(u"METHOD_Calibrate_Sensor_3"), Translate(u"METHOD_Calibrate_Sensor_4"), 4);
    code = Calibrate(run, sensor, StartIn(sensor, static_cast<std::uint8_t>(choice + 1)));
  }
  if (code != 0) EndRefused(run, sensor, kStart, code);
  Follow(run, sensor, u"METHOD_Calibrate_Sensor_5", u"METHOD_Calibrate_Sensor_6", {kMeasures});
}

void StartCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  const auto code = Calibrate(run, sensor, StartIn(sensor, kGuidedMode));
  if (code != 0) EndRefused(run, sensor, kStart, code);
  Follow(run, sensor, sensor.when_started, sensor.while_started, kEndsOfStep);
}

void ContinueCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  const auto code = Calibrate(run, sensor, {kContinue, sensor.code});
  if (code != 0) EndRefused(run, sensor, kContinue, code);
  Follow(run, sensor, {}, sensor.while_continued, kEndsOfStep);
}

void AbortCalibrations(CMethodRun& run) {
  run.IgnoreDeviceStatus();
  run.RunToEnd();
  bool has_succeeded = true;
  for (const auto& sensor : kSensors) {
    const auto problem = EndCalibration(run, sensor);
    if (!problem) continue;
    run.TellUser(FormatText(Translate(u"METHOD_SENSOR_STAYS_IN_CALIBRATION"), sensor.code + 1, *problem));
    has_succeeded = false;
  }
  if (!has_succeeded) throw MethodEnd();
}

}  // namespace dtm
