/*
 * Runs the control against a simulated workplace of frame, channel and detector, and checks both
 * what the widget shows and which calls the frame has recorded. A test usually opens the control,
 * waits until readings or fields have arrived, disturbs one of the partners and waits for the
 * effect. Answers come asynchronously, so most checks poll through WaitUntil. Tests that replace
 * the frame's or channel's behaviour do so through callbacks that refer to their own locals.
 */
#include <QAbstractButton>
#include <QCheckBox>
#include <QDialog>
#include <QHelpEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QTimer>
#include <QToolTip>
#include <atomic>
#include <gmock/gmock.h>

#include "platform/com/Stream.h"
#include "platform/fdt/SatelliteInterfaces.h"
#include "platform/xml/XmlDocument.h"
#include "ui/OnlineControl_test.h"

namespace dtm {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

// The dialog runs an event loop of its own, and only the timer's look at the reading accepts it. A
// reading that stood still behind the dialog would therefore never let exec return.
TEST_F(OnlineControl, ShowsReadingsThatFollowTheGasAlsoBehindADialog) {
  Open();
  EXPECT_EQ(GetTree()->currentItem()->text(0), "Gas detector");
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  EXPECT_LT(GetReading(), 50);

  workplace_.GetDetector().SetGasPresent(true);
  QDialog dialog;
  QTimer look;
  QObject::connect(&look, &QTimer::timeout, [&] {
    if (GetReading() > 70) dialog.accept();
  });
  look.start(1);
  EXPECT_EQ(dialog.exec(), QDialog::Accepted);
  Close();
}

// A reading from before would hide the gas that comes now.
TEST_F(OnlineControl, GoesOnWhenTheDetectorIsBack) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  workplace_.GetDetector().SetGone(true);
  EXPECT_TRUE(
      WaitUntil([&] { return GetReading() == 0 && Shows("The device can't be read") && Shows("Disconnected"); }));
  // Drops the lines recorded up to the loss, so that the check further down sees only what the
  // frame was told while the device was gone.
  frame_->TakeLines();
  std::atomic<int> tries = 0;
  workplace_.GetChannel().SetDamage([&](auto&) { ++tries; });
  // Each look demands "Disconnected" until more than ten answers have passed the channel, so a
  // short flicker to connected between two tries would be noticed. A failed EXPECT doesn't leave
  // the lambda, hence HasFailure ends the wait.
  EXPECT_TRUE(WaitUntil([&] {
    EXPECT_TRUE(Shows("Disconnected"));
    return tries > 10 || HasFailure();
  }));
  workplace_.GetChannel().SetDamage({});
  EXPECT_THAT(frame_->TakeLines(), Not(Contains("OnOnlineStateChanged GD-1 yes")));
  workplace_.GetDetector().SetGone(false);
  EXPECT_TRUE(WaitUntil(
      [&] { return GetReading() > 0 && Shows("The settings of the device were read") && Shows("Connected"); }));

  // The gas comes only after the connection is lost, so a reading above 70 must have been fetched
  // over a new one.
  workplace_.GetChannel().LoseConnection();
  workplace_.GetDetector().SetGasPresent(true);
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 70; }));

  workplace_.GetChannel().SetAnswers(CommunicationChannel::Answers::kNever);
  EXPECT_TRUE(WaitUntil([&] { return GetReading() == 0 && Shows("Disconnected"); }));
  workplace_.GetChannel().SetAnswers(CommunicationChannel::Answers::kLater);
  workplace_.GetChannel().LoseConnection();
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 70 && Shows("Connected"); }));

  // In this view, nothing moves that would miss the device.
  ShowView("Current output levels");
  // The first field can be edited only while the device is reachable. Waiting for that first makes
  // sure that the later change to read-only comes from the loss and not from a view that is still
  // loading.
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && !FindInView<QLineEdit>()[0]->isReadOnly(); }));
  workplace_.GetDetector().SetGone(true);
  EXPECT_TRUE(WaitUntil([&] { return FindInView<QLineEdit>()[0]->isReadOnly(); }));
  Close();
}

// The frame may keep the window, but nobody tells it of gas any more.
TEST_F(OnlineControl, ShowsNothingAsPresentOnceItHasLeftItsDtm) {
  // PrepareToRelease also returns S_OK when it refuses, so the result and accepted must both be
  // looked at.
  const auto may_close = [this] {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    return control_->PrepareToRelease(&accepted) == S_OK && accepted;
  };
  // The first round leaves through PrepareToRelease, the second through the end of the DTM. In
  // both the widget lives on and must fall back to 0 and "Disconnected".
  for (const bool ends_dtm : {false, true}) {
    SCOPED_TRACE(ends_dtm);
    Open();
    ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
    ends_dtm ? workplace_.Stop() : may_close();
    EXPECT_EQ(GetReading(), 0);
    EXPECT_TRUE(Shows("Disconnected"));
    TakePicture(ends_dtm ? "DtmEnded" : "Left");
    // Without a model, PrepareToRelease asks nobody and accepts, so a frame may call it again
    // after the control has left.
    EXPECT_TRUE(may_close());
    delete widget_;
    control_.Reset();
  }
}

// A frame may ask the user where to print, and gas comes meanwhile.
TEST_F(OnlineControl, GoesOnWhileTheFramePrints) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  bool has_shown_gas = false;
  // Runs inside the frame's OnPrint, before that call returns to the control. The new reading has
  // to get through while the control is still waiting for the frame.
  const auto ask = [&] {
    workplace_.GetDetector().SetGasPresent(true);
    has_shown_gas = WaitUntil([&] { return GetReading() > 70; });
  };
  frame_->Set("OnPrint", {.meanwhile = ask});
  for (auto* button : widget_->findChildren<QAbstractButton*>()) {
    if (button->toolTip() == "Print") QTest::mouseClick(button, Qt::LeftButton);
  }
  EXPECT_TRUE(WaitUntil([&] { return has_shown_gas; }));
  Close();
}

// The frame opens a file that is no data set, and then a proper one.
TEST_F(OnlineControl, KeepsItsDtmWhenAFileIsNoDataSet) {
  EXPECT_TRUE(workplace_.GetInstance().SetParameters(u"PUMP 7", u"5"));
  const auto stored = workplace_.GetInstance().Save();
  // Two bytes are no data set. The failed load must leave the stored state as it was, which the
  // comparison of both saves shows.
  EXPECT_THROW(workplace_.Load({'n', 'o'}), ComError);
  EXPECT_EQ(workplace_.GetInstance().Save(), stored);

  workplace_.Load(stored);
  ComPtr<IDtm> found;
  // The frame must still find the same object under its tag after the proper load, not a
  // replacement.
  EXPECT_EQ(frame_->GetDtmForSystemTag(Bstr(u"GD-1").Get(), found.Out()), S_OK);
  EXPECT_EQ(found.Get(), workplace_.GetDtm().Get());
}

// A transfer keeps the device from telling its readings: the last ones may hide an alarm.
TEST_F(OnlineControl, ShowsNoOldReadingDuringAnUpload) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  // A slow link stretches the upload, so that polling can catch the reading at 0 before the
  // transfer is over and the values return.
  workplace_.GetDetector().SetLinkSpeed(1200);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  Check(workplace_.GetDtm().As<IDtmOnlineParameter>()->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted));
  EXPECT_TRUE(WaitUntil([&] { return GetReading() == 0; }));
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  Close();
}

TEST_F(OnlineControl, OpensEachViewOfTheTreeWithItsTexts) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  int count = 0;
  for (QTreeWidgetItemIterator item(GetTree()); *item; ++item, ++count) {
    GetTree()->setCurrentItem(*item);
    // The first label of a view is its heading and must repeat the text of the tree item that
    // opened it.
    const auto headings = FindInView<QLabel>();
    ASSERT_FALSE(headings.empty()) << (*item)->text(0).toStdString();
    EXPECT_EQ(headings.front()->text(), (*item)->text(0));
  }
  EXPECT_EQ(count, 21);
  EXPECT_LT(widget_->findChild<QStackedWidget*>()->count(), 10) << "only the last ones are kept";
  std::string texts;
  // Hidden labels are collected too, so this covers the views still kept in the stack and not just
  // the current one.
  for (const auto* label : widget_->findChildren<QLabel*>()) texts += label->text().toStdString() + "\n";
  EXPECT_THAT(texts, Not(HasSubstr("##")));
  for (const auto* text : {"HART gas detector", "Velmor", "Connected", "Device", "Maintenance personnel"}) {
    EXPECT_TRUE(WaitUntil([&] { return Shows(text); })) << text;
  }
  for (const auto* button : widget_->findChildren<QAbstractButton*>()) {
    EXPECT_THAT((button->text() + button->toolTip()).toStdString(), Not(HasSubstr("##")));
  }
  Close();
}

TEST_F(OnlineControl, TellsAtALockedActionWhichButtonChangesIt) {
  Open();
  ShowView("Alarms and warnings");
  const auto boxes = FindInView<QCheckBox>();
  const auto buttons = FindInView<QPushButton>();
  ASSERT_EQ(boxes.size(), 3 * buttons.size());
  // Every three boxes in a row belong to one button: boxes 0 to 2 must name button 0, boxes 3 to 5
  // button 1. The help event is sent directly, so no real mouse has to rest on the box.
  for (qsizetype i = 0; i < boxes.size(); ++i) {
    QHelpEvent hover(QEvent::ToolTip, {}, boxes[i]->mapToGlobal(QPoint()));
    QApplication::sendEvent(boxes[i], &hover);
    EXPECT_TRUE(QToolTip::text().contains(buttons[i / 3]->text())) << boxes[i]->text().toStdString();
  }
  Close();
}

TEST_F(OnlineControl, WritesWhatTheUserTypesIntoTheDevice) {
  Open();
  ShowView("Transmitter information");
  auto* tag = FindTag();
  EXPECT_TRUE(tag->isReadOnly());
  // The field stays read-only until the tag has come from the device. Typing before that would be
  // lost.
  ASSERT_TRUE(WaitUntil([&] { return !tag->isReadOnly() && tag->text() == "GD-4711"; }));
  tag->selectAll();
  QTest::keyClicks(tag, "gd-5");
  QTest::keyClick(tag, Qt::Key_Return);

  // Asks the detector itself and not the widget, so the test sees what was really written. Only
  // the first six data bytes are compared.
  const auto get_tag = [&] {
    constexpr std::uint16_t kReadTag = 13;
    const auto answer = workplace_.GetDetector().Exchange(kReadTag, {});
    return std::vector<std::uint8_t>(answer->data.begin(), answer->data.begin() + 6);
  };
  const std::vector<std::uint8_t> kPacked = {0x1C, 0x4B, 0x75, 0x82, 0x08, 0x20};
  EXPECT_TRUE(WaitUntil([&] { return get_tag() == kPacked; }));
  // The text was typed as "gd-5" but comes back in capitals, and the field opens again once the
  // write is done.
  EXPECT_TRUE(WaitUntil([&] { return !tag->isReadOnly() && tag->text() == "GD-5"; }));
  Close();
}

TEST_F(OnlineControl, ShowsTheOldLimitWhenTheDeviceRefusesANewOne) {
  Open();
  ShowView("Alarms and warnings");
  auto* limit = FindInView<QLineEdit>().front();
  // Waits for the text and for an editable field together, since the typed text alone would match
  // before the device has answered.
  const auto shows = [&](const char* text) {
    return WaitUntil([&] { return !limit->isReadOnly() && limit->text() == text; });
  };
  const auto enter = [&](const char* text) {
    limit->selectAll();
    QTest::keyClicks(limit, text);
    QTest::keyClick(limit, Qt::Key_Return);
  };
  ASSERT_TRUE(shows("20.00"));
  enter("25");
  EXPECT_TRUE(shows("25.00"));
  // The first limit must have reached the device before the second is entered, or the refusal
  // could not fall back to 25.
  EXPECT_TRUE(WaitUntil([&] { return IsLimitWritten(); }));
  enter("1e9");
  // The message quotes the number as the field formats it: "1e9" becomes "1000000000.00".
  // TakeLines is called anew at each look, so the line may turn up in any of them.
  EXPECT_TRUE(WaitUntil([&] {
    return std::ranges::any_of(frame_->TakeLines(), [](const std::string& line) {
      return line.find("\"Sensor 1 warning setpoint\" could not be set to \"1000000000.00\". ") != line.npos;
    });
  }));
  // The field returns to the last value the device took, 25.00, and not to the 20.00 it had at the
  // start.
  EXPECT_TRUE(shows("25.00"));
  EXPECT_TRUE(WaitUntil([&] {  // at the field, where there is little room
    const auto notes = widget_->findChildren<QLabel*>();
    return std::ranges::any_of(
        notes, [](const auto* note) { return note->isVisible() && note->text().startsWith("The value is too large"); });
  }));
  Close();
}

// On a slow link, all values of a view take half a minute.
TEST_F(OnlineControl, WritesALimitBeforeItReadsTheView) {
  Open();
  ShowView("Alarms and warnings");
  auto* limit = FindInView<QLineEdit>().front();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && !limit->isReadOnly(); }));
  // A manual event stays set, so it holds back the answers until the limit is entered and then
  // lets all later ones through.
  Event is_entered(Event::Reset::kManual);
  std::atomic<int> answers = 0, before_limit = 0;
  workplace_.GetChannel().SetDamage([&](const std::u16string& answer) {
    Wait::For(is_entered, Clock::kForever);
    ++answers;
    // The limit's own answer is counted already, hence the minus one: if it comes fifth, answers
    // is 5 and before_limit is 4. A value of 0 means that it hasn't been seen.
    if (answer.find(u"commandNumber=\"136\"") != answer.npos) before_limit = answers - 1;
  });
  limit->selectAll();
  QTest::keyClicks(limit, "25");
  // Sent before the Return key, so the reading of the view is queued first and the limit has to
  // overtake it.
  control_.As<IUpdateUI>()->UpdateUI(503, Variant::Of(std::u16string(u"Success")));  // the view is read
  QTest::keyClick(limit, Qt::Key_Return);
  is_entered.Set();
  EXPECT_TRUE(WaitUntil([&] { return before_limit > 0; }));
  EXPECT_LT(before_limit, 8);
  // The callback refers to locals of this test and must be gone before they are.
  workplace_.GetChannel().SetDamage({});
  Close();
}

// The DTM tells of every answer of the device.
TEST_F(OnlineControl, LeavesAnEntryAloneThatIsBegun) {
  Open();
  ShowView("Transmitter information");
  auto* tag = FindTag();
  ASSERT_TRUE(WaitUntil([&] { return !tag->isReadOnly(); }));
  tag->selectAll();
  QTest::keyClicks(tag, "GD");
  const std::pair<std::int32_t, const char16_t*> kNotifications[] = {
      {100, u"2"}, {110, u"2"},       {120, u""},
      {130, u"2"}, {503, u"Success"}, {1, u"<DTMInfo state='Online' languageChanged='1'/>"}};
  // One digit is typed after each of the six notifications, so "GD" must end as "GD999999". A
  // field that was filled again or rebuilt in between would lose some of them.
  for (const auto& [code, text] : kNotifications) {
    EXPECT_EQ(control_.As<IUpdateUI>()->UpdateUI(code, Variant::Of(std::u16string(text))), S_OK);
    Settle();
    // Stops the test at once, as tag would point to a deleted field if the view had been rebuilt.
    ASSERT_EQ(FindTag(), tag) << code;
    QTest::keyClicks(tag, "9");
  }
  EXPECT_EQ(tag->text(), "GD999999");
  Close();
}

// A frame in a hurry ends the widget while the control waits for its answer.
TEST_F(OnlineControl, MayEndWheneverItAsksTheFrame) {
  // The callback first takes itself out of the frame, so the operation ends the widget only once.
  // widget_ is null from then on, which the wait below looks for.
  const auto end_in = [this](const char* operation) {
    frame_->Set(operation, {.meanwhile = [this, operation] {
                  frame_->Set(operation, {});
                  delete std::exchange(widget_, nullptr);
                }});
  };
  end_in("LockDataSet");
  // Losing the window is no error: Init returns S_OK, but leaves accepted false because
  // controller_ is gone by then.
  EXPECT_EQ(Open(workplace_.GetDtm().Get()), std::pair(S_OK, false));
  for (const auto& [operation, name] : {std::pair("OnPrint", "Print"), {"CloseActiveXControlRequest", "Close"}}) {
    SCOPED_TRACE(name);
    Open();
    ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
    end_in(operation);
    for (auto* button : widget_->findChildren<QAbstractButton*>()) {
      if (button->toolTip() != name && button->text() != name) continue;
      QTest::mouseClick(button, Qt::LeftButton);
      // The click may end the widget together with the buttons in this list, so none of them may
      // be touched afterwards.
      break;
    }
    EXPECT_TRUE(WaitUntil([&] { return !widget_; }));
  }
  control_.Reset();
  EXPECT_TRUE(WaitUntil([&] { return IsUnloaded(); }));
}

TEST_F(OnlineControl, OpensAndClosesAHundredTimesAndLetsItsLibraryGo) {
  // Even rounds close in order, odd ones delete the widget before the control. Rounds 0, 10 and so
  // on up to 90 also open a second view. Anything left behind by one of them could keep the
  // library loaded.
  for (int round = 0; round < 100; ++round) {
    Open();
    if (round % 10 == 0) ShowView("Event logs");
    if (round % 2 == 0) {
      Close();
    } else {
      delete widget_;  // as a frame that is in a hurry
      control_.Reset();
    }
  }
  EXPECT_TRUE(WaitUntil([&] { return IsUnloaded(); }));
}

TEST_F(OnlineControl, TakesBackWhatItBeganWhenItCannotOpen) {
  ComPtr<IDtm> unborn;  // without a device type there is nothing to show
  Check(InstalledDtm::CreateDtm(unborn));
  VARIANT_BOOL accepted = VARIANT_FALSE;
  Check(unborn.As<IPersistStreamInit>()->InitNew());
  Check(unborn->Environment(Bstr(u"GD-2").Get(), frame_.Get(), &accepted));
  // The exception from opening is caught in Init, which calls Leave and returns E_FAIL. The lines
  // the frame records show that the lock was taken and that the sign-off still ran.
  EXPECT_EQ(Open(unborn.Get()), std::pair(E_FAIL, false));
  EXPECT_TRUE(frame_->WaitFor("LockDataSet GD-2"));
  // The lock ends with the new data set, which the frame is asked to save.
  EXPECT_TRUE(frame_->WaitFor("SaveRequest GD-2"));
  EXPECT_TRUE(frame_->WaitFor("OnApplicationClosed 7"));
  // Leave ends the registration but not the window, so the widget is still there to be closed.
  Close();
}

}  // namespace dtm
