#pragma once

#include <memory>
#include <string_view>
#include <utility>

#include "dtm/state/EventQueue.h"
#include "dtm/state/IFrame.h"

namespace dtm {

// All that the DTM tells the frame without waiting for it. What was told first reaches the frame first. The frame may
// show any event in a dialog, whose user may be away: after a second, the next event comes as soon as the frame serves
// its calls. So an event makes a single call to the frame, and nothing before it takes long: otherwise, the next event
// could pass it.
class CFrameEvents : public CEventQueue, public IDTMNotification {
 public:
  explicit CFrameEvents(std::shared_ptr<IFrame> frame);

  // The user reads one message after another. A text that still waits moves to the end instead of coming twice, and one
  // that the user is just reading does not come again.
  void SignalError(std::u16string_view text) override;
  // Only the newest progress waits, until the frame has taken the one before. With `show` false, the progress is over:
  // the frame hears that also while it still shows the progress.
  void SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) override;
  // Tells this frame, which may outlive the DTM, that the progress is over.
  void EndProgress(std::shared_ptr<IFrame> frame, std::u16string_view text, std::uint16_t percent = 100);
  // For calls that need the data set: they may take long, and only one at a time can go on.
  void PushForDataSet(std::function<void()> call);
  // For the end of the DTM: the messages that still wait come as one, and this event is the last.
  void PushLast(std::function<void()> event);

 private:
  const std::shared_ptr<IFrame> frame_;
};

}  // namespace dtm
