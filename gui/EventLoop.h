#pragma once

#include <memory>

#include "platform/com/Waits.h"

namespace dtm {

// Joins the event loop of a thread with windows with the thread's apartment: calls and messages are served while
// windows are open, also behind a dialog, and while the thread waits, windows repaint and timers go on. What the user
// does meanwhile comes when the wait is over. Needs the application object and the apartment, and ends before both.
class CEventLoop : public HostLoop {
 public:
  CEventLoop();
  ~CEventLoop() override;

  void WakeUp() override;
  void Run(Clock::milliseconds at_most) override;

 private:
  struct Watches;

  void Serve();

  const int wake_up_;
  std::unique_ptr<Watches> watches_;
};

}  // namespace dtm
