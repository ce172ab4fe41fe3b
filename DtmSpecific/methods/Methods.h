#pragma once

#include "DeviceModel/MethodDefinition.h"

namespace dtm {

// What the methods of the detector do.

// Calibrations. Calibration.cpp describes the life of a calibration.
void CalibrateSensor(CMethodRun& run);
// The subject of these two is the sensor, 0 or 1.
void StartCalibration(CMethodRun& run);
void ContinueCalibration(CMethodRun& run);
void AbortCalibrations(CMethodRun& run);
// Asks the detector now and then whether its sensors measure and are switched on. Warns of a calibration that somebody
// else has begun.
void FollowSensors(CMethodRun& run);
// Takes what the detector has told meanwhile: tells the user that a sensor measures again, or was switched off or on.
void NoticeSensors(CMethodRun& run);
// Tells a user who leaves of each sensor that is in calibration, or that was switched off.
void LeaveDetector(CMethodRun& run);

void AcknowledgeAlarms(CMethodRun& run);
// The subject is the parameter with the action.
void SetAction(CMethodRun& run);

void ReadEventLog(CMethodRun& run);
void ClearEventLogs(CMethodRun& run);

void ClearConfigurationChanged(CMethodRun& run);
void ResetDatasheet(CMethodRun& run);
void ReadVersion(CMethodRun& run);

// AskForManualControl asks the user to take the loop out of automatic control. AllowAutomaticControl allows him to
// return it there, and runs also when a method has named it as its abort method and does not come to its normal end.
void AskForManualControl(CMethodRun& run);
void AllowAutomaticControl(CMethodRun& run);
constexpr MethodId kReturnToNormal = 20013;

}  // namespace dtm
