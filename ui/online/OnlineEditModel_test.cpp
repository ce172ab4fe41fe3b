/*
 * Drives the online window as a user does, with keys and clicks, against a simulated detector, and
 * compares three places: what the field shows, what the DTM knows and what the detector holds. The
 * detector's panel, link speed, identity and faults are changed between the user's steps, mostly
 * to show that an entry is either written as it was meant or refused with a reason. Most steps end
 * in WaitUntil, because values arrive later than the key that caused them; where a test checks
 * without waiting, the moment itself is what it tests. Pointers to fields belong to the open
 * window and are fetched anew after it was closed.
 */
#include "ui/online/OnlineEditModel.h"

#include <QAbstractItemView>
#include <QAccessible>
#include <QComboBox>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QSplitter>
#include <QToolButton>
#include <QToolTip>
#include <gmock/gmock.h>

#include "foundation/NotificationCode.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth_test.h"
#include "gui/Colours.h"
#include "gui/Text.h"
#include "ui/OnlineControl_test.h"
#include "ui/Relay_test.h"
#include "ui/base/FieldLabel.h"

namespace dtm {

namespace {

// Helpers for the first field of the alarm view, which stands for the first sensor's warning
// limit. The tests differ in what happens between typing a value and sending it.
class Limits : public OnlineControl {
 protected:
  // Returns the first field of the view, when the device has told its value.
  QLineEdit* OpenLimit() {
    ShowView("Alarms and warnings");
    auto* limit = FindInView<QLineEdit>().front();
    EXPECT_TRUE(WaitUntil([&] { return IsFree() && !limit->isReadOnly(); }));
    return limit;
  }
  // Repeats the keys until they arrive: the field is locked while the device is read again.
  void Type(QLineEdit* limit, const char* text) {
    // The condition itself types. Selecting the text first makes a repeated try replace what the
    // last one left, and comparing at the end notices keys that a lock or an update swallowed.
    EXPECT_TRUE(WaitUntil([&] {
      if (limit->isReadOnly()) return false;
      limit->setFocus();
      limit->selectAll();
      QTest::keyClicks(limit, text);
      return limit->text() == text;
    }));
  }
  void Enter(QLineEdit* limit, const char* text) {
    Type(limit, text);
    QTest::keyClick(limit, Qt::Key_Return);
  }
  // As a present value, and not as an old one.
  bool Shows(const QLineEdit* limit, const char* text) {
    // The three conditions must hold at the same moment: a locked field or faint text can show the
    // right digits and still not be the present value.
    return WaitUntil([&] {
      const bool is_old = limit->palette().color(QPalette::Text) == QColor(colours::kFaintText);
      return !limit->isReadOnly() && !is_old && limit->text() == text;
    });
  }
  // As the DTM knows it.
  std::u16string GetDevice() const {
    // Names the detector from which the DTM has the value, not the value itself. A change of this
    // text tells that the DTM has noticed another detector.
    return DescribeDetectorValue(workplace_.GetDtm(), ids::VAR_warnSetpoint_1).Root().Attribute(u"device").value();
  }
};

}  // namespace

// Goes through one entry that is written and others that the detector refuses, and follows the
// reason for the refusal until a later entry succeeds.
TEST_F(Limits, AreChangedInTheDeviceOrStayAsTheyWere) {
  Open();
  auto* limit = OpenLimit();
  EXPECT_TRUE(Shows(limit, "20.00"));
  Type(limit, "25");
  constexpr auto kPrint = "11";  // shows what the user has typed, although the button takes no focus
  // No Return is pressed: printing ends the entry, and "25" comes back from the device as "25.00".
  QTest::mouseClick(widget_->findChild<QToolButton*>(kPrint), Qt::LeftButton);
  EXPECT_TRUE(Shows(limit, "25.00"));
  EXPECT_TRUE(WaitUntil([&] { return IsLimitWritten(); }));

  workplace_.GetDetector().SetWriteProtected(true);
  // Empties the frame's messages, so that the wait below can't be satisfied by an earlier one.
  frame_->TakeLines();
  Enter(limit, "30");
  EXPECT_TRUE(WaitUntilTold("write-protected"));
  EXPECT_TRUE(Shows(limit, "25.00"));
  // Of the labels around a field, the second bears the reason and the third, where there is one,
  // the unit.
  const auto* mark = limit->parentWidget()->findChildren<QLabel*>().at(1);
  EXPECT_TRUE(WaitUntil([&] { return mark->toolTip().contains("write-protected"); })) << "also beside the value";
  // The reason belongs to the last entry, so it goes as soon as a new one is begun. Escape then
  // gives that one up.
  Type(limit, "3");
  EXPECT_FALSE(mark->toolTip().contains("write-protected"));
  QTest::keyClick(limit, Qt::Key_Escape);

  // A window that closes at once leaves nothing that looks like the device's value.
  Enter(limit, "35");
  // There is no wait between the Return and the closing, so the refusal may come when the window
  // is already going.
  Close();
  Open();
  limit = OpenLimit();
  EXPECT_TRUE(Shows(limit, "25.00"));

  workplace_.GetDetector().SetWriteProtected(false);
  mark = limit->parentWidget()->findChildren<QLabel*>().at(1);
  // Lifting the protection changes nothing about the old entry: its reason stays until the next
  // one is written.
  EXPECT_TRUE(WaitUntil([&] { return mark->toolTip().contains("write-protected"); })) << "still, for who comes back";
  Enter(limit, "40");
  EXPECT_TRUE(WaitUntil([&] { return IsLimitWritten() && !mark->toolTip().contains("write-protected"); }));
  EXPECT_EQ(limit->text(), "40.00");
  Close();
}

// An entry locks nothing, also while a slow link brings the view again, and nobody need wait until it is written.
TEST_F(Limits, ArriveAsFastAsTheyAreTyped) {
  Open();
  OpenLimit();
  const auto fields = FindInView<QLineEdit>();
  // Waits for all the fields while the link is still fast, because the entries below don't repeat
  // their keys as Type does.
  ASSERT_TRUE(WaitUntil([&] { return std::ranges::none_of(fields, &QLineEdit::isReadOnly); }));
  using Texts = std::array<const char*, 4>;
  const auto enter = [&](const Texts& texts) {
    workplace_.GetDetector().SetLinkSpeed(1200);
    for (int i = 0; const auto* text : texts) {
      auto* field = fields.at(i++);
      // The click into the next field also ends the entry in the one before. The last field has no
      // successor and needs the Return.
      QTest::mouseClick(field, Qt::LeftButton);
      field->selectAll();
      QTest::keyClicks(field, text, {}, 20);
      // Is checked at once, without a wait: an answer that overwrote or locked the field in the
      // middle of the typing would show here.
      EXPECT_EQ(field->text(), text);
    }
    QTest::keyClick(fields.at(3), Qt::Key_Return);
  };
  Truth truth(workplace_.GetDetector());
  const auto has = [&](const Texts& texts) {
    // Asking is not without effect: it sets the link speed back to 0, so it must not be called
    // while the slow link is still wanted.
    workplace_.GetDetector().SetLinkSpeed(0);
    constexpr ParameterId kLimits[] = {ids::VAR_warnSetpoint_1, ids::VAR_alarmSetpoint_1, ids::VAR_warnSetpoint_2,
                                       ids::VAR_alarmSetpoint_2};
    const auto& held = truth.Read();
    return std::ranges::equal(kLimits, texts, [&](auto id, const char* text) {
      // Compares texts and not numbers, which is why the entries are typed with two digits after
      // the point.
      return held.GetPrimitiveParameter(id).GetEngineeringValue() == FromUtf8(text);
    });
  };

  constexpr Texts kFirst = {"25.00", "45.00", "13.00", "18.00"};
  enter(kFirst);
  for (int i = 0; const auto* text : kFirst) EXPECT_TRUE(Shows(fields.at(i++), text));
  EXPECT_TRUE(WaitUntil([&] { return has(kFirst); }));

  constexpr Texts kLast = {"26.00", "46.00", "14.00", "19.00"};
  enter(kLast);
  // The second set is not awaited in the window. Closing and stopping must bring the four values
  // into the detector, because the check after them looks just once.
  Close();
  workplace_.Stop();
  EXPECT_TRUE(has(kLast)) << "he goes home at once";
}

TEST_F(Limits, AreReadAgainWhenSomebodyElseChangesASetting) {
  Open();
  ShowView("Setup of sensor 1");
  // A field that still is locked counts as not found, so the waits below also wait for the
  // device's answer.
  const auto find = [this](const char* text) {
    const auto fields = FindInView<QLineEdit>();
    const auto found = std::ranges::find(fields, text, &QLineEdit::text);
    return found == fields.end() || (*found)->isReadOnly() ? nullptr : *found;
  };
  ASSERT_TRUE(WaitUntil([&] { return find("50.00") && find("100.00"); }));
  // The pointer is kept, since the field can't be found by its text once something is typed into
  // it.
  auto* full_scale = find("100.00");
  for (const auto& [exponent, span] : {std::pair{0x41, "15.00"}, {0x42, "60.00"}}) {
    Type(full_scale, "9");
    // The two bytes and the zeros after them are a single-precision number with the highest byte
    // first: 0x41700000 is 15.0 and 0x42700000 is 60.0, the two texts that the loop waits for.
    workplace_.GetDetector().Exchange(190, std::array<std::uint8_t, 5>{0, static_cast<std::uint8_t>(exponent), 0x70});
    workplace_.GetDetector().Exchange(38, {});  // another tool clears the mark that a setting was changed
    EXPECT_TRUE(WaitUntil([&] { return find(span); })) << span;
    // The new span came with an update of the same view, which must spare the field that the user
    // is editing.
    EXPECT_EQ(full_scale->text(), "9") << "is being typed";
  }
  QTest::keyClick(full_scale, Qt::Key_Escape);
  Close();
}

// Somebody sets another value at the panel while the user types the one that he sees: only one of them can stand. He is
// told wherever he is by then.
TEST_F(Limits, TellWhenTheDetectorHasAnotherValueThanTheTypedOne) {
  // Each pair holds what the user sees and types, and how he leaves the field: to the next one, to
  // another view, or by closing the window.
  const std::pair<const char*, std::function<void(QLineEdit*)>> ways[] = {
      {"20.00", [](auto* limit) { QTest::keyClick(limit, Qt::Key_Tab); }},
      {"21.00", [&](auto*) { ShowView("Clock"); }},
      {"22.00", [&](auto*) { Close(); }},
  };
  Truth truth(workplace_.GetDetector());
  // The panel is one step ahead in each round: he sees 20.00 while it is set to 21, then 21.00
  // while it is set to 22, then 22.00 while it is set to 23. If one of his entries were written,
  // the next round would not find the value it expects.
  for (int next = 21; const auto& [seen, go_on] : ways) {
    SCOPED_TRACE(seen);
    // Opens the window in the first round; the last way closes it, and it is opened again after
    // the loop.
    if (!control_) Open();
    auto* limit = OpenLimit();
    ASSERT_TRUE(Shows(limit, seen));
    limit->setFocus();
    limit->selectAll();
    frame_->TakeLines();
    // Must come after the field has shown the former value and before the keys, or the user would
    // have seen the new one.
    truth.Set(ids::VAR_warnSetpoint_1, CConversions::ToString(std::int32_t{next++}));
    QTest::keyClicks(limit, seen);
    go_on(limit);
    EXPECT_TRUE(WaitUntilTold("another value of"));
  }
  Open();
  auto* limit = OpenLimit();
  EXPECT_TRUE(Shows(limit, "23.00")) << "nothing was written";
  // The last entry was refused while its window closed, and its reason is found in the next
  // window.
  EXPECT_TRUE(limit->parentWidget()->findChildren<QLabel*>().at(1)->toolTip().contains("than \"22.00\""));
  Close();
}

// The reason stays beside the value, also when the link is back.
TEST_F(Limits, TellWhatHappenedWhenTheLinkWasGone) {
  // The first way waits until the window says that the link is gone, the second goes on at once.
  // So the Return comes once to a window that knows of the loss, and once to one that may not.
  const std::function<void()> ways[] = {
      [this] {
        workplace_.GetDetector().SetGone(true);
        EXPECT_TRUE(WaitUntil([this] { return OnlineControl::Shows("Disconnected"); }));
      },
      [this] { workplace_.GetInstance().Disconnect(); },
  };
  Open();
  for (const auto& lose_link : ways) {
    SCOPED_TRACE(&lose_link - ways);
    workplace_.GetDetector().SetGone(false);
    auto* limit = OpenLimit();
    // The value is typed while the link is up, since a field can't be begun without one. Sending
    // it afterwards must still give a reason.
    Type(limit, "35");
    lose_link();
    QTest::keyClick(limit, Qt::Key_Return);
    const auto* mark = limit->parentWidget()->findChildren<QLabel*>().at(1);
    EXPECT_TRUE(WaitUntil([&] { return mark->toolTip().contains("was no connection"); }))
        << mark->toolTip().toStdString();
  }
}

// A new gas table may come with another unit, which a slow link brings only seconds later.
TEST_F(Limits, AreTakenWhileTheirUnitIsReadAgain) {
  Open();
  ShowView("Setup of sensor 1");
  const auto find = [this](const char* label) {
    const auto labels = FindInView<QLabel>();
    return (*std::ranges::find(labels, label, &QLabel::text))->parentWidget();
  };
  auto* span = find("Sensor 1 span gas value")->findChild<QLineEdit*>();
  auto* table = find("Sensor 1 gas table")->findChild<QComboBox*>();
  ASSERT_TRUE(WaitUntil([&] { return !span->isReadOnly() && table->currentIndex() >= 0; }));
  const auto* mark = span->parentWidget()->findChildren<QLabel*>().at(1);
  Truth truth(workplace_.GetDetector());
  // Nine rounds put the entry at nine distances from the choice of the table: at once, after 0.5
  // s, and so on up to 4 s. Some of them should fall into the time when the unit is read again.
  for (int i = 0; i < 9 && !HasFailure(); ++i) {
    workplace_.GetDetector().SetLinkSpeed(1200);
    table->setFocus();
    // Down and up take turns, so that each round really chooses another table and the list's end
    // is not reached.
    QTest::keyClick(table, i % 2 == 0 ? Qt::Key_Down : Qt::Key_Up);
    QTest::keyClick(table, Qt::Key_Return);
    const auto chosen_at = Clock::Elapsed();
    ASSERT_TRUE(WaitUntil([&] { return Clock::Elapsed() - chosen_at >= i * Clock::milliseconds(500); }));
    // Each round has a value of its own, from 30.00 to 38.00, so that one left from the round
    // before can't pass for this one.
    const auto typed = QString::number(30 + i) + ".00";
    Enter(span, typed.toUtf8());
    // The DTM calls a value modified until it is written, so the detector is looked at only after
    // that.
    EXPECT_TRUE(WaitUntil([&] {
      return DescribeDetectorValue(workplace_.GetDtm(), ids::VAR_spanValue_1).Root().Attribute(u"modified") == u"0";
    }));
    workplace_.GetDetector().SetLinkSpeed(0);
    const auto held = truth.Read().GetPrimitiveParameter(ids::VAR_spanValue_1).GetEngineeringValue();
    EXPECT_EQ(ToQt(held), typed) << i << ": " << mark->toolTip().toStdString();
  }
  Close();
}

// 25 % LEL is no gas alarm at 25 % of the air.
TEST_F(Limits, BelongToTheUnitAndTheDetectorThatTheUserSaw) {
  Open();
  auto* limit = OpenLimit();
  // Searches the labels of the whole view and not just those of the field.
  const auto shows_reason = [&](const char* reason) {
    const auto labels = FindInView<QLabel>();
    return std::ranges::any_of(labels, [&](const auto* label) { return label->toolTip().contains(reason); });
  };
  Type(limit, "25");
  workplace_.GetDetector().ChangeUnit();
  // The limits 20 and 40 % LEL are 1.00 and 2.00 in the other unit. When the second field shows
  // 2.00, the view has been renewed, while the first one still holds the typed text.
  ASSERT_TRUE(Shows(FindInView<QLineEdit>().at(1), "2.00"));
  // The second Return makes sure that repeating a refused entry doesn't push it through.
  for (int i = 0; i < 2; ++i) QTest::keyClick(limit, Qt::Key_Return);
  EXPECT_TRUE(Shows(limit, "1.00"));
  // The message is waited for only if the reason is not beside a value already.
  EXPECT_TRUE(shows_reason("another unit") || WaitUntilTold("another unit")) << "the DTM may learn of it only then";

  Type(limit, "3");
  workplace_.GetDetector().SetDeviceId(4711);
  const auto first = GetDevice();
  // With the link unbroken, the DTM would have no cause to ask who answers; the wait below ends
  // when it has found the new identity.
  workplace_.GetChannel().LoseConnection();
  ASSERT_TRUE(WaitUntil([&] { return GetDevice() != first; }));
  ASSERT_TRUE(Shows(FindInView<QLineEdit>().at(1), "2.00"));
  for (int i = 0; i < 2; ++i) QTest::keyClick(limit, Qt::Key_Return);
  EXPECT_TRUE(Shows(limit, "1.00"));
  EXPECT_TRUE(shows_reason("Another detector"));
  Close();
}

// The DTM knows of another detector some moments before the window does, and the user may begin to type then.
TEST_F(Limits, ReachNoDetectorThatDidNotShow) {
  // Each round gives the detector another identity and types in the gap before the window has
  // noticed. The keys may arrive or meet a locked field; in both cases the limit of 20.00 must
  // stand.
  Open();
  auto* limit = OpenLimit();
  Truth truth(workplace_.GetDetector());
  for (std::uint32_t i = 1; i <= 10 && !HasFailure(); ++i) {
    ASSERT_TRUE(Shows(limit, "20.00"));
    const auto first = GetDevice();
    workplace_.GetDetector().SetDeviceId(i);
    workplace_.GetChannel().LoseConnection();
    ASSERT_TRUE(WaitUntil([&] { return GetDevice() != first; }));
    // Types directly and not with Type, which would wait until the field is open and so miss the
    // gap.
    limit->selectAll();
    QTest::keyClicks(limit, "3");
    // By now the window has the new detector's values, so the Return sends a text that was begun
    // for the former one.
    ASSERT_TRUE(Shows(FindInView<QLineEdit>().at(1), "40.00"));
    QTest::keyClick(limit, Qt::Key_Return);
    ASSERT_TRUE(WaitUntil([&] { return IsLimitWritten(); }));
    const auto held = truth.Read().GetPrimitiveParameter(ids::VAR_warnSetpoint_1).GetEngineeringValue();
    EXPECT_EQ(ToUtf8(held), "20.00");
    // Without this, the next round would find the typed text in the field and not 20.00.
    QTest::keyClick(limit, Qt::Key_Escape);  // he has read the reason
  }
  Close();
}

// At random, between any two requests, for as many entries as somebody wants:
// ENTRIES=5000 build/release/bin/ui_test --gtest_filter='Limits.Never*' --gtest_random_seed=7
TEST_F(Limits, NeverMeetAnotherUnitWithoutAWord) {
  const auto* wanted = std::getenv("ENTRIES");
  // Without the variable, or with an empty one, there are 40 entries, few enough for each run.
  const int entries = wanted && *wanted ? std::atoi(wanted) : 40;
  const auto seed = static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed));
  // The panel draws a number at each request, and how many there are depends on timing. With a
  // generator of his own, the user types the same values for the same seed all the same.
  Random user(seed), panel(seed + 1);
  auto& detector = workplace_.GetDetector();
  Open();
  auto* limit = OpenLimit();
  const auto labels = limit->parentWidget()->findChildren<QLabel*>();
  const auto* mark = labels.at(1);
  const auto* unit = labels.at(2);
  // As % LEL, with two digits.
  const auto normalize = [](double value, bool is_volume) { return std::round(100 * value * (is_volume ? 20 : 1)); };
  Truth truth(detector);
  const auto get_held = [&] {
    const auto& held = truth.Read();
    const bool is_volume = held.GetPrimitiveParameter(ids::VAR_sensorUnits_1).GetValueWrapper().GetUInt32() == 57;
    const auto raw = held.GetPrimitiveParameter(ids::VAR_warnSetpoint_1).GetEngineeringValue();
    return normalize(CConversions::ToDouble(raw), is_volume);
  };
  int written = 0, refused = 0;
  for (int i = 0; i < entries && !HasFailure(); ++i) {
    ASSERT_TRUE(WaitUntil([&] { return !limit->isReadOnly() && !unit->text().isEmpty() && IsLimitWritten(); }));
    frame_->TakeLines();
    // The hook for damage is used as a bell here: it leaves the data alone and now and then
    // changes the unit, so that a change can fall between two requests of one entry.
    workplace_.GetChannel().SetDamage([&](auto&) {
      if (panel.Below(30) == 0) detector.ChangeUnit();
    });
    limit->setFocus();
    limit->selectAll();
    // The unit is read from the screen right before typing, because the value is meant in the unit
    // that the user sees.
    const bool is_volume = unit->text() == "%";
    const auto value = is_volume ? 0.5 + user.Below(4) : 10 + user.Below(80);
    const auto typed = QString::number(value);
    QTest::keyClicks(limit, typed);
    ASSERT_EQ(limit->text(), typed);
    for (auto pause = user.Below(3); pause > 0; --pause) WaitALittle();
    QTest::keyClick(limit, Qt::Key_Return);
    const auto is_told = [&] {
      // Taking the lines removes them, so a message is seen once. The flag below remembers it for
      // the later waits.
      const auto lines = frame_->TakeLines();
      const auto is_message = [](const auto& line) { return line.starts_with("OnErrorMessage"); };
      return mark->toolTip().contains("\"") || std::ranges::any_of(lines, is_message);
    };
    bool was_told = false;
    const auto listen = [&] { return was_told = is_told() || was_told; };
    ASSERT_TRUE(WaitUntil([&] { return listen() || IsLimitWritten(); }));
    // From here on the unit stays as it is, so the detector's value and its unit fit together when
    // they are read.
    workplace_.GetChannel().SetDamage({});
    const auto expected = normalize(value, is_volume);
    // Either outcome is right, but not silence: the user was told, or the detector holds what he
    // meant, in whichever unit it now counts.
    EXPECT_TRUE(WaitUntil([&] { return listen() || get_held() == expected; }))
        << "entry " << i << ": " << expected << " became " << get_held();
    was_told ? ++refused : ++written;
    QTest::keyClick(limit, Qt::Key_Escape);
  }
  std::printf("%d written, %d refused\n", written, refused);
  Close();
}

// An entry without a Return is either written when the window closes or keeps the window open with
// a message, even if its view has gone meanwhile.
TEST_F(Limits, AreNotForgottenWhenTheFrameClosesTheWindow) {
  Open();
  Type(OpenLimit(), "25");
  Close();
  Open();
  auto* limit = OpenLimit();
  EXPECT_TRUE(Shows(limit, "25.00"));
  const auto change_language = [this] {
    ShowView("Clock");
    const Variant news = Variant::Of(std::u16string(u"<DTMInfo languageChanged='1'/>"));
    EXPECT_EQ(control_.As<IUpdateUI>()->UpdateUI(1, news), S_OK);
    Settle();
  };
  // The first case leaves the view as it is, the second goes to another view, and the third also
  // has the window rebuilt in between.
  const std::function<void()> cases[] = {
      [] {}, [this] { ShowView("Clock"); }, change_language,  // the limit's view is gone, and comes back
  };
  const auto expect_to_be_told = [this] {
    // Begins as true, so that the refusal below must come from the window.
    VARIANT_BOOL accepted = VARIANT_TRUE;
    EXPECT_EQ(control_->PrepareToRelease(&accepted), S_OK);
    EXPECT_EQ(accepted, VARIANT_FALSE);
    EXPECT_TRUE(WaitUntilTold("was not written"));
  };
  for (const auto& meanwhile : cases) {
    Type(OpenLimit(), "1,000");
    meanwhile();
    expect_to_be_told();
    // The user is brought back to the view of the refused entry, also from the clock.
    EXPECT_EQ(GetTree()->currentItem()->text(0), "Alarms and warnings");
  }

  // The frame closes all windows while the user is in another window, where he was called in the middle of 35.
  Type(OpenLimit(), "3");
  QWidget other;
  other.show();
  other.activateWindow();
  // The refusal depends on where the focus is, so the test can't go on until the other window
  // really has it.
  ASSERT_TRUE(QTest::qWaitForWindowActive(&other, 60000));
  expect_to_be_told();
  other.close();
  window_.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
  // Neither the 3 nor one of the refused texts has reached the device.
  EXPECT_TRUE(Shows(OpenLimit(), "25.00"));

  // The entry's field shows nothing while the detector is gone.
  limit = OpenLimit();
  // The same value as the one in the device, but typed: it still counts as an entry that could not
  // be sent.
  Type(limit, "25");
  workplace_.GetDetector().SetGone(true);
  EXPECT_TRUE(WaitUntilTold("no connection to the device"));  // before that, the DTM still takes the entry
  ASSERT_TRUE(WaitUntil([&] {
    const auto labels = limit->parentWidget()->findChildren<QLabel*>();
    return std::ranges::any_of(labels, [](const auto* label) {
      return label->toolTip().contains("not available") || label->toolTip().contains("did not answer");
    });
  }));
  QTest::keyClick(limit, Qt::Key_Return);
  expect_to_be_told();
  Close();
}

using LockedFields = OnlineControl;

// An input method writes into locked fields: a dead key, and then a letter. Here it would begin a calibration.
TEST_F(LockedFields, ChangeNothingInTheDevice) {
  Open();
  ShowView("Setup of sensor 1");
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  const auto labels = FindInView<QLabel>();
  const auto label = std::ranges::find(labels, u"Sensor 1 calibration mode", &GetLabelText);
  ASSERT_NE(label, labels.end());
  auto* field = (*label)->parentWidget()->findChild<QLineEdit*>();
  ASSERT_TRUE(WaitUntil([&] { return !field->text().isEmpty(); }));
  ASSERT_TRUE(field->isReadOnly());
  field->setFocus();
  QInputMethodEvent typed;
  // The committed text comes as an event of its own and not as a key press; the line after it
  // takes the way of a screen reader. Both go round the keyboard, where a lock is usually noticed.
  typed.setCommitString("1");
  QApplication::sendEvent(field, &typed);
  QAccessible::queryAccessibleInterface(field)->setText(QAccessible::Value, "1");
  for (const auto key : {Qt::Key_Return, Qt::Key_Escape}) QTest::keyClick(field, key);
  Close();
  // Stopping before looking gives a write that was begun by mistake no chance to arrive unseen.
  workplace_.Stop();
  EXPECT_TRUE(workplace_.GetDetector().Measures(0));
}

// The address is changed in the data set alone.
TEST_F(LockedFields, SayThatTheirValueCanNotBeChanged) {
  Open();
  ShowView("Transmitter information");
  const auto labels = FindInView<QLabel>();
  const auto label = std::ranges::find(labels, u"Polling address", &GetLabelText);
  ASSERT_NE(label, labels.end());
  auto* field = (*label)->parentWidget()->findChild<QLineEdit*>();
  ASSERT_TRUE(field);
  // The value must be there first, so that the keys meet a field that is locked for good and not
  // one that waits for its first reading.
  EXPECT_TRUE(WaitUntil([&] { return field->text() == "0"; }));
  QTest::keyClicks(field, "1");
  EXPECT_EQ(QToolTip::text(), "This value can not be changed.");
  Close();
}

using Relays = OnlineControl;

// A user who goes from one setting to the next need not wait until a slow link has brought the whole view again.
TEST_F(Relays, CanBeSetWhileTheirViewIsReadAgain) {
  Open();
  const auto find_state = [this] {
    ShowView("Relays");
    auto* state = FindInView<QComboBox>().at(1);
    // A list has the colour of a field when it can be used, so the colour tells when the value may
    // be chosen.
    EXPECT_TRUE(WaitUntil([&] { return state->palette().color(QPalette::Base) == QColor(colours::kField); }));
    return state;
  };
  auto* state = find_state();
  ASSERT_EQ(state->currentText(), "State 1");
  constexpr auto kUploadEnded = static_cast<std::int32_t>(NotificationCode::kUploadEnded);
  // Tells the window that an upload has ended, which makes it read the view again. The choice
  // below follows without a wait and falls into that reading.
  control_.As<IUpdateUI>()->UpdateUI(kUploadEnded, Variant::Of(std::u16string(u"Success")));
  QTest::keyClick(state, Qt::Key_Up);
  QTest::keyClick(state, Qt::Key_Return);
  Close();
  Open();
  state = find_state();
  EXPECT_TRUE(WaitUntil([&] { return state->currentText() == "State 0"; }));

  // The detector comes back while he looks at the choices.
  const auto is_open = [&] { return state->palette().color(QPalette::Base) == QColor(colours::kField); };
  workplace_.GetDetector().SetGone(true);
  ASSERT_TRUE(WaitUntil([&] { return !is_open(); }));
  state->setFocus();
  // The list is opened while the detector is gone and stays open when it comes back; updating the
  // view must not take the choice from under the mouse.
  state->showPopup();
  workplace_.GetDetector().SetGone(false);
  ASSERT_TRUE(WaitUntil(is_open));
  auto* choices = state->view();
  QTest::mouseClick(choices->viewport(), Qt::LeftButton, {}, choices->visualRect(state->model()->index(1, 0)).center());
  EXPECT_TRUE(WaitUntil([&] { return state->currentText() == "State 1"; }));
  Close();
  workplace_.Stop();
  // The detector is asked itself, after the stop, because the window would show the choice also
  // while it still waits.
  EXPECT_EQ(Truth(workplace_.GetDetector()).Read().GetPrimitiveParameter(ids::VAR_relayNormal_1).GetEngineeringValue(),
            u"1");
}

using Readings = OnlineControl;

// The 0.00 of a sensor in calibration means nothing. Here the calibration is begun and ended at the panel.
TEST_F(Readings, LookDoubtfulWhileTheirSensorIsCalibrated) {
  Open();
  const auto is_doubtful = [this] {
    const auto labels = FindInView<QLabel>();
    return std::ranges::any_of(labels, [](const auto* label) { return label->toolTip().contains("Manual or fixed"); });
  };
  const auto shows_zero = [this] {
    return std::ranges::any_of(FindReadings(), [](auto* shown) { return shown->text() == "0.00"; });
  };
  // A reading other than zero must come first, or the zero below could be one from before the
  // calibration.
  ASSERT_TRUE(WaitUntil([&] { return GetReading() != 0; }));
  workplace_.GetDetector().Exchange(192, std::array<std::uint8_t, 2>{1, 4});
  EXPECT_TRUE(WaitUntil(shows_zero));
  // Is not waited for: the first zero on the screen must already bear its doubt.
  EXPECT_TRUE(is_doubtful()) << "from the first moment on";
  TakePicture();
  workplace_.GetDetector().Exchange(193, std::array<std::uint8_t, 1>{1});
  EXPECT_TRUE(WaitUntil([&] { return !is_doubtful(); }));
  Close();
}

TEST_F(Readings, TellOfGasAndOfSensorsThatDoNotWatchForIt) {
  Open();
  const auto count = [this](const char* note) {
    const auto labels = widget_->findChildren<QLabel*>();
    // Hidden labels don't count, since those of other views may bear the same note.
    return std::ranges::count_if(labels,
                                 [=](auto* label) { return label->isVisible() && label->text().contains(note); });
  };
  const auto count_alarms = [&] { return count("The detector reports an alarm"); };
  ASSERT_TRUE(WaitUntil([&] { return GetReading() != 0; }));
  EXPECT_EQ(count_alarms(), 0);
  workplace_.GetDetector().SetGasPresent(true);
  // One note stands at each of the two sensors and one below the views, which makes three.
  EXPECT_TRUE(WaitUntil([&] { return count_alarms() == 3; })) << "it does not tell which sensor; and below all views";
  TakePicture("Alarm");
  workplace_.GetDetector().Exchange(181, std::array<std::uint8_t, 2>{0, 0});
  EXPECT_TRUE(WaitUntil([&] { return count("Switched off") == 2 && count("Sensor 1 is switched off") == 1; }));
  // The sensor that is switched off loses its note of the alarm, while the other one and the line
  // below keep theirs.
  EXPECT_EQ(count_alarms(), 2);
  TakePicture("Off");
  workplace_.GetDetector().SetGasPresent(false);
  EXPECT_TRUE(WaitUntil([&] { return count_alarms() == 0; }));
  Close();
}

TEST_F(Readings, ComeWithWhatTheDetectorSaysOfItself) {
  Open();
  constexpr std::uint16_t kWriteLoopCurrentMode = 6;
  // Changes the state of the detector and none of its readings, so the note must come with what it
  // reports beside them.
  workplace_.GetDetector().Exchange(kWriteLoopCurrentMode, std::array<std::uint8_t, 2>{0, 0});
  EXPECT_TRUE(WaitUntil([&] {
    const auto labels = widget_->findChildren<QLabel*>();
    return std::ranges::any_of(labels, [](auto* label) { return label->toolTip() == "Functional check"; });
  }));
  Close();
}

TEST_F(Readings, GoOnWhenTheDtmAnswersAgain) {
  // Stands between the window and the DTM, and lets the test make the calls fail and succeed
  // again.
  const auto dtm = MakeCom<Relay>(workplace_.GetDtm());
  ASSERT_EQ(Open(dtm.Get()), std::pair(S_OK, true));
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  dtm->fails = true;
  // GetReading gives 0 when no present value is shown, which is how a failed question must end.
  EXPECT_TRUE(WaitUntil([&] { return GetReading() == 0; })) << "the last one is not the present one";
  ShowView("Clock");
  EXPECT_TRUE(FindInView<QLineEdit>().isEmpty()) << "its layout is missing";
  dtm->fails = false;
  // Leaving and coming back makes the window ask once more for the layout that it did not get.
  ShowView("Gas detector");
  ShowView("Clock");
  EXPECT_FALSE(FindInView<QLineEdit>().isEmpty());
  ShowView("Gas detector");
  workplace_.GetDetector().SetGasPresent(true);
  // The gas is let in after the failure, so 75 can't be a reading left from before it.
  EXPECT_TRUE(WaitUntil([&] { return GetReading() == 75; }));
  Close();
}

// The settings of this DTM want an hour between two readings.
using RelayOfServices = Implementation<IDtm, Implementation<IDTMBaseServices, RelayTo<IDtm, IDTMBaseServices>>>;
class Unhurried : public RelayOfServices {
 public:
  using RelayOfServices::RelayOfServices;
  HRESULT GetItem(BSTR name, Variant* value) override {
    const HRESULT result = RelayOfServices::GetItem(name, value);
    // The other items pass unchanged. Of this one just the number is replaced, by an hour in
    // milliseconds.
    if (ViewText(name) == u"CyclicTimeInterval") value->bits = 3'600'000;
    return result;
  }
};

TEST_F(Readings, AreRenewedWhateverTheSettingsSay) {
  const auto dtm = MakeCom<Unhurried>(workplace_.GetDtm());
  ASSERT_EQ(Open(dtm.Get()), std::pair(S_OK, true));
  std::set<double> shown;
  EXPECT_TRUE(WaitUntil([&] {
    shown.insert(GetReading());
    // Ten different values can't come from the reading at the opening alone. With an hour between
    // two of them the wait would fail.
    return shown.size() == 10;
  }));
  Close();
}

// The detector's own layout does neither.
TEST_F(Readings, ALayoutMayHideTheTreeLaterAndReadItsViewAgain) {
  const auto window = MakeWindow<COnlineEditModel>(UIKind::kOnline);
  window->Notify(NotificationCode::kDtmInfo, u"<DTMInfo state='Online'/>");
  // Ends the check of the device, which would otherwise hold back the rebuilding that the test
  // asks for.
  window->Notify(NotificationCode::kConsistencyEnded, u"success");
  Settle();
  auto* tree_button = window_.findChild<QToolButton*>("10");
  EXPECT_TRUE(tree_button->isChecked());
  window->SetLayout(XmlDocument::FromText(u"<NavigationArea hide='1'/>"));
  // Changed values make the window build itself anew, and this brings in the layout with the
  // hidden tree. The button must follow, although nobody pressed it.
  window->Notify(NotificationCode::kValueChanged, {});
  Settle();
  EXPECT_FALSE(window->IsNavigationAreaShown());
  EXPECT_FALSE(tree_button->isChecked());
  QAccessible::queryAccessibleInterface(tree_button)
      ->actionInterface()
      ->doAction(QAccessibleActionInterface::toggleAction());
  EXPECT_TRUE(window->IsNavigationAreaShown()) << "with a screen reader";
  EXPECT_TRUE(tree_button->isChecked());

  window->SetLayout(XmlDocument::FromText(
      u"<ApplicationArea><GenericView viewId='7' layoutManager='SingleColumnLayout'><FdtPackedAsciiControl tag='2'/>"
      u"<FdtTextControl tag='525'/><FdtButtonControl actionId='12' label='Again'/></GenericView></ApplicationArea>"));
  // The view has a button for reading again, and "Old" is put into its second field by hand. After
  // the click the field must show something else, which proves that the view was filled anew.
  window->ShowView(7);
  auto* view = window->GetCurrentView();
  const auto* field = view->GetWidget()->findChildren<QLineEdit*>().at(1);
  view->Update(XmlDocument::FromText(u"<ControlData tag='525' value='Old'/>"));
  ASSERT_EQ(field->text(), "Old");
  QTest::mouseClick(view->GetWidget()->findChild<QPushButton*>(), Qt::LeftButton);
  EXPECT_NE(field->text(), "Old");
}

// The edge of a view hides their digits.
TEST_F(Readings, CanBeScrolledIntoViewBesideAWideTree) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  widget_->resize(420, 600);
  // Gives the tree nearly the whole width, so that the view is narrower than its content and must
  // be scrolled.
  widget_->findChild<QSplitter*>()->setSizes({1000, 1});
  Settle();
  auto* reading = FindReadings()[0];
  auto* area = qobject_cast<QScrollArea*>(widget_->findChild<QStackedWidget*>()->currentWidget());
  ASSERT_TRUE(area);
  area->horizontalScrollBar()->setValue(area->horizontalScrollBar()->maximum());
  Settle();
  const auto picture = reading->grab().toImage();
  bool has_digits = false;
  for (int x = 0; x < picture.width(); ++x) {
    for (int y = 0; y < picture.height(); ++y) {
      // One pixel in the colour of the digits is enough; without any, the picture holds an empty
      // instrument.
      has_digits = has_digits || picture.pixelColor(x, y) == QColor(colours::kInstrumentText);
    }
  }
  EXPECT_TRUE(has_digits);
  Close();
}

}  // namespace dtm
