#pragma once

#include <chrono>

namespace dtm {

// The one clock under all times, pauses, limits of waits and timers.
namespace Clock {

using std::chrono::milliseconds;

constexpr milliseconds kForever = milliseconds::max();

// The time of day.
std::chrono::system_clock::time_point Now();
// Runs on evenly, whatever happens to the time of day.
milliseconds Elapsed();
void Sleep(milliseconds duration);

// When a wait that begins now has to end, for waits of the standard library.
std::chrono::steady_clock::time_point Deadline(milliseconds timeout);

// Lets time pass faster from now on: a test need not sit through a pause. Set it while no other thread uses the clock.
void SetSpeed(double times);

}  // namespace Clock

// A point in time as the calendar and the clock on the wall show it.
struct CalendarTime {
  int year;
  int month;
  int day;
  int hour;
  int minute;
  int second;
  int millisecond;
  int utc_offset_minutes;  // how far this clock is ahead of UTC
};
CalendarTime ToLocalTime(std::chrono::system_clock::time_point time);

}  // namespace dtm
