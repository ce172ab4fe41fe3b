#pragma once

#include <memory>
#include <string>
#include <utility>

#include "dtm/state/EventQueue.h"
#include "dtm/state/IFrame.h"

namespace dtm {

// Brings the worker's messages to the frame. The worker does not wait for an error message: a frame may show it in a
// dialog, and behind that dialog, alarms must still show. Safe to use from any thread.
class CQueuedMessages : public IDTMNotification {
 public:
  // The queue must live as long as this object.
  CQueuedMessages(std::shared_ptr<IFrame> frame, CEventQueue& events) : frame_(std::move(frame)), events_(events) {}

  void SignalError(std::u16string_view text) override {
    events_.Push([frame = frame_, text = std::u16string(text)] { frame->SignalError(text); });
  }
  void SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) override {
    frame_->SignalProgress(text, percent, show);
  }

 private:
  const std::shared_ptr<IFrame> frame_;
  CEventQueue& events_;
};

}  // namespace dtm
