#pragma once

#include <array>
#include <chrono>
#include <deque>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "frame/DetectorMemory.h"
#include "frame/IHartDevice.h"
#include "platform/Clock.h"

namespace dtm {

// A gas detector with two sensors at the end of a link, for tests and for trying the DTM. It keeps what is written, its
// readings move with the clock, and its alarms, logs and calibrations follow. Safe to use from any thread; the link
// carries one request at a time.
class SimulatedDetector : public IHartDevice {
 public:
  SimulatedDetector();

  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override;

  // Refuses the next requests as busy. Identity, readings and status are answered all the same.
  void SetBusy(int requests);
  void SetAnswerDelay(Clock::milliseconds delay);
  // Lets gas reach both sensors: they read 75, which is above the initial alarm setpoints.
  void SetGasPresent(bool is_present);
  void SetWriteProtected(bool is_protected);
  // Changes the unit of the first sensor, as somebody can do at the detector's panel: from percent of the explosive
  // limit to percent by volume, or back.
  void ChangeUnit();
  // Whether the sensor, 0 or 1, is in no calibration. The mode that the detector tells to others follows 2 s later.
  bool Measures(std::uint32_t sensor);
  // The id tells this detector from others of its type.
  void SetDeviceId(std::uint32_t device_id);
  void SetIdentity(std::uint8_t manufacturer, std::uint8_t device_type, std::uint8_t device_revision);
  // A detector that is gone gives no answers.
  void SetGone(bool is_gone);
  // Lets each telegram take the time that its bytes need at this speed. With 0, the initial speed, telegrams take no
  // time.
  void SetLinkSpeed(int bits_per_second);

 private:
  struct Calibration {
    std::uint32_t stage = 0;
    Clock::milliseconds begun = {};
    std::uint32_t earlier_stage = 0;  // the detector still tells this stage for a while
  };
  struct Statistics {
    float lowest = 0;
    float highest = 0;
    double sum = 0;
    int count = 0;
  };
  struct LogEntry {
    std::chrono::sys_seconds time;
    std::uint32_t cause;
  };
  enum LogType : std::uint32_t { kAlarmLog, kWarningLog, kMaintenanceLog, kCalibrationLog, kFaultLog, kRestartLog };

  using Time = std::chrono::sys_time<Clock::milliseconds>;

  std::optional<HartAnswer> Answer(std::uint16_t command, std::span<const std::uint8_t> data);
  Wire::ResponseCode Execute(std::uint16_t command, std::span<const std::uint8_t> data,
                             std::vector<std::uint8_t>& answer);
  Wire::ResponseCode Act(std::uint16_t command, std::span<const std::uint8_t> data);
  void CountChange();
  Wire::ResponseCode ClearConfigurationChanged(std::span<const std::uint8_t> counter);
  void Restart();
  void ResetDatasheets(std::uint32_t datasheet);
  std::uint8_t GetDeviceStatus() const;
  Clock::milliseconds GetTimeOnLink(std::size_t request_size, const std::optional<HartAnswer>& answer) const;

  // Updates all values in the memory that change by themselves.
  void Update();
  float Measure(std::uint32_t sensor) const;
  void UpdateReading(std::uint32_t sensor);
  void UpdateAlarms();

  void AdvanceCalibration(std::uint32_t sensor, Clock::milliseconds at);
  void EnterStage(std::uint32_t sensor, std::uint32_t stage, Clock::milliseconds at);
  void StopCalibration(std::uint32_t sensor, Clock::milliseconds at = Clock::Elapsed());

  Time Now() const;
  void SetClock();
  void UpdateClock();
  void Log(LogType type, std::uint32_t cause);
  Wire::ResponseCode ReadLog();

  std::mutex link_;   // held while a telegram travels
  std::mutex state_;  // guards everything below
  Wire::DetectorMemory memory_;
  std::array<Calibration, 2> calibrations_;
  std::array<Statistics, 2> statistics_;
  std::array<std::deque<LogEntry>, 6> logs_;  // newest first
  Time clock_set_to_;
  Clock::milliseconds clock_set_at_;
  std::uint32_t alarms_ = 0;        // a bit for each setpoint that is reached
  std::uint32_t acknowledged_ = 0;  // the alarms whose relay has been released
  bool is_status_known_ = false;    // somebody has sent the additional status back, as it still is
  bool configuration_changed_ = false;
  bool cold_start_ = false;

  int busy_requests_ = 0;
  Clock::milliseconds answer_delay_ = {};
  bool gas_present_ = false;
  bool is_gone_ = false;
  int bits_per_second_ = 0;
};

}  // namespace dtm
