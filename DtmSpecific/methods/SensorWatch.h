#pragma once

#include <string>

#include "DtmSpecific/methods/Sensors.h"

namespace dtm {

// What users know of sensors that do not watch for gas. The methods of calibrations use these operations.
// SensorWatch.cpp also has FollowSensors, NoticeSensors and LeaveDetector (Methods.h), which watch the sensors between
// the methods, and while a method waits for its user.

// Warns a user who leaves the sensor while it does not measure, as far as the detector has told.
// - A calibration that a method has begun counts until the detector says that the sensor measures. That is so for a
//   sensor that is switched off, too: it may be switched on before its calibration ends.
// - A calibration that somebody else has begun is told each time while it waits for a step, and else once for each
//   mode.
void LeaveSensor(CMethodRun& run, const Sensor& sensor);
// The same after asking the detector for the mode, also after a cancel. Makes a connection only for a calibration that
// a method has begun.
void AskAndLeaveSensor(CMethodRun& run, const Sensor& sensor);

// For a calibration that has ended: clears its notes. Tells the user when he was warned of it, or when nobody has seen
// its end.
void SettleCalibration(CMethodRun& run, const Sensor& sensor);
// What the user reads of a sensor whose calibration has ended.
std::u16string TellWhetherItMeasures(CMethodRun& run, const Sensor& sensor);

// Tells the user, unless another detector answers by now: then he reads the warning below the views when this detector
// answers again. The warning does not show there for a sensor that is in a mode of its own, and has never measured.
void WarnOfSensor(CMethodRun& run, const Sensor& sensor, OperatingMode mode, const Warning& warning);

}  // namespace dtm
