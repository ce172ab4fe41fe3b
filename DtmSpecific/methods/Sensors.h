#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "DeviceModel/methods/MethodRun.h"
#include "DtmSpecific/ParameterIds.h"

namespace dtm {

// What the detector's sensors do, as far as the detector has told it. All rules about the operating mode stand here and
// in Sensors.cpp: what a mode means, which answer counts, and which one may be old.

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

SensorNotes& GetNotes(CMethodRun& run, const Sensor& sensor);

// Modes other than these two kinds are the detector's own.
using OperatingMode = std::optional<std::uint32_t>;
constexpr std::uint32_t kMeasures = 1;
inline bool WaitsForStep(OperatingMode mode) { return mode == 6U || mode == 10U; }  // of the engineer

// The present mode. Empty when the detector did not tell it, or may have told the mode from before a command.
OperatingMode GetMode(CMethodRun& run, const Sensor& sensor);
// The mode that the detector has told last, also when that does not count as current any more.
OperatingMode GetLastMode(CMethodRun& run, const Sensor& sensor);
// Asks for the mode, and leaves a refusal to the caller.
constexpr std::int32_t kReadMode = 158;
CCommandResult SendForMode(CMethodRun& run, const Sensor& sensor);
// The same for who goes on without an answer. Returns false when the detector gives none, or has no mode to tell.
bool AskForMode(CMethodRun& run, const Sensor& sensor);

// Sends one of these commands, and notes the calibration as begun unless the detector surely did not get the command or
// refused it. Call it when the detector has just told the mode.
constexpr std::int32_t kStartCalibration = 192;
constexpr std::int32_t kContinueCalibration = 194;
CCommandResult SendStep(CMethodRun& run, const Sensor& sensor, const CCommandIdentifier& command);

// Whether the sensor is switched on. Empty when the detector did not tell it.
std::optional<bool> GetEnabled(CMethodRun& run, const Sensor& sensor);
// The same after asking the detector: somebody may have switched the sensor meanwhile. Makes no connection.
std::optional<bool> AskWhetherEnabled(CMethodRun& run, const Sensor& sensor);

// The text with this language key, a literal. It names only the sensor's number.
Warning TextAbout(const Sensor& sensor, std::u16string_view key);

}  // namespace dtm
