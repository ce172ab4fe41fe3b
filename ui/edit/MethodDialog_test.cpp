/*
 * Drives the device's methods through the window of the online control, with a simulated detector
 * behind it, by pressing buttons and keys and reading what the window shows. Some tests run the
 * detector's own methods; others hand made-up pages to the control with Tell and TellPage, where
 * the exact content or moment matters. Pages arrive in their own time, so the tests wait for a
 * text, for an enabled button or for IsFree before they go on. The double click interval decides
 * how soon a page can be answered: 1 millisecond lets a test proceed, and 3600000, an hour, holds
 * the page for the whole test.
 */
#include <QAccessible>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QStackedWidget>
#include <atomic>
#include <gmock/gmock.h>
#include <random>

#include "foundation/NotificationCode.h"
#include "foundation/text/Conversions.h"
#include "ui/OnlineControl_test.h"

// The device's methods, as the user goes through them in the window.

namespace dtm {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

// Adds to the online control's fixture the ways to start a calibration and to play the DTM's part
// in sending notifications.
class Methods : public OnlineControl {
 protected:
  explicit Methods(IHartDevice* device = nullptr) : OnlineControl(device) {}

  void StartCalibration() { Start("Calibration of sensor 1", "Start calibration of sensor 1"); }
  // Notifies the control as the DTM does.
  void Tell(NotificationCode code, std::u16string_view text) {
    // Goes straight to the control's own interface, past the DTM, and settles so that a test can
    // check the effect on the next line.
    control_.As<IUpdateUI>()->UpdateUI(static_cast<std::int32_t>(code), Variant::Of(std::u16string(text)));
    Settle();
  }
  // Sends a method's page with these controls; `data` follows the layout. The page takes no press for as many
  // milliseconds as the double click interval.
  void TellPage(int double_click_interval, const std::u16string& controls, const std::u16string& data) {
    // The interval belongs to the whole application and must be set before the page arrives,
    // because the dialog starts its waiting time while it shows the page. It stays in force for
    // later pages.
    QApplication::setDoubleClickInterval(double_click_interval);
    Tell(NotificationCode::kMethodPage,
         u"<MethodPage page='1'><UILayoutDescription><ApplicationArea><GenericView viewId='1'>" + controls +
             u"</GenericView></ApplicationArea></UILayoutDescription>" + data + u"</MethodPage>");
  }
};

// Notes what it is asked to do, as "192:0004".
class ObservedDetector : public SimulatedDetector {
 public:
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    {
      // The lock covers the note only and is released before the exchange. A command is noted
      // before it is carried out, so it is listed even when it gets no answer.
      const std::lock_guard lock(mutex_);
      commands_.push_back(std::to_string(command) + ":" + ToUtf8(CConversions::ByteArrayToString(data)));
    }
    return SimulatedDetector::Exchange(command, data);
  }
  // Empties the list, so that the next call returns only what was asked since this one.
  std::vector<std::string> TakeCommands() {
    const std::lock_guard lock(mutex_);
    return std::exchange(commands_, {});
  }

 private:
  std::mutex mutex_;
  std::vector<std::string> commands_;
};

// Holds the detector in a base class of its own. Bases are constructed in the order of their
// declaration, so the detector exists before Methods receives its address, and it is destroyed
// after Methods.
struct DetectorOfTest {
  ObservedDetector detector_;
};
class ObservedMethods : protected DetectorOfTest, public Methods {
 protected:
  ObservedMethods() : Methods(&detector_) {}
};

}  // namespace

TEST_F(Methods, LeadThroughACalibration) {
  Open();
  StartCalibration();
  // The dialog's own waiting page already stands in front of the view, before the method has sent
  // anything.
  EXPECT_FALSE(IsFree());
  ASSERT_TRUE(WaitFor("Starts the calibration"));
  TakePicture("1");
  ASSERT_TRUE(WaitUntil([&] { return FindButton("OK")->isEnabled(); }));
  // No button has the focus on a new page, so Tab has to lead to OK first. The first Return
  // answers the page; the second must do nothing, as one page takes one answer. The focus is
  // looked up anew for each key because Press moves it.
  for (const auto key : {Qt::Key_Tab, Qt::Key_Return, Qt::Key_Return}) QTest::keyClick(window_.focusWidget(), key);
  EXPECT_FALSE(FindButton("OK")->isEnabled());
  TakePicture("2");
  ASSERT_TRUE(WaitFor("begins"));
  TakePicture("3");
  Clock::SetSpeed(10);  // a slow machine may not pass for a silent detector
  // A waiting page counts the seconds, and stays the same otherwise: a press on its button is not lost.
  auto* cancel = FindButton("Cancel");
  ASSERT_TRUE(WaitFor("Only in operating mode"));
  EXPECT_EQ(FindButton("Cancel"), cancel);
  TakePicture("4");
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  Press("Next calibration step of sensor 1");
  ASSERT_TRUE(WaitFor("Sensor 1 waits for the next step of its calibration"));
  TakePicture("5");
  Press("Cancel");
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  Close();
}

TEST_F(Methods, TakeADoubleClickForOneAnswer) {
  Open();
  // The first page should be answerable almost at once, while the page after it, under the hour
  // set below, must still be locked when the test looks at it.
  QApplication::setDoubleClickInterval(1);
  StartCalibration();
  ASSERT_TRUE(WaitFor("Starts the calibration"));
  ASSERT_TRUE(WaitUntil([&] { return FindButton("OK")->isEnabled(); }));
  QApplication::setDoubleClickInterval(3600000);
  // The place is measured within the control's widget, so that it can be compared although the
  // next page may have other button objects.
  const auto cancel = FindButton("Cancel")->mapTo(widget_, QPoint());
  Press("OK");
  ASSERT_TRUE(WaitFor("begins"));
  EXPECT_FALSE(FindButton("Cancel")->isEnabled());
  EXPECT_EQ(FindButton("Cancel")->mapTo(widget_, QPoint()), cancel);
  // The calibration step ends by itself, so the window becomes free without a further press.
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  Close();
}

TEST_F(Methods, GiveTheWindowBackWhenTheyAreCancelled) {
  Open();
  // The user cancels at three moments: before the method has sent a page, on its first page, and
  // while a step runs after OK. At the first, the dialog has no page to return and calls
  // CancelMethod; later, the page goes back with "cancel" as its answer.
  for (const auto* page : {"Please wait", "Starts the calibration", "begins"}) {
    SCOPED_TRACE(page);
    StartCalibration();
    // One side has to be a std::string, or the comparison would be between two pointers and not
    // between the texts.
    if (std::string("begins") == page) {
      Clock::SetSpeed(1);  // the step may not end before he cancels it
      Press("OK");
    }
    ASSERT_TRUE(WaitFor(page));
    Press("Cancel");
    EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  }
  EXPECT_TRUE(WaitUntilTold("OnErrorMessage GD-1 Sensor 1 may not be measuring gas"));
  // The search also finds labels in views that are hidden at the moment, so only a visible one
  // counts as a warning.
  const auto is_warned = [&] {
    const auto labels = widget_->findChildren<QLabel*>();
    return std::ranges::any_of(labels, [](const auto* label) {
      return label->isVisible() && label->text().startsWith("Sensor 1 may not be measuring gas");
    });
  };
  EXPECT_TRUE(is_warned());
  TakePicture("Warned");
  Close();
  Open();
  EXPECT_TRUE(is_warned()) << "as long as it is so";
  Start("Calibration of sensor 1", "Abort calibration");
  Press("OK");
  ASSERT_TRUE(WaitFor("Sensor 1 measures again"));
  // The warning goes as soon as the sensor measures again, while the method's last page still
  // waits for its OK.
  EXPECT_FALSE(is_warned());
  Press("OK");
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  Close();
}

// He has read there what the method has done.
TEST_F(Methods, LetTheirUserCloseTheWindowOnTheLastPage) {
  Open();
  Start("Gas detector", "Acknowledge alarms");
  Press("OK");
  ASSERT_TRUE(WaitFor("The alarms are acknowledged"));
  // OK is enabled only when the page counts as seen. CanClose asks for the same, besides the page
  // being the last one.
  ASSERT_TRUE(WaitUntil([&] { return FindButton("OK")->isEnabled(); }));
  // Takes away the lines so far, so that the check below sees only what the frame is told after
  // the window was closed on the last page.
  frame_->TakeLines();
  Close();
  Open();
  Start("Gas detector", "Calibrate sensor");
  // Each round presses the button again only if the window is still free, which means that the
  // last attempt opened no dialog. The loop ends with the first page of the new method.
  ASSERT_TRUE(WaitUntil([&] {
    if (IsFree()) Press("Calibrate sensor");  // refused as long as the earlier method has not ended
    return Read().find("This affects") != std::string::npos;
  }));
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(HasSubstr("acknowledged"))));
  Press("Cancel");
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  Close();
}

// What follows would be cut off, such as the advice that the loop may return to automatic control.
TEST_F(Methods, KeepTheWindowOpenOnAMessageThatIsNotTheirLastPage) {
  Open();
  workplace_.GetDetector().SetWriteProtected(true);
  Start("Event logs", "Clear event log counters");
  Press("OK");
  ASSERT_TRUE(WaitFor("The device is write-protected"));
  // Once OK is enabled, the page counts as seen. The refusal below then comes from the page not
  // being the last, and not from the user having had no time to read it.
  ASSERT_TRUE(WaitUntil([&] { return FindButton("OK")->isEnabled(); }));
  // Starts with the opposite of the expected result, so the check proves that the control has
  // written its answer. The refusal is told in this value, while the call itself returns S_OK.
  VARIANT_BOOL accepted = VARIANT_TRUE;
  EXPECT_EQ(control_->PrepareToRelease(&accepted), S_OK);
  ASSERT_EQ(accepted, VARIANT_FALSE);
  Press("OK");
  EXPECT_TRUE(WaitFor("may be returned to automatic control"));
  Press("OK");
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  Close();
}

// If the view moved, the same fields of the other sensor might stand in the place of these.
TEST_F(Methods, LeaveTheViewWhereItWas) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  ShowView("Alarms and warnings");
  ASSERT_TRUE(WaitUntil([&] { return FindButton("Set alarm action of sensor 2")->isEnabled(); }));
  // The scroll area is taken before the method starts, because afterwards the method's page is the
  // one in front.
  auto* view = qobject_cast<QScrollArea*>(widget_->findChild<QStackedWidget*>()->currentWidget());
  auto* place = view->verticalScrollBar();
  place->setValue(place->maximum());
  // In a window so large that the view need not scroll, the test would prove nothing.
  ASSERT_GT(place->value(), 0);
  Press("Set alarm action of sensor 2");
  Press("Cancel");
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  EXPECT_EQ(place->value(), place->maximum());
  Close();
}

// Once OK is pressed, the dialog expects the next page within 20 seconds (kPatience). When none
// comes, it shows a page of its own that offers only Cancel.
TEST_F(Methods, TellThatTheDetectorIsSilent) {
  Open();
  StartCalibration();
  ASSERT_TRUE(WaitFor("Starts the calibration"));
  // The channel falls silent only after the first page has arrived, so it is the answer to this
  // page that gets lost.
  workplace_.GetChannel().SetAnswers(CommunicationChannel::Answers::kNever);
  Press("OK");
  EXPECT_TRUE(WaitFor("There has been no answer"));
  Press("Cancel");
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  workplace_.GetChannel().SetAnswers(CommunicationChannel::Answers::kLater);
  Close();
}

// A running method makes PrepareToRelease refuse. The message about it is posted for later, so the
// call returns first, and the user can go on with the method while the frame still shows the
// message.
TEST_F(Methods, KeepTheWindowOpenUntilTheyHaveEnded) {
  Open();
  Start("Calibration of sensor 2", "Start calibration of sensor 2");
  frame_->TakeLines();
  bool goes_on = false;
  // The frame calls this function while its message is open. The result is kept in a variable and
  // checked after the message has been seen.
  frame_->Set("UserDialog", {.meanwhile = [&] {
                Press("OK");
                goes_on = WaitFor("begins");
              }});
  VARIANT_BOOL accepted = VARIANT_TRUE;
  EXPECT_EQ(control_->PrepareToRelease(&accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_FALSE);
  EXPECT_TRUE(WaitUntilTold("is running. Please end or cancel it"));
  EXPECT_TRUE(goes_on) << "behind the message";

  // A frame in a hurry deletes the window while it still shows the window's message.
  frame_->Set("UserDialog", {.meanwhile = [&] { delete std::exchange(widget_, nullptr); }});
  EXPECT_EQ(control_->PrepareToRelease(&accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_FALSE);
  EXPECT_TRUE(WaitUntil([&] { return !widget_; }));
  Open();
  // A reading in the new window shows that the method did not stay behind in the DTM when its
  // window was deleted.
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; })) << "the method has ended";
  Close();
}

TEST_F(Methods, EndWhenTheDetectorIsUnplugged) {
  Open();
  StartCalibration();
  Press("OK");
  ASSERT_TRUE(WaitFor("begins"));
  workplace_.GetDetector().SetGone(true);
  // Nobody presses anything here: the method gives up when the detector is gone, and its dialog
  // closes with it.
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  EXPECT_TRUE(WaitUntil([&] { return Shows("The device can't be read"); }));
  workplace_.GetDetector().SetGone(false);
  Press("Abort calibration");
  ASSERT_TRUE(WaitFor("Ends the calibrations"));

  // The page still waits for the user. The view behind the page has no readings, but the user does not see that view,
  // so no sign tells of it.
  workplace_.GetDetector().SetGone(true);
  EXPECT_TRUE(WaitUntil([&] { return Shows("The device can't be read") && Shows("Disconnected"); }));
  for (const auto* label : widget_->findChildren<QLabel*>()) {
    EXPECT_FALSE(label->isVisible() && label->toolTip() == "Insecure value");
  }
  Press("Cancel");
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  // Counts the exchanges that the channel attempts. The counter is atomic because the channel may
  // call the function on another thread than the test's.
  std::atomic<int> tries = 0;
  workplace_.GetChannel().SetDamage([&](auto&) { ++tries; });
  // Goes on until ten exchanges have been tried in vain, and looks at the button after each short
  // wait: a method must not be offered while the detector can't be reached.
  while (tries < 10) {
    WaitALittle();
    ASSERT_FALSE(FindButton("Abort calibration")->isEnabled());
  }
  // Removes the function before the local counter that it refers to goes out of scope.
  workplace_.GetChannel().SetDamage({});
  workplace_.GetDetector().SetGone(false);
  Press("Abort calibration");
  Press("OK");
  ASSERT_TRUE(WaitFor("Sensor 1 measures again"));
  Press("OK");
  EXPECT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  Close();
}

// The page shows what the user chooses with the keys. OK need not get the focus: a screen reader presses it without,
// and so does a click while another window is active. A button of the view behind the page is no answer.
TEST_F(ObservedMethods, DoWhatTheirPagesShow) {
  struct Case {
    const char* view;
    const char* method;
    std::vector<int> steps;  // down each list
    const char* command;
  };
  // In the first case, Down is pressed once in the first list and three times in the second, and
  // the detector must then receive command 192 with the bytes 01 04. The notation is that of
  // ObservedDetector.
  const Case cases[] = {
      {"Gas detector", "Calibrate sensor", {1, 3}, "192:0104"},
      {"Gas detector", "Reset sensor data sheet", {2}, "179:FF"},
      {"Event logs", "Read event log", {5}, "145:0005"},
  };
  const std::function<void(QPushButton*)> ways[] = {
      [](QPushButton* button) { button->click(); },
      [](QPushButton* button) {
        QAccessible::queryAccessibleInterface(button)->actionInterface()->doAction(
            QAccessibleActionInterface::pressAction());
      },
  };
  detector_.Exchange(42, {});  // a record for the log
  Open();
  for (const auto& [view, method, steps, command] : cases) {
    for (const auto& press : ways) {
      SCOPED_TRACE(method + std::string(", way ") + std::to_string(&press - ways));
      ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
      ShowView(view);
      // Found while its view is in front, to be pressed later from behind the page.
      auto* behind = FindButton(method);
      Press(method);
      // Drops the commands of earlier cases, which could otherwise satisfy the check at the end.
      detector_.TakeCommands();
      auto left = steps;
      // The condition does the user's work: each round with an enabled OK handles one page and
      // returns false, and the wait ends when the window is free without such a button.
      EXPECT_TRUE(WaitUntil([&] {
        // The next page may delete this button while the test still waits for it, and the QPointer
        // then turns null.
        const QPointer<QPushButton> ok = FindButton("OK");
        if (!ok || !ok->isEnabled()) return IsFree();
        // A page with a list uses up one entry of the steps; pages without a list are just
        // confirmed.
        if (const auto lists = FindInView<QComboBox>(); !lists.empty() && !left.empty()) {
          // The tag of this button is not on the page, so Press ignores it. If it counted as the
          // answer, the command would go out before the list is set.
          press(behind);
          for (; left.front() > 0; --left.front()) QTest::keyClick(lists.front(), Qt::Key_Down);
          left.erase(left.begin());
        }
        press(ok);
        // A disabled or deleted OK shows that the press was taken. Without this wait, the next
        // round might meet the same page again.
        EXPECT_TRUE(WaitUntil([&] { return !ok || !ok->isEnabled(); }));
        return false;
      }));
      EXPECT_THAT(detector_.TakeCommands(), Contains(command));
    }
  }
  Close();
}

TEST_F(Methods, GoOnOnlyWithAValidEntry) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  // The page has a number from 0 to 100 that starts at 50, and a second control whose value is not
  // available. The latter must not keep the user from going on.
  const auto tell_page = [this](int double_click_interval) {
    TellPage(double_click_interval,
             u"<FdtNumericControl tag='53' label='Span'/><FdtEnumTextControl tag='54' label='State'/>"
             u"<FdtButtonControl tag='ok' label='OK'/><FdtButtonControl tag='cancel' label='Cancel'/>",
             u"<ControlData tag='53' value='50' valueType='EUInt8'><Validator type='numericRange' min='0' max='100'/>"
             u"</ControlData><ControlData tag='54' available='0'/><Response clicked='ok'><Value tag='53' "
             u"value='50'/></Response>");
  };
  tell_page(3600000);
  EXPECT_FALSE(FindButton("OK")->isEnabled()) << "a double click on the page before is no answer to this one";
  EXPECT_FALSE(FindButton("Cancel")->isEnabled());
  Tell(NotificationCode::kMethodEnded, u"");
  tell_page(1);
  EXPECT_TRUE(WaitUntil([&] { return FindButton("OK")->isEnabled(); }));
  auto* span = FindInView<QLineEdit>().front();
  // The digit lands in front of the present text, so 50 becomes 950, which is above the maximum of
  // 100. Backspace then restores the valid 50.
  QTest::keyClicks(span, "9");
  EXPECT_EQ(span->text(), "950");
  EXPECT_FALSE(FindButton("OK")->isEnabled());
  EXPECT_TRUE(FindButton("Cancel")->isEnabled());
  QTest::keyClick(span, Qt::Key_Backspace);
  EXPECT_TRUE(FindButton("OK")->isEnabled());

  // No value that the device tells meanwhile replaces the entry.
  QTest::keyClicks(span, "1");
  const std::pair<NotificationCode, const char16_t*> kNotifications[] = {
      {NotificationCode::kValueRead, u"53"},
      {NotificationCode::kValueChanged, u"53"},
      {NotificationCode::kUploadEnded, u"Success"},
      {NotificationCode::kDtmInfo, u"<DTMInfo state='Online' languageChanged='1'/>"}};
  for (const auto& [code, text] : kNotifications) Tell(code, text);
  // If a notification had rebuilt the page, span would point to a deleted field. The test
  // therefore stops here before it reads the text.
  ASSERT_EQ(FindInView<QLineEdit>().front(), span);
  EXPECT_EQ(span->text(), "150");
  QTest::mouseClick(FindButton("Cancel"), Qt::LeftButton);
  // This page has the layout of the one just cancelled and may keep its controls, so the dialog
  // does not take it for a new look. Cancel stays off because is_cancelled_ is reset only when the
  // page counts as seen, here after an hour.
  tell_page(3600000);
  EXPECT_FALSE(FindButton("Cancel")->isEnabled()) << "the same for who cancels twice";
  Tell(NotificationCode::kMethodEnded, u"");
  EXPECT_TRUE(IsFree());
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  Close();
}

TEST_F(Methods, LetAnyKeyForMessagesCloseTheirs) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  window_.activateWindow();
  // Keys depend on the focus, which needs an active window. The wait allows up to a minute for
  // that.
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
  const auto tell_page = [this](int double_click_interval) {
    TellPage(double_click_interval, u"<FdtCaptionControl label='Done'/><FdtButtonControl tag='ok' label='OK'/>",
             u"<Response clicked='ok'/>");
  };
  for (const auto key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape}) {
    SCOPED_TRACE(key);
    // The key comes while the page is still locked for an hour, so it must not close the message.
    tell_page(3600000);
    QTest::keyClick(window_.focusWidget(), key);
    // The same message comes again with a short interval. ShowPage withdraws the pending hour, and
    // the page counts as seen after a millisecond.
    tell_page(1);
    ASSERT_TRUE(WaitUntil([&] { return FindButton("OK")->isEnabled(); })) << "he can't have read it before";
    QTest::keyClick(window_.focusWidget(), key);
    // The disabled button shows that the key was taken as the answer. The dialog itself stays
    // until the DTM reports the end of the method.
    EXPECT_FALSE(FindButton("OK")->isEnabled());
    Tell(NotificationCode::kMethodEnded, u"");
  }
  Close();
}

// The DTM's own actions around an edit show a page, and end each time. The user then goes on typing where he was, also
// elsewhere in the frame.
TEST_F(Methods, ComeAndGoWithEdits) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  ShowView("Alarms and warnings");
  window_.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
  // Stands in the frame's window outside the control. As a local variable it is destroyed before
  // its parent window_, which therefore does not delete it.
  QLineEdit of_the_frame(&window_);
  of_the_frame.show();
  // The places are a field in the view, the tree, and the field of the frame. The list names its
  // type because the three pointers have different ones.
  for (QWidget* place : std::initializer_list<QWidget*>{FindInView<QLineEdit>().at(1), GetTree(), &of_the_frame}) {
    place->setFocus();
    Tell(
        NotificationCode::kEditActionRunning,
        u"<MethodPage><UILayoutDescription><ApplicationArea><GenericView viewId='1'>"
        u"<FdtCaptionControl label='Please wait'/></GenericView></ApplicationArea></UILayoutDescription></MethodPage>");
    EXPECT_EQ(Read(), "Please wait\n");
    EXPECT_FALSE(IsFree());
    // A page takes the focus only from places inside the control: somebody who types elsewhere in
    // the frame is not interrupted.
    EXPECT_EQ(of_the_frame.hasFocus(), place == &of_the_frame);
    Tell(NotificationCode::kEditActionEnded, u"");
    EXPECT_TRUE(IsFree());
    EXPECT_TRUE(place->hasFocus()) << place->metaObject()->className();
  }
  // The first page has no view at all, and the second has one outside an ApplicationArea. ShowPage
  // looks for the view before it keeps the page, so its error leaves no dialog open.
  for (const auto* page : {u"<MethodPage/>", u"<MethodPage><GenericView viewId='1'/></MethodPage>"}) {
    Tell(NotificationCode::kMethodPage, page);
    EXPECT_TRUE(IsFree()) << "there is nothing that the user could answer";
  }
  Close();
}

// Nothing that user, frame and detector do to each other may lock the window or keep the DTM.
TEST_F(Methods, LeaveTheWindowFreeWhateverHappens) {
  // The fixed seed gives the same sequence of numbers in each run, though the timing of threads
  // can still differ. The remainder is used instead of a standard distribution, whose results may
  // vary between libraries.
  std::mt19937 random(1);
  const auto one_in = [&](unsigned count) { return random() % count == 0; };
  const std::function<void()> troubles[] = {
      [&] {
        if (auto* cancel = FindButton("Cancel")) QTest::mouseClick(cancel, Qt::LeftButton);
      },
      [&] {
        QTreeWidgetItemIterator item(GetTree());
        // Goes 0 to 20 items down the tree. Past the last item the iterator yields null, and
        // setting that leaves the tree without a current item.
        for (auto steps = random() % 21; steps > 0; --steps) ++item;
        if (IsFree()) GetTree()->setCurrentItem(*item);
      },
      [&] { workplace_.GetDetector().SetGone(true); },
      [&] { workplace_.GetChannel().LoseConnection(); },
      [&] { workplace_.GetDetector().SetBusy(5); },
      [&] {
        VARIANT_BOOL accepted = VARIANT_FALSE;
        control_->PrepareToRelease(&accepted);
        // A frame mostly respects a refusal, but in one of four cases it deletes the window all
        // the same, even in the middle of a method.
        if (accepted != VARIANT_TRUE && !one_in(4)) return;
        delete widget_;
        control_.Reset();
        Open();
      },
  };
  Open();
  // With a chance of one in 20 per round, a run has about five troubles. The detector comes back
  // with the same chance, so it can stay away over several rounds of clicks.
  for (int i = 0; i < 100; ++i) {
    if (one_in(20)) troubles[random() % std::size(troubles)]();
    if (one_in(20)) workplace_.GetDetector().SetGone(false);
    const auto buttons = FindInView<QPushButton>();
    if (!buttons.empty() && one_in(3)) QTest::mouseClick(buttons[random() % buttons.size()], Qt::LeftButton);
    for (auto rounds = random() % 50; rounds > 0; --rounds) WaitALittle();
  }

  workplace_.GetDetector().SetGone(false);
  // Works through whatever page is left: Cancel where there is such a button, otherwise OK, as on
  // a message. It must come to an end once the detector answers again.
  EXPECT_TRUE(WaitUntil([&] {
    auto* button = IsFree() ? nullptr : FindButton("Cancel");
    if (!button) button = FindButton("OK");
    if (button) QTest::mouseClick(button, Qt::LeftButton);
    return IsFree();
  }));
  // A free window is not enough: the tag can be edited again only if the DTM still works and has
  // read the device.
  ShowView("Transmitter information");
  EXPECT_TRUE(WaitUntil([&] { return !FindTag()->isReadOnly(); })) << "the device is read again";
  Close();
}

}  // namespace dtm
