#pragma once

#include <cstdint>
#include <deque>
#include <mutex>

namespace Threading {

// A lock that belongs to a chain of calls, not to a thread: a call that comes back to its owner, on whatever thread,
// enters it again. Who waits serves such calls meanwhile. Threads get it in the order in which they asked. For
// std::lock_guard.
class CLogicalThreadLock {
 public:
  void lock();
  void unlock();

 private:
  struct Waiter;

  std::mutex mutex_;
  std::uint64_t owner_ = 0;
  std::uint32_t count_ = 0;
  std::deque<Waiter*> waiters_;
};

}  // namespace Threading
