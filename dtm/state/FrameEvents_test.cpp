#include "dtm/state/FrameEvents.h"

#include <gmock/gmock.h>

#include "dtm/state/FrameStandIn_test.h"
#include "platform/com/Waits.h"

namespace dtm {

namespace {

using testing::ElementsAre;

// A frame whose user looks at a first message or progress, and is away.
class FrameEvents : public testing::Test {
 protected:
  // The frame shows this line in a dialog, until the user answers.
  void Show(const std::string& line, const std::function<void()>& tell) {
    frame_->on[line] = [dialog = dialog_] {
      dialog->is_open.Set();
      Wait::For(dialog->answer, Clock::kForever);
    };
    tell();
    Wait::For(dialog_->is_open, Clock::kForever);
  }
  // Returns what the frame has heard when it has heard this line.
  std::vector<std::string> HearUntil(const std::string& line) {
    std::vector<std::string> heard;
    while (heard.empty() || heard.back() != line) {
      for (auto& next : frame_->Take()) heard.push_back(std::move(next));
      std::this_thread::yield();
    }
    return heard;
  }

  const std::shared_ptr<FrameStandIn> frame_ = std::make_shared<FrameStandIn>();
  CFrameEvents events_{frame_};
  struct Dialog {
    Event is_open{Event::Reset::kManual};
    Event answer{Event::Reset::kManual};
  };
  const std::shared_ptr<Dialog> dialog_ = std::make_shared<Dialog>();  // may close after the test
};

}  // namespace

TEST_F(FrameEvents, TellNothingTwiceThatTheUserHasStillToRead) {
  Show("error: a", [this] { events_.SignalError(u"a"); });
  for (const auto* text : {u"b", u"c", u"b", u"a"}) events_.SignalError(text);
  events_.Push([this] { frame_->SignalFunctionChanged(); });
  EXPECT_THAT(HearUntil("functions changed"), ElementsAre("error: a", "functions changed")) << "others pass";
  dialog_->answer.Set();
  EXPECT_THAT(HearUntil("error: b"), ElementsAre("error: c", "error: b"));
  events_.SignalError(u"a");
  EXPECT_THAT(HearUntil("error: a"), ElementsAre("error: a")) << "it is news again";
}

// After the last event, the frame may have let go of the DTM.
TEST_F(FrameEvents, ComeToTheirEndWhileTheUserIsAway) {
  Show("error: a", [this] { events_.SignalError(u"a"); });
  for (const auto* text : {u"b", u"c"}) events_.SignalError(text);
  events_.Push([this] { frame_->SignalParameterChanged(); });
  events_.PushLast([this] { frame_->SignalFunctionChanged(); });
  events_.SignalError(u"d");
  events_.Push([this] { frame_->SignalParameterChanged(); });
  EXPECT_THAT(HearUntil("functions changed"),
              ElementsAre("error: a", "parameters changed", "error: b\nc", "functions changed"));
  dialog_->answer.Set();
  events_.SignalError(u"e");
  EXPECT_THAT(frame_->Take(), testing::IsEmpty());
}

TEST_F(FrameEvents, EndTheProgressThatTheFrameStillShowsAndBeginTheNext) {
  frame_->on["progress 100 is over"] = [this] { dialog_->answer.Set(); };
  Show("progress 1", [this] { events_.SignalProgress(u"", 1, true); });
  for (const std::uint16_t percent : {std::uint16_t{2}, std::uint16_t{3}}) events_.SignalProgress(u"", percent, true);
  events_.SignalProgress(u"", 100, false);
  events_.SignalProgress(u"", 0, true);
  EXPECT_THAT(HearUntil("progress 0"), ElementsAre("progress 1", "progress 100 is over", "progress 0"));
}

}  // namespace dtm
