#include "foundation/threads/LogicalThreadLock.h"

#include <stdexcept>

namespace dtm {

namespace Threading {

void CLogicalThreadLock::lock() {
  const auto caller = LogicalCall::Current();
  std::unique_lock guard(mutex_);
  const bool is_free = count_ == 0 && waiting_ == 0;
  const bool is_own = count_ > 0 && owner_.thread_id == caller.thread_id;
  if (!is_free && !is_own) {
    if (count_ > 0 && owner_.WaitsForThisThread()) {
      throw std::runtime_error("CLogicalThreadLock: The owner waits for this call!");
    }
    ++waiting_;
    guard.unlock();
    // All wait for the same event: a thread may wait here again in a call that it serves, and only that inner wait can
    // go on.
    Wait::For(handed_over_, Clock::kForever, Pump::kCalls);
    guard.lock();
    --waiting_;
  }
  if (count_++ == 0) owner_ = caller;
}

bool CLogicalThreadLock::IsWaitingForCaller() const {
  const std::lock_guard guard(mutex_);
  return count_ > 0 && owner_.WaitsForThisThread();
}

void CLogicalThreadLock::unlock() {
  const std::lock_guard guard(mutex_);
  if (--count_ == 0 && waiting_ > 0) handed_over_.Set();
}

}  // namespace Threading

}  // namespace dtm
