#include "DtmSpecific/methods/SensorWatch.h"

#include <utility>

#include "DtmSpecific/methods/Methods.h"
#include "foundation/LanguageSupport.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/Format.h"

namespace dtm {

namespace {

using std::chrono::seconds;

// How often the detector is asked whether a sensor measures. The short interval is for a sensor that a user was warned
// of, or whose state is not known. Each question takes time from the readings.
constexpr seconds kLookout(10);
constexpr seconds kRound(25);

// The warning of a sensor that does not measure, with what its reader can do.
Warning Advise(CMethodRun& run, const Sensor& sensor, OperatingMode mode) {
  const bool is_begun = GetNotes(run, sensor).calibration.is_begun;
  const auto choice = GetChoice(*run.GetImage(), sensor.operating_mode, mode.value_or(0));
  return [=, &sensor] {
    const auto number = sensor.code + 1;
    const auto abort = Translate(u"METHOD_Calibrate_Abort_Label");
    const auto view = Translate(sensor.view);
    if (!is_begun) return FormatText(Translate(u"METHOD_SENSOR_OF_SOMEBODY"), number, Translate(choice), abort, view);
    if (!WaitsForStep(mode)) return FormatText(Translate(u"METHOD_SENSOR_MAY_NOT_MEASURE"), number, abort, view);
    return FormatText(Translate(u"METHOD_SENSOR_WAITS"), number, Translate(sensor.next_step), abort, view);
  };
}

// Returns what the user must know when a sensor that was on is switched off, and when it is on again. Empty when there
// is no news, as of a sensor that has always been off.
std::u16string TakeNewsOfSwitch(CMethodRun& run, const Sensor& sensor) {
  const auto is_enabled = GetEnabled(run, sensor);
  auto& power = GetNotes(run, sensor).power;
  if (is_enabled == true) power.was_on = true;
  if (!is_enabled || !power.was_on || *is_enabled == !power.warning) return {};
  const auto news = TextAbout(sensor, *is_enabled ? u"METHOD_SENSOR_IS_ON" : u"METHOD_SENSOR_IS_OFF");
  power.warning = *is_enabled ? nullptr : news;
  return news();
}

// Warns of a calibration that somebody else has begun, as at the panel, and lets each warning follow the mode.
void NoticeCalibration(CMethodRun& run, const Sensor& sensor) {
  auto& notes = GetNotes(run, sensor);
  auto& calibration = notes.calibration;
  const auto mode = GetMode(run, sensor);
  if (!mode || mode == kMeasures || mode == calibration.told_mode) return;
  if (calibration.warning) {
    calibration.told_mode = mode;
    calibration.warning = Advise(run, sensor, mode);
    return;
  }
  if (calibration.is_begun || !(notes.mode.has_measured || WaitsForStep(mode))) return;
  auto is_enabled = GetEnabled(run, sensor);
  if (!is_enabled) is_enabled = AskWhetherEnabled(run, sensor);
  if (is_enabled != false) WarnOfSensor(run, sensor, mode, Advise(run, sensor, mode));
}

}  // namespace

void LeaveSensor(CMethodRun& run, const Sensor& sensor) {
  auto& notes = GetNotes(run, sensor);
  auto& calibration = notes.calibration;
  calibration.is_followed = false;
  auto mode = GetMode(run, sensor);
  if (mode == kMeasures) return SettleCalibration(run, sensor);
  if (!calibration.is_begun) {
    if (!mode && !notes.mode.IsMissing()) mode = GetLastMode(run, sensor);
    if (!mode || mode == kMeasures || AskWhetherEnabled(run, sensor) == false) {
      calibration = {};
      return;
    }
  }
  const bool is_known = !calibration.is_begun && mode && !WaitsForStep(mode) && mode == calibration.told_mode;
  if (!is_known) WarnOfSensor(run, sensor, mode, Advise(run, sensor, mode));
}

void AskAndLeaveSensor(CMethodRun& run, const Sensor& sensor) {
  const CCancellableWork impatient([] { return true; });
  run.RunToEnd();
  if (run.IsConnected() || GetNotes(run, sensor).calibration.is_begun) AskForMode(run, sensor);
  LeaveSensor(run, sensor);
}

void SettleCalibration(CMethodRun& run, const Sensor& sensor) {
  const auto calibration = std::exchange(GetNotes(run, sensor).calibration, {});
  if (!calibration.is_told && !calibration.is_end_unseen) return;
  const auto doubt = calibration.is_end_unseen ? u" " + Translate(u"METHOD_SENSOR_MAY_BE_ADJUSTED") : std::u16string();
  const bool was_off = GetNotes(run, sensor).power.warning != nullptr;
  auto news = TellWhetherItMeasures(run, sensor);
  if (was_off && GetEnabled(run, sensor) == false) {  // as the user knows
    news = TextAbout(sensor, u"METHOD_SENSOR_CALIBRATION_ENDED")();
  }
  run.TellUser(news + doubt);
  TakeNewsOfSwitch(run, sensor);  // the user has just read this news
}

std::u16string TellWhetherItMeasures(CMethodRun& run, const Sensor& sensor) {
  const auto is_enabled = AskWhetherEnabled(run, sensor);
  const auto* text = !is_enabled   ? u"METHOD_SENSOR_CALIBRATION_ENDED"
                     : *is_enabled ? u"METHOD_SENSOR_MEASURES"
                                   : u"METHOD_SENSOR_IS_OFF";
  return TextAbout(sensor, text)();
}

void WarnOfSensor(CMethodRun& run, const Sensor& sensor, OperatingMode mode, const Warning& warning) {
  auto& notes = GetNotes(run, sensor);
  notes.mode.next_question = Clock::Elapsed() + kLookout;
  notes.calibration.is_told = true;
  notes.calibration.told_mode = mode;
  const bool should_measure = notes.mode.has_measured || notes.calibration.is_begun || !mode || WaitsForStep(mode);
  notes.calibration.warning = should_measure ? warning : nullptr;
  if (run.IsDeviceThere()) run.TellUser(warning());
}

void FollowSensors(CMethodRun& run) {
  run.SendOnlyOnce();
  bool has_asked = false;  // one question at a time, as the readings wait
  const auto is_due = [&](Clock::milliseconds next_question) {
    return !has_asked && Clock::Elapsed() >= next_question && (has_asked = true);
  };
  for (const auto& sensor : kSensors) {
    auto& notes = GetNotes(run, sensor);
    if (notes.calibration.is_followed) continue;
    if (!GetEnabled(run, sensor) && is_due(notes.power.next_question)) {
      AskWhetherEnabled(run, sensor);
      notes.power.next_question = Clock::Elapsed() + (notes.power.was_on ? kLookout : kRound);
    }
    if (is_due(notes.mode.next_question)) {
      AskForMode(run, sensor);
      const bool is_calm = !notes.calibration.warning && (notes.mode.IsMissing() || GetMode(run, sensor));
      notes.mode.next_question = Clock::Elapsed() + (is_calm ? kRound : kLookout);
    }
    NoticeCalibration(run, sensor);
  }
}

void NoticeSensors(CMethodRun& run) {
  run.SendOnlyOnce();
  for (const auto& sensor : kSensors) {
    auto& notes = GetNotes(run, sensor);
    auto& calibration = notes.calibration;
    if (calibration.is_followed) continue;
    // An abort that got no answer counts a calibration as begun, also at a sensor that is not there.
    const bool is_guess = calibration.old_modes.empty() && !calibration.told_mode;
    if (notes.mode.IsMissing() && (!calibration.is_begun || is_guess)) calibration = {};
    if (GetMode(run, sensor) == kMeasures) {
      notes.mode.has_measured = true;
      SettleCalibration(run, sensor);
    } else if (!calibration.is_begun && GetEnabled(run, sensor) == false) {
      calibration = {};  // that a sensor is off, is told instead
    }
    if (const auto news = TakeNewsOfSwitch(run, sensor); !news.empty()) run.TellUser(news);
  }
}

void LeaveDetector(CMethodRun& run) {
  for (const auto& sensor : kSensors) {
    AskAndLeaveSensor(run, sensor);
    const auto& power = GetNotes(run, sensor).power;
    if (power.was_on) AskWhetherEnabled(run, sensor);
    auto text = TakeNewsOfSwitch(run, sensor);
    if (text.empty() && power.warning) text = power.warning();
    if (!text.empty()) run.TellUser(text);
  }
}

}  // namespace dtm
