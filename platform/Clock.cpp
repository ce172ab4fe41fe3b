/*
 * Computes the program's time as the real time plus an offset. Gained works out the part that
 * comes from a changed speed; Now and ElapsedWithSleep add the simulated sleep, which Elapsed
 * leaves out, and only Now adds the shift of the day. Deadline goes the other way and turns a
 * duration of this clock into real time.
 */
#include "platform/Clock.h"

#include <algorithm>
#include <atomic>
#include <ctime>
#include <thread>

namespace dtm {

namespace {

using Real = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

// Only a test changes these.
std::atomic<double> speed = 1;
// The epoch does as a start, because at speed 1 the time since then is multiplied by zero.
std::atomic<Real::time_point> speed_since = Real::time_point();
std::atomic<Real::duration> gained_before = Real::duration();
std::atomic<Real::duration> slept = Real::duration();
std::atomic<Real::duration> shift_of_day = Real::duration();

// How far the clock is ahead of the real one.
Real::duration Gained(Real::time_point now) {
  // At speed 20, 3 real seconds gain 57, so that the clock moves on by 60.
  const Seconds since = now - speed_since.load();
  return gained_before.load() + std::chrono::duration_cast<Real::duration>(since * (speed - 1));
}

}  // namespace

namespace Clock {

std::chrono::system_clock::time_point Now() {
  return std::chrono::system_clock::now() + Gained(Real::now()) + slept.load() + shift_of_day.load();
}

milliseconds Elapsed() {
  const auto now = Real::now();
  return std::chrono::duration_cast<milliseconds>(now.time_since_epoch() + Gained(now));
}

milliseconds ElapsedWithSleep() {
  std::timespec now = {};
  // Unlike steady_clock on Linux, this clock counts the time that the computer sleeps.
  clock_gettime(CLOCK_BOOTTIME, &now);
  const auto real = std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec);
  return std::chrono::duration_cast<milliseconds>(real + Gained(Real::now()) + slept.load());
}

void Sleep(milliseconds duration) { std::this_thread::sleep_until(Deadline(duration)); }

Real::time_point Deadline(milliseconds timeout) {
  // Without this limit, kForever would overflow when converted to nanoseconds and added to the
  // present. At speed 20, a timeout of 500 ms ends after 25 real ones.
  constexpr Seconds kLongest = std::chrono::years(100);
  return Real::now() + std::chrono::duration_cast<Real::duration>(std::min(Seconds(timeout) / speed.load(), kLongest));
}

void SetSpeed(double times) {
  const auto now = Real::now();
  // Must come first: Gained still needs the old speed and its start. This keeps the clock from
  // jumping when the speed changes.
  gained_before = Gained(now);
  speed_since = now;
  speed = times;
}

void Suspend(milliseconds duration) { slept = slept.load() + duration; }

void ShiftTimeOfDay(milliseconds shift) { shift_of_day = shift_of_day.load() + shift; }

}  // namespace Clock

CalendarTime ToLocalTime(std::chrono::system_clock::time_point time) {
  const std::time_t seconds = std::chrono::system_clock::to_time_t(time);
  std::tm local = {};
  localtime_r(&seconds, &local);
  const auto since_epoch = std::chrono::duration_cast<std::chrono::milliseconds>(time.time_since_epoch()).count();
  // The C library counts years from 1900, months from 0 and the offset in seconds: 7200 becomes
  // 120 minutes.
  return {local.tm_year + 1900,
          local.tm_mon + 1,
          local.tm_mday,
          local.tm_hour,
          local.tm_min,
          local.tm_sec,
          static_cast<int>(since_epoch % 1000),
          static_cast<int>(local.tm_gmtoff / 60)};
}

}  // namespace dtm
