#include "DtmSpecific/MethodTable.h"

#include "DtmSpecific/ParameterIds.h"
#include "DtmSpecific/methods/Methods.h"

namespace dtm {

namespace {

// clang-format off
// A new method has an id and a name of its own. It shows where a menu runs it. Its function is declared in Methods.h.
constexpr MethodDefinition kMethods[] = {
    // id, name, label, help, body, subject, has_start_page
    {20000, u"METHOD_Calibrate_Sensor", u"METHOD_Calibrate_Sensor_Label", u"METHOD_Calibrate_Sensor_Help", CalibrateSensor, 0, false},
    {.id = 20001, .name = u"METHOD_Calibrate_Abort", .label = u"METHOD_Calibrate_Abort_Label", .help = u"METHOD_Calibrate_Abort_Help", .body = AbortCalibrations, .only_ends_work = true},
    {20002, u"METHOD_Calibrate_Start1", u"METHOD_Calibrate_Start1_Label", u"METHOD_Calibrate_Start1_Help", StartCalibration, 0},
    {20003, u"METHOD_Calibrate_Start2", u"METHOD_Calibrate_Start2_Label", u"METHOD_Calibrate_Start2_Help", StartCalibration, 1},
    {20004, u"METHOD_Calibrate_Step", u"METHOD_Calibrate_Step_Label", u"METHOD_Calibrate_Step_Help"},
    {20005, u"METHOD_Calibrate_Step1", u"METHOD_Calibrate_Step1_Label", u"METHOD_Calibrate_Step1_Help", ContinueCalibration, 0, false},
    {20006, u"METHOD_Calibrate_Step2", u"METHOD_Calibrate_Step2_Label", u"METHOD_Calibrate_Step2_Help", ContinueCalibration, 1, false},
    {20007, u"METHOD_Alarm_Acknowledge", u"METHOD_Alarm_Acknowledge_Label", u"METHOD_Alarm_Acknowledge_Help", AcknowledgeAlarms},
    {20008, u"METHOD_Reset_Datasheet", u"METHOD_Reset_Datasheet_Label", u"METHOD_Reset_Datasheet_Help", ResetDatasheet},
    {20009, u"METHOD_Clear_Config_Chg_Flag", u"METHOD_Clear_Config_Chg_Flag_Label", u"METHOD_Clear_Config_Chg_Flag_Help", ClearConfigurationChanged},
    {20010, u"METHOD_Clear_Event_Log_Counters", u"METHOD_Clear_Event_Log_Counters_Label", u"METHOD_Clear_Event_Log_Counters_Help", ClearEventLogs},
    {20011, u"METHOD_Read_Xmtr_Version", u"METHOD_Read_Xmtr_Version_Label", u"METHOD_Read_Xmtr_Version_Help", ReadVersion},
    {20012, u"METHOD_Read_Event_Logs", u"METHOD_Read_Event_Logs_Label", u"METHOD_Read_Event_Logs_Help", ReadEventLog},
    {kReturnToNormal, u"return_to_normal", u"aborting_return_to_normal", {}, AllowAutomaticControl},
    {20014, u"warning_message", u"set_loop_to_manual", {}, AskForManualControl},
    {20020, u"SetWarningAction1", u"SetWarningAction1_Label", u"SetWarningAction1_Help", SetAction, ids::VAR_warnAction_1},
    {20022, u"SetWarningAction2", u"SetWarningAction2_Label", u"SetWarningAction2_Help", SetAction, ids::VAR_warnAction_2},
    {20021, u"SetAlarmAction1", u"SetAlarmAction1_Label", u"SetAlarmAction1_Help", SetAction, ids::VAR_alarmAction_1},
    {20023, u"SetAlarmAction2", u"SetAlarmAction2_Label", u"SetAlarmAction2_Help", SetAction, ids::VAR_alarmAction_2},
};
// clang-format on

constexpr std::u16string_view kNotTold = u"- - -";
constexpr MethodValue kMethodValues[] = {
    {u"select"},
    {u"result"},
    {u"retry"},
    {u"mode"},  // the mode of calibration that the user chose
    {u"type"},
    {u"operMode"},
    {u"operMode1"},
    {u"operMode2"},
    {u"datasheet"},
    {u"logType"},
    {u"index"},
    {u"count"},
    {u"sensor"},                  // 1 or 2
    {u"value", kNotTold},         // the reading of this sensor
    {u"ddString", kNotTold},      // the sensor's calibration mode
    {u"disp_string1", kNotTold},  // the sensor's operating mode
    {u"0", kNotTold},             // the unit of the reading
    {u"1", kNotTold},             // the sensor's type
    {u"2", kNotTold},             // the sensor's reading once more
    {u"spanGas", kNotTold},       // with its unit
};

}  // namespace

const std::span<const MethodDefinition> kDetectorMethods = kMethods;
const std::span<const MethodValue> kDetectorMethodValues = kMethodValues;

}  // namespace dtm
