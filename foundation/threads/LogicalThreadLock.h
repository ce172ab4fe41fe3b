#pragma once

#include <cstdint>
#include <mutex>

#include "platform/com/Apartment.h"

namespace dtm {

namespace Threading {

// A lock that belongs to a chain of calls, not to a thread: a call that comes back to its owner, on whatever thread,
// enters it again. Who waits serves calls meanwhile. Nobody overtakes those who wait already. For std::lock_guard.
class CLogicalThreadLock {
 public:
  // Raises an error when the owner can't go on before the caller returns.
  void lock();
  void unlock();
  // Whether the owner can't go on before the caller returns.
  bool IsWaitingForCaller() const;

 private:
  mutable std::mutex mutex_;  // guards the numbers below, and is never held during a wait
  LogicalCall owner_;
  std::uint32_t count_ = 0;
  std::uint32_t waiting_ = 0;
  Event handed_over_{Event::Reset::kAutomatic};
};

}  // namespace Threading

}  // namespace dtm
