#include "platform/Clock.h"

#include <atomic>
#include <ctime>
#include <thread>

namespace {

using Real = std::chrono::steady_clock;

const Real::time_point real_start = Real::now();
const auto day_start = std::chrono::system_clock::now();
std::atomic<double> speed = 1;

}  // namespace

namespace Clock {

std::chrono::system_clock::time_point Now() {
  const auto passed = std::chrono::duration<double>(Real::now() - real_start) * speed.load();
  return day_start + std::chrono::duration_cast<std::chrono::system_clock::duration>(passed);
}

milliseconds Elapsed() {
  return std::chrono::duration_cast<milliseconds>(std::chrono::duration<double>(Real::now() - real_start) *
                                                  speed.load());
}

void Sleep(milliseconds duration) { std::this_thread::sleep_until(Deadline(duration)); }

Real::time_point Deadline(milliseconds timeout) {
  constexpr milliseconds kLongest = std::chrono::hours(24 * 365);
  const auto limit = timeout < kLongest ? timeout : kLongest;
  return Real::now() + std::chrono::duration_cast<Real::duration>(std::chrono::duration<double>(limit) / speed.load());
}

void SetSpeed(double times) { speed = times; }

}  // namespace Clock

CalendarTime ToLocalTime(std::chrono::system_clock::time_point time) {
  const std::time_t seconds = std::chrono::system_clock::to_time_t(time);
  std::tm local = {};
  localtime_r(&seconds, &local);
  const auto since_epoch = std::chrono::duration_cast<std::chrono::milliseconds>(time.time_since_epoch()).count();
  return {local.tm_year + 1900,
          local.tm_mon + 1,
          local.tm_mday,
          local.tm_hour,
          local.tm_min,
          local.tm_sec,
          static_cast<int>(since_epoch % 1000)};
}
