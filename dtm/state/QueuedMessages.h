#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "dtm/state/EventQueue.h"
#include "dtm/state/IFrame.h"

namespace dtm {

// Brings the frame messages and progress, which it may show in dialogs. Nobody waits for the user of such a dialog, and
// no other event of the frame does. Safe to use from any thread.
class CQueuedMessages : public IDTMNotification {
 public:
  // `events` are the frame's other events.
  CQueuedMessages(std::shared_ptr<IFrame> frame, CEventQueue events)
      : frame_(std::move(frame)), events_(std::move(events)) {}

  // The frame gets one message after another. A text that still waits moves to the end instead of coming twice, and one
  // that the user is just reading does not come again.
  void SignalError(std::u16string_view text) override;
  // Only the newest progress waits. The last one, with `show` false, reaches the frame also while the frame still shows
  // an earlier one. No earlier one follows, and events that are queued later come after it.
  void SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) override;
  // Tells this frame, which may outlive the DTM, that the progress is over.
  void EndProgress(const std::shared_ptr<IFrame>& frame, std::u16string_view text, std::uint16_t percent = 100);
  // Waits until the user has read all messages, or for `at_most`, and serves the thread's own messages meanwhile.
  void Finish(Clock::milliseconds at_most = Clock::kForever) const { texts_.Finish(at_most, Pump::kMessages); }
  // For the end of the DTM: sends all messages that still wait as one.
  void SendRest();

 private:
  // Shared with the events.
  struct Waiting {
    std::mutex mutex;  // guards the rest; never held while the frame is called
    std::deque<std::u16string> texts;
    std::optional<std::u16string> shown;  // to the user, who has not answered yet
    std::optional<std::pair<std::u16string, std::uint16_t>> progress;
  };
  static void BringText(IFrame& frame, Waiting& waiting);
  static void BringProgress(IFrame& frame, Waiting& waiting);

  const std::shared_ptr<IFrame> frame_;
  const std::shared_ptr<Waiting> waiting_ = std::make_shared<Waiting>();
  CEventQueue events_;
  CEventQueue texts_;
  CEventQueue progress_;
};

}  // namespace dtm
