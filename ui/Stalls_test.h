#pragma once

#include <atomic>
#include <thread>

#include "platform/Clock.h"

namespace dtm {

// Notices when the computer has no time for this process: what should take a moment takes many.
class Stalls {
 public:
  // Only stalls that last longer than `shortest` count.
  explicit Stalls(Clock::milliseconds shortest)
      : thread_([this, shortest] {
          while (!is_over_) {
            const auto before = Clock::Elapsed();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            if (Clock::Elapsed() - before > shortest) last_ = Clock::Elapsed();
          }
        }) {}
  ~Stalls() {
    is_over_ = true;
    thread_.join();
  }
  bool WereThereSince(Clock::milliseconds time) const { return last_.load() >= time; }

 private:
  std::atomic<bool> is_over_ = false;
  std::atomic<Clock::milliseconds> last_{Clock::milliseconds(-1)};
  std::thread thread_;
};

}  // namespace dtm
