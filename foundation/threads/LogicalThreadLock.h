#pragma once

#include <vector>

#include "platform/com/Apartment.h"

namespace dtm {

namespace Threading {

// A lock that belongs to a chain of calls, not to a thread: a call that comes back to its owner, on whatever thread,
// enters it again. Who waits serves calls meanwhile. For std::lock_guard.
class CLogicalThreadLock {
 public:
  // While it lives, the owner of the lock calls somebody outside, and nothing that the lock guards is half-changed.
  // What interrupts that call, such as a message, may then enter as well; all others wait.
  class Opening {
   public:
    explicit Opening(CLogicalThreadLock& lock) : lock_(lock) { lock_.SetOpen(true); }
    Opening(const Opening&) = delete;
    Opening& operator=(const Opening&) = delete;
    ~Opening() { lock_.SetOpen(false); }

   private:
    CLogicalThreadLock& lock_;
  };

  // Nobody overtakes those who wait longer, unless their threads are just serving a call: the lock is kept for nobody
  // who can't take it. Raises an error when the owner can't go on before the caller returns, but for such an opening.
  void lock();
  void unlock();
  // Whether the lock does not get free before the caller returns.
  bool IsWaitingForCaller() const;

 private:
  struct Entry {
    LogicalCall owner;
    bool is_open = false;
  };
  class Turn;
  void SetOpen(bool is_open);

  // Guarded by the lock of Waitable.
  std::vector<Entry> entries_;  // each one goes on when those after it have left
  std::vector<Turn*> turns_;    // of those who ask for the lock, in their order
};

}  // namespace Threading

}  // namespace dtm
