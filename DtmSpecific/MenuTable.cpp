/*
 * Describes the detector's menus as constant tables, one tree for the online control and one for
 * the offline control. Each view has an array of entries, built by four small helpers, and a
 * definition that joins this array to an id, a parent id and a label. The parent ids make the flat
 * list of definitions a tree, while the order of rows and entries gives the order on screen. Other
 * code reaches all of it through the single span at the end.
 */
#include "DtmSpecific/MenuTable.h"

#include "DtmSpecific/ParameterIds.h"

namespace dtm {

namespace {

// The helpers are constexpr, so the tables are built at compile time. They are passed string
// literals, whose characters live as long as the program, so the views on them stay valid.
constexpr MenuEntry Caption(std::u16string_view text) { return {.kind = MenuEntryKind::kCaption, .text = text}; }
// The method's name goes into the same field as a caption's text, so a reader has to look at kind
// before it uses text.
constexpr MenuEntry Run(std::u16string_view method) { return {.kind = MenuEntryKind::kMethod, .text = method}; }
// Sets fits_text and leaves is_read_only at its default; Show does the reverse. Designated
// initializers have to follow the order in which MenuEntry declares its members, so reordering the
// struct can break these helpers.
constexpr MenuEntry Edit(ParameterId id) { return {.kind = MenuEntryKind::kParameter, .id = id, .fits_text = true}; }
constexpr MenuEntry Show(ParameterId id) { return {.kind = MenuEntryKind::kParameter, .id = id, .is_read_only = true}; }

// clang-format off
// What the views show, from top to bottom. A new value or method stands where its user looks for it.
constexpr MenuEntry kDetector[] = {
    Caption(u"{bus_devices}"),
    Show(ids::VAR_sensorValue_1),
    Show(ids::VAR_analogOut_1),
    Show(ids::VAR_sensorValue_2),
    Show(ids::VAR_analogOut_2),
    Run(u"METHOD_Calibrate_Sensor"),
    Run(u"METHOD_Alarm_Acknowledge"),
    Run(u"METHOD_Clear_Config_Chg_Flag"),
    Run(u"METHOD_Reset_Datasheet"),
};

// Holds only a caption, because the content stands in the two views for the single sensors, whose
// definitions name this view's id, 1005001, as parent.
constexpr MenuEntry kUserCalibration[] = {
    Caption(u"{MENU_userCalibration_Label}"),
};

// A parameter may stand in several views: the value and analog output here are also in kDetector,
// and the operating mode is also in kSensorCal_1.
constexpr MenuEntry kUserCalibration_1[] = {
    Caption(u"{MENU_userCalibration_1_Label}"),
    Show(ids::VAR_sensorValue_1),
    Show(ids::VAR_analogOut_1),
    Show(ids::VAR_sensorType_1),
    Show(ids::VAR_sensorOperMode_1),
    Run(u"METHOD_Calibrate_Start1"),
    Run(u"METHOD_Calibrate_Abort"),
    Run(u"METHOD_Calibrate_Step1"),
};

// Mirrors kUserCalibration_1 entry by entry with the ids and methods of sensor 2.
// METHOD_Calibrate_Abort is the exception: both views run the same method, which has no sensor
// number in its name. A change to one view usually belongs in the other, too.
constexpr MenuEntry kUserCalibration_2[] = {
    Caption(u"{MENU_userCalibration_2_Label}"),
    Show(ids::VAR_sensorValue_2),
    Show(ids::VAR_analogOut_2),
    Show(ids::VAR_sensorType_2),
    Show(ids::VAR_sensorOperMode_2),
    Run(u"METHOD_Calibrate_Start2"),
    Run(u"METHOD_Calibrate_Abort"),
    Run(u"METHOD_Calibrate_Step2"),
};

constexpr MenuEntry kRealTimeClock[] = {
    Caption(u"{MENU_realTimeClock_Label}"),
    Edit(ids::VAR_rtcHours),
    Edit(ids::VAR_rtcMinutes),
    Edit(ids::VAR_rtcSeconds),
    Edit(ids::VAR_rtcDate),
};

// The counters are read-only here; the view offers methods instead of edits to act on the logs.
constexpr MenuEntry kEventLogs[] = {
    Caption(u"{MENU_eventLogs_Label}"),
    Show(ids::VAR_logCounts_alarm),
    Show(ids::VAR_logCounts_warning),
    Show(ids::VAR_logCounts_maintenance),
    Show(ids::VAR_logCounts_calibration),
    Show(ids::VAR_logCounts_fault),
    Show(ids::VAR_logCounts_restart),
    Run(u"METHOD_Read_Event_Logs"),
    Run(u"METHOD_Clear_Event_Log_Counters"),
};

// Another view with only a caption. The levels follow from the ids: 1005018 names 1005017 as
// parent, and 1005017 names the root 1005000, so the sensor views stand two levels below the root.
constexpr MenuEntry kSensorCalConfig[] = {
    Caption(u"{MENU_sensorCalConfig_Label}"),
};

// Read-only and editable entries are mixed on purpose of order, not grouped by kind: the
// calibration mode is read-only although it stands between editable values.
constexpr MenuEntry kSensorCal_1[] = {
    Caption(u"{MENU_sensorCal_1_Label}"),
    Show(ids::VAR_zeroDate_1),
    Show(ids::VAR_spanDate_1),
    Show(ids::VAR_sensorLife_1),
    Show(ids::VAR_driftCounter_1),
    Show(ids::VAR_percentSpanValueChange_1),
    Show(ids::VAR_sensorOperMode_1),
    Edit(ids::VAR_spanValue_1),
    Edit(ids::VAR_fullScaleValue_1),
    Edit(ids::VAR_sensorEnable_1),
    Show(ids::VAR_sensorCalMode_1),
    Edit(ids::VAR_gasTable_1),
    Edit(ids::VAR_diffSuper_1),
};

// Keeps the same order and the same choice of Edit and Show as kSensorCal_1, so both sensors look
// alike.
constexpr MenuEntry kSensorCal_2[] = {
    Caption(u"{MENU_sensorCal_2_Label}"),
    Show(ids::VAR_zeroDate_2),
    Show(ids::VAR_spanDate_2),
    Show(ids::VAR_sensorLife_2),
    Show(ids::VAR_driftCounter_2),
    Show(ids::VAR_percentSpanValueChange_2),
    Show(ids::VAR_sensorOperMode_2),
    Edit(ids::VAR_spanValue_2),
    Edit(ids::VAR_fullScaleValue_2),
    Edit(ids::VAR_sensorEnable_2),
    Show(ids::VAR_sensorCalMode_2),
    Edit(ids::VAR_gasTable_2),
    Edit(ids::VAR_diffSuper_2),
};

constexpr MenuEntry kSensorStatus[] = {
    Caption(u"{MENU_sensorStatus_Label}"),
    Show(ids::VAR_sensorStatus_1),
    Show(ids::VAR_sensorErrorBitmap_1),
    Show(ids::VAR_sensorExtErrorBitmap_1),
    Show(ids::VAR_sensorStatus_2),
    Show(ids::VAR_sensorErrorBitmap_2),
    // The detector's device description calls this one editable, unlike its twin. Both show alike: nobody can write
    // them.
    Edit(ids::VAR_sensorExtErrorBitmap_2),
};

constexpr MenuEntry kSystemStatus[] = {
    Caption(u"{MENU_systemStatus_Label}"),
    Show(ids::VAR_systemStatusCrit),
    Show(ids::VAR_systemStatusNoncrit),
};

// Lists the five values of sensor 1 and then the same five of sensor 2, all read-only.
constexpr MenuEntry kSensorStatics[] = {
    Caption(u"{MENU_sensorStatics_Label}"),
    Show(ids::VAR_sensorType_1),
    Show(ids::VAR_sensorBus_1),
    Show(ids::VAR_sensorVersionMajor_1),
    Show(ids::VAR_sensorVersionMinor_1),
    Show(ids::VAR_sensorVersionBuild_1),
    Show(ids::VAR_sensorType_2),
    Show(ids::VAR_sensorBus_2),
    Show(ids::VAR_sensorVersionMajor_2),
    Show(ids::VAR_sensorVersionMinor_2),
    Show(ids::VAR_sensorVersionBuild_2),
};

// The interval and the start have no sensor number and stand once for both sensors. The four
// results that follow for each sensor are read-only.
constexpr MenuEntry kAverageData[] = {
    Caption(u"{MENU_averageData_Label}"),
    Edit(ids::VAR_avgInterval),
    Edit(ids::VAR_avgStart),
    Show(ids::VAR_avgStatus_1),
    Show(ids::VAR_minValue_1),
    Show(ids::VAR_maxValue_1),
    Show(ids::VAR_avgValue_1),
    Show(ids::VAR_avgStatus_2),
    Show(ids::VAR_minValue_2),
    Show(ids::VAR_maxValue_2),
    Show(ids::VAR_avgValue_2),
};

// Setpoints are edited in place, but an action is read-only and is followed directly by the method
// that goes with it. Keep each such pair together, with no caption between them. The pattern runs
// four times: warning and alarm for sensor 1, then the same for sensor 2.
constexpr MenuEntry kAlarmParameters[] = {
    Caption(u"{MENU_alarmParameters_Label}"),
    Edit(ids::VAR_warnSetpoint_1),
    Caption(u""),
    Show(ids::VAR_warnAction_1),
    Run(u"SetWarningAction1"),
    Caption(u""),
    Edit(ids::VAR_alarmSetpoint_1),
    Caption(u""),
    Show(ids::VAR_alarmAction_1),
    Run(u"SetAlarmAction1"),
    Caption(u""),
    Edit(ids::VAR_warnSetpoint_2),
    Caption(u""),
    Show(ids::VAR_warnAction_2),
    Run(u"SetWarningAction2"),
    Caption(u""),
    Edit(ids::VAR_alarmSetpoint_2),
    Caption(u""),
    Show(ids::VAR_alarmAction_2),
    Run(u"SetAlarmAction2"),
    Caption(u""),
};

// Besides its own entries this view is a parent: the relay configuration, 1005015, hangs below it
// and not below the root.
constexpr MenuEntry kXmtrConfiguration[] = {
    Caption(u"{MENU_xmtrConfiguration_Label}"),
    Edit(ids::VAR_swapDelay),
    Edit(ids::VAR_outputEnable_Morsik),
    Edit(ids::VAR_language),
    Edit(ids::VAR_altToxUnits),
};

constexpr MenuEntry kRelayConfiguration[] = {
    Caption(u"{MENU_relayConfiguration_Label}"),
    Edit(ids::VAR_relayStatus),
    Edit(ids::VAR_relayZone),
    Edit(ids::VAR_relayNormal_1),
    Edit(ids::VAR_relayNormal_2),
};

// After the two type flags come four blocks of four: source 1, source 2, sink 1 and sink 2. Each
// block runs through DAC offset, DAC slope, ADC offset and ADC slope. All of it is read-only.
constexpr MenuEntry kAnalogOutputCal[] = {
    Caption(u"{MENU_analogOutputCal_Label}"),
    Show(ids::VAR_analogType_selectable),
    Show(ids::VAR_analogType_isSource),
    Show(ids::VAR_dacOffsetSource_1),
    Show(ids::VAR_dacSlopeSource_1),
    Show(ids::VAR_adcOffsetSource_1),
    Show(ids::VAR_adcSlopeSource_1),
    Show(ids::VAR_dacOffsetSource_2),
    Show(ids::VAR_dacSlopeSource_2),
    Show(ids::VAR_adcOffsetSource_2),
    Show(ids::VAR_adcSlopeSource_2),
    Show(ids::VAR_dacOffsetSink_1),
    Show(ids::VAR_dacSlopeSink_1),
    Show(ids::VAR_adcOffsetSink_1),
    Show(ids::VAR_adcSlopeSink_1),
    Show(ids::VAR_dacOffsetSink_2),
    Show(ids::VAR_dacSlopeSink_2),
    Show(ids::VAR_adcOffsetSink_2),
    Show(ids::VAR_adcSlopeSink_2),
};

constexpr MenuEntry kAnalogOutputLevel[] = {
    Caption(u"{MENU_analogOutputLevel_Label}"),
    Edit(ids::VAR_outputLevel_Cal),
    Edit(ids::VAR_outputLevel_Fault),
    Edit(ids::VAR_outputLevel_Setup),
    Edit(ids::VAR_outputLevel_Maint),
    Edit(ids::VAR_outputLevel_Morsik),
};

constexpr MenuEntry kTemperatures[] = {
    Caption(u"{MENU_temperatures_Label}"),
    Show(ids::VAR_xmtrTemp),
    Show(ids::VAR_sensorTemp_1),
    Show(ids::VAR_sensorTemp_2),
};

constexpr MenuEntry kVoltages[] = {
    Caption(u"{MENU_voltages_Label}"),
    Show(ids::VAR_voltage_input),
    Show(ids::VAR_voltage_supply24),
    Show(ids::VAR_voltage_supply24_5),
    Show(ids::VAR_voltage_supply12),
    Show(ids::VAR_voltage_supply5),
    Show(ids::VAR_voltage_supply3_3),
    Show(ids::VAR_voltage_hartRef),
    Show(ids::VAR_voltage_rtc),
};

// The first nine entries identify the device and its revisions and are read-only; the eight after
// them can be edited.
constexpr MenuEntry kTransmitterInfo[] = {
    Caption(u"{MENU_transmitterInfo_Label}"),
    Show(ids::manufacturer_id),
    Show(ids::device_type),
    Show(ids::device_id),
    Show(ids::VAR_xmtrVersionMajor),
    Show(ids::VAR_xmtrVersionMinor),
    Show(ids::VAR_xmtrVersionBuild),
    Show(ids::universal_revision),
    Show(ids::transmitter_revision),
    Show(ids::software_revision),
    Edit(ids::request_preambles),
    Edit(ids::response_preambles),
    Edit(ids::tag),
    Edit(ids::descriptor),
    Edit(ids::message),
    Edit(ids::date),
    Edit(ids::final_assembly_number),
    Edit(ids::polling_address),
};

// The only view without a caption of its own. It has no measured values and no methods, just
// editable parameters. The long tag appears in no online view, while the other four are also in
// kTransmitterInfo.
constexpr MenuEntry kOfflineDetector[] = {
    Edit(ids::tag),
    Edit(ids::longTag),
    Edit(ids::message),
    Edit(ids::descriptor),
    Edit(ids::date),
};

// The tree from top to bottom. A new view stands after its parent, at the place where it shows. The help page needs a
// section for the new view, too.
constexpr MenuDefinition kOnlineMenus[] = {
    // id, parent, label, entries
    {1005000, kNoMenu, u"{bus_devices}", kDetector},
    {1005001, 1005000, u"{MENU_userCalibration_Label}", kUserCalibration},
    {1005002, 1005001, u"{MENU_userCalibration_1_Label}", kUserCalibration_1},
    {1005003, 1005001, u"{MENU_userCalibration_2_Label}", kUserCalibration_2},
    {1005006, 1005000, u"{MENU_realTimeClock_Label}", kRealTimeClock},
    {1005020, 1005000, u"{MENU_eventLogs_Label}", kEventLogs},
    {1005017, 1005000, u"{MENU_sensorCalConfig_Label}", kSensorCalConfig},
    {1005018, 1005017, u"{MENU_sensorCal_1_Label}", kSensorCal_1},
    {1005019, 1005017, u"{MENU_sensorCal_2_Label}", kSensorCal_2},
    {1005012, 1005000, u"{MENU_sensorStatus_Label}", kSensorStatus},
    {1005013, 1005000, u"{MENU_systemStatus_Label}", kSystemStatus},
    {1005016, 1005000, u"{MENU_sensorStatics_Label}", kSensorStatics},
    {1005011, 1005000, u"{MENU_averageData_Label}", kAverageData},
    {1005014, 1005000, u"{MENU_alarmParameters_Label}", kAlarmParameters},
    {1005005, 1005000, u"{MENU_xmtrConfiguration_Label}", kXmtrConfiguration},
    {1005015, 1005005, u"{MENU_relayConfiguration_Label}", kRelayConfiguration},
    {1005009, 1005000, u"{MENU_analogOutputCal_Label}", kAnalogOutputCal},
    {1005010, 1005000, u"{MENU_analogOutputLevel_Label}", kAnalogOutputLevel},
    {1005007, 1005000, u"{MENU_temperatures_Label}", kTemperatures},
    {1005008, 1005000, u"{MENU_voltages_Label}", kVoltages},
    {1005004, 1005000, u"{MENU_transmitterInfo_Label}", kTransmitterInfo},
};

// A tree of one view, whose parent kNoMenu marks it as the root. Its id lies outside the online
// range of 1005000 to 1005020, so no id occurs in both trees.
constexpr MenuDefinition kOfflineMenus[] = {
    {1010000, kNoMenu, u"{bus_devices}", kOfflineDetector},
};
// clang-format on

constexpr MenuTree kTrees[] = {{kOnlineControl, kOnlineMenus}, {kOfflineControl, kOfflineMenus}};

}  // namespace

// The span owns nothing; it points at kTrees, which has static storage and so stays valid until
// the program ends. A const at namespace scope is visible to other translation units only if an
// extern declaration comes before it.
const std::span<const MenuTree> kDetectorMenus = kTrees;

}  // namespace dtm
