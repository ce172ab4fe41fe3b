/*
 * Gives the lock to a logical thread id and counts its entries; the last unlock hands it to the
 * longest waiter.
 */
#include "foundation/LogicalThreadLock.h"

#include "platform/Apartment.h"
#include "platform/Waits.h"

namespace Threading {

struct CLogicalThreadLock::Waiter {
  std::uint64_t id;
  Event is_owner{Event::Reset::kManual};
};

void CLogicalThreadLock::lock() {
  Waiter waiter{GetLogicalThreadId()};
  {
    const std::lock_guard guard(mutex_);
    if (count_ == 0 || owner_ == waiter.id) {
      owner_ = waiter.id;
      ++count_;
      return;
    }
    waiters_.push_back(&waiter);
  }
  Wait::For(waiter.is_owner, Clock::kForever, Pump::kCalls);
}

void CLogicalThreadLock::unlock() {
  const std::lock_guard guard(mutex_);
  if (--count_ > 0 || waiters_.empty()) return;
  Waiter* next = waiters_.front();
  waiters_.pop_front();
  // The waiter is made owner before it wakes, so that no newcomer finds the lock free in between.
  owner_ = next->id;
  count_ = 1;
  next->is_owner.Set();
}

}  // namespace Threading
