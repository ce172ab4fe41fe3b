/*
 * Measures how long the windows take to show that gas has come or gone at a simulated detector,
 * while their user is busy with something else. A test brings the windows into a state and calls
 * CheckAlarm, which switches the gas and polls the visible windows until they agree with it.
 * States that last only as long as a call, such as a dialog or a printout, are checked from inside
 * that call. The tests run on a slow link and on the accelerated time of Clock, which also
 * measures the limit.
 */
#include <QCalendarWidget>
#include <QComboBox>
#include <atomic>
#include <cstdio>
#include <gmock/gmock.h>

#include "foundation/text/Conversions.h"
#include "ui/OnlineControl_test.h"
#include "ui/Stalls_test.h"

// Gas comes and goes at a detector on a slow link, whatever the user of its windows is just doing.

namespace dtm {

using testing::Contains;
using testing::Not;

namespace {

// Counted on Clock: at speed 12, the 5 s pass in about 417 ms.
constexpr Clock::milliseconds kLimit = std::chrono::seconds(5);
constexpr double kSpeed = 12;

class Alarms : public OnlineControl {
 protected:
  Alarms() {
    Clock::SetSpeed(kSpeed);
    workplace_.GetDetector().SetLinkSpeed(1200);
    // Leaves the answers as they are and just counts them, to show how much the windows make the
    // DTM ask.
    workplace_.GetChannel().SetDamage([this](auto&) { ++answers_; });
    offline_window_.resize(900, 700);
  }

  void OpenOffline() {
    Check(CreateObject(u"Velmor_Zemla_DTM_OfflineUI.UICtrl", offline_));
    Place(offline_, offline_window_);
    ASSERT_EQ(Init(offline_, u"8", workplace_.GetDtm().Get()), std::pair(S_OK, true));
  }
  // A refusal is no error: the call returns S_OK all the same, and the answer is in the argument.
  static bool MayClose(const ComPtr<IDtmActiveXControl>& control) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(control->PrepareToRelease(&accepted), S_OK);
    return accepted == VARIANT_TRUE;
  }

  // Checks that gas comes and then that it goes, so a state ends without gas. A time over the
  // limit is measured again only if this process stalled meanwhile; from 10 * kLimit = 50 s on it
  // counts as a failure in any case.
  void CheckAlarm(const std::string& state) {
    for (const bool has_gas : {true, false}) {
      Clock::milliseconds time{};
      Clock::milliseconds begin{};
      do {  // again when this process stood still
        // Brings the windows into the opposite state first, or there would be no change to
        // measure. This time is not counted.
        Change(!has_gas);
        begin = Clock::Elapsed();
        time = Change(has_gas);
      } while (time > kLimit && time < 10 * kLimit && stalls_.WereThereSince(begin));
      EXPECT_LE(time.count(), kLimit.count()) << state << (has_gas ? ": comes" : ": goes");
      slowest_ = std::max(slowest_, time);
    }
    ++states_;
  }

  SimulatedDetector& Detector() { return workplace_.GetDetector(); }

  ComPtr<IDtmActiveXControl> offline_;
  QWidget offline_window_;
  std::atomic<int> answers_ = 0;
  Clock::milliseconds slowest_{};
  int states_ = 0;

 private:
  // Returns the time until all open windows show the change.
  Clock::milliseconds Change(bool has_gas) {
    const auto begin = Clock::Elapsed();
    Detector().SetGasPresent(has_gas);
    const auto is_known = [&] {
      return std::ranges::all_of(std::array{&window_, &offline_window_}, [&](const auto* window) {
        // A hidden window has nothing to show and must not hold up the result.
        return !window->isVisible() || ShowsAlarm(*window) == has_gas;
      });
    };
    // Gives up after 50 s and returns that time, so the check in CheckAlarm fails and the test
    // does not hang.
    while (!is_known() && Clock::Elapsed() - begin < 10 * kLimit) {
      // Looking after each event would hold up those that wait behind it, which are many in a transfer.
      for (const QDeadlineTimer pause(5); !pause.hasExpired();) WaitALittle();
    }
    return Clock::Elapsed() - begin;
  }

  const Stalls stalls_{std::chrono::milliseconds(300)};
};

}  // namespace

TEST_F(Alarms, ShowWhereverTheirUserIs) {
  const auto wait = [](std::chrono::seconds time) {
    // Goes on handling events while it waits, without which the windows would stand still.
    const auto begin = Clock::Elapsed();
    while (Clock::Elapsed() - begin < time) WaitALittle();
  };
  OpenOffline();
  wait(std::chrono::seconds(20));
  // Has to be checked before the online window opens, since that one does connect.
  EXPECT_EQ(answers_, 0) << "nobody connects for it";

  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() != 0; }));
  for (const auto* entry : GetTree()->findItems("*", Qt::MatchWildcard | Qt::MatchRecursive)) {
    const auto name = entry->text(0).toStdString();
    ShowView(name.c_str());
    CheckAlarm(name);
  }

  const auto answer_with = [&](const char* choice) {
    ASSERT_TRUE(WaitFor(choice));
    Press("OK");
  };
  // Finds the first visible action in a text field of the view. Returns null while there is none,
  // so it can be polled until the view is ready.
  const auto find_calendar = [&] {
    for (auto* field : FindInView<QLineEdit>()) {
      for (auto* action : field->actions()) {
        if (action->isVisible()) return action;
      }
    }
    return static_cast<QAction*>(nullptr);
  };
  // What the user does in the online window. The offline one stays open.
  const std::pair<const char*, std::function<void()>> steps[] = {
      {"he types",
       [&] {
         ShowView("Alarms and warnings");
         ASSERT_TRUE(WaitUntil([&] { return !FindInView<QLineEdit>()[0]->isReadOnly(); }));
         QTest::mouseClick(FindInView<QLineEdit>()[0], Qt::LeftButton);
         QTest::keyClick(FindInView<QLineEdit>()[0], Qt::Key_1);
       }},
      {"a list is open",
       [&] {
         // The steps build on each other: this one ends the typing of the step before, and the
         // next ones close the list and the calendar in the same way. Their order can't be changed
         // freely.
         QTest::keyClick(FindInView<QLineEdit>()[0], Qt::Key_Escape);
         ShowView("Setup of sensor 1");
         ASSERT_TRUE(
             WaitUntil([&] { return !FindInView<QComboBox>().isEmpty() && FindInView<QComboBox>()[0]->isEnabled(); }));
         FindInView<QComboBox>()[0]->showPopup();
       }},
      {"a calendar is open",
       [&] {
         FindInView<QComboBox>()[0]->hidePopup();
         ShowView("Clock");
         ASSERT_TRUE(WaitUntil([&] { return find_calendar(); }));
         find_calendar()->trigger();
         ASSERT_FALSE(FindInView<QCalendarWidget>().isEmpty());
       }},
      {"a method begins",
       [&] {
         FindInView<QCalendarWidget>()[0]->close();
         Start("Gas detector", "Calibrate sensor");
         ASSERT_TRUE(WaitFor("affects the calibration"));
       }},
      {"a method lets him choose", [&] { answer_with("affects the calibration"), WaitFor("Which sensor"); }},
      {"a method counts down", [&] { answer_with("Which sensor"), answer_with("How do you"), WaitFor("Delay for"); }},
      {"a method has ended", [&] { ASSERT_TRUE(WaitFor("measures again")); }},
      {"a method lets him enter a value",
       [&] {
         Press("OK");
         Start("Alarms and warnings", "Set alarm action of sensor 1");
         ASSERT_TRUE(WaitUntil([&] { return FindButton("OK") && FindButton("OK")->isEnabled(); }));
       }},
  };
  for (const auto& [state, step] : steps) {
    step();
    // A failed ASSERT in a step leaves just the step or the lambda in it, so the test has to stop
    // here itself.
    if (HasFatalFailure()) return;
    CheckAlarm(state);
  }

  // Behind a message and a question.
  bool is_asked = false;
  const auto ask = [&](const char* state) {
    is_asked = false;
    // Runs while the frame has its dialog open. The state is captured by value, because the
    // function is called after ask has returned; is_asked belongs to the test and lives longer.
    frame_->Set("UserDialog", {.meanwhile = [&, state] {
                  CheckAlarm(state);
                  is_asked = true;
                }});
  };
  ask("a method keeps the window open");
  EXPECT_FALSE(MayClose(control_));
  // The message may come after the refusal, so it is waited for. The question of the offline
  // window further down comes within the call.
  EXPECT_TRUE(WaitUntil([&] { return is_asked; }));
  Press("Cancel");
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));

  Clock::SetSpeed(kSpeed / 3);  // the windows take hundreds of values, which is slow under a sanitizer
  const auto online_values = workplace_.GetDtm().As<IDtmOnlineParameter>();
  for (const auto& [transfer, name] : {std::pair(&IDtmOnlineParameter::UploadRequest, "Upload"),
                                       std::pair(&IDtmOnlineParameter::DownloadRequest, "Download")}) {
    // Drops the older lines, so that the check below sees only what this transfer reports.
    frame_->TakeLines();
    VARIANT_BOOL accepted = VARIANT_FALSE;
    ((*online_values.Get()).*transfer)(Bstr(u"9").Get(), nullptr, &accepted);
    ASSERT_EQ(accepted, VARIANT_TRUE);
    CheckAlarm(name);
    const auto end = "On" + std::string(name) + "Finished 9 yes";
    // If the transfer had ended by now, the alarm would not have been measured during it.
    EXPECT_THAT(frame_->TakeLines(), Not(Contains(end))) << "it was over before";
    EXPECT_TRUE(frame_->WaitFor(end));
    wait(std::chrono::seconds(10));  // until the windows have taken them
  }
  Clock::SetSpeed(kSpeed);
  bool is_printed = false;
  // The timer fires inside GetDocumentation, which handles events while it prints. That is_printed
  // is still false after the check proves that the call had not returned.
  QTimer::singleShot(0, [&] {
    CheckAlarm("a printout");
    EXPECT_FALSE(is_printed);
  });
  const Bstr online_function(MakeFunctionCall(3));
  EXPECT_EQ(workplace_.GetDtm().As<IDtmDocumentation>()->GetDocumentation(online_function.Get(), Bstr().Out()), S_OK);
  is_printed = true;

  Close();
  window_.hide();
  CheckAlarm("the offline window alone");
  answers_ = 0;
  wait(std::chrono::seconds(60));
  // In 60 s, 60 / 3 = 20 answers for the alarm and 60 / 10 = 6 for the sensors, and one more of
  // each at the very start: 28.
  EXPECT_LE(answers_, 28) << "one in 3 s for the alarm, and one in 10 s for the sensors, from the first moment on";
  workplace_.GetChannel().LoseConnection();
  CheckAlarm("the offline window alone, after an outage");
  auto* tag = offline_window_.findChild<QStackedWidget*>()->currentWidget()->findChild<QLineEdit*>();
  QTest::mouseClick(tag, Qt::LeftButton);
  QTest::keyClick(tag, Qt::Key_1);
  ask("the offline window asks whether to keep its changes");
  EXPECT_FALSE(MayClose(offline_));
  EXPECT_TRUE(is_asked);
  // The function set by ask refers to locals of this test, so the frame must not keep it beyond
  // them.
  frame_->Set("UserDialog", {});

  std::printf("%d states, the slowest alarm after %lld ms\n", states_, static_cast<long long>(slowest_.count()));
}

// The detector reports all the time that it has more to tell than its answer holds, also without an alarm.
TEST_F(Alarms, ShowAlsoWhenTheDetectorHasMoreToTell) {
  workplace_.GetChannel().SetDamage([](std::u16string& answer) {
    auto document = XmlDocument::FromText(answer);
    auto status = document.Select(u"//@deviceStatus");
    // Answers without this attribute pass unchanged.
    if (!status) return;
    // Sets one bit and keeps the others: 2 becomes 18, and 16 stays 16.
    status.SetText(CConversions::ToString(std::int32_t{CConversions::ToByte(status.Text(), 10) | 0x10}));
    answer = document.Xml();
  });
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() != 0; }));
  ShowView("Relays");  // reads nothing that tells of an alarm
  for (int i = 0; i < 5; ++i) CheckAlarm("Relays");
  Close();
}

// A frame may show an error message in a dialog, and return from the event when the user has closed the dialog.
TEST_F(Alarms, ShowBehindAnErrorMessageOfTheFrame) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() != 0; }));
  bool is_told = false;
  frame_->Set("OnErrorMessage", {.meanwhile = [&] {
                // The flag is set before the check begins, so another error message during the
                // check does not start a second one inside it.
                if (!std::exchange(is_told, true)) CheckAlarm("an error message");
              }});
  Detector().Exchange(192, std::array<std::uint8_t, 2>{0, 4});
  EXPECT_TRUE(WaitUntil([&] { return is_told; }));
  frame_->Set("OnErrorMessage", {});
  Close();
}

}  // namespace dtm
