#pragma once

#include <chrono>

namespace dtm {

// The only clock of the system: all times, pauses, timeouts and timers depend on it.
namespace Clock {

using std::chrono::milliseconds;

constexpr milliseconds kForever = milliseconds::max();

// The time of day.
std::chrono::system_clock::time_point Now();
// The time since a fixed moment. It runs evenly, also when somebody sets the time of day. While the computer sleeps, it
// stands still: no wait ends for that.
milliseconds Elapsed();
// The same, but it goes on while the computer sleeps. For the age of what may have changed meanwhile.
milliseconds ElapsedWithSleep();
void Sleep(milliseconds duration);

// When a wait that begins now must end. For the wait functions of the standard library.
std::chrono::steady_clock::time_point Deadline(milliseconds timeout);

// For tests: lets time pass faster from now on, so that no pause takes long. Call it while no other thread uses the
// clock.
void SetSpeed(double times);
// For tests: the computer has slept for this long.
void Suspend(milliseconds duration);
// For tests: somebody sets the time of day forward, or back.
void ShiftTimeOfDay(milliseconds shift);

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
  int utc_offset_minutes;  // how far local time is ahead of UTC
};
CalendarTime ToLocalTime(std::chrono::system_clock::time_point time);

}  // namespace dtm
