/*
 * Reads one of the detector's event logs as text, or clears them all. ReadEventLog gets the
 * counters, lets the user choose a log, and asks for up to ten records, newest first. Each answer
 * goes into the image, from which DescribeRecord and DescribeCause make the text, so a record has
 * to be described before the next one is read.
 */
#include <algorithm>

#include "DeviceModel/methods/MethodRun.h"
#include "DtmSpecific/ParameterIds.h"
#include "DtmSpecific/methods/Methods.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// The order is shared by kCounters and by the options of the page, and the number goes to the
// detector as the log's type. A new type needs its place in all of them.
enum LogType : std::uint32_t { kAlarms, kWarnings, kMaintenance, kCalibrations, kFaults, kRestarts };
constexpr ParameterId kCounters[] = {ids::VAR_logCounts_alarm,       ids::VAR_logCounts_warning,
                                     ids::VAR_logCounts_maintenance, ids::VAR_logCounts_calibration,
                                     ids::VAR_logCounts_fault,       ids::VAR_logCounts_restart};
constexpr std::uint32_t kShownRecords = 10;
constexpr std::int32_t kReadCounters = 143, kClearCounters = 144, kReadRecord = 145;

// The meaning of the cause depends on the log. For a calibration, 0x00130002 gives sensor 2 in the
// low 16 bits, mode 3 in bits 16 to 19, and result 1 in bit 20.
std::u16string DescribeCause(const CVirtualMemory& image, std::uint32_t type, std::uint32_t cause) {
  const auto sensor = cause & 0xFFFF;
  switch (type) {
    case kAlarms:
    case kWarnings:
      if (cause == 1 || cause == 2) return FormatText(Translate(u"METHOD_LOG_SENSOR"), cause);
      return Translate(u"METHOD_LOG_BOTH_SENSORS");
    case kMaintenance:
    case kCalibrations:
      return FormatText(Translate(u"METHOD_LOG_CALIBRATION"), sensor,
                        Translate(GetChoice(image, ids::VAR_sensorCalMode_1, cause >> 16 & 0xF)), cause >> 20 & 1);
    case kFaults: {
      const auto fault = cause >> 16 & 0xFF;
      // Number 0 is no sensor: the fault is then one of the whole system, and its code has other
      // texts.
      if (sensor == 0)
        return FormatText(Translate(u"METHOD_LOG_FAULT"), Translate(GetChoice(image, ids::VAR_systemFaultCode, fault)));
      return FormatText(Translate(u"METHOD_LOG_SENSOR_FAULT"), sensor,
                        Translate(GetChoice(image, ids::VAR_sensorFaultCode, fault)));
    }
    default:
      return FormatText(Translate(u"METHOD_LOG_RESTART"), cause);
  }
}

std::u16string DescribeRecord(const CVirtualMemory& image, std::uint32_t type) {
  const auto& cause = image.GetPrimitiveParameter(ids::VAR_logCause);
  // After an answer without a record, the image may still hold the cause of an earlier one, so its
  // age decides.
  if (!cause.IsUpToDate()) return Translate(u"METHOD_NOT_READ") + u"\r\n";
  return FormatText(u"%s %s:%s:%s\r\n %s\r\n", ShowValue(image, ids::VAR_logDate), ShowValue(image, ids::VAR_logHour),
                    ShowValue(image, ids::VAR_logMinute), ShowValue(image, ids::VAR_logSecond),
                    DescribeCause(image, type, cause.GetValueWrapper().GetUInt32()));
}

// A record that the detector does not have is shown as such. A refusal that would meet all others too ends the method.
std::u16string ReadRecord(CMethodRun& run, std::uint32_t type, std::uint32_t index) {
  const auto result = run.Send({kReadRecord,
                                0,
                                {{ids::VAR_logIndex, {static_cast<std::uint8_t>(index)}},
                                 {ids::VAR_logType, {static_cast<std::uint8_t>(type)}}}});
  if (CMethodRun::IsRefusedForGood(result) || result.code == kDeviceBusy) {
    run.AbortRefused(kReadRecord, result.code);
  }
  return DescribeRecord(*run.GetImage(), type);
}

}  // namespace

// Each new record moves all others. So the newest record is read again at the end: a full log's counter does not tell.
void ReadEventLog(CMethodRun& run) {
  run.Demand({kReadCounters, 0});
  const auto logs = Translate(u"METHOD_Read_Event_Logs_2");
  const auto type = run.Select(run.GetText(u"METHOD_Read_Event_Logs_1"), logs, std::size(kCounters));
  const auto name = std::u16string(SplitOptions(logs).at(type)) + u"\n";
  run.SetValue(u"logType", type);
  std::u16string text;
  bool has_moved = true;
  for (int tries = 0; has_moved && tries < 3; ++tries) {
    run.Demand({kReadCounters, 0});  // the user may have taken his time
    const auto count = run.GetImage()->GetPrimitiveParameter(kCounters[type]).GetValueWrapper().GetUInt32();
    run.SetValue(u"count", count);
    run.SetValue(u"index", std::min(count, kShownRecords));
    if (count == 0) return run.Conclude(name + run.GetText(u"METHOD_Read_Event_Logs_6"));
    const auto newest = ReadRecord(run, type, 0);
    text = u"0 " + newest;
    // Record 0 has been read already. With a count of 25, this asks for records 1 to 9, and the
    // check below for record 0 once more.
    for (std::uint32_t i = 1; i < std::min(count, kShownRecords); ++i) {
      text += FormatText(u"%d ", i) + ReadRecord(run, type, i);
    }
    // A record that came meanwhile has moved the others, so some may be missing or stand there
    // twice. The whole log is then read anew, at most three times.
    has_moved = ReadRecord(run, type, 0) != newest;
  }
  const auto order = run.GetText(has_moved ? u"METHOD_LOG_MOVES" : u"METHOD_LOG_ORDER");
  run.Conclude(name + order + u"\r\n\r\n" + text);
}

void ClearEventLogs(CMethodRun& run) {
  run.AddAbortMethod(kReturnToNormal);
  run.SetDoubt(Translate(u"METHOD_LOGS_MAY_BE_CLEARED"));
  run.RepeatWhileBusy({kClearCounters, 0}, run.Send({kClearCounters, 0}));
  run.Conclude(run.GetText(u"METHOD_Clear_Event_Log_Counters_2"));
}

}  // namespace dtm
