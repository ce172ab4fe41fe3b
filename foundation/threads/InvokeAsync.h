#pragma once

#include <cstdint>
#include <functional>

#include "platform/Clock.h"

namespace dtm {

// An urgent function also gets the thread that otherwise waits for new ones.
enum class Urgency : std::uint8_t { kNormal, kUrgent };

// Runs the function on another thread, which is an apartment meanwhile, and returns at once. What the function raises
// is logged. Functions that have to wait for a thread, since no new one can be started, get one in their order.
void InvokeAsync(std::function<void()> function, Clock::milliseconds delay = {}, Urgency urgency = Urgency::kNormal);

// Keeps threads ready as long as it lives: InvokeAsync then works also while no new thread can be started. Should all
// threads be at work meanwhile, the next function waits until one of them returns, or InvokeAsync is called again.
// Raises std::system_error when there is no thread to begin with.
class CReadyThreads {
 public:
  CReadyThreads();
  CReadyThreads(const CReadyThreads&) = delete;
  CReadyThreads& operator=(const CReadyThreads&) = delete;
  ~CReadyThreads();
};

}  // namespace dtm
