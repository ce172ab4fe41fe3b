#pragma once

// The texts that the user interface shows on its own account, with their English defaults: TEXT(name, number, text).
// The language table may have others under the key "UI_TEXT_" and the number.
#define UI_TEXTS(TEXT)                                                        \
  TEXT(kConnected, 0, "Connected")                                            \
  TEXT(kDisconnected, 1, "Disconnected")                                      \
  TEXT(kValidModified, 3, "ValidModified")                                    \
  TEXT(kInvalidModified, 4, "InvalidModified")                                \
  TEXT(kAllDataLoaded, 5, "AllDataLoaded")                                    \
  TEXT(kDefault, 6, "Default")                                                \
  TEXT(kCommunicating, 7, "Communication with device is in progress")         \
  TEXT(kDataSet, 8, "Data set")                                               \
  TEXT(kDataSetLocked, 9, "Data set locked")                                  \
  TEXT(kDevice, 10, "Device")                                                 \
  TEXT(kDeviceLocked, 11, "Device locked")                                    \
  TEXT(kFailure, 13, "Failure")                                               \
  TEXT(kFunctionalCheck, 14, "Functional check")                              \
  TEXT(kOffSpecification, 15, "Off specification")                            \
  TEXT(kMaintenanceRequired, 16, "Maintenance required")                      \
  TEXT(kOk, 17, "OK")                                                         \
  TEXT(kDiagnosisDeactivated, 18, "Diagnosis deactivated")                    \
  TEXT(kUnknownError, 19, "Unknown validation error")                         \
  TEXT(kNumberOutOfRange, 20, "Numeric value must be within {min} and {max}") \
  TEXT(kLengthOutOfRange, 21, "String length must be within {min} and {max}") \
  TEXT(kNoWholeNumber, 22, "Input is not a valid whole number")               \
  TEXT(kNoNumber, 23, "Input is not a valid floating number")                 \
  TEXT(kNoMultiple, 24, "Input value must be divisible by {step}")            \
  TEXT(kModifiedInDevice, 25, "Data modified in device")                      \
  TEXT(kDirectMode, 26, "Direct mode")                                        \
  TEXT(kButtonDisabled, 27, "This button is currently disabled!")             \
  TEXT(kValueNotAvailable, 28, "Value is not available!")                     \
  TEXT(kValueRefreshing, 29, "This value is read from device periodically!")  \
  TEXT(kValueModified, 30, "This value is modified!")                         \
  TEXT(kCollapse, 31, "Collapse")                                             \
  TEXT(kExpand, 32, "Expand")                                                 \
  TEXT(kDeviceAndDataSet, 33, "Device/Data set")                              \
  TEXT(kDeviceAndDataSetLocked, 34, "Device/Data set locked")                 \
  TEXT(kValueInvalid, 35, "Invalid modified")                                 \
  TEXT(kDataSetValue, 36, "Data set value")                                   \
  TEXT(kInsecureValue, 37, "Insecure value")                                  \
  TEXT(kCyclicRefresh, 38, "Cyclic refresh")                                  \
  TEXT(kModified, 39, "Modified")                                             \
  TEXT(kDataSetDiffers, 40, "Instance data set not equal device data set")    \
  TEXT(kConnecting, 41, "Connecting")                                         \
  TEXT(kDisconnecting, 42, "Disconnecting")                                   \
  TEXT(kStandBy, 43, "Stand by")                                              \
  TEXT(kDisturbed, 44, "Disturbed")                                           \
  TEXT(kObserver, 45, "Observer")                                             \
  TEXT(kOperator, 46, "Operator")                                             \
  TEXT(kMaintenance, 47, "Maintenance personnel")                             \
  TEXT(kPlanningEngineer, 48, "Planning Engineer")                            \
  TEXT(kAdministrator, 49, "Administrator")                                   \
  TEXT(kOemService, 50, "OEM Service")                                        \
  TEXT(kViews, 51, "Views")                                                   \
  TEXT(kCalendar, 52, "Calendar")                                             \
  TEXT(kPreviousMonth, 53, "Previous month")                                  \
  TEXT(kNextMonth, 54, "Next month")                                          \
  TEXT(kYear, 55, "Year")
