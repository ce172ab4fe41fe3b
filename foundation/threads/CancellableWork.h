#pragma once

#include <functional>

#include "platform/Clock.h"

namespace dtm {

// What the present thread does, as long as the object lives, for a user who can cancel it. Then he does not wait for a
// channel that stays silent: once the work is cancelled, whoever waits in it for an answer gives up after a few seconds
// of silence, and every later exchange in it fails at once. Belongs to work that is inside another one's, too.
class CCancellableWork {
 public:
  // The function is asked on this thread, about once a second, while an answer is owed.
  explicit CCancellableWork(std::function<bool()> is_cancelled);
  CCancellableWork(const CCancellableWork&) = delete;
  CCancellableWork& operator=(const CCancellableWork&) = delete;
  ~CCancellableWork();

  // For the wait: whether the work of this thread gives up an answer that has been owed for this long.
  static bool GivesUp(Clock::milliseconds silence);

 private:
  const std::function<bool()> is_cancelled_;
  CCancellableWork* const outer_;
  bool has_given_up_ = false;
};

}  // namespace dtm
