#pragma once

#include <memory>

#include "platform/com/Waits.h"

namespace dtm {

// Connects the event loop of a thread with windows to the thread's apartment. Calls and messages are served while
// windows are open, also behind a dialog. While the thread waits, windows repaint and timers go on, but the user's
// input is handled only after the wait. The object needs the QApplication and the apartment, and must end before both.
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
