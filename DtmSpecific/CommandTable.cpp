#include "DtmSpecific/CommandTable.h"

#include "DtmSpecific/ParameterIds.h"
#include "DtmSpecific/ParameterTable.h"
#include "platform/com/Library.h"

namespace dtm {

namespace {

using namespace ids;
using enum ResponseCodeType;
using enum TransactionDefinition::Use;

constexpr auto Constant = CommandItem::Constant;

// A byte of a reading that is not taken, because the answer lacks the reading's quality. Without the quality, nobody
// knows whether a sensor's 0 means that the sensor is blind to gas. Only command 9 tells both.
constexpr auto kPassedOver = Constant(0);

// The limits of a sensor need not be in the unit of its readings. They show without a unit.
constexpr auto kUnitOfLimits = Constant(0);

// A member of the first or second dynamic variable.
constexpr CommandItem Dynamic(std::uint32_t variable, Member part, Member member) {
  return CommandItem::Path(dynamic_variables, {{{variable}, {part}, {member}}});
}

// A member of the sensor whose number stands in a parameter of the request.
constexpr CommandItem Selected(ParameterId code, Member member, std::uint32_t mask = 0) {
  return CommandItem::Path(deviceVariables, {{{code, true}, {member}}}, mask);
}

// clang-format off
constexpr CHARTResponseCode kUsualCodes[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {2, kDataEntryError, u"invalid_selection"},
    {3, kDataEntryError, u"passed_parameter_too_large"},
    {4, kDataEntryError, u"passed_parameter_too_small"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {7, kModeError, u"in_write_protect_mode"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
};

constexpr CHARTResponseCode kUsualAndSpecificCodes[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {2, kDataEntryError, u"invalid_selection"},
    {3, kDataEntryError, u"passed_parameter_too_large"},
    {4, kDataEntryError, u"passed_parameter_too_small"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kDataEntryError, u"xmtr_specific_command_error"},
    {7, kModeError, u"in_write_protect_mode"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
};

constexpr CHARTResponseCode kSuccessOnly[] = {
    {0, kSuccess, u"no_command_specific_errors"},
};

constexpr CHARTResponseCode kUpdateCodes[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {8, kWarning, u"update_failure", true},
    {16, kModeError, u"access_restricted"},
};

constexpr CHARTResponseCode kCodesOf9[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {2, kDataEntryError, u"invalid_selection"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {8, kWarning, u"update_failure", true},
    {14, kWarning, u"CMD_9_14_Descr"},
    {16, kModeError, u"access_restricted"},
    {30, kWarning, u"CMD_9_30_Descr"},
};

constexpr CHARTResponseCode kCodesOf6[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {2, kDataEntryError, u"invalid_poll_address_selection"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {7, kModeError, u"in_write_protect_mode"},
    {12, kModeError, u"invalid_mode_selection"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
};

constexpr CHARTResponseCode kSuccessOrNoAccess[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {16, kModeError, u"access_restricted"},
};

constexpr CHARTResponseCode kReadCodes[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
};

constexpr CHARTResponseCode kWriteCodes[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {7, kModeError, u"in_write_protect_mode"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
};

constexpr CHARTResponseCode kCodesOf18[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {7, kModeError, u"in_write_protect_mode"},
    {9, kDataEntryError, u"invalid_date_code_detected"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
};

constexpr CHARTResponseCode kCodesOf22[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {7, kModeError, u"in_write_protect_mode"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
    {33, kModeError, u"delayed_response_initiated"},
    {34, kModeError, u"delayed_response_running"},
    {35, kModeError, u"delayed_response_dead"},
    {36, kModeError, u"delayed_response_conflict"},
};

constexpr CHARTResponseCode kCodesOf38[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {7, kModeError, u"in_write_protect_mode"},
    {9, kOtherError, u"CMD_38_9_Descr"},
    {16, kModeError, u"access_restricted"},
};

constexpr CHARTResponseCode kCodesOf48[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {8, kWarning, u"update_in_progress"},
    {14, kWarning, u"CMD_48_14_Descr"},
    {16, kModeError, u"access_restricted"},
};

constexpr CHARTResponseCode kCodesOf42[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
};

constexpr CHARTResponseCode kCodesOf59[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {3, kDataEntryError, u"passed_parameter_too_large"},
    {4, kDataEntryError, u"passed_parameter_too_small"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {7, kModeError, u"in_write_protect_mode"},
    {8, kDataEntryWarning, u"set_to_nearest_possible_value"},
    {16, kModeError, u"access_restricted"},
    {32, kModeError, u"busy"},
};

// A new command has a row here, and a row in kTransactions for each way to ask for it.
constexpr CommandDefinition kCommands[] = {
    {129, kUsualCodes},
    {130, kUsualAndSpecificCodes},
    {131, kUsualCodes},
    {132, kUsualCodes},
    {133, kUsualCodes},
    {134, kUsualAndSpecificCodes},
    {135, kUsualCodes},
    {136, kUsualCodes},
    {137, kUsualCodes},
    {138, kUsualAndSpecificCodes},
    {139, kUsualCodes},
    {140, kUsualCodes},
    {141, kUsualAndSpecificCodes},
    {143, kUsualCodes},
    {144, kUsualCodes},
    {145, kUsualAndSpecificCodes},
    {146, kUsualCodes},
    {147, kUsualAndSpecificCodes},
    {149, kUsualCodes},
    {150, kUsualCodes},
    {151, kUsualCodes},
    {152, kUsualAndSpecificCodes},
    {153, kUsualAndSpecificCodes},
    {154, kUsualAndSpecificCodes},
    {155, kUsualAndSpecificCodes},
    {156, kUsualAndSpecificCodes},
    {157, kUsualCodes},
    {158, kUsualAndSpecificCodes},
    {159, kUsualCodes},
    {160, kUsualAndSpecificCodes},
    {161, kUsualAndSpecificCodes},
    {162, kUsualCodes},
    {165, kUsualAndSpecificCodes},
    {166, kUsualAndSpecificCodes},
    {167, kUsualCodes},
    {169, kUsualCodes},
    {170, kUsualCodes},
    {171, kUsualCodes},
    {176, kUsualCodes},
    {178, kUsualCodes},
    {179, kUsualCodes},
    {180, kUsualCodes},
    {181, kUsualCodes},
    {185, kUsualCodes},
    {188, kUsualCodes},
    {189, kUsualCodes},
    {190, kUsualCodes},
    {191, kUsualCodes},
    {192, kUsualCodes},
    {193, kUsualCodes},
    {194, kUsualCodes},
    {196, kUsualAndSpecificCodes},
    {197, kUsualAndSpecificCodes},
    {198, kUsualAndSpecificCodes},
    {199, kUsualAndSpecificCodes},
    {200, kUsualCodes},
    {201, kUsualAndSpecificCodes},
    {0, kSuccessOnly},
    {11, kSuccessOnly},
    {21, kSuccessOnly},
    {1, kUpdateCodes},
    {2, kUpdateCodes},
    {3, kUpdateCodes},
    {9, kCodesOf9},
    {6, kCodesOf6},
    {7, kSuccessOrNoAccess},
    {8, kSuccessOrNoAccess},
    {14, kReadCodes},
    {15, kReadCodes},
    {12, kReadCodes},
    {17, kWriteCodes},
    {13, kReadCodes},
    {18, kCodesOf18},
    {16, kReadCodes},
    {19, kWriteCodes},
    {20, kReadCodes},
    {22, kCodesOf22},
    {38, kCodesOf38},
    {48, kCodesOf48},
    {42, kCodesOf42},
    {59, kCodesOf59},
};

constexpr std::initializer_list<CommandItem> kIdentity = {
    Constant(254), device_type, request_preambles, universal_revision, transmitter_revision, software_revision,
    {hardware_revision, 0xF8}, {physical_signaling_code, 0x07}, device_flags, device_id, response_preambles,
    max_num_device_variables, config_change_counter, extended_fld_device_status, manufacturer_id,
    private_label_distributor, device_profile,
};

constexpr std::initializer_list<CommandItem> kAdditionalStatus = {
    device_specific_status_0, device_specific_status_1, device_specific_status_2, device_specific_status_3,
    device_specific_status_4, device_specific_status_5, extended_fld_device_status, Constant(0), standardized_status_0,
};

// Where several transactions bring a parameter, the first one in the table reads it: a new transaction goes after those
// that read the same parameter. What a command changes besides stands in kSideEffects, and the parameters that it reads
// stand in kUpload.
constexpr TransactionDefinition kTransactions[] = {
    // read sensor information
    {129, 0, kReads,
     {Constant(0)},
     {VAR_sensorNumber, VAR_sensorType_1, VAR_sensorBus_1, {VAR_sensorVersionMajor_1, 0xF0},
      {VAR_sensorVersionMinor_1, 0x0F}, VAR_sensorVersionBuild_1}},
    {129, 1, kReads,
     {Constant(1)},
     {VAR_sensorNumber, VAR_sensorType_2, VAR_sensorBus_2, {VAR_sensorVersionMajor_2, 0xF0},
      {VAR_sensorVersionMinor_2, 0x0F}, VAR_sensorVersionBuild_2}},
    // read percent span value change
    {130, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_percentSpanValueChange_1}},
    {130, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_percentSpanValueChange_2}},
    // read warning and alarm setpoints
    {131, 0, kReads, {Constant(0), Constant(0)}, {VAR_sensorNumber, VAR_setpointType, VAR_warnSetpoint_1}},
    {131, 1, kReads, {Constant(0), Constant(1)}, {VAR_sensorNumber, VAR_setpointType, VAR_alarmSetpoint_1}},
    {131, 2, kReads, {Constant(1), Constant(0)}, {VAR_sensorNumber, VAR_setpointType, VAR_warnSetpoint_2}},
    {131, 3, kReads, {Constant(1), Constant(1)}, {VAR_sensorNumber, VAR_setpointType, VAR_alarmSetpoint_2}},
    // read warning and alarm actions
    {132, 0, kReads, {Constant(0), Constant(0)}, {VAR_sensorNumber, VAR_setpointType, VAR_warnAction_1}},
    {132, 1, kReads, {Constant(0), Constant(1)}, {VAR_sensorNumber, VAR_setpointType, VAR_alarmAction_1}},
    {132, 2, kReads, {Constant(1), Constant(0)}, {VAR_sensorNumber, VAR_setpointType, VAR_warnAction_2}},
    {132, 3, kReads, {Constant(1), Constant(1)}, {VAR_sensorNumber, VAR_setpointType, VAR_alarmAction_2}},
    // read averaging interval and start
    {133, 0, kReads, {}, {VAR_avgInterval, VAR_avgStart}},
    // read zero and span calibration dates
    {134, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_zeroDate_1, VAR_spanDate_1}},
    {134, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_zeroDate_2, VAR_spanDate_2}},
    // read gas table
    {135, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_gasTable_1}},
    {135, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_gasTable_2}},
    // write warning and alarm setpoints
    {136, 0, kWrites,
     {Constant(0), Constant(0), VAR_warnSetpoint_1},
     {VAR_sensorNumber, VAR_setpointType, VAR_warnSetpoint_1}},
    {136, 1, kWrites,
     {Constant(0), Constant(1), VAR_alarmSetpoint_1},
     {VAR_sensorNumber, VAR_setpointType, VAR_alarmSetpoint_1}},
    {136, 2, kWrites,
     {Constant(1), Constant(0), VAR_warnSetpoint_2},
     {VAR_sensorNumber, VAR_setpointType, VAR_warnSetpoint_2}},
    {136, 3, kWrites,
     {Constant(1), Constant(1), VAR_alarmSetpoint_2},
     {VAR_sensorNumber, VAR_setpointType, VAR_alarmSetpoint_2}},
    // read drift counter
    {137, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_driftCounter_1}},
    {137, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_driftCounter_2}},
    // read span value
    {138, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_spanValue_1}},
    {138, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_spanValue_2}},
    // no data (alarm acknowledge)
    {139, 0, kOther, {}, {}},
    // read swap delay
    {140, 0, kReads, {}, {VAR_swapDelay}},
    // write warning and alarm actions
    {141, 0, kWrites,
     {Constant(0), Constant(0), VAR_warnAction_1},
     {VAR_sensorNumber, VAR_setpointType, VAR_warnAction_1}},
    {141, 1, kWrites,
     {Constant(0), Constant(1), VAR_alarmAction_1},
     {VAR_sensorNumber, VAR_setpointType, VAR_alarmAction_1}},
    {141, 2, kWrites,
     {Constant(1), Constant(0), VAR_warnAction_2},
     {VAR_sensorNumber, VAR_setpointType, VAR_warnAction_2}},
    {141, 3, kWrites,
     {Constant(1), Constant(1), VAR_alarmAction_2},
     {VAR_sensorNumber, VAR_setpointType, VAR_alarmAction_2}},
    // read event-log counters
    {143, 0, kReads,
     {},
     {VAR_logCounts_alarm, VAR_logCounts_warning, VAR_logCounts_maintenance, VAR_logCounts_calibration,
      VAR_logCounts_fault, VAR_logCounts_restart}},
    // no data (clear event-log counters)
    {144, 0, kOther, {}, {}},
    // read one event-log record
    {145, 0, kReads,
     {VAR_logIndex, VAR_logType},
     {VAR_logIndex, VAR_logType, VAR_logDate, VAR_logHour, VAR_logMinute, VAR_logSecond, VAR_logCause,
      VAR_logTimeStamp}},
    // read relay status and settings
    {146, 0, kReads,
     {},
     {VAR_relayStatus, {VAR_relayZone, 0xC0}, {dummy, 0x3A}, {VAR_relayNormal_2, 0x04}, {VAR_relayNormal_1, 0x01}}},
    // read sensor life
    {147, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_sensorLife_1}},
    {147, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_sensorLife_2}},
    // write real-time clock
    {149, 0, kWrites,
     {VAR_rtcDate, VAR_rtcHours, VAR_rtcMinutes, VAR_rtcSeconds},
     {VAR_rtcDate, VAR_rtcHours, VAR_rtcMinutes, VAR_rtcSeconds}},
    // read real-time clock
    {150, 0, kReads, {}, {VAR_rtcDate, VAR_rtcHours, VAR_rtcMinutes, VAR_rtcSeconds}},
    // read minimum, maximum and average values
    {151, 0, kReads,
     {Constant(0)},
     {VAR_sensorNumber, VAR_minValue_1, VAR_maxValue_1, VAR_avgValue_1, VAR_avgStatus_1}},
    {151, 1, kReads,
     {Constant(1)},
     {VAR_sensorNumber, VAR_minValue_2, VAR_maxValue_2, VAR_avgValue_2, VAR_avgStatus_2}},
    // read output levels
    {152, 0, kReads,
     {},
     {VAR_outputLevel_Cal, VAR_outputLevel_Fault, VAR_outputLevel_Setup, VAR_outputLevel_Maint,
      VAR_outputLevel_Morsik}},
    // read current range
    {153, 0, kReads, {}, {VAR_currentRange}},
    // read transmitter version
    {154, 0, kReads, {}, {VAR_xmtrVersionMajor, VAR_xmtrVersionMinor, VAR_xmtrVersionBuild}},
    // read sensor status and error bitmaps
    {155, 0, kReads,
     {Constant(0)},
     {VAR_sensorNumber, VAR_sensorStatus_1, VAR_sensorErrorBitmap_1, VAR_sensorExtErrorBitmap_1}},
    {155, 1, kReads,
     {Constant(1)},
     {VAR_sensorNumber, VAR_sensorStatus_2, VAR_sensorErrorBitmap_2, VAR_sensorExtErrorBitmap_2}},
    // read sensor calibration mode
    {156, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_sensorCalMode_1}},
    {156, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_sensorCalMode_2}},
    // read temperatures
    {157, 0, kReads, {}, {VAR_xmtrTemp, VAR_sensorTemp_1, VAR_sensorTemp_2}},
    // read sensor operating mode
    {158, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_sensorOperMode_1}},
    {158, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_sensorOperMode_2}},
    // read language
    {159, 0, kReads, {}, {VAR_language}},
    // read full-scale value
    {160, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_fullScaleValue_1}},
    {160, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_fullScaleValue_2}},
    // read sensor enable
    {161, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_sensorEnable_1}},
    {161, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_sensorEnable_2}},
    // read voltages
    {162, 0, kReads,
     {},
     {VAR_voltage_input, VAR_voltage_supply24, VAR_voltage_supply24_5, VAR_voltage_supply12, VAR_voltage_supply5,
      VAR_voltage_supply3_3, VAR_voltage_hartRef, VAR_voltage_rtc}},
    // read differential supervision
    {165, 0, kReads, {Constant(0)}, {VAR_sensorNumber, VAR_diffSuper_1, VAR_diffSuperAvailable_1}},
    {165, 1, kReads, {Constant(1)}, {VAR_sensorNumber, VAR_diffSuper_2, VAR_diffSuperAvailable_2}},
    // write differential supervision
    {166, 0, kWrites, {Constant(0), VAR_diffSuper_1}, {VAR_sensorNumber, VAR_diffSuper_1}},
    {166, 1, kWrites, {Constant(1), VAR_diffSuper_2}, {VAR_sensorNumber, VAR_diffSuper_2}},
    // read alternative toxic units
    {167, 0, kReads, {}, {VAR_altToxUnits}},
    // write output levels
    {169, 0, kWrites,
     {VAR_outputLevel_Cal, VAR_outputLevel_Fault, VAR_outputLevel_Setup, VAR_outputLevel_Maint,
      VAR_outputLevel_Morsik},
     {VAR_outputLevel_Cal, VAR_outputLevel_Fault, VAR_outputLevel_Setup, VAR_outputLevel_Maint,
      VAR_outputLevel_Morsik}},
    // write current range
    {170, 0, kWrites, {VAR_currentRange}, {VAR_currentRange}},
    // write relay settings
    {171, 0, kWrites,
     {VAR_relayStatus, {VAR_relayZone, 0xC0}, {dummy, 0x3A}, {VAR_relayNormal_2, 0x04}, {VAR_relayNormal_1, 0x01}},
     {VAR_relayStatus, {VAR_relayZone, 0xC0}, {dummy, 0x3A}, {VAR_relayNormal_2, 0x04}, {VAR_relayNormal_1, 0x01}}},
    // write averaging interval and start
    {176, 0, kWrites, {VAR_avgInterval, VAR_avgStart}, {VAR_avgInterval, VAR_avgStart}},
    // write gas table
    {178, 0, kWrites, {Constant(0), VAR_gasTable_1}, {VAR_sensorNumber, VAR_gasTable_1}},
    {178, 1, kWrites, {Constant(1), VAR_gasTable_2}, {VAR_sensorNumber, VAR_gasTable_2}},
    // sensor number only (reset datasheet)
    {179, 0, kResets, {Constant(0)}, {VAR_sensorNumber}},
    {179, 1, kResets, {Constant(1)}, {VAR_sensorNumber}},
    {179, 255, kResets, {Constant(255)}, {VAR_sensorNumber}},
    // write swap delay
    {180, 0, kWrites, {VAR_swapDelay}, {VAR_swapDelay}},
    // write sensor enable
    {181, 0, kWrites, {Constant(0), VAR_sensorEnable_1}, {VAR_sensorNumber, VAR_sensorEnable_1}},
    {181, 1, kWrites, {Constant(1), VAR_sensorEnable_2}, {VAR_sensorNumber, VAR_sensorEnable_2}},
    // write language
    {185, 0, kWrites, {VAR_language}, {VAR_language}},
    // write alternative toxic units
    {188, 0, kWrites, {VAR_altToxUnits}, {VAR_altToxUnits}},
    // write sensor life
    {189, 0, kWrites, {Constant(0), VAR_sensorLife_1}, {VAR_sensorNumber, VAR_sensorLife_1}},
    {189, 1, kWrites, {Constant(1), VAR_sensorLife_2}, {VAR_sensorNumber, VAR_sensorLife_2}},
    // write span value
    {190, 0, kWrites, {Constant(0), VAR_spanValue_1}, {VAR_sensorNumber, VAR_spanValue_1}},
    {190, 1, kWrites, {Constant(1), VAR_spanValue_2}, {VAR_sensorNumber, VAR_spanValue_2}},
    // write full-scale value
    {191, 0, kWrites, {Constant(0), VAR_fullScaleValue_1}, {VAR_sensorNumber, VAR_fullScaleValue_1}},
    {191, 1, kWrites, {Constant(1), VAR_fullScaleValue_2}, {VAR_sensorNumber, VAR_fullScaleValue_2}},
    // write sensor calibration mode
    {192, 0, kWrites, {Constant(0), VAR_sensorCalMode_1}, {VAR_sensorNumber, VAR_sensorCalMode_1}},
    {192, 1, kWrites, {Constant(1), VAR_sensorCalMode_2}, {VAR_sensorNumber, VAR_sensorCalMode_2}},
    // sensor number only (calibration abort)
    {193, 0, kOther, {Constant(0)}, {VAR_sensorNumber}},
    {193, 1, kOther, {Constant(1)}, {VAR_sensorNumber}},
    // sensor number only (calibration step)
    {194, 0, kOther, {Constant(0)}, {VAR_sensorNumber}},
    {194, 1, kOther, {Constant(1)}, {VAR_sensorNumber}},
    // read analog calibration constants
    {196, 0, kReads,
     {},
     {VAR_dacSlopeSource_1, VAR_dacOffsetSource_1, VAR_adcSlopeSource_1, VAR_adcOffsetSource_1,
      VAR_dacSlopeSource_2, VAR_dacOffsetSource_2, VAR_adcSlopeSource_2, VAR_adcOffsetSource_2, VAR_dacSlopeSink_1,
      VAR_dacOffsetSink_1, VAR_adcSlopeSink_1, VAR_adcOffsetSink_1, VAR_dacSlopeSink_2, VAR_dacOffsetSink_2,
      VAR_adcSlopeSink_2, VAR_adcOffsetSink_2}},
    // read system status
    {197, 0, kReads, {}, {VAR_systemStatusCrit, VAR_systemStatusNoncrit}},
    // read analog outputs
    {198, 0, kReads, {}, {VAR_analogOut_1, VAR_analogOut_2}},
    // read analog type
    {199, 0, kReads, {}, {VAR_analogType_selectable, VAR_analogType_isSource}},
    // write Morsik output enable
    {200, 0, kWrites, {VAR_outputEnable_Morsik}, {VAR_outputEnable_Morsik}},
    // read Morsik output enable
    {201, 0, kReads, {}, {VAR_outputEnable_Morsik}},
    // read unique identifier
    {0, 0, kReads, {}, kIdentity},
    // read unique identifier associated with tag
    {11, 0, kOther, {tag}, kIdentity},
    // read unique identifier associated with long tag
    {21, 0, kOther, {longTag}, kIdentity},
    // read primary variable
    {1, 0, kReads,
     {},
     {Dynamic(0, kSensor, kUnits), kPassedOver, kPassedOver, kPassedOver, kPassedOver}},
    // read loop current and percent of range
    {2, 0, kReads,
     {},
     {Dynamic(0, kAnalogOutput, kLoopCurrent), Dynamic(0, kScaling, kPercentOfRange)}},
    // read dynamic variables and loop current
    {3, 0, kReads,
     {},
     {Dynamic(0, kAnalogOutput, kLoopCurrent), Dynamic(0, kSensor, kUnits), kPassedOver, kPassedOver, kPassedOver,
      kPassedOver, Dynamic(1, kSensor, kUnits), kPassedOver, kPassedOver, kPassedOver, kPassedOver}},
    // read device variables with status
    {9, 0, kReadsSelected,
     {device_variable_code_1, device_variable_code_2, device_variable_code_3, device_variable_code_4},
     {extended_fld_device_status, device_variable_code_1,
      Selected(device_variable_code_1, kClassification), Selected(device_variable_code_1, kUnits),
      Selected(device_variable_code_1, kValue), Selected(device_variable_code_1, kProcessDataQuality, 0xC0),
      Selected(device_variable_code_1, kLimitStatus, 0x30), Selected(device_variable_code_1, kFamilyStatus, 0x0F),
      device_variable_code_2, Selected(device_variable_code_2, kClassification),
      Selected(device_variable_code_2, kUnits), Selected(device_variable_code_2, kValue),
      Selected(device_variable_code_2, kProcessDataQuality, 0xC0),
      Selected(device_variable_code_2, kLimitStatus, 0x30), Selected(device_variable_code_2, kFamilyStatus, 0x0F),
      device_variable_code_3, Selected(device_variable_code_3, kClassification),
      Selected(device_variable_code_3, kUnits), Selected(device_variable_code_3, kValue),
      Selected(device_variable_code_3, kProcessDataQuality, 0xC0),
      Selected(device_variable_code_3, kLimitStatus, 0x30), Selected(device_variable_code_3, kFamilyStatus, 0x0F),
      device_variable_code_4, Selected(device_variable_code_4, kClassification),
      Selected(device_variable_code_4, kUnits), Selected(device_variable_code_4, kValue),
      Selected(device_variable_code_4, kProcessDataQuality, 0xC0),
      Selected(device_variable_code_4, kLimitStatus, 0x30), Selected(device_variable_code_4, kFamilyStatus, 0x0F),
      time_stamp}},
    // write polling address
    {6, 0, kWrites, {polling_address, loop_current_mode}, {polling_address, loop_current_mode}},
    // read loop configuration
    {7, 0, kReads, {}, {polling_address, loop_current_mode}},
    // read dynamic variable classifications
    {8, 0, kReads,
     {},
     {Dynamic(0, kSensor, kClassification), Dynamic(1, kSensor, kClassification), Constant(0), Constant(0)}},
    // read primary variable transducer information
    {14, 0, kReads,
     {},
     {Dynamic(0, kSensor, kSerialNumber), kUnitOfLimits, Dynamic(0, kSensor, kUpperLimit),
      Dynamic(0, kSensor, kLowerLimit), Dynamic(0, kSensor, kMinimumSpan)}},
    // read device information
    {15, 0, kReads,
     {},
     {Dynamic(0, kAnalogOutput, kAlarmType), Dynamic(0, kScaling, kTransferFunction),
      Dynamic(0, kScaling, kRangeUnits), Dynamic(0, kScaling, kUpperRange), Dynamic(0, kScaling, kLowerRange),
      Dynamic(0, kSensor, kDamping), write_protect, Constant(250), Dynamic(0, kAnalogOutput, kChannelFlags)}},
    // read message
    {12, 0, kReads, {}, {message}},
    // write message
    {17, 0, kWrites, {message}, {message}},
    // read tag, descriptor and date
    {13, 0, kReads, {}, {tag, descriptor, date}},
    // write tag, descriptor and date
    {18, 0, kWrites, {tag, descriptor, date}, {tag, descriptor, date}},
    // read final assembly number
    {16, 0, kReads, {}, {final_assembly_number}},
    // write final assembly number
    {19, 0, kWrites, {final_assembly_number}, {final_assembly_number}},
    // read long tag
    {20, 0, kReads, {}, {longTag}},
    // write long tag
    {22, 0, kWrites, {longTag}, {longTag}},
    // reset configuration changed flag
    {38, 0, kOther, {}, {config_change_counter}},
    {38, 1, kOther, {config_change_counter}, {config_change_counter}},
    // read additional device status
    {48, 0, kReads, {}, kAdditionalStatus},
    {48, 1, kOther, kAdditionalStatus, kAdditionalStatus},
    // perform device reset
    {42, 0, kResets, {}, {}},
    // write number of response preambles
    {59, 0, kWrites, {response_preambles}, {response_preambles}},
};

// One answer to command 9 delivers the values of both sensors.
constexpr SelectedRead kSelectedReads[] = {
    {9, 0, {{device_variable_code_1, 0}, {device_variable_code_2, 1}},
     {VAR_sensorClassification_1, VAR_sensorClassification_2, VAR_sensorValue_1, VAR_sensorValue_2, VAR_sensorPDQ_1,
      VAR_sensorPDQ_2, VAR_sensorLS_1, VAR_sensorLS_2, VAR_sensorFamStatus_1, VAR_sensorFamStatus_2, time_stamp}},
};
// clang-format on

constexpr RepeatedByte kRepeatedBytes[] = {
    {VAR_sensorNumber, 0},       {VAR_setpointType, 1},       {VAR_logIndex, 0},           {VAR_logType, 1},
    {device_variable_code_1, 0}, {device_variable_code_2, 1}, {device_variable_code_3, 2}, {device_variable_code_4, 3},
};

// clang-format off
// Values that depend on the gas at a sensor, and on whether the sensor measures.
constexpr std::initializer_list<ParameterId> kReadings = {
    VAR_sensorValue_1, VAR_sensorPDQ_1, VAR_sensorLS_1, VAR_sensorFamStatus_1, VAR_sensorStatus_1, VAR_minValue_1, VAR_maxValue_1, VAR_avgValue_1, VAR_avgStatus_1,
    VAR_sensorValue_2, VAR_sensorPDQ_2, VAR_sensorLS_2, VAR_sensorFamStatus_2, VAR_sensorStatus_2, VAR_minValue_2, VAR_maxValue_2, VAR_avgValue_2, VAR_avgStatus_2,
};
constexpr std::initializer_list<ParameterId> kOutputs = {loopCurrent, percentRange, VAR_analogOut_1, VAR_analogOut_2};
constexpr std::initializer_list<ParameterId> kAlarms = {VAR_relayStatus, device_specific_status_0, extended_fld_device_status};
constexpr std::initializer_list<ParameterId> kLogs = {
    VAR_logCounts_alarm, VAR_logCounts_warning, VAR_logCounts_maintenance, VAR_logCounts_calibration, VAR_logCounts_fault, VAR_logCounts_restart,
    VAR_logDate, VAR_logHour, VAR_logMinute, VAR_logSecond, VAR_logCause, VAR_logTimeStamp,
};
constexpr std::initializer_list<ParameterId> kCalibration = {
    VAR_sensorCalMode_1, VAR_sensorOperMode_1, VAR_zeroDate_1, VAR_spanDate_1, VAR_percentSpanValueChange_1, VAR_driftCounter_1,
    VAR_sensorCalMode_2, VAR_sensorOperMode_2, VAR_zeroDate_2, VAR_spanDate_2, VAR_percentSpanValueChange_2, VAR_driftCounter_2,
};
constexpr std::initializer_list<ParameterId> kStatistics = {
    VAR_minValue_1, VAR_maxValue_1, VAR_avgValue_1, VAR_avgStatus_1, VAR_minValue_2, VAR_maxValue_2, VAR_avgValue_2, VAR_avgStatus_2,
};
// The units depend on the gas, and on the choice of units for toxic gases. So do the limits, which stand in a unit, too.
constexpr std::initializer_list<ParameterId> kUnits = {
    VAR_sensorUnits_1, VAR_sensorUSL_1, VAR_sensorLSL_1, VAR_sensorMinimumSpan_1,
    VAR_sensorUnits_2, VAR_sensorUSL_2, VAR_sensorLSL_2, VAR_sensorMinimumSpan_2, input_units,
};

// The parameters that a command changes besides those in its answer. Each command that writes or does something has a
// row, in any order.
constexpr SideEffect kSideEffects[] = {
    {kEveryWrite, {config_change_counter}},
    {6, {loopCurrent}},
    {136, kAlarms}, {136, kLogs},
    {139, kAlarms},
    {141, kAlarms},
    {144, kLogs},
    {149, {time_stamp}},
    {169, kOutputs},
    {170, kOutputs},
    {176, kStatistics},
    {178, kUnits}, {178, kReadings},
    {181, kReadings}, {181, kOutputs}, {181, kAlarms}, {181, kLogs},
    {188, kUnits},
    {191, {upperRange_value}}, {191, kOutputs},
    {192, kCalibration}, {192, kReadings}, {192, kOutputs}, {192, kAlarms}, {192, kLogs},
    {193, kCalibration}, {193, kReadings}, {193, kOutputs}, {193, kAlarms}, {193, kLogs},
    {194, kCalibration}, {194, kReadings}, {194, kOutputs}, {194, kAlarms}, {194, kLogs},
    // These commands change nothing else.
    {11, {}}, {17, {}}, {18, {}}, {19, {}}, {21, {}}, {22, {}}, {38, {}}, {48, {}}, {59, {}},
    {166, {}}, {171, {}}, {180, {}}, {185, {}}, {189, {}}, {190, {}}, {200, {}},
};
// clang-format on

constexpr std::uint16_t kUncountedWrites[] = {192};  // begins a calibration

constexpr CommandTable kTable = {kCommands,      kTransactions, kSelectedReads,
                                 kRepeatedBytes, kSideEffects,  kUncountedWrites};

}  // namespace

const CCommandStore& GetDetectorCommands() {
  static const LibraryObject<const CCommandStore> commands(kTable);
  return *commands;
}

const CCommandSelector& GetDetectorCommandSelector() {
  static const LibraryObject<const CCommandSelector> selector(GetDetectorCommands(), kDetectorParameters.groups);
  return *selector;
}

}  // namespace dtm
