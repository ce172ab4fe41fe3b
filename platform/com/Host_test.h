#pragma once

#include <algorithm>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <utility>

#include "platform/com/Apartment.h"

namespace dtm {

// A host with the plainest event loop: it serves the apartment when it is woken, and has one timer.
class TestHost : public HostLoop {
 public:
  explicit TestHost(Clock::milliseconds interval = std::chrono::hours(1), std::function<void()> on_timer = {})
      : interval_(interval), on_timer_(std::move(on_timer)) {
    Apartment::Current()->SetHost(this);
  }
  ~TestHost() override { Apartment::Current()->SetHost(nullptr); }

  void WakeUp() override {
    const std::lock_guard lock(mutex_);
    is_woken_ = true;
    changed_.notify_one();
  }

  void Run(Clock::milliseconds at_most) override {
    ++runs;
    const auto end = std::chrono::steady_clock::now() + at_most;
    for (bool is_woken = false; !is_woken;) {
      is_woken = SleepUntil(std::min(end, next_));
      const auto now = std::chrono::steady_clock::now();
      if (now >= next_) {
        next_ += interval_;
        if (on_timer_) on_timer_();
      } else if (!is_woken && now >= end) {
        return;
      }
    }
    Apartment::PumpMessages();
  }

  // Returns true when the host was woken since the last call.
  bool SleepUntil(std::chrono::steady_clock::time_point time) {
    std::unique_lock lock(mutex_);
    changed_.wait_until(lock, time, [this] { return is_woken_; });
    return std::exchange(is_woken_, false);
  }

  int runs = 0;

 private:
  const Clock::milliseconds interval_;
  const std::function<void()> on_timer_;
  std::chrono::steady_clock::time_point next_ = std::chrono::steady_clock::now() + interval_;
  std::mutex mutex_;
  std::condition_variable changed_;
  bool is_woken_ = false;
};

}  // namespace dtm
