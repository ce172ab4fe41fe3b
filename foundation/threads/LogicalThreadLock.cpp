#include "foundation/threads/LogicalThreadLock.h"

#include <algorithm>
#include <stdexcept>

namespace dtm {

namespace Threading {

void CLogicalThreadLock::lock() {
  const auto caller = LogicalCall::Current();
  std::unique_lock guard(mutex_);
  while (!MayEnter(caller)) {
    Event left(Event::Reset::kManual);
    const auto place = waiting_.insert(waiting_.end(), &left);
    guard.unlock();
    Wait::For(left, Clock::kForever, Pump::kCalls);
    guard.lock();
    waiting_.erase(place);
  }
  entries_.push_back({caller});
}

bool CLogicalThreadLock::MayEnter(const LogicalCall& caller) const {
  if (entries_.empty()) return true;
  const auto& last = entries_.back();
  if (last.owner.thread_id == caller.thread_id) return true;
  if (!last.owner.WaitsForThisThread()) return false;
  if (!last.is_open) throw std::runtime_error("CLogicalThreadLock: The owner waits for this call!");
  return true;
}

void CLogicalThreadLock::SetOpen(bool is_open) {
  const std::lock_guard guard(mutex_);
  entries_.back().is_open = is_open;
}

bool CLogicalThreadLock::IsWaitingForCaller() const {
  const std::lock_guard guard(mutex_);
  return std::ranges::any_of(entries_, [](const auto& entry) { return entry.owner.WaitsForThisThread(); });
}

void CLogicalThreadLock::unlock() {
  const std::lock_guard guard(mutex_);
  entries_.pop_back();
  for (auto* left : waiting_) left->Set();
}

}  // namespace Threading

}  // namespace dtm
