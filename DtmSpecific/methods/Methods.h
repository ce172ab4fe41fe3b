#pragma once

#include "DeviceModel/MethodDefinition.h"

namespace dtm {

// What the methods of the detector do.

// The subject is the sensor, 0 or 1.
void CalibrateSensor(CMethodRun& run);
void StartCalibration(CMethodRun& run);
void ContinueCalibration(CMethodRun& run);
void AbortCalibrations(CMethodRun& run);
// Asks now and then for what may have changed: a sensor that the user was warned of, or one that may be switched off.
void FollowSensors(CMethodRun& run);
// A sensor that has measured since is nobody's unfinished work any more. Who was warned of it is told. So is who relies
// on one that was switched off; an alarm only shows.
void NoticeSensors(CMethodRun& run);
// Tells the user of each sensor that a calibration has left blind, or that was switched off.
void LeaveDetector(CMethodRun& run);

void AcknowledgeAlarms(CMethodRun& run);
// The subject is the parameter with the action.
void SetAction(CMethodRun& run);

void ReadEventLog(CMethodRun& run);
void ClearEventLogs(CMethodRun& run);

void ClearConfigurationChanged(CMethodRun& run);
void ResetDatasheet(CMethodRun& run);
void ReadVersion(CMethodRun& run);

// Ask the user to take the loop out of automatic control, and allow him to return it there. The second one runs also
// when a method has named it as its abort method and does not come to its normal end.
void AskForManualControl(CMethodRun& run);
void AllowAutomaticControl(CMethodRun& run);
constexpr MethodId kReturnToNormal = 20013;

}  // namespace dtm
