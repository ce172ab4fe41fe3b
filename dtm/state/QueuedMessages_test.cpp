/*
 * Checks which calls the frame gets, and in what order, while its user leaves a dialog open. Show
 * makes one call block until the answer is set, so that a test can signal more behind it;
 * FinishAndTake then lets messages and other events run out and yields what the frame has
 * recorded.
 */
#include "dtm/state/QueuedMessages.h"

#include <gmock/gmock.h>

#include "dtm/state/FrameStandIn_test.h"

namespace dtm {

namespace {

using testing::ElementsAre;

// A frame whose user looks at a first message or progress, and is away.
class QueuedMessages : public testing::Test {
 protected:
  void Show(const std::string& line) {
    frame_->on[line] = [dialog = dialog_] {
      dialog->is_open.Set();
      Wait::For(dialog->answer, Clock::kForever);
    };
  }
  std::vector<std::string> FinishAndTake() {
    messages_.Finish();
    events_.Finish(Clock::kForever);
    return frame_->Take();
  }

  const std::shared_ptr<FrameStandIn> frame_ = std::make_shared<FrameStandIn>();
  CEventQueue events_;
  CQueuedMessages messages_{frame_, events_};
  struct Dialog {
    Event is_open{Event::Reset::kManual};
    Event answer{Event::Reset::kManual};
  };
  const std::shared_ptr<Dialog> dialog_ = std::make_shared<Dialog>();  // may close after the test
};

}  // namespace

TEST_F(QueuedMessages, TellNothingTwiceThatTheUserHasStillToRead) {
  Show("error: a");
  messages_.SignalError(u"a");
  Wait::For(dialog_->is_open, Clock::kForever);
  // The second b moves behind c, and a is dropped because it is still shown, so c, b remain.
  for (const auto* text : {u"b", u"c", u"b", u"a"}) messages_.SignalError(text);
  dialog_->answer.Set();
  EXPECT_THAT(FinishAndTake(), ElementsAre("error: a", "error: c", "error: b"));
  messages_.SignalError(u"a");
  EXPECT_THAT(FinishAndTake(), ElementsAre("error: a")) << "it is news again";
}

TEST_F(QueuedMessages, ComeTogetherAtTheEndBeforeOtherEvents) {
  Show("error: a");
  messages_.SignalError(u"a");
  Wait::For(dialog_->is_open, Clock::kForever);
  for (const auto* text : {u"b", u"c"}) messages_.SignalError(text);
  messages_.SendRest();
  events_.Push([this] { frame_->SignalFunctionChanged(); });
  // Returns with the first dialog still open: neither the joined rest nor the function event waits
  // for its answer.
  events_.Finish(Clock::kForever);
  dialog_->answer.Set();
  EXPECT_THAT(FinishAndTake(), ElementsAre("error: a", "error: b\nc", "functions changed"));
}

TEST_F(QueuedMessages, EndTheProgressThatTheFrameStillShows) {
  Show("progress 1");
  // Only the end of the progress closes the dialog of progress 1. If the end waited for that
  // dialog without limit, the test would hang.
  frame_->on["progress 100 is over"] = [this] { dialog_->answer.Set(); };
  messages_.SignalProgress(u"", 1, true);
  Wait::For(dialog_->is_open, Clock::kForever);
  // Neither reaches the frame: 3 replaces 2, and the end discards 3 while the first call still
  // blocks the queue.
  for (const std::uint16_t percent : {std::uint16_t{2}, std::uint16_t{3}}) messages_.SignalProgress(u"", percent, true);
  messages_.SignalProgress(u"", 100, false);
  events_.Push([this] { frame_->SignalFunctionChanged(); });
  EXPECT_THAT(FinishAndTake(), ElementsAre("progress 1", "progress 100 is over", "functions changed"));
}

}  // namespace dtm
