#include "dtm/state/FrameEvents.h"

#include <gmock/gmock.h>
#include <random>

#include "dtm/state/FrameStandIn_test.h"
#include "foundation/threads/NoMoreThreads_test.h"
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

// A user who reads what the frame tells him now or later, and a thread that tells the frame.
struct AbsentUser : FrameStandIn {
  AbsentUser(unsigned seed, int count) : random(seed), teller([this, count] { Tell(count); }) {}

  void Tell(int count) {
    for (int i = 1; i <= count; ++i) {
      const auto text = std::to_string(i);
      told["event"].push_back(i);
      events.Push([this, i] {
        events.SignalError(u"0");
        Read("event", i);
      });
      told["message"].push_back(i);
      events.SignalError(FromUtf8(text));
      events.SignalProgress(u"", static_cast<std::uint16_t>(i), true);
      if (i % 7 != 0) continue;
      told["end"].push_back(i);
      events.SignalProgress(u"", static_cast<std::uint16_t>(i), false);
      Clock::Sleep(Clock::milliseconds(i * 10));
    }
    events.SignalProgress(u"", static_cast<std::uint16_t>(count), true);
  }
  void SignalError(std::u16string_view text) override {
    EXPECT_FALSE(is_reading.exchange(true)) << "one message after another";
    if (text != u"0") Read("message", std::stoi(ToUtf8(text)));
    is_reading = false;
  }
  void SignalProgress(std::u16string_view, std::uint16_t percent, bool show) override {
    if (!show) return Read("end", percent);
    progress.push_back(percent);
    Stand();
  }
  void Read(const char* kind, int number) {
    {
      const std::lock_guard lock(mutex);
      heard[kind].push_back(number);
    }
    Stand();
  }
  void Stand() {
    const auto way = random++ % 32;
    if (way < 3) Clock::Sleep(Clock::milliseconds(way * 800));
  }
  bool IsIdle() { return Wait::For(teller, {}) && events.IsIdle(); }

  std::map<std::string, std::vector<int>> told;
  std::mutex mutex;  // guards what is heard
  std::map<std::string, std::vector<int>> heard;
  std::vector<int> progress;  // comes one after another
  std::atomic<bool> is_reading = false;
  std::atomic<unsigned> random;
  CFrameEvents events{std::shared_ptr<IFrame>(std::shared_ptr<void>(), this)};
  Thread teller;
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

// The DTM tells at any time, also inside an event. Each event may stand in a dialog, and the computer has no more
// threads now and then.
TEST_F(FrameEvents, AllComeOnceWhateverTheFrameDoes) {
  constexpr int kEvents = 60;
  const CReadyThreads ready;
  Clock::SetSpeed(20);
  std::vector<std::unique_ptr<AbsentUser>> users;
  for (unsigned seed = 0; seed < 30; ++seed) users.push_back(std::make_unique<AbsentUser>(seed, kEvents));
  while (!std::ranges::all_of(users, [](const auto& user) { return user->IsIdle(); })) {
    const NoMoreThreads none;
    Clock::Sleep(Clock::milliseconds(300));
  }
  for (const auto& user : users) {
    EXPECT_EQ(user->heard, user->told);
    EXPECT_TRUE(std::ranges::is_sorted(user->progress)) << testing::PrintToString(user->progress);
    EXPECT_EQ(user->progress.back(), kEvents) << "the newest one";
  }
  Clock::SetSpeed(1);
}

}  // namespace dtm
