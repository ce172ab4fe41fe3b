#include "DtmSpecific/CommandTable.h"

#include "DtmSpecific/ParameterTable.h"

namespace {

using enum ResponseCodeType;
using enum TransactionDefinition::Use;

constexpr auto Constant = CommandItem::Constant;

constexpr CommandItem Parameter(ParameterId id, std::uint32_t mask = 0) { return CommandItem::Parameter(id, mask); }

constexpr CommandItem Path(ParameterId group, std::array<PathStep, 3> steps, std::uint32_t mask = 0) {
  return CommandItem::Path(group, steps, mask);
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
    {8, kWarning, u"update_failure"},
    {16, kModeError, u"access_restricted"},
};

constexpr CHARTResponseCode kCodesOf9[] = {
    {0, kSuccess, u"no_command_specific_errors"},
    {2, kDataEntryError, u"invalid_selection"},
    {5, kDataEntryError, u"too_few_data_bytes_recieved"},
    {6, kOtherError, u"xmtr_specific_command_error"},
    {8, kWarning, u"update_failure"},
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

constexpr TransactionDefinition kTransactions[] = {
    {129, 0, kReads},  // read sensor information
    {129, 1, kReads},  // read sensor information
    {130, 0, kReads},  // read percent span value change
    {130, 1, kReads},  // read percent span value change
    {131, 0, kReads},  // read warning and alarm setpoints
    {131, 1, kReads},  // read warning and alarm setpoints
    {131, 2, kReads},  // read warning and alarm setpoints
    {131, 3, kReads},  // read warning and alarm setpoints
    {132, 0, kReads},  // read warning and alarm actions
    {132, 1, kReads},  // read warning and alarm actions
    {132, 2, kReads},  // read warning and alarm actions
    {132, 3, kReads},  // read warning and alarm actions
    {133, 0, kReads},  // read averaging interval and start
    {134, 0, kReads},  // read zero and span calibration dates
    {134, 1, kReads},  // read zero and span calibration dates
    {135, 0, kReads},  // read gas table
    {135, 1, kReads},  // read gas table
    {136, 0, kWrites},  // write warning and alarm setpoints
    {136, 1, kWrites},  // write warning and alarm setpoints
    {136, 2, kWrites},  // write warning and alarm setpoints
    {136, 3, kWrites},  // write warning and alarm setpoints
    {137, 0, kReads},  // read drift counter
    {137, 1, kReads},  // read drift counter
    {138, 0, kReads},  // read span value
    {138, 1, kReads},  // read span value
    {139, 0, kOther},  // no data (alarm acknowledge)
    {140, 0, kReads},  // read swap delay
    {141, 0, kWrites},  // write warning and alarm actions
    {141, 1, kWrites},  // write warning and alarm actions
    {141, 2, kWrites},  // write warning and alarm actions
    {141, 3, kWrites},  // write warning and alarm actions
    {143, 0, kReads},  // read event-log counters
    {144, 0, kOther},  // no data (clear event-log counters)
    {145, 0, kReads},  // read one event-log record
    {146, 0, kReads},  // read relay status and settings
    {147, 0, kReads},  // read sensor life
    {147, 1, kReads},  // read sensor life
    {149, 0, kWrites},  // write real-time clock
    {150, 0, kReads},  // read real-time clock
    {151, 0, kReads},  // read minimum, maximum and average values
    {151, 1, kReads},  // read minimum, maximum and average values
    {152, 0, kReads},  // read output levels
    {153, 0, kReads},  // read current range
    {154, 0, kReads},  // read transmitter version
    {155, 0, kReads},  // read sensor status and error bitmaps
    {155, 1, kReads},  // read sensor status and error bitmaps
    {156, 0, kReads},  // read sensor calibration mode
    {156, 1, kReads},  // read sensor calibration mode
    {157, 0, kReads},  // read temperatures
    {158, 0, kReads},  // read sensor operating mode
    {158, 1, kReads},  // read sensor operating mode
    {159, 0, kReads},  // read language
    {160, 0, kReads},  // read full-scale value
    {160, 1, kReads},  // read full-scale value
    {161, 0, kReads},  // read sensor enable
    {161, 1, kReads},  // read sensor enable
    {162, 0, kReads},  // read voltages
    {165, 0, kReads},  // read differential supervision
    {165, 1, kReads},  // read differential supervision
    {166, 0, kWrites},  // write differential supervision
    {166, 1, kWrites},  // write differential supervision
    {167, 0, kReads},  // read alternative toxic units
    {169, 0, kWrites},  // write output levels
    {170, 0, kWrites},  // write current range
    {171, 0, kWrites},  // write relay settings
    {176, 0, kWrites},  // write averaging interval and start
    {178, 0, kWrites},  // write gas table
    {178, 1, kWrites},  // write gas table
    {179, 0, kOther},  // sensor number only (reset datasheet)
    {179, 1, kOther},  // sensor number only (reset datasheet)
    {179, 255, kOther},  // sensor number only (reset datasheet)
    {180, 0, kWrites},  // write swap delay
    {181, 0, kWrites},  // write sensor enable
    {181, 1, kWrites},  // write sensor enable
    {185, 0, kWrites},  // write language
    {188, 0, kWrites},  // write alternative toxic units
    {189, 0, kWrites},  // write sensor life
    {189, 1, kWrites},  // write sensor life
    {190, 0, kWrites},  // write span value
    {190, 1, kWrites},  // write span value
    {191, 0, kWrites},  // write full-scale value
    {191, 1, kWrites},  // write full-scale value
    {192, 0, kWrites},  // write sensor calibration mode
    {192, 1, kWrites},  // write sensor calibration mode
    {193, 0, kOther},  // sensor number only (calibration abort)
    {193, 1, kOther},  // sensor number only (calibration abort)
    {194, 0, kOther},  // sensor number only (calibration step)
    {194, 1, kOther},  // sensor number only (calibration step)
    {196, 0, kReads},  // read analog calibration constants
    {197, 0, kReads},  // read system status
    {198, 0, kReads},  // read analog outputs
    {199, 0, kReads},  // read analog type
    {200, 0, kWrites},  // write Morsik output enable
    {201, 0, kReads},  // read Morsik output enable
    {0, 0, kReads},  // read unique identifier
    {11, 0, kOther},  // read unique identifier associated with tag
    {21, 0, kOther},  // read unique identifier associated with long tag
    {1, 0, kReads},  // read primary variable
    {2, 0, kReads},  // read loop current and percent of range
    {3, 0, kReads},  // read dynamic variables and loop current
    {9, 0, kReadsSelected},  // read device variables with status
    {6, 0, kWrites},  // write polling address
    {7, 0, kReads},  // read loop configuration
    {8, 0, kReads},  // read dynamic variable classifications
    {14, 0, kReads},  // read primary variable transducer information
    {15, 0, kReads},  // read device information
    {12, 0, kReads},  // read message
    {17, 0, kWrites},  // write message
    {13, 0, kReads},  // read tag, descriptor and date
    {18, 0, kWrites},  // write tag, descriptor and date
    {16, 0, kReads},  // read final assembly number
    {19, 0, kWrites},  // write final assembly number
    {20, 0, kReads},  // read long tag
    {22, 0, kWrites},  // write long tag
    {38, 0, kOther},  // reset configuration changed flag
    {38, 1, kOther},  // reset configuration changed flag
    {48, 0, kReads},  // read additional device status
    {48, 1, kOther},  // read additional device status
    {42, 0, kOther},  // perform device reset
    {59, 0, kWrites},  // write number of response preambles
};

constexpr ItemDefinition kRequests[] = {
    {129, 0, Constant(0)},
    {129, 1, Constant(1)},
    {130, 0, Constant(0)},
    {130, 1, Constant(1)},
    {131, 0, Constant(0)},
    {131, 0, Constant(0)},
    {131, 1, Constant(0)},
    {131, 1, Constant(1)},
    {131, 2, Constant(1)},
    {131, 2, Constant(0)},
    {131, 3, Constant(1)},
    {131, 3, Constant(1)},
    {132, 0, Constant(0)},
    {132, 0, Constant(0)},
    {132, 1, Constant(0)},
    {132, 1, Constant(1)},
    {132, 2, Constant(1)},
    {132, 2, Constant(0)},
    {132, 3, Constant(1)},
    {132, 3, Constant(1)},
    {134, 0, Constant(0)},
    {134, 1, Constant(1)},
    {135, 0, Constant(0)},
    {135, 1, Constant(1)},
    {136, 0, Constant(0)},
    {136, 0, Constant(0)},
    {136, 0, Parameter(51)},  // VAR_warnSetpoint_1
    {136, 1, Constant(0)},
    {136, 1, Constant(1)},
    {136, 1, Parameter(53)},  // VAR_alarmSetpoint_1
    {136, 2, Constant(1)},
    {136, 2, Constant(0)},
    {136, 2, Parameter(52)},  // VAR_warnSetpoint_2
    {136, 3, Constant(1)},
    {136, 3, Constant(1)},
    {136, 3, Parameter(54)},  // VAR_alarmSetpoint_2
    {137, 0, Constant(0)},
    {137, 1, Constant(1)},
    {138, 0, Constant(0)},
    {138, 1, Constant(1)},
    {141, 0, Constant(0)},
    {141, 0, Constant(0)},
    {141, 0, Parameter(56)},  // VAR_warnAction_1
    {141, 1, Constant(0)},
    {141, 1, Constant(1)},
    {141, 1, Parameter(55)},  // VAR_alarmAction_1
    {141, 2, Constant(1)},
    {141, 2, Constant(0)},
    {141, 2, Parameter(58)},  // VAR_warnAction_2
    {141, 3, Constant(1)},
    {141, 3, Constant(1)},
    {141, 3, Parameter(57)},  // VAR_alarmAction_2
    {145, 0, Parameter(121)},  // VAR_logIndex
    {145, 0, Parameter(122)},  // VAR_logType
    {147, 0, Constant(0)},
    {147, 1, Constant(1)},
    {149, 0, Parameter(99)},  // VAR_rtcDate
    {149, 0, Parameter(100)},  // VAR_rtcHours
    {149, 0, Parameter(101)},  // VAR_rtcMinutes
    {149, 0, Parameter(102)},  // VAR_rtcSeconds
    {151, 0, Constant(0)},
    {151, 1, Constant(1)},
    {155, 0, Constant(0)},
    {155, 1, Constant(1)},
    {156, 0, Constant(0)},
    {156, 1, Constant(1)},
    {158, 0, Constant(0)},
    {158, 1, Constant(1)},
    {160, 0, Constant(0)},
    {160, 1, Constant(1)},
    {161, 0, Constant(0)},
    {161, 1, Constant(1)},
    {165, 0, Constant(0)},
    {165, 1, Constant(1)},
    {166, 0, Constant(0)},
    {166, 0, Parameter(73)},  // VAR_diffSuper_1
    {166, 1, Constant(1)},
    {166, 1, Parameter(74)},  // VAR_diffSuper_2
    {169, 0, Parameter(139)},  // VAR_outputLevel_Cal
    {169, 0, Parameter(140)},  // VAR_outputLevel_Fault
    {169, 0, Parameter(141)},  // VAR_outputLevel_Setup
    {169, 0, Parameter(142)},  // VAR_outputLevel_Maint
    {169, 0, Parameter(143)},  // VAR_outputLevel_Morsik
    {170, 0, Parameter(144)},  // VAR_currentRange
    {171, 0, Parameter(136)},  // VAR_relayStatus
    {171, 0, Parameter(135, 0xC0)},  // VAR_relayZone
    {171, 0, Parameter(4, 0x38)},  // dummy
    {171, 0, Parameter(134, 0x04)},  // VAR_relayNormal_2
    {171, 0, Parameter(4, 0x02)},  // dummy
    {171, 0, Parameter(133, 0x01)},  // VAR_relayNormal_1
    {176, 0, Parameter(67)},  // VAR_avgInterval
    {176, 0, Parameter(68)},  // VAR_avgStart
    {178, 0, Constant(0)},
    {178, 0, Parameter(81)},  // VAR_gasTable_1
    {178, 1, Constant(1)},
    {178, 1, Parameter(82)},  // VAR_gasTable_2
    {179, 0, Constant(0)},
    {179, 1, Constant(1)},
    {179, 255, Constant(255)},
    {180, 0, Parameter(130)},  // VAR_swapDelay
    {181, 0, Constant(0)},
    {181, 0, Parameter(83)},  // VAR_sensorEnable_1
    {181, 1, Constant(1)},
    {181, 1, Parameter(84)},  // VAR_sensorEnable_2
    {185, 0, Parameter(137)},  // VAR_language
    {188, 0, Parameter(138)},  // VAR_altToxUnits
    {189, 0, Constant(0)},
    {189, 0, Parameter(95)},  // VAR_sensorLife_1
    {189, 1, Constant(1)},
    {189, 1, Parameter(96)},  // VAR_sensorLife_2
    {190, 0, Constant(0)},
    {190, 0, Parameter(77)},  // VAR_spanValue_1
    {190, 1, Constant(1)},
    {190, 1, Parameter(78)},  // VAR_spanValue_2
    {191, 0, Constant(0)},
    {191, 0, Parameter(79)},  // VAR_fullScaleValue_1
    {191, 1, Constant(1)},
    {191, 1, Parameter(80)},  // VAR_fullScaleValue_2
    {192, 0, Constant(0)},
    {192, 0, Parameter(91)},  // VAR_sensorCalMode_1
    {192, 1, Constant(1)},
    {192, 1, Parameter(92)},  // VAR_sensorCalMode_2
    {193, 0, Constant(0)},
    {193, 1, Constant(1)},
    {194, 0, Constant(0)},
    {194, 1, Constant(1)},
    {200, 0, Parameter(131)},  // VAR_outputEnable_Morsik
    {11, 0, Parameter(2)},  // tag
    {21, 0, Parameter(515)},  // longTag
    {9, 0, Parameter(516)},  // device_variable_code_1
    {9, 0, Parameter(517)},  // device_variable_code_2
    {9, 0, Parameter(518)},  // device_variable_code_3
    {9, 0, Parameter(519)},  // device_variable_code_4
    {6, 0, Parameter(1)},  // polling_address
    {6, 0, Parameter(439)},  // loop_current_mode
    {17, 0, Parameter(525)},  // message
    {18, 0, Parameter(2)},  // tag
    {18, 0, Parameter(526)},  // descriptor
    {18, 0, Parameter(527)},  // date
    {19, 0, Parameter(528)},  // final_assembly_number
    {22, 0, Parameter(515)},  // longTag
    {38, 1, Parameter(514)},  // config_change_counter
    {48, 1, Parameter(529)},  // device_specific_status_0
    {48, 1, Parameter(530)},  // device_specific_status_1
    {48, 1, Parameter(531)},  // device_specific_status_2
    {48, 1, Parameter(532)},  // device_specific_status_3
    {48, 1, Parameter(533)},  // device_specific_status_4
    {48, 1, Parameter(534)},  // device_specific_status_5
    {48, 1, Parameter(441)},  // extended_fld_device_status
    {48, 1, Constant(0)},
    {48, 1, Parameter(443)},  // standardized_status_0
    {59, 0, Parameter(512)},  // response_preambles
};

constexpr ItemDefinition kResponses[] = {
    {129, 0, Parameter(49)},  // VAR_sensorNumber
    {129, 0, Parameter(12)},  // VAR_sensorType_1
    {129, 0, Parameter(34)},  // VAR_sensorBus_1
    {129, 0, Parameter(36, 0xF0)},  // VAR_sensorVersionMajor_1
    {129, 0, Parameter(37, 0x0F)},  // VAR_sensorVersionMinor_1
    {129, 0, Parameter(38)},  // VAR_sensorVersionBuild_1
    {129, 1, Parameter(49)},  // VAR_sensorNumber
    {129, 1, Parameter(13)},  // VAR_sensorType_2
    {129, 1, Parameter(35)},  // VAR_sensorBus_2
    {129, 1, Parameter(39, 0xF0)},  // VAR_sensorVersionMajor_2
    {129, 1, Parameter(40, 0x0F)},  // VAR_sensorVersionMinor_2
    {129, 1, Parameter(41)},  // VAR_sensorVersionBuild_2
    {130, 0, Parameter(49)},  // VAR_sensorNumber
    {130, 0, Parameter(97)},  // VAR_percentSpanValueChange_1
    {130, 1, Parameter(49)},  // VAR_sensorNumber
    {130, 1, Parameter(98)},  // VAR_percentSpanValueChange_2
    {131, 0, Parameter(49)},  // VAR_sensorNumber
    {131, 0, Parameter(50)},  // VAR_setpointType
    {131, 0, Parameter(51)},  // VAR_warnSetpoint_1
    {131, 1, Parameter(49)},  // VAR_sensorNumber
    {131, 1, Parameter(50)},  // VAR_setpointType
    {131, 1, Parameter(53)},  // VAR_alarmSetpoint_1
    {131, 2, Parameter(49)},  // VAR_sensorNumber
    {131, 2, Parameter(50)},  // VAR_setpointType
    {131, 2, Parameter(52)},  // VAR_warnSetpoint_2
    {131, 3, Parameter(49)},  // VAR_sensorNumber
    {131, 3, Parameter(50)},  // VAR_setpointType
    {131, 3, Parameter(54)},  // VAR_alarmSetpoint_2
    {132, 0, Parameter(49)},  // VAR_sensorNumber
    {132, 0, Parameter(50)},  // VAR_setpointType
    {132, 0, Parameter(56)},  // VAR_warnAction_1
    {132, 1, Parameter(49)},  // VAR_sensorNumber
    {132, 1, Parameter(50)},  // VAR_setpointType
    {132, 1, Parameter(55)},  // VAR_alarmAction_1
    {132, 2, Parameter(49)},  // VAR_sensorNumber
    {132, 2, Parameter(50)},  // VAR_setpointType
    {132, 2, Parameter(58)},  // VAR_warnAction_2
    {132, 3, Parameter(49)},  // VAR_sensorNumber
    {132, 3, Parameter(50)},  // VAR_setpointType
    {132, 3, Parameter(57)},  // VAR_alarmAction_2
    {133, 0, Parameter(67)},  // VAR_avgInterval
    {133, 0, Parameter(68)},  // VAR_avgStart
    {134, 0, Parameter(49)},  // VAR_sensorNumber
    {134, 0, Parameter(69)},  // VAR_zeroDate_1
    {134, 0, Parameter(71)},  // VAR_spanDate_1
    {134, 1, Parameter(49)},  // VAR_sensorNumber
    {134, 1, Parameter(70)},  // VAR_zeroDate_2
    {134, 1, Parameter(72)},  // VAR_spanDate_2
    {135, 0, Parameter(49)},  // VAR_sensorNumber
    {135, 0, Parameter(81)},  // VAR_gasTable_1
    {135, 1, Parameter(49)},  // VAR_sensorNumber
    {135, 1, Parameter(82)},  // VAR_gasTable_2
    {136, 0, Parameter(49)},  // VAR_sensorNumber
    {136, 0, Parameter(50)},  // VAR_setpointType
    {136, 0, Parameter(51)},  // VAR_warnSetpoint_1
    {136, 1, Parameter(49)},  // VAR_sensorNumber
    {136, 1, Parameter(50)},  // VAR_setpointType
    {136, 1, Parameter(53)},  // VAR_alarmSetpoint_1
    {136, 2, Parameter(49)},  // VAR_sensorNumber
    {136, 2, Parameter(50)},  // VAR_setpointType
    {136, 2, Parameter(52)},  // VAR_warnSetpoint_2
    {136, 3, Parameter(49)},  // VAR_sensorNumber
    {136, 3, Parameter(50)},  // VAR_setpointType
    {136, 3, Parameter(54)},  // VAR_alarmSetpoint_2
    {137, 0, Parameter(49)},  // VAR_sensorNumber
    {137, 0, Parameter(93)},  // VAR_driftCounter_1
    {137, 1, Parameter(49)},  // VAR_sensorNumber
    {137, 1, Parameter(94)},  // VAR_driftCounter_2
    {138, 0, Parameter(49)},  // VAR_sensorNumber
    {138, 0, Parameter(77)},  // VAR_spanValue_1
    {138, 1, Parameter(49)},  // VAR_sensorNumber
    {138, 1, Parameter(78)},  // VAR_spanValue_2
    {140, 0, Parameter(130)},  // VAR_swapDelay
    {141, 0, Parameter(49)},  // VAR_sensorNumber
    {141, 0, Parameter(50)},  // VAR_setpointType
    {141, 0, Parameter(56)},  // VAR_warnAction_1
    {141, 1, Parameter(49)},  // VAR_sensorNumber
    {141, 1, Parameter(50)},  // VAR_setpointType
    {141, 1, Parameter(55)},  // VAR_alarmAction_1
    {141, 2, Parameter(49)},  // VAR_sensorNumber
    {141, 2, Parameter(50)},  // VAR_setpointType
    {141, 2, Parameter(58)},  // VAR_warnAction_2
    {141, 3, Parameter(49)},  // VAR_sensorNumber
    {141, 3, Parameter(50)},  // VAR_setpointType
    {141, 3, Parameter(57)},  // VAR_alarmAction_2
    {143, 0, Parameter(115)},  // VAR_logCounts_alarm
    {143, 0, Parameter(116)},  // VAR_logCounts_warning
    {143, 0, Parameter(117)},  // VAR_logCounts_maintenance
    {143, 0, Parameter(118)},  // VAR_logCounts_calibration
    {143, 0, Parameter(119)},  // VAR_logCounts_fault
    {143, 0, Parameter(120)},  // VAR_logCounts_restart
    {145, 0, Parameter(121)},  // VAR_logIndex
    {145, 0, Parameter(122)},  // VAR_logType
    {145, 0, Parameter(123)},  // VAR_logDate
    {145, 0, Parameter(124)},  // VAR_logHour
    {145, 0, Parameter(125)},  // VAR_logMinute
    {145, 0, Parameter(126)},  // VAR_logSecond
    {145, 0, Parameter(128)},  // VAR_logCause
    {145, 0, Parameter(129)},  // VAR_logTimeStamp
    {146, 0, Parameter(136)},  // VAR_relayStatus
    {146, 0, Parameter(135, 0xC0)},  // VAR_relayZone
    {146, 0, Parameter(4, 0x38)},  // dummy
    {146, 0, Parameter(134, 0x04)},  // VAR_relayNormal_2
    {146, 0, Parameter(4, 0x02)},  // dummy
    {146, 0, Parameter(133, 0x01)},  // VAR_relayNormal_1
    {147, 0, Parameter(49)},  // VAR_sensorNumber
    {147, 0, Parameter(95)},  // VAR_sensorLife_1
    {147, 1, Parameter(49)},  // VAR_sensorNumber
    {147, 1, Parameter(96)},  // VAR_sensorLife_2
    {149, 0, Parameter(99)},  // VAR_rtcDate
    {149, 0, Parameter(100)},  // VAR_rtcHours
    {149, 0, Parameter(101)},  // VAR_rtcMinutes
    {149, 0, Parameter(102)},  // VAR_rtcSeconds
    {150, 0, Parameter(99)},  // VAR_rtcDate
    {150, 0, Parameter(100)},  // VAR_rtcHours
    {150, 0, Parameter(101)},  // VAR_rtcMinutes
    {150, 0, Parameter(102)},  // VAR_rtcSeconds
    {151, 0, Parameter(49)},  // VAR_sensorNumber
    {151, 0, Parameter(59)},  // VAR_minValue_1
    {151, 0, Parameter(60)},  // VAR_maxValue_1
    {151, 0, Parameter(61)},  // VAR_avgValue_1
    {151, 0, Parameter(62)},  // VAR_avgStatus_1
    {151, 1, Parameter(49)},  // VAR_sensorNumber
    {151, 1, Parameter(63)},  // VAR_minValue_2
    {151, 1, Parameter(64)},  // VAR_maxValue_2
    {151, 1, Parameter(65)},  // VAR_avgValue_2
    {151, 1, Parameter(66)},  // VAR_avgStatus_2
    {152, 0, Parameter(139)},  // VAR_outputLevel_Cal
    {152, 0, Parameter(140)},  // VAR_outputLevel_Fault
    {152, 0, Parameter(141)},  // VAR_outputLevel_Setup
    {152, 0, Parameter(142)},  // VAR_outputLevel_Maint
    {152, 0, Parameter(143)},  // VAR_outputLevel_Morsik
    {153, 0, Parameter(144)},  // VAR_currentRange
    {154, 0, Parameter(103)},  // VAR_xmtrVersionMajor
    {154, 0, Parameter(104)},  // VAR_xmtrVersionMinor
    {154, 0, Parameter(105)},  // VAR_xmtrVersionBuild
    {155, 0, Parameter(49)},  // VAR_sensorNumber
    {155, 0, Parameter(16)},  // VAR_sensorStatus_1
    {155, 0, Parameter(85)},  // VAR_sensorErrorBitmap_1
    {155, 0, Parameter(87)},  // VAR_sensorExtErrorBitmap_1
    {155, 1, Parameter(49)},  // VAR_sensorNumber
    {155, 1, Parameter(17)},  // VAR_sensorStatus_2
    {155, 1, Parameter(86)},  // VAR_sensorErrorBitmap_2
    {155, 1, Parameter(88)},  // VAR_sensorExtErrorBitmap_2
    {156, 0, Parameter(49)},  // VAR_sensorNumber
    {156, 0, Parameter(91)},  // VAR_sensorCalMode_1
    {156, 1, Parameter(49)},  // VAR_sensorNumber
    {156, 1, Parameter(92)},  // VAR_sensorCalMode_2
    {157, 0, Parameter(48)},  // VAR_xmtrTemp
    {157, 0, Parameter(46)},  // VAR_sensorTemp_1
    {157, 0, Parameter(47)},  // VAR_sensorTemp_2
    {158, 0, Parameter(49)},  // VAR_sensorNumber
    {158, 0, Parameter(89)},  // VAR_sensorOperMode_1
    {158, 1, Parameter(49)},  // VAR_sensorNumber
    {158, 1, Parameter(90)},  // VAR_sensorOperMode_2
    {159, 0, Parameter(137)},  // VAR_language
    {160, 0, Parameter(49)},  // VAR_sensorNumber
    {160, 0, Parameter(79)},  // VAR_fullScaleValue_1
    {160, 1, Parameter(49)},  // VAR_sensorNumber
    {160, 1, Parameter(80)},  // VAR_fullScaleValue_2
    {161, 0, Parameter(49)},  // VAR_sensorNumber
    {161, 0, Parameter(83)},  // VAR_sensorEnable_1
    {161, 1, Parameter(49)},  // VAR_sensorNumber
    {161, 1, Parameter(84)},  // VAR_sensorEnable_2
    {162, 0, Parameter(107)},  // VAR_voltage_input
    {162, 0, Parameter(108)},  // VAR_voltage_supply24
    {162, 0, Parameter(109)},  // VAR_voltage_supply24_5
    {162, 0, Parameter(110)},  // VAR_voltage_supply12
    {162, 0, Parameter(111)},  // VAR_voltage_supply5
    {162, 0, Parameter(112)},  // VAR_voltage_supply3_3
    {162, 0, Parameter(113)},  // VAR_voltage_hartRef
    {162, 0, Parameter(114)},  // VAR_voltage_rtc
    {165, 0, Parameter(49)},  // VAR_sensorNumber
    {165, 0, Parameter(73)},  // VAR_diffSuper_1
    {165, 0, Parameter(75)},  // VAR_diffSuperAvailable_1
    {165, 1, Parameter(49)},  // VAR_sensorNumber
    {165, 1, Parameter(74)},  // VAR_diffSuper_2
    {165, 1, Parameter(76)},  // VAR_diffSuperAvailable_2
    {166, 0, Parameter(49)},  // VAR_sensorNumber
    {166, 0, Parameter(73)},  // VAR_diffSuper_1
    {166, 1, Parameter(49)},  // VAR_sensorNumber
    {166, 1, Parameter(74)},  // VAR_diffSuper_2
    {167, 0, Parameter(138)},  // VAR_altToxUnits
    {169, 0, Parameter(139)},  // VAR_outputLevel_Cal
    {169, 0, Parameter(140)},  // VAR_outputLevel_Fault
    {169, 0, Parameter(141)},  // VAR_outputLevel_Setup
    {169, 0, Parameter(142)},  // VAR_outputLevel_Maint
    {169, 0, Parameter(143)},  // VAR_outputLevel_Morsik
    {170, 0, Parameter(144)},  // VAR_currentRange
    {171, 0, Parameter(136)},  // VAR_relayStatus
    {171, 0, Parameter(135, 0xC0)},  // VAR_relayZone
    {171, 0, Parameter(4, 0x38)},  // dummy
    {171, 0, Parameter(134, 0x04)},  // VAR_relayNormal_2
    {171, 0, Parameter(4, 0x02)},  // dummy
    {171, 0, Parameter(133, 0x01)},  // VAR_relayNormal_1
    {176, 0, Parameter(67)},  // VAR_avgInterval
    {176, 0, Parameter(68)},  // VAR_avgStart
    {178, 0, Parameter(49)},  // VAR_sensorNumber
    {178, 0, Parameter(81)},  // VAR_gasTable_1
    {178, 1, Parameter(49)},  // VAR_sensorNumber
    {178, 1, Parameter(82)},  // VAR_gasTable_2
    {179, 0, Parameter(49)},  // VAR_sensorNumber
    {179, 1, Parameter(49)},  // VAR_sensorNumber
    {179, 255, Parameter(49)},  // VAR_sensorNumber
    {180, 0, Parameter(130)},  // VAR_swapDelay
    {181, 0, Parameter(49)},  // VAR_sensorNumber
    {181, 0, Parameter(83)},  // VAR_sensorEnable_1
    {181, 1, Parameter(49)},  // VAR_sensorNumber
    {181, 1, Parameter(84)},  // VAR_sensorEnable_2
    {185, 0, Parameter(137)},  // VAR_language
    {188, 0, Parameter(138)},  // VAR_altToxUnits
    {189, 0, Parameter(49)},  // VAR_sensorNumber
    {189, 0, Parameter(95)},  // VAR_sensorLife_1
    {189, 1, Parameter(49)},  // VAR_sensorNumber
    {189, 1, Parameter(96)},  // VAR_sensorLife_2
    {190, 0, Parameter(49)},  // VAR_sensorNumber
    {190, 0, Parameter(77)},  // VAR_spanValue_1
    {190, 1, Parameter(49)},  // VAR_sensorNumber
    {190, 1, Parameter(78)},  // VAR_spanValue_2
    {191, 0, Parameter(49)},  // VAR_sensorNumber
    {191, 0, Parameter(79)},  // VAR_fullScaleValue_1
    {191, 1, Parameter(49)},  // VAR_sensorNumber
    {191, 1, Parameter(80)},  // VAR_fullScaleValue_2
    {192, 0, Parameter(49)},  // VAR_sensorNumber
    {192, 0, Parameter(91)},  // VAR_sensorCalMode_1
    {192, 1, Parameter(49)},  // VAR_sensorNumber
    {192, 1, Parameter(92)},  // VAR_sensorCalMode_2
    {193, 0, Parameter(49)},  // VAR_sensorNumber
    {193, 1, Parameter(49)},  // VAR_sensorNumber
    {194, 0, Parameter(49)},  // VAR_sensorNumber
    {194, 1, Parameter(49)},  // VAR_sensorNumber
    {196, 0, Parameter(148)},  // VAR_dacSlopeSource_1
    {196, 0, Parameter(147)},  // VAR_dacOffsetSource_1
    {196, 0, Parameter(150)},  // VAR_adcSlopeSource_1
    {196, 0, Parameter(149)},  // VAR_adcOffsetSource_1
    {196, 0, Parameter(152)},  // VAR_dacSlopeSource_2
    {196, 0, Parameter(151)},  // VAR_dacOffsetSource_2
    {196, 0, Parameter(154)},  // VAR_adcSlopeSource_2
    {196, 0, Parameter(153)},  // VAR_adcOffsetSource_2
    {196, 0, Parameter(156)},  // VAR_dacSlopeSink_1
    {196, 0, Parameter(155)},  // VAR_dacOffsetSink_1
    {196, 0, Parameter(158)},  // VAR_adcSlopeSink_1
    {196, 0, Parameter(157)},  // VAR_adcOffsetSink_1
    {196, 0, Parameter(160)},  // VAR_dacSlopeSink_2
    {196, 0, Parameter(159)},  // VAR_dacOffsetSink_2
    {196, 0, Parameter(162)},  // VAR_adcSlopeSink_2
    {196, 0, Parameter(161)},  // VAR_adcOffsetSink_2
    {197, 0, Parameter(165)},  // VAR_systemStatusCrit
    {197, 0, Parameter(166)},  // VAR_systemStatusNoncrit
    {198, 0, Parameter(145)},  // VAR_analogOut_1
    {198, 0, Parameter(146)},  // VAR_analogOut_2
    {199, 0, Parameter(163)},  // VAR_analogType_selectable
    {199, 0, Parameter(164)},  // VAR_analogType_isSource
    {200, 0, Parameter(131)},  // VAR_outputEnable_Morsik
    {201, 0, Parameter(131)},  // VAR_outputEnable_Morsik
    {0, 0, Constant(254)},
    {0, 0, Parameter(482)},  // device_type
    {0, 0, Parameter(506)},  // request_preambles
    {0, 0, Parameter(507)},  // universal_revision
    {0, 0, Parameter(508)},  // transmitter_revision
    {0, 0, Parameter(509)},  // software_revision
    {0, 0, Parameter(510, 0xF8)},  // hardware_revision
    {0, 0, Parameter(437, 0x07)},  // physical_signaling_code
    {0, 0, Parameter(440)},  // device_flags
    {0, 0, Parameter(511)},  // device_id
    {0, 0, Parameter(512)},  // response_preambles
    {0, 0, Parameter(513)},  // max_num_device_variables
    {0, 0, Parameter(514)},  // config_change_counter
    {0, 0, Parameter(441)},  // extended_fld_device_status
    {0, 0, Parameter(480)},  // manufacturer_id
    {0, 0, Parameter(481)},  // private_label_distributor
    {0, 0, Parameter(442)},  // device_profile
    {11, 0, Constant(254)},
    {11, 0, Parameter(482)},  // device_type
    {11, 0, Parameter(506)},  // request_preambles
    {11, 0, Parameter(507)},  // universal_revision
    {11, 0, Parameter(508)},  // transmitter_revision
    {11, 0, Parameter(509)},  // software_revision
    {11, 0, Parameter(510, 0xF8)},  // hardware_revision
    {11, 0, Parameter(437, 0x07)},  // physical_signaling_code
    {11, 0, Parameter(440)},  // device_flags
    {11, 0, Parameter(511)},  // device_id
    {11, 0, Parameter(512)},  // response_preambles
    {11, 0, Parameter(513)},  // max_num_device_variables
    {11, 0, Parameter(514)},  // config_change_counter
    {11, 0, Parameter(441)},  // extended_fld_device_status
    {11, 0, Parameter(480)},  // manufacturer_id
    {11, 0, Parameter(481)},  // private_label_distributor
    {11, 0, Parameter(442)},  // device_profile
    {21, 0, Constant(254)},
    {21, 0, Parameter(482)},  // device_type
    {21, 0, Parameter(506)},  // request_preambles
    {21, 0, Parameter(507)},  // universal_revision
    {21, 0, Parameter(508)},  // transmitter_revision
    {21, 0, Parameter(509)},  // software_revision
    {21, 0, Parameter(510, 0xF8)},  // hardware_revision
    {21, 0, Parameter(437, 0x07)},  // physical_signaling_code
    {21, 0, Parameter(440)},  // device_flags
    {21, 0, Parameter(511)},  // device_id
    {21, 0, Parameter(512)},  // response_preambles
    {21, 0, Parameter(513)},  // max_num_device_variables
    {21, 0, Parameter(514)},  // config_change_counter
    {21, 0, Parameter(441)},  // extended_fld_device_status
    {21, 0, Parameter(480)},  // manufacturer_id
    {21, 0, Parameter(481)},  // private_label_distributor
    {21, 0, Parameter(442)},  // device_profile
    {1, 0, Path(46003, {{{0}, {21}, {1}}})},  // VAR_sensorUnits_1
    {1, 0, Path(46003, {{{0}, {21}, {0}}})},  // VAR_sensorValue_1
    {2, 0, Path(46003, {{{0}, {23}, {13}}})},  // loopCurrent
    {2, 0, Path(46003, {{{0}, {22}, {16}}})},  // percentRange
    {3, 0, Path(46003, {{{0}, {23}, {13}}})},  // loopCurrent
    {3, 0, Path(46003, {{{0}, {21}, {1}}})},  // VAR_sensorUnits_1
    {3, 0, Path(46003, {{{0}, {21}, {0}}})},  // VAR_sensorValue_1
    {3, 0, Path(46003, {{{1}, {21}, {1}}})},  // VAR_sensorUnits_2
    {3, 0, Path(46003, {{{1}, {21}, {0}}})},  // VAR_sensorValue_2
    {9, 0, Parameter(441)},  // extended_fld_device_status
    {9, 0, Parameter(516)},  // device_variable_code_1
    {9, 0, Path(46000, {{{516, true}, {5}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{516, true}, {1}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{516, true}, {0}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{516, true}, {2}}}, 0xC0)},  // of the selected sensor
    {9, 0, Path(46000, {{{516, true}, {3}}}, 0x30)},  // of the selected sensor
    {9, 0, Path(46000, {{{516, true}, {4}}}, 0x0F)},  // of the selected sensor
    {9, 0, Parameter(517)},  // device_variable_code_2
    {9, 0, Path(46000, {{{517, true}, {5}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{517, true}, {1}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{517, true}, {0}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{517, true}, {2}}}, 0xC0)},  // of the selected sensor
    {9, 0, Path(46000, {{{517, true}, {3}}}, 0x30)},  // of the selected sensor
    {9, 0, Path(46000, {{{517, true}, {4}}}, 0x0F)},  // of the selected sensor
    {9, 0, Parameter(518)},  // device_variable_code_3
    {9, 0, Path(46000, {{{518, true}, {5}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{518, true}, {1}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{518, true}, {0}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{518, true}, {2}}}, 0xC0)},  // of the selected sensor
    {9, 0, Path(46000, {{{518, true}, {3}}}, 0x30)},  // of the selected sensor
    {9, 0, Path(46000, {{{518, true}, {4}}}, 0x0F)},  // of the selected sensor
    {9, 0, Parameter(519)},  // device_variable_code_4
    {9, 0, Path(46000, {{{519, true}, {5}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{519, true}, {1}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{519, true}, {0}}})},  // of the selected sensor
    {9, 0, Path(46000, {{{519, true}, {2}}}, 0xC0)},  // of the selected sensor
    {9, 0, Path(46000, {{{519, true}, {3}}}, 0x30)},  // of the selected sensor
    {9, 0, Path(46000, {{{519, true}, {4}}}, 0x0F)},  // of the selected sensor
    {9, 0, Parameter(524)},  // time_stamp
    {6, 0, Parameter(1)},  // polling_address
    {6, 0, Parameter(439)},  // loop_current_mode
    {7, 0, Parameter(1)},  // polling_address
    {7, 0, Parameter(439)},  // loop_current_mode
    {8, 0, Path(46003, {{{0}, {21}, {5}}})},  // VAR_sensorClassification_1
    {8, 0, Path(46003, {{{1}, {21}, {5}}})},  // VAR_sensorClassification_2
    {8, 0, Constant(0)},
    {8, 0, Constant(0)},
    {14, 0, Path(46003, {{{0}, {21}, {12}}})},  // VAR_sensorSerialNumber_1
    {14, 0, Path(46003, {{{0}, {21}, {1}}})},  // VAR_sensorUnits_1
    {14, 0, Path(46003, {{{0}, {21}, {7}}})},  // VAR_sensorUSL_1
    {14, 0, Path(46003, {{{0}, {21}, {8}}})},  // VAR_sensorLSL_1
    {14, 0, Path(46003, {{{0}, {21}, {9}}})},  // VAR_sensorMinimumSpan_1
    {15, 0, Path(46003, {{{0}, {23}, {14}}})},  // loop_alarm_code
    {15, 0, Path(46003, {{{0}, {22}, {17}}})},  // transfer_function
    {15, 0, Path(46003, {{{0}, {22}, {20}}})},  // input_units
    {15, 0, Path(46003, {{{0}, {22}, {18}}})},  // upperRange_value
    {15, 0, Path(46003, {{{0}, {22}, {19}}})},  // lowerRange_value
    {15, 0, Path(46003, {{{0}, {21}, {10}}})},  // VAR_sensorDampingValue_1
    {15, 0, Parameter(436)},  // write_protect
    {15, 0, Constant(250)},
    {15, 0, Path(46003, {{{0}, {23}, {15}}})},  // loop_flags
    {12, 0, Parameter(525)},  // message
    {17, 0, Parameter(525)},  // message
    {13, 0, Parameter(2)},  // tag
    {13, 0, Parameter(526)},  // descriptor
    {13, 0, Parameter(527)},  // date
    {18, 0, Parameter(2)},  // tag
    {18, 0, Parameter(526)},  // descriptor
    {18, 0, Parameter(527)},  // date
    {16, 0, Parameter(528)},  // final_assembly_number
    {19, 0, Parameter(528)},  // final_assembly_number
    {20, 0, Parameter(515)},  // longTag
    {22, 0, Parameter(515)},  // longTag
    {38, 0, Parameter(514)},  // config_change_counter
    {38, 1, Parameter(514)},  // config_change_counter
    {48, 0, Parameter(529)},  // device_specific_status_0
    {48, 0, Parameter(530)},  // device_specific_status_1
    {48, 0, Parameter(531)},  // device_specific_status_2
    {48, 0, Parameter(532)},  // device_specific_status_3
    {48, 0, Parameter(533)},  // device_specific_status_4
    {48, 0, Parameter(534)},  // device_specific_status_5
    {48, 0, Parameter(441)},  // extended_fld_device_status
    {48, 0, Constant(0)},
    {48, 0, Parameter(443)},  // standardized_status_0
    {48, 1, Parameter(529)},  // device_specific_status_0
    {48, 1, Parameter(530)},  // device_specific_status_1
    {48, 1, Parameter(531)},  // device_specific_status_2
    {48, 1, Parameter(532)},  // device_specific_status_3
    {48, 1, Parameter(533)},  // device_specific_status_4
    {48, 1, Parameter(534)},  // device_specific_status_5
    {48, 1, Parameter(441)},  // extended_fld_device_status
    {48, 1, Constant(0)},
    {48, 1, Parameter(443)},  // standardized_status_0
    {59, 0, Parameter(512)},  // response_preambles
};

// Command 9 delivers the values of the sensor whose number stands in its first request byte.
constexpr SelectedRead kSelectedReads[] = {
    {441, 9, 0, kNoParameter, 0},  // extended_fld_device_status
    {14, 9, 0, 516, 0},  // VAR_sensorClassification_1
    {15, 9, 0, 516, 1},  // VAR_sensorClassification_2
    {10, 9, 0, 516, 0},  // VAR_sensorUnits_1
    {11, 9, 0, 516, 1},  // VAR_sensorUnits_2
    {8, 9, 0, 516, 0},  // VAR_sensorValue_1
    {9, 9, 0, 516, 1},  // VAR_sensorValue_2
    {26, 9, 0, 516, 0},  // VAR_sensorPDQ_1
    {27, 9, 0, 516, 1},  // VAR_sensorPDQ_2
    {28, 9, 0, 516, 0},  // VAR_sensorLS_1
    {29, 9, 0, 516, 1},  // VAR_sensorLS_2
    {42, 9, 0, 516, 0},  // VAR_sensorFamStatus_1
    {43, 9, 0, 516, 1},  // VAR_sensorFamStatus_2
    {524, 9, 0, kNoParameter, 0},  // time_stamp
};
// clang-format on

constexpr CommandTable kTable = {kCommands, kTransactions, kRequests, kResponses, kSelectedReads};

}  // namespace

const CCommandStore& GetDetectorCommands() {
  static const CCommandStore commands(kTable);
  return commands;
}

const CCommandSelector& GetDetectorCommandSelector() {
  static const CCommandSelector selector(GetDetectorCommands(), kDetectorParameters.groups);
  return selector;
}
