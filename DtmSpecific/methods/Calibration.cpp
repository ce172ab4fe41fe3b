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

constexpr std::uint8_t kBusy = 32;
constexpr std::uint8_t kGuidedMode = 4;  // of calibration: it waits for the engineer's steps

// Operating modes: the sensor measures again, or waits for the next step.
constexpr std::uint32_t kMeasures = 1;
constexpr std::uint32_t kWaitsForSpan = 6;
constexpr std::uint32_t kWaitsForEnd = 10;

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

void TellThatItMayNotMeasure(const CMethodRun& run, const Sensor& sensor) {
  run.TellUser(FormatText(Translate(u"METHOD_SENSOR_MAY_NOT_MEASURE"), sensor.code + 1,
                          Translate(u"METHOD_Calibrate_Abort_Label")));
}

// Gives the response code.
std::uint8_t Begin(CMethodRun& run, const Sensor& sensor, std::uint8_t mode) try {
  return run.Send({192, sensor.code, {{sensor.calibration_mode, {mode}}}}).code;
} catch (const MethodEnd&) {
  throw;  // nothing was sent
} catch (...) {
  TellThatItMayNotMeasure(run, sensor);  // the detector may have begun, although its answer was lost
  throw;
}

// The operating mode as the detector told it last, or none when it did not.
std::optional<std::uint32_t> GetMode(const CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& mode = image->GetPrimitiveParameter(sensor.operating_mode);
  return mode.IsUpToDate() ? std::optional(mode.GetValueWrapper().GetUInt32()) : std::nullopt;
}

std::optional<std::uint32_t> ReadMode(CMethodRun& run, const Sensor& sensor) {
  run.Send({158, sensor.code});
  return GetMode(run, sensor);
}

// The text with what the detector has just told of the sensor.
std::u16string Describe(const CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  const auto show = [image = run.GetImage()](ParameterId id) { return ShowValue(*image, id); };
  return ExpandMessage(Translate(text), {{u"sensor", FormatText(u"%d", sensor.code + 1)},
                                         {u"ddString", show(sensor.calibration_mode)},
                                         {u"disp_string1", show(sensor.operating_mode)},
                                         {u"value", FormatText(u"%5s", show(sensor.reading))},
                                         {u"0", show(sensor.unit)},
                                         {u"1", show(sensor.type)},
                                         {u"2", show(sensor.reading)}});
}

void ShowSensor(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  run.Send({9, 0, {{ids::device_variable_code_1, {sensor.code}}}});
  run.Delay(seconds(5), Describe(run, sensor, text));
}

// Shows what the sensor does, and gives its operating mode.
std::optional<std::uint32_t> Watch(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  const auto mode = ReadMode(run, sensor);
  ShowSensor(run, sensor, text);
  return mode;
}

void WatchUntilStepEnds(CMethodRun& run, const Sensor& sensor, std::u16string_view text) {
  std::optional<std::uint32_t> mode;
  while (mode != kMeasures && mode != kWaitsForSpan && mode != kWaitsForEnd) mode = Watch(run, sensor, text);
}

template <typename Steps>
void WhileCalibrating(CMethodRun& run, const Sensor& sensor, Steps steps) try {
  steps();
} catch (...) {
  if (GetMode(run, sensor) != kMeasures) TellThatItMayNotMeasure(run, sensor);
  throw;
}

// Whether the detector accepted the end of the calibration or, after three tries, the sensor measures all the same.
bool EndCalibration(CMethodRun& run, const Sensor& sensor) {
  try {
    for (int i = 0; i < 3; ++i) {
      if (run.Send({193, sensor.code}).code == 0) return true;
    }
  } catch (...) {
    LogCaught(HERE);
  }
  try {
    return ReadMode(run, sensor) == kMeasures;
  } catch (...) {
    LogCaught(HERE);
    return false;
  }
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
    code = Begin(run, sensor, static_cast<std::uint8_t>(choice + 1));
  }
  if (code != 0) run.AbortWithLastError();
  WhileCalibrating(run, sensor, [&] {
    ShowSensor(run, sensor, u"METHOD_Calibrate_Sensor_5");
    while (Watch(run, sensor, u"METHOD_Calibrate_Sensor_6") != kMeasures) {
    }
  });
}

void StartCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  if (const auto code = Begin(run, sensor, kGuidedMode); code != 0) run.AbortRefused(192, code);
  WhileCalibrating(run, sensor, [&] {
    ShowSensor(run, sensor, sensor.when_started);
    WatchUntilStepEnds(run, sensor, sensor.while_started);
  });
}

void ContinueCalibration(CMethodRun& run) {
  const auto& sensor = kSensors[run.GetSubject()];
  WhileCalibrating(run, sensor, [&] {
    if (const auto code = run.Send({194, sensor.code}).code; code != 0) run.AbortRefused(194, code);
    WatchUntilStepEnds(run, sensor, sensor.while_continued);
  });
}

void AbortCalibrations(CMethodRun& run) {
  run.IgnoreDeviceStatus();
  run.RunToEnd();
  bool has_succeeded = true;
  for (const auto& sensor : kSensors) {
    if (EndCalibration(run, sensor)) continue;
    TellThatItMayNotMeasure(run, sensor);
    has_succeeded = false;
  }
  if (!has_succeeded) throw MethodEnd();
}

}  // namespace dtm
