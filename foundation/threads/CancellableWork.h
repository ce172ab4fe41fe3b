#pragma once

#include <functional>

#include "platform/Clock.h"

namespace dtm {

// Marks what the calling thread does, as long as the object lives, as work that a user can cancel. The user then need
// not wait for a silent channel: in cancelled work, a wait for an answer gives up after a few seconds of silence, and
// every later exchange fails at once. This also holds for cancellable work inside cancelled work.
class CCancellableWork {
 public:
  // `is_cancelled` is called on this thread, about once a second, when an answer has been missing for a few seconds.
  explicit CCancellableWork(std::function<bool()> is_cancelled);
  CCancellableWork(const CCancellableWork&) = delete;
  CCancellableWork& operator=(const CCancellableWork&) = delete;
  ~CCancellableWork();

  // For a wait: whether this thread's work gives up an answer that is overdue for this long.
  static bool GivesUp(Clock::milliseconds silence);

 private:
  const std::function<bool()> is_cancelled_;
  CCancellableWork* const outer_;
  bool has_given_up_ = false;
};

}  // namespace dtm
