/*
 * Answers HART commands out of a memory of items, without a thread of its own: time passes for the
 * detector when a request arrives. Exchange holds the link, lets Answer work under the state lock,
 * and then sleeps for the telegram's duration. Answer first calls Update to bring readings, alarms
 * and calibrations up to the present. Execute then stores the request's data, lets Act do the
 * rest, updates again and composes the answer from the memory. Private methods expect the caller
 * to hold state_; the public setters take it themselves.
 */
#include "frame/SimulatedDetector.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "frame/DetectorCommands.h"

namespace dtm {

using namespace Wire;

namespace {

using std::chrono::days;
using std::chrono::floor;

constexpr std::uint32_t kSensors[] = {0, 1};

// Bits of the status that comes with every answer.
constexpr std::uint8_t kConfigurationChanged = 0x40;
constexpr std::uint8_t kColdStart = 0x20;
constexpr std::uint8_t kMoreStatusAvailable = 0x10;
constexpr std::uint8_t kLoopCurrentFixed = 0x08;

constexpr std::uint32_t kDeviceVariableAlert = 2;  // in the extended status
constexpr std::uint32_t kAllDatasheets = 255;
constexpr std::size_t kLogCapacity = 255;

// A calibration goes through these operating modes and ends in the first mode. In a guided calibration, two of the
// modes wait for the engineer's next step; other calibrations leave out these two.
constexpr std::uint32_t kOperatingModes[] = {1, 5, 6, 9, 10};
constexpr std::uint32_t kGuidedCalibration = 4;
constexpr Clock::milliseconds kStageTime = std::chrono::seconds(10);
constexpr Clock::milliseconds kTimeToTellMode = std::chrono::seconds(2);
// A stage is an index into kOperatingModes. Stages 1 and 3 end by time, stages 2 and 4 wait for
// command 194. A guided calibration runs through 1, 2, 3, 4, any other through 1, 3, and both then
// return to 0.
bool IsMeasuringStage(std::uint32_t stage) { return stage % 2 == 1; }
bool IsWaitingStage(std::uint32_t stage) { return stage != 0 && stage % 2 == 0; }

std::uint32_t ToDate(std::chrono::sys_days day) {
  const std::chrono::year_month_day date = day;
  return Date(static_cast<std::uint32_t>(static_cast<int>(date.year())), static_cast<unsigned>(date.month()),
              static_cast<unsigned>(date.day()));
}

// Zero gives 4 and full scale gives 20; 75 of 100 gives 16. Values outside the range go a little
// further, down to 3.8 and up to 20.5, and stay there.
float ToCurrent(float value, float full_scale) { return std::clamp(4 + 16 * value / full_scale, 3.8F, 20.5F); }

}  // namespace

SimulatedDetector::SimulatedDetector()
    : clock_set_to_(floor<Clock::milliseconds>(Clock::Now())), clock_set_at_(Clock::Elapsed()) {
  const auto now = floor<std::chrono::seconds>(clock_set_to_);
  // Entries stand newest first, as Log would have left them. The causes have the layout that
  // AdvanceCalibration writes: 0x00110002 is mode 1 on sensor 2.
  logs_[kCalibrationLog] = {{now - days(41), 0x00110002}, {now - days(42), 0x00110001}};
  logs_[kWarningLog] = {{now - days(3), 1}, {now - days(9), 2}};
  logs_[kAlarmLog] = {{now - days(9), 2}};
  Restart();
  // Restart has just set this flag. A new detector starts without it, so its first answer does not
  // report a cold start.
  cold_start_ = false;
}

std::optional<HartAnswer> SimulatedDetector::Exchange(std::uint16_t command, std::span<const std::uint8_t> data) {
  // Lock order is link_, then state_. The link stays locked during the sleep, so a second request
  // waits for the first telegram to end.
  const std::lock_guard link(link_);
  std::unique_lock state(state_);
  auto answer = Answer(command, data);
  const auto duration = GetTimeOnLink(data.size(), answer) + answer_delay_;
  // The setters and Measures need state_ alone and can go on while the telegram travels. What the
  // command changed is therefore visible to them before Exchange returns.
  state.unlock();
  if (duration.count() > 0) Clock::Sleep(duration);
  return answer;
}

std::optional<HartAnswer> SimulatedDetector::Answer(std::uint16_t command, std::span<const std::uint8_t> data) {
  // Silence comes before any change of state: it uses up no busy request and leaves the cold start
  // to be told later. It still takes the request's time on the link and the answer delay.
  if (is_gone_) return std::nullopt;
  // These two commands ask for the device with a certain tag. Other devices do not answer.
  if (command == 11 && !std::ranges::equal(data, memory_.Bytes(kTag))) return std::nullopt;
  if (command == 21 && !std::ranges::equal(data, memory_.Bytes(kLongTag))) return std::nullopt;

  // Must come before Execute: command 194 is accepted only in a waiting stage, and a stage whose
  // time has run out becomes one here.
  Update();
  HartAnswer answer;
  // Taken before Execute, because command 42 sets the flag again. That way the restart is told in
  // the next answer, not in the answer to command 42 itself.
  const bool is_cold_start = std::exchange(cold_start_, false);
  answer.response_code = static_cast<std::uint8_t>(Execute(command, data, answer.data));
  // Read after Execute, so a command that clears a status bit already shows it cleared in its own
  // answer.
  answer.device_status = GetDeviceStatus();
  if (is_cold_start) answer.device_status |= kColdStart;
  return answer;
}

ResponseCode SimulatedDetector::Execute(std::uint16_t number, std::span<const std::uint8_t> data,
                                        std::vector<std::uint8_t>& answer) {
  const auto* const command = std::ranges::find(kCommands, number, &Command::number);
  if (command == std::end(kCommands)) return ResponseCode::kNotImplemented;
  // Commands without this trait are answered as usual and do not lower the count.
  if ((command->traits & Command::kWhenBusy) && busy_requests_ > 0) {
    --busy_requests_;
    return ResponseCode::kBusy;
  }
  if ((command->traits & Command::kWhenProtected) && memory_.Get(kWriteProtect)) {
    return ResponseCode::kInWriteProtection;
  }

  // Act finds its arguments in the memory, so Store comes first. A refusal by either of them
  // returns before the change is counted and leaves the answer's data empty.
  if (const auto code = memory_.Store(command->request, data); code != ResponseCode::kSuccess) return code;
  if (const auto code = Act(number, data); code != ResponseCode::kSuccess) return code;
  if (command->traits & Command::kConfigures) CountChange();

  // The first Update knew nothing of what was just written. This one fits alarms, readings and log
  // counts to it before the answer is composed. As a result, a successful command adds two samples
  // to the statistics.
  Update();
  // A command with no answer items of its own returns its request items, read back from the
  // memory.
  answer = memory_.Compose(command->answer.empty() ? command->request : command->answer);
  // Command 48 without data just reads the status. With data, the sender shows which status it has
  // seen; this counts as known if it equals the present one byte for byte. After a mismatch the
  // answer still carries the present status.
  if (number != 48 || data.empty()) return ResponseCode::kSuccess;
  if (!std::ranges::equal(data, answer)) return ResponseCode::kStatusMismatch;
  is_status_known_ = true;
  return ResponseCode::kSuccess;
}

void SimulatedDetector::CountChange() {
  memory_.Set(kChangeCounter, memory_.Get(kChangeCounter) + 1);
  configuration_changed_ = true;
}

// Does what a command does besides reading and writing the memory.
ResponseCode SimulatedDetector::Act(std::uint16_t command, std::span<const std::uint8_t> data) {
  // Used as an array index by the calibration cases, so Store must have refused any sensor above
  // 1. For commands that carry no sensor the value is a leftover from an earlier request.
  const std::uint32_t sensor = memory_.Get(kSensor);
  switch (command) {
    case 38:
      return ClearConfigurationChanged(data);
    case 42:
      Restart();
      break;
    case 139:
      // Covers the alarms of this moment. UpdateAlarms forgets the acknowledgement when an alarm
      // ends, so the relay reports it again if it returns.
      acknowledged_ = alarms_;
      break;
    case 144:
      logs_ = {};
      break;
    case 145:
      return ReadLog();
    case 149:
      SetClock();
      break;
    case 176:
      statistics_ = {};
      break;
    case 179:
      ResetDatasheets(memory_.Get(kDatasheet));
      break;
    case 192:
      // Mode 0 ends a calibration; any other mode begins at stage 1, even if one is already
      // running.
      EnterStage(sensor, memory_.Get(kCalibrationMode[sensor]) == 0 ? 0 : 1, Clock::Elapsed());
      break;
    case 193:
      StopCalibration(sensor);
      break;
    case 194:
      if (!IsWaitingStage(calibrations_[sensor].stage)) return ResponseCode::kInvalidSelection;
      AdvanceCalibration(sensor, Clock::Elapsed());
      break;
    default:
      break;
  }
  return ResponseCode::kSuccess;
}

ResponseCode SimulatedDetector::ClearConfigurationChanged(std::span<const std::uint8_t> counter) {
  // Without data the flag is cleared unconditionally. Otherwise two bytes must equal the change
  // counter, so that a change made since the sender read it is not overlooked. This check also
  // keeps first(2) within the data.
  if (counter.size() == 1) return ResponseCode::kTooFewDataBytes;
  if (!counter.empty() && !std::ranges::equal(counter.first(2), memory_.Bytes(kChangeCounter))) {
    return ResponseCode::kCounterMismatch;
  }
  configuration_changed_ = false;
  return ResponseCode::kSuccess;
}

// Configuration and logs survive. Since alarms_ is emptied, an alarm whose gas is still there
// counts as new at the next Update and is logged again.
void SimulatedDetector::Restart() {
  for (const std::uint32_t sensor : kSensors) StopCalibration(sensor);
  statistics_ = {};
  alarms_ = acknowledged_ = 0;
  cold_start_ = true;
  Log(kRestartLog, 1);
}

void SimulatedDetector::ResetDatasheets(std::uint32_t datasheet) {
  for (const std::uint32_t sensor : kSensors) {
    // 0 and 1 select one sensor, 255 selects both, and any other number resets nothing. Sensor 1
    // owns setpoints 2 and 3.
    if (datasheet != sensor && datasheet != kAllDatasheets) continue;
    for (const Item& item :
         {kSetpoint[2 * sensor], kSetpoint[2 * sensor + 1], kSpan[sensor], kFullScale[sensor], kGasTable[sensor]}) {
      memory_.ResetToFactory(item);
    }
  }
}

std::uint8_t SimulatedDetector::GetDeviceStatus() const {
  std::uint8_t status = 0;
  if (configuration_changed_) status |= kConfigurationChanged;
  if (alarms_ != 0 && !is_status_known_) status |= kMoreStatusAvailable;
  // The loop current follows the first sensor, so a calibration of the second one does not fix it.
  if (calibrations_[0].stage != 0 || memory_.Get(kLoopCurrentMode) == 0) status |= kLoopCurrentFixed;
  return status;
}

void SimulatedDetector::Update() {
  for (const std::uint32_t sensor : kSensors) {
    // A reference, because AdvanceCalibration changes this entry and the lines below need the new
    // stage and its beginning.
    const Calibration& calibration = calibrations_[sensor];
    if (IsMeasuringStage(calibration.stage) && Clock::Elapsed() - calibration.begun >= kStageTime) {
      // The next stage begins when the last one was due to end, not when somebody asked, so rare
      // requests do not stretch a calibration. If an unguided one is first asked about after 25 s,
      // this Update enters stage 3 as of 10 s, and the second Update of the same command ends it
      // as of 20 s.
      AdvanceCalibration(sensor, calibration.begun + kStageTime);
    }
    const bool tells_stage = Clock::Elapsed() - calibration.begun >= kTimeToTellMode;
    memory_.Set(kOperatingMode[sensor], kOperatingModes[tells_stage ? calibration.stage : calibration.earlier_stage]);
    UpdateReading(sensor);
  }
  // Needs the analog output that UpdateReading has just set. The log counts further down come
  // last, because calibrations and alarms may have added entries.
  const float current = memory_.Get(kLoopCurrentMode) ? memory_.GetFloat(kAnalogOut[0]) : 4;
  memory_.SetFloat(kLoopCurrent, current);
  memory_.SetFloat(kPercentRange, 100 * memory_.GetFloat(kValue[0]) / memory_.GetFloat(kFullScale[0]));
  UpdateAlarms();
  UpdateClock();
  for (std::uint32_t type = 0; type < logs_.size(); ++type) {
    memory_.Set(kLogCounts[type], static_cast<std::uint32_t>(logs_[type].size()));
  }
}

float SimulatedDetector::Measure(std::uint32_t sensor) const {
  if (memory_.Get(kSensorEnabled[sensor]) == 0) return 0;
  // Stages 1 and 2 read zero. Stage 3 climbs to the span value within 5 s, so a span of 50 reads
  // 25 after 2.5 s, and stage 4 holds it.
  if (const auto& [stage, begun, earlier_stage] = calibrations_[sensor]; stage != 0) {
    // The calibration gas takes a while to fill the sensor.
    const auto filled = std::chrono::duration<float>(Clock::Elapsed() - begun) / (kStageTime / 2);
    return stage < 3 ? 0 : memory_.GetFloat(kSpan[sensor]) * (stage > 3 ? 1 : std::min(filled, 1.0F));
  }
  if (gas_present_) return 75;

  // One wave lasts a minute: the first sensor moves between 2.5 and 5.5, the second between 1.5
  // and 2.5 in the opposite direction. Elapsed time drives it, so setting the detector's clock
  // makes no jump.
  const double minutes = std::chrono::duration<double, std::ratio<60>>(Clock::Elapsed()).count();
  const double wave = std::sin(2 * std::numbers::pi * minutes);
  return static_cast<float>(sensor == 0 ? 4 + 1.5 * wave : 2 - 0.5 * wave);
}

void SimulatedDetector::UpdateReading(std::uint32_t sensor) {
  const float value = Measure(sensor);
  const bool is_calibrating = calibrations_[sensor].stage != 0;
  memory_.SetFloat(kValue[sensor], value);
  const auto quality = is_calibrating ? kManualReading : kGoodReading;
  memory_.Set(kVariableStatus[sensor], memory_.Get(kSensorEnabled[sensor]) == 0 ? kBadReading : quality);
  // During a calibration the output holds a fixed level instead of following the calibration gas.
  memory_.SetFloat(kAnalogOut[sensor], is_calibrating ? memory_.GetFloat(kCalibrationLevel)
                                                      : ToCurrent(value, memory_.GetFloat(kFullScale[sensor])));

  Statistics& statistics = statistics_[sensor];
  // The first sample replaces the initial zeros, which would otherwise remain as the lowest value.
  // Samples are taken per Update, so the average weighs requests, not time.
  statistics.lowest = statistics.count == 0 ? value : std::min(statistics.lowest, value);
  statistics.highest = statistics.count == 0 ? value : std::max(statistics.highest, value);
  statistics.sum += value;
  ++statistics.count;
  memory_.SetFloat(kMinimum[sensor], statistics.lowest);
  memory_.SetFloat(kMaximum[sensor], statistics.highest);
  memory_.SetFloat(kAverage[sensor], static_cast<float>(statistics.sum / statistics.count));
}

void SimulatedDetector::UpdateAlarms() {
  // The alarms are built anew each time. A sensor in calibration is skipped and so loses its
  // alarms until it measures again.
  const std::uint32_t before = std::exchange(alarms_, 0);
  for (std::uint32_t setpoint = 0; setpoint < kSetpoint.copies; ++setpoint) {
    const std::uint32_t sensor = setpoint / 2;
    if (calibrations_[sensor].stage != 0) continue;
    if (memory_.GetFloat(kValue[sensor]) < memory_.GetFloat(kSetpoint[setpoint])) continue;
    alarms_ |= 1U << setpoint;
    // Logged when the setpoint is first reached, not while the alarm lasts. Even setpoints are
    // warnings, odd ones alarms.
    if (!(before >> setpoint & 1)) Log(setpoint % 2 == 0 ? kWarningLog : kAlarmLog, sensor + 1);
  }
  // The end of an alarm is news as well as its beginning.
  if (alarms_ != before) is_status_known_ = false;
  acknowledged_ &= alarms_;
  // Setpoint 0 belongs to bit 1: four unacknowledged alarms, 0x0F, give 0x1E.
  memory_.Set(kRelayStatus, (alarms_ & ~acknowledged_) << 1);
  memory_.Set(kStatusBytes[0], alarms_);
  memory_.Set(kExtendedStatus, alarms_ != 0 ? kDeviceVariableAlert : 0);
}

void SimulatedDetector::AdvanceCalibration(std::uint32_t sensor, Clock::milliseconds at) {
  const std::uint32_t mode = memory_.Get(kCalibrationMode[sensor]);
  std::uint32_t stage = calibrations_[sensor].stage + 1;
  if (IsWaitingStage(stage) && mode != kGuidedCalibration) ++stage;
  if (stage < std::size(kOperatingModes)) return EnterStage(sensor, stage, at);
  const std::uint32_t today = ToDate(floor<days>(Now()));
  memory_.Set(kZeroDate[sensor], today);
  memory_.Set(kSpanDate[sensor], today);
  // Mode 4 on the second sensor gives 0x00140002. A calibration stopped by command 193 does not
  // come through here and leaves neither an entry nor new dates.
  Log(kCalibrationLog, 1U << 20 | mode << 16 | (sensor + 1));
  StopCalibration(sensor, at);
}

void SimulatedDetector::EnterStage(std::uint32_t sensor, std::uint32_t stage, Clock::milliseconds at) {
  // The right side is built before the assignment, so the third value is still the stage being
  // left.
  calibrations_[sensor] = {stage, at, calibrations_[sensor].stage};
}

void SimulatedDetector::StopCalibration(std::uint32_t sensor, Clock::milliseconds at) {
  EnterStage(sensor, 0, at);
  memory_.Set(kCalibrationMode[sensor], 0);
}

SimulatedDetector::Time SimulatedDetector::Now() const { return clock_set_to_ + (Clock::Elapsed() - clock_set_at_); }

// Execute must call this before its second Update, which overwrites these items with the running
// time. The date holds day, month and years since 1900, a byte each: 0x1F0C7D is 31 December 2025.
// It must be a valid date.
void SimulatedDetector::SetClock() {
  const std::uint32_t date = memory_.Get(kClockDate);
  const std::chrono::year_month_day day(std::chrono::year(1900 + static_cast<int>(date & 0xFF)),
                                        std::chrono::month(date >> 8 & 0xFF), std::chrono::day(date >> 16));
  clock_set_to_ = std::chrono::sys_days(day) + std::chrono::hours(memory_.Get(kHours)) +
                  std::chrono::minutes(memory_.Get(kMinutes)) + std::chrono::seconds(memory_.Get(kSeconds));
  clock_set_at_ = Clock::Elapsed();
}

void SimulatedDetector::UpdateClock() {
  const Time now = Now();
  const auto today = floor<days>(now);
  const std::chrono::hh_mm_ss time(now - today);
  memory_.Set(kClockDate, ToDate(today));
  memory_.Set(kHours, static_cast<std::uint32_t>(time.hours().count()));
  memory_.Set(kMinutes, static_cast<std::uint32_t>(time.minutes().count()));
  memory_.Set(kSeconds, static_cast<std::uint32_t>(time.seconds().count()));
  // Counts 1/32 ms since midnight. A whole day gives 2,764,800,000, which fits 32 bits only
  // without a sign.
  memory_.Set(kTimeStamp, static_cast<std::uint32_t>((now - today).count() * 32));
}

void SimulatedDetector::Log(LogType type, std::uint32_t cause) {
  logs_[type].push_front({floor<std::chrono::seconds>(Now()), cause});
  if (logs_[type].size() > kLogCapacity) logs_[type].pop_back();
}

ResponseCode SimulatedDetector::ReadLog() {
  const auto& log = logs_[memory_.Get(kLogType)];
  const std::uint32_t index = memory_.Get(kLogIndex);
  // Index 0 is the newest entry. An empty log refuses every index.
  if (index >= log.size()) return ResponseCode::kTooLarge;

  const auto [time, cause] = log[index];
  const auto day = floor<days>(time);
  const std::chrono::hh_mm_ss time_of_day(time - day);
  memory_.Set(kLogDate, ToDate(day));
  // Hours, minutes and seconds take a byte each: 12:30:05 becomes 0x0C1E05.
  memory_.Set(kLogTime, static_cast<std::uint32_t>(time_of_day.hours().count() << 16 |
                                                   time_of_day.minutes().count() << 8 | time_of_day.seconds().count()));
  memory_.Set(kLogCause, cause);
  memory_.Set(kLogTimeStamp, static_cast<std::uint32_t>(time.time_since_epoch().count()));
  return ResponseCode::kSuccess;
}

Clock::milliseconds SimulatedDetector::GetTimeOnLink(std::size_t request_size,
                                                     const std::optional<HartAnswer>& answer) const {
  if (bits_per_second_ == 0) return {};
  // Delimiter, address, command, length and check byte stand around the data.
  constexpr std::size_t kFrame = 1 + 5 + 1 + 1 + 1;
  constexpr std::size_t kStatus = 2;
  constexpr std::size_t kBitsPerByte = 11;
  std::size_t bytes = memory_.Get(kRequestPreambles) + kFrame + request_size;
  if (answer) bytes += memory_.Get(kResponsePreambles) + kFrame + kStatus + answer->data.size();
  // Multiplies first, since the division drops fractions. An unanswered request with 5 preambles
  // and no data has 14 bytes and takes 128 ms at 1200 bits per second.
  return Clock::milliseconds(1000 * kBitsPerByte * bytes / static_cast<std::size_t>(bits_per_second_));
}

void SimulatedDetector::SetBusy(int requests) {
  const std::lock_guard state(state_);
  // Replaces what is left of an earlier count.
  busy_requests_ = requests;
}

void SimulatedDetector::SetAnswerDelay(Clock::milliseconds delay) {
  const std::lock_guard state(state_);
  answer_delay_ = delay;
}

void SimulatedDetector::SetGasPresent(bool is_present) {
  const std::lock_guard state(state_);
  gas_present_ = is_present;
}

void SimulatedDetector::SetWriteProtected(bool is_protected) {
  const std::lock_guard state(state_);
  memory_.Set(kWriteProtect, is_protected);
}

void SimulatedDetector::ChangeUnit() {
  constexpr std::uint32_t kPercent = 57, kPercentOfLimit = 161;
  const std::lock_guard state(state_);
  const bool was_volume = memory_.Get(kUnits[0]) == kPercent;
  // Counted like a change by command, so that others on the link learn of it.
  CountChange();
  memory_.Set(kUnits[0], was_volume ? kPercentOfLimit : kPercent);
  // 100 percent of the limit are 5 percent by volume, so a setpoint of 20 becomes 1, and 1 becomes
  // 20 again.
  for (const Item& item : {kSetpoint[0], kSetpoint[1], kSpan[0], kFullScale[0], Item(kMinimumSpan)}) {
    memory_.SetFloat(item, memory_.GetFloat(item) * (was_volume ? 20 : 0.05F));  // methane burns from 5 percent on
  }
}

bool SimulatedDetector::Measures(std::uint32_t sensor) {
  const std::lock_guard state(state_);
  // Does not update: a stage whose time has run out still counts until the next request. Waiting
  // on this method alone would never see a calibration end.
  return calibrations_[sensor].stage == 0;
}

void SimulatedDetector::SetDeviceId(std::uint32_t device_id) {
  const std::lock_guard state(state_);
  memory_.Set(kDeviceId, device_id);
}

void SimulatedDetector::SetIdentity(std::uint8_t manufacturer, std::uint8_t device_type, std::uint8_t device_revision) {
  const std::lock_guard state(state_);
  memory_.Set(kDeviceType, static_cast<std::uint32_t>(manufacturer << 8 | device_type));
  memory_.Set(kDeviceRevision, device_revision);
}

void SimulatedDetector::SetGone(bool is_gone) {
  const std::lock_guard state(state_);
  is_gone_ = is_gone;
}

void SimulatedDetector::SetLinkSpeed(int bits_per_second) {
  const std::lock_guard state(state_);
  bits_per_second_ = bits_per_second;
}

}  // namespace dtm
