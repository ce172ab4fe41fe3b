/*
 * Runs CUIManager on a thread that has an apartment, and compares what controls hear with what the
 * frame is told. Notifications come in as calls to the test's thread, so a control hears them only
 * while that thread serves calls or messages. A test registers controls, notifies, serves until a
 * known text or count is reached, and then compares the lines kept by the controls and by
 * FrameStandIn. Hooks in both let a test act in the middle of a call.
 */
#include "dtm/state/UIManager.h"

#include <gmock/gmock.h>
#include <random>

#include "dtm/state/FrameStandIn_test.h"
#include "foundation/errors/BaseException.h"
#include "platform/com/Apartment_test.h"
#include "platform/com/Unknown.h"

namespace dtm {

namespace {

using Lines = std::vector<std::string>;
using testing::ElementsAre;

constexpr auto kCode = NotificationCode::kValueRead;

// Keeps a notification as its code and text, such as "100 3" for kCode with the text 3. The line
// is added before on_text runs, so a hook already finds its own notification in heard. The event
// told resets itself, so two notifications may end a single wait; the loops therefore check heard
// and do not count waits.
class Control : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT PrepareToRelease(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    const auto text = ToUtf8(*value.text);
    heard.push_back(std::to_string(code) + " " + text);
    if (on_text) on_text(text);
    told.Set();
    return S_OK;
  }

  Lines heard;
  std::function<void(const std::string&)> on_text;
  Event told{Event::Reset::kAutomatic};
};

// The test's thread is the frame's.
class UIManager : public testing::Test {
 protected:
  // Looks at the newest line alone, so the text has to be the last one that the control will hear.
  // Once a later line covers it, the wait has no end.
  static void ServeUntil(const ComPtr<Control>& control, const std::string& text) {
    while (control->heard.empty() || control->heard.back() != text) Serve(control);
  }
  static void Serve(const ComPtr<Control>& control) { Wait::For(control->told, Clock::kForever, Pump::kCalls); }

  const Apartment::Scope apartment_;
  const std::shared_ptr<FrameStandIn> frame_ = std::make_shared<FrameStandIn>();
  CUIManager manager_{frame_};
};

}  // namespace

TEST_F(UIManager, BringsNotificationsToThoseThatTheyAreFor) {
  const auto online = MakeCom<Control>(), offline = MakeCom<Control>(), second = MakeCom<Control>();
  manager_.NotifyAllControls(kCode, u"nobody is there");
  manager_.RegisterControl(u"Online", u"a", online.Get());
  manager_.RegisterControl(u"Offline", u"b", offline.Get());
  manager_.RegisterControl(u"Offline", u"c", second.Get());
  manager_.NotifyControl(u"Offline", kCode, u"1");
  manager_.NotifyControl(u"offline", kCode, u"2");
  manager_.NotifyAllControls(kCode, u"3");
  // The test waits just for the control registered last, and counts on the others having heard 3
  // before it.
  ServeUntil(second, "100 3");
  EXPECT_THAT(online->heard, ElementsAre("100 3"));
  EXPECT_THAT(offline->heard, ElementsAre("100 1", "100 3"));
  EXPECT_EQ(second->heard, offline->heard);
  EXPECT_THROW(manager_.RegisterControl(u"None", u"d", nullptr), CBaseException);
}

TEST_F(UIManager, TellsTheFrameWhichControlsComeAndGo) {
  EXPECT_FALSE(manager_.HasControl({}));
  manager_.RegisterControl(u"Offline", u"Id", MakeCom<Control>().Get());
  manager_.RegisterControl(u"Other.12=FunctionId", u"12", MakeCom<Control>().Get());
  EXPECT_TRUE(manager_.HasControlForFunction(u"Offline", 2));
  EXPECT_TRUE(manager_.HasControlForFunction(u"Other", 12));
  EXPECT_FALSE(manager_.HasControlForFunction(u"Other", 13));

  manager_.UnregisterControl(u"unknown");
  // The letters differ from the registered id, yet the control is found, and the frame hears the
  // id as it was registered: "closed Id".
  manager_.UnregisterControl(u"iD");
  EXPECT_FALSE(manager_.HasControlForFunction(u"Offline", 2));
  EXPECT_TRUE(manager_.HasControl({}));
  EXPECT_THAT(frame_->Take(), ElementsAre("functions changed", "functions changed", "closed Id", "functions changed"));
}

TEST_F(UIManager, BringsNothingToAControlThatHasGone) {
  const auto control = MakeCom<Control>();
  manager_.RegisterControl(u"Online", u"a", control.Get());
  // UnregisterControl runs here inside a notification of the same control, so it must not wait for
  // that notification to finish.
  control->on_text = [&](const std::string&) { manager_.UnregisterControl(u"a"); };
  for (const auto* text : {u"1", u"2", u"3"}) manager_.NotifyAllControls(kCode, text);
  ServeUntil(control, "100 1");

  // Notifications are brought one after another. Once this control hears 4, the turns of 2 and 3
  // have passed, and the first control can be checked for having missed them.
  const auto next = MakeCom<Control>();
  manager_.RegisterControl(u"Online", u"b", next.Get());
  manager_.NotifyAllControls(kCode, u"4");
  ServeUntil(next, "100 4");
  EXPECT_THAT(control->heard, ElementsAre("100 1"));
}

// A control shows a message while it handles a notification, and the user closes the project before answering.
TEST_F(UIManager, EndsWhileAControlHandlesANotification) {
  const auto control = MakeCom<Control>(), other = MakeCom<Control>();
  auto manager = std::make_unique<CUIManager>(frame_);
  manager->RegisterControl(u"Online", u"a", control.Get());
  manager->RegisterControl(u"Offline", u"b", other.Get());
  frame_->on["close b"] = [&] { manager->UnregisterControl(u"b"); };
  frame_->Take();
  control->on_text = [&](const std::string& text) {
    // The end of the DTM comes through this hook too, with an empty text, and must not start the
    // shutdown again.
    if (text != "1") return;
    manager->NotifyAllControls(kCode, u"never heard");
    manager->Shutdown();
    manager->Shutdown();
    manager->NotifyAllControls(kCode, u"never heard");
    manager->UnregisterControl(u"a");
    manager.reset();
  };
  manager->NotifyControl(u"Online", kCode, u"1");
  while (control->heard.size() < 2) Serve(control);
  EXPECT_THAT(control->heard, ElementsAre("100 1", "2 "));
  EXPECT_THAT(other->heard, ElementsAre("2 "));
  EXPECT_THAT(frame_->Take(), ElementsAre("close a", "close b", "closed b", "closed a"));
}

TEST_F(UIManager, LeavesNoControlLocked) {
  const auto control = MakeCom<Control>();
  manager_.RegisterControl(u"Online", u"a", control.Get());
  for (const auto code : {NotificationCode::kEditActionRunning, NotificationCode::kEditActionEnded,
                          NotificationCode::kEditActionRunning}) {
    manager_.NotifyAllControls(code, u"");
  }
  while (control->heard.size() < 3) Serve(control);
  manager_.BeginMethod(u"Online");
  // This is still waiting when Shutdown begins, and is dropped with its text. The last 1601 in the
  // list has no text: it is the end that Shutdown itself brings for the third notification above,
  // before 5001 for the method and 2 for the DTM.
  manager_.NotifyAllControls(NotificationCode::kEditActionEnded, u"too late");
  manager_.Shutdown();
  Apartment::PumpMessages();
  EXPECT_THAT(control->heard, ElementsAre("1600 ", "1601 ", "1600 ", "1601 ", "5001 ", "2 "));
}

TEST_F(UIManager, AsksTheFrameToCloseAControlOnAnotherThread) {
  const auto own = std::this_thread::get_id();
  Event asked(Event::Reset::kManual);
  // The hook uses variables of this test on another thread, so the test may not return before the
  // event is set.
  frame_->on["close a"] = [&] {
    EXPECT_NE(std::this_thread::get_id(), own);
    asked.Set();
  };
  manager_.CloseActiveXRequest(u"a");
  EXPECT_TRUE(Wait::For(asked, Clock::kForever));
}

// Threads notify while controls come, go and close themselves inside a notification. What a control hears is in order,
// and nothing comes after it has gone.
TEST_F(UIManager, StandsThroughBusyDays) {
  constexpr int kThreads = 3;
  std::mt19937 random(7);
  std::atomic<bool> is_over = false;
  std::vector<std::unique_ptr<Thread>> threads;
  for (int i = 0; i < kThreads; ++i) {
    threads.push_back(std::make_unique<Thread>([&, i] {
      for (int number = 1; !is_over; ++number) {
        const auto text = FromUtf8(std::to_string(i) + ":" + std::to_string(number));
        number % 2 ? manager_.NotifyAllControls(kCode, text) : manager_.NotifyControl(u"Online", kCode, text);
        if (number % 10 == 0) Clock::Sleep(Clock::milliseconds(1));
      }
    }));
  }

  for (int round = 0; round < 100; ++round) {
    const auto control = MakeCom<Control>();
    const auto id = FromUtf8(std::to_string(round));
    const auto limit = random() % 10;
    const bool closes_itself = random() % 2;
    bool is_open = true;
    int last[kThreads] = {};
    const auto close = [&] {
      // Cleared before the call, so that a notification served while UnregisterControl is still
      // running fails the test too.
      is_open = false;
      manager_.UnregisterControl(id);
    };
    control->on_text = [&](const std::string& text) {
      EXPECT_TRUE(is_open);
      // In "2:15" the first character is the thread and the number starts at the third, which
      // holds for up to ten threads. Numbers may have gaps, since a control joins in the middle,
      // but they have to rise for each thread.
      const int number = std::stoi(text.substr(2));
      EXPECT_LT(std::exchange(last[text[0] - '0'], number), number);
      if (closes_itself && control->heard.size() > limit) close();
    };
    manager_.RegisterControl(u"Online", id, control.Get());
    while (control->heard.size() < limit) Serve(control);
    if (is_open) close();
    Apartment::PumpMessages();
    control->on_text = nullptr;
  }
  is_over = true;
  threads.clear();
}

}  // namespace dtm
