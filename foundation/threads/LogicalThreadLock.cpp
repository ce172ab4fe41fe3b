/*
 * Grants the lock through a stack of entries and a list of waiting turns, both guarded by the lock
 * of Waitable. lock() queues a Turn and waits on it until the Turn has pushed an entry or is
 * refused. unlock() pops the newest entry and wakes the turns, which then test again.
 */
#include "foundation/threads/LogicalThreadLock.h"

#include <algorithm>
#include <stdexcept>

namespace dtm {

namespace Threading {

// A caller's wait for the lock. It is over when the caller has the lock, or learns that the lock is refused.
class CLogicalThreadLock::Turn : public Waitable {
 public:
  explicit Turn(CLogicalThreadLock& lock) : lock_(lock) {
    const std::lock_guard guard(Lock());
    lock_.turns_.push_back(this);
  }
  ~Turn() override {
    const std::lock_guard guard(Lock());
    std::erase(lock_.turns_, this);
  }

  bool IsRefused() const { return is_refused_; }
  using Waitable::Lock;
  using Waitable::Wake;

 private:
  bool IsReady() const override { return lock_.entries_.empty() ? IsNext() : IsOwner() || IsWaitedFor(); }
  void Take() override {
    // While the lock is held, only the owner's chain and callers that the owner waits for get
    // here. The latter would wait forever, so they are refused unless the newest entry is open.
    is_refused_ = !lock_.entries_.empty() && !IsOwner() && !lock_.entries_.back().is_open;
    if (!is_refused_) lock_.entries_.push_back({caller_});
  }
  bool IsNext() const {
    // This turn stays in the list while it waits, so the search always finds one.
    return *std::ranges::find_if(lock_.turns_, [&](auto* turn) { return turn == this || turn->HasSleeper(); }) == this;
  }
  bool IsOwner() const { return lock_.entries_.back().owner.thread_id == caller_.thread_id; }
  bool IsWaitedFor() const { return lock_.entries_.back().owner.WaitsForThisThread(); }

  CLogicalThreadLock& lock_;
  const LogicalCall caller_ = LogicalCall::Current();
  bool is_refused_ = false;
};

void CLogicalThreadLock::lock() {
  Turn turn(*this);
  Wait::For(turn, Clock::kForever, Pump::kCalls);
  // A refused turn has pushed no entry, so there is nothing to unlock.
  if (turn.IsRefused()) throw std::runtime_error("CLogicalThreadLock: The owner waits for this call!");
}

void CLogicalThreadLock::SetOpen(bool is_open) {
  const std::lock_guard guard(Turn::Lock());
  entries_.back().is_open = is_open;
}

void CLogicalThreadLock::unlock() {
  const std::lock_guard guard(Turn::Lock());
  entries_.pop_back();
  for (auto* turn : turns_) turn->Wake();
}

}  // namespace Threading

}  // namespace dtm
