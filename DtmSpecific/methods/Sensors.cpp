#include "DtmSpecific/methods/Sensors.h"

#include <algorithm>
#include <set>

#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

namespace {

using std::chrono::seconds;

// A detector may need a moment to tell the mode that follows a command.
constexpr seconds kTimeToTellMode(10);

constexpr std::int32_t kReadEnabled = 161;

// Whether this is the mode of a sensor that is not fitted. One that has measured has stopped watching for gas.
bool IsNone(const ModeNotes& notes, std::uint32_t mode) { return !notes.has_measured && (mode == 250 || mode == 255); }

// When the detector told the operating mode, or earlier: its answer may have been under way for as long as the latest
// question took, and the computer may have slept since.
Clock::milliseconds GetTimeOfMode(CMethodRun& run, const Sensor& sensor) {
  const auto age = run.GetImage()->GetPrimitiveParameter(sensor.operating_mode).GetAge();
  return Clock::Elapsed() - std::max<Clock::milliseconds>(seconds(1), GetNotes(run, sensor).mode.delay) - age;
}

// The modes that the detector may still tell for a moment after the command, which comes next.
std::set<std::uint32_t> GetOldModes(CMethodRun& run, const Sensor& sensor, std::int32_t command) {
  std::set<std::uint32_t> modes = {GetLastMode(run, sensor).value_or(kMeasures)};
  // A calibration that begins anew may end the earlier one first: then the sensor seems to measure.
  if (command == kStartCalibration) modes.insert(kMeasures);
  return modes;
}

}  // namespace

SensorNotes& GetNotes(CMethodRun& run, const Sensor& sensor) { return run.GetNotes()[sensor.code]; }

OperatingMode GetMode(CMethodRun& run, const Sensor& sensor) {
  if (!run.GetImage()->GetPrimitiveParameter(sensor.operating_mode).IsUpToDate()) return std::nullopt;
  const auto mode = GetLastMode(run, sensor);
  auto& calibration = GetNotes(run, sensor).calibration;
  const bool may_be_old = mode && calibration.old_modes.contains(*mode);
  if (!may_be_old) calibration.old_modes_until = {};  // the command has done its work
  return GetTimeOfMode(run, sensor) < calibration.old_modes_until ? std::nullopt : mode;
}

OperatingMode GetLastMode(CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& parameter = image->GetPrimitiveParameter(sensor.operating_mode);
  const auto mode = parameter.GetValueWrapper().GetUInt32();
  return !parameter.WasTold() || IsNone(GetNotes(run, sensor).mode, mode) ? std::nullopt : OperatingMode(mode);
}

CCommandResult SendForMode(CMethodRun& run, const Sensor& sensor) {
  const auto begin = Clock::Elapsed();
  const auto earlier = GetLastMode(run, sensor);
  auto result = run.Send({kReadMode, sensor.code});
  auto& notes = GetNotes(run, sensor).mode;
  notes.delay = Clock::Elapsed() - begin;
  const auto mode = GetLastMode(run, sensor);
  if (mode != earlier && (mode == kMeasures || WaitsForStep(mode))) ++notes.changes;
  return result;
}

bool AskForMode(CMethodRun& run, const Sensor& sensor) try {
  const auto result = SendForMode(run, sensor);
  if (result.IsBusy()) return true;
  auto& notes = GetNotes(run, sensor).mode;
  const bool is_none = !result.data.empty() && IsNone(notes, result.data.back());
  notes.refusals = result.is_refused || is_none ? notes.refusals + 1 : 0;
  return notes.refusals == 0;
} catch (...) {
  LogCaught(HERE);
  return false;
}

CCommandResult SendStep(CMethodRun& run, const Sensor& sensor, const CCommandIdentifier& command) {
  auto& calibration = GetNotes(run, sensor).calibration;
  const auto before = calibration;
  const auto requests = run.CountRequests();
  calibration = {.is_begun = true,
                 .is_followed = true,
                 .is_end_unseen = true,
                 .is_told = before.is_told,
                 .warning = TextAbout(sensor, u"METHOD_SENSOR_IN_CALIBRATION"),
                 .old_modes = GetOldModes(run, sensor, command.command),
                 .old_modes_until = Clock::Elapsed() + kTimeToTellMode};
  run.ShowWarning();
  try {
    auto result = run.Send(command);
    if (result.IsAccepted()) {
      calibration.old_modes_until = Clock::Elapsed() + kTimeToTellMode;
    } else {
      calibration = before;
    }
    return result;
  } catch (...) {
    if (run.CountRequests() == requests) calibration = before;
    throw;
  }
}

std::optional<bool> GetEnabled(CMethodRun& run, const Sensor& sensor) {
  const auto image = run.GetImage();
  const auto& enabled = image->GetPrimitiveParameter(sensor.enabled);
  return enabled.IsUpToDate() ? std::optional(enabled.GetValueWrapper().GetUInt32() != 0) : std::nullopt;
}

std::optional<bool> AskWhetherEnabled(CMethodRun& run, const Sensor& sensor) try {
  if (!run.IsConnected()) return std::nullopt;
  run.Send({kReadEnabled, sensor.code});
  return GetEnabled(run, sensor);
} catch (...) {
  LogCaught(HERE);
  return std::nullopt;
}

Warning TextAbout(const Sensor& sensor, std::u16string_view key) {
  return [=, &sensor] { return FormatText(Translate(key), sensor.code + 1); };
}

}  // namespace dtm
