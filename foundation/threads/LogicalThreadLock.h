#pragma once

#include <vector>

#include "platform/com/Apartment.h"

namespace dtm {

namespace Threading {

// A lock that belongs to a chain of calls, not to a thread: another call of the chain that owns the lock, on whatever
// thread, enters it again. A thread that waits for the lock serves calls meanwhile. Use it with std::lock_guard.
class CLogicalThreadLock {
 public:
  // Made by the owner of the lock for a call to outside code, while nothing that the lock guards is half-changed. As
  // long as the object lives, work that interrupts the call, such as a message, may enter the lock as well. All others
  // wait.
  class Opening {
   public:
    explicit Opening(CLogicalThreadLock& lock) : lock_(lock) { lock_.SetOpen(true); }
    Opening(const Opening&) = delete;
    Opening& operator=(const Opening&) = delete;
    ~Opening() { lock_.SetOpen(false); }

   private:
    CLogicalThreadLock& lock_;
  };

  // Callers get the lock in the order in which they asked for it. A caller whose thread is just serving a call can't
  // take the lock, and is passed over. Raises an error when the owner can't go on before the caller returns, unless the
  // owner has opened the lock.
  void lock();
  void unlock();

 private:
  struct Entry {
    LogicalCall owner;
    bool is_open = false;
  };
  class Turn;
  void SetOpen(bool is_open);

  // Guarded by the lock of Waitable.
  std::vector<Entry> entries_;  // an owner goes on when those after it have left
  std::vector<Turn*> turns_;    // the callers that ask for the lock, in their order
};

}  // namespace Threading

}  // namespace dtm
