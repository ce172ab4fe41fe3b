/*
 * Drives text fields through simulated keys, clipboard, drops, compositions and device updates,
 * and checks what they show, which state the view reports and what gets sent. A test opens a
 * layout with Open, usually feeds it values with Update, and then acts on Find<QLineEdit>(n),
 * counted from 0. A further field in the layout mostly serves as a place for the focus to go,
 * since leaving a field ends its entry. Sent values collect in the inherited list sent as "tag:
 * value", with a suffix such as "(invalid)" or "(for A)"; unless a test empties the list, later
 * checks include earlier entries. Members such as refusal, device and while_sending set how the
 * other side behaves.
 */
#include "ui/controls/TextControl.h"

#include <QClipboard>
#include <QDropEvent>
#include <QInputMethodEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QToolTip>
#include <gmock/gmock.h>

#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class TextControlTest : public ViewTest {
 protected:
  std::string GetText(int position = 0) { return Find<QLineEdit>(position)->text().toStdString(); }
  // Goes to the first field only. Moving the focus there ends an entry in another field, while the
  // cursor or selection that a test has set in the first field stays in use.
  void Type(const char* text) {
    Find<QLineEdit>()->setFocus();
    QTest::keyClicks(Find<QLineEdit>(), text);
  }
  // A drag enters before it drops, so both events are sent in that order. They hold only a pointer
  // to the data, which therefore has to live until the second one is handled. The point lies near
  // the left edge, so a plain insertion would put the text close to the start of the old one.
  static void Drop(const char* text, QLineEdit* field) {
    QMimeData data;
    data.setText(text);
    QDragEnterEvent enter({2, 8}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QApplication::sendEvent(field, &enter);
    QDropEvent drop({2, 8}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QApplication::sendEvent(field, &drop);
  }
  // The first text is still being composed: the field draws it, but text() does not contain it.
  // The second one is committed. So ("´", "") begins a composition, ("", "1") ends it with a
  // letter, and ("", "") gives it up.
  void Compose(const char* waiting, const char* text) {
    QInputMethodEvent event(waiting, {});
    event.setCommitString(text);
    QApplication::sendEvent(Find<QLineEdit>(), &event);
  }
  void PressReturn() { QTest::keyClick(Find<QLineEdit>(), Qt::Key_Return); }
};

constexpr auto kTag = "<FdtTextControl tag='2' label='Tag'/>";

}  // namespace

TEST_F(TextControlTest, SendsWhatTheUserTypedOnce) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  Update("<ControlData tag='2' value='GD-1' unit='m'/>");
  // Return in a field where nothing was typed is no entry, so the shown "GD-1" must not be sent
  // back.
  Find<QLineEdit>()->setFocus();
  PressReturn();
  EXPECT_THAT(sent, IsEmpty());

  // The first key replaces the shown value: "00" is sent, not "GD-100".
  Type("00");
  EXPECT_EQ(view->GetState(), DisplayState::kModified);
  PressReturn();
  // Return has already sent the entry, so leaving the field must not send it a second time.
  Find<QLineEdit>(1)->setFocus();
  EXPECT_THAT(sent, ElementsAre("2: 00"));

  // The device may have another value by now.
  Find<QLineEdit>()->selectAll();
  Type("00");
  PressReturn();
  // Without a new entry after Return, this key would be added to the old one and give "001".
  Type("1");
  EXPECT_EQ(GetText(), "1") << "the next entry begins";
  PressReturn();
  EXPECT_THAT(sent, ElementsAre("2: 00", "2: 00", "2: 1"));
}

// The device is read again and again while somebody thinks about the value that he is about to type.
TEST_F(TextControlTest, TakesTheNextKeyAsItIsMeant) {
  Open("<FdtTextControl tag='2'/>");
  const auto show = [&](const char* value) {
    Update(std::string("<ControlData tag='2' stringLength='8' value='") + value + "'/>");
  };
  show("20.00");
  // An update with the same value must leave the cursor alone: the 5 goes behind the 2 of "20.00"
  // and gives "250.00".
  Find<QLineEdit>()->setCursorPosition(1);
  show("20.00");
  Type("5");
  EXPECT_EQ(GetText(), "250.00");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
  // The selection must outlast the same update too, so that the 5 replaces the whole text.
  Find<QLineEdit>()->selectAll();
  show("20.00");
  Type("5");
  EXPECT_EQ(GetText(), "5");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
  // Here the value changes under the cursor. Keeping position 1 would make "150.00" of "10.00" and
  // the key 5, so the key has to start from nothing.
  Find<QLineEdit>()->setCursorPosition(1);
  show("10.00");
  Type("5");
  EXPECT_EQ(GetText(), "5") << "no mixture with a value that he has not seen";
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
  // The entry is emptied and then typed so that it equals the shown value. Escape must end it even
  // though the text does not change; otherwise the 2 would be added and give "10.002".
  Type("1");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Backspace);
  Type("10.00");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
  Type("2");
  EXPECT_EQ(GetText(), "2");
}

TEST_F(TextControlTest, TakesNoPartOfWhatIsTypedTooEarly) {
  Open(kTag);
  Update("<ControlData tag='2' value='20' enabled='0'/>");
  // Slows the clock a thousandfold, so that the time for which the field stays locked after a
  // stray key can't run out between the next steps.
  Clock::SetSpeed(0.001);
  Type("3");
  Update("<ControlData tag='2' value='20'/>");
  // The update has allowed editing again, but the 3 came too early, so the field is still locked.
  // A Backspace at this moment must not delete a part of "20" either.
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Backspace);
  EXPECT_TRUE(Find<QLineEdit>()->isReadOnly()) << "he sees that his keys do not count";
  Clock::SetSpeed(1000000);
  // The faster clock alone does not open the field at once: the 4 is still refused. Only after the
  // wait below is a key taken, and the 5 then replaces "20".
  Type("4");
  EXPECT_EQ(GetText(), "20");
  EXPECT_TRUE(QTest::qWaitFor([&] { return !Find<QLineEdit>()->isReadOnly(); }, 60000));
  Type("5");
  EXPECT_EQ(GetText(), "5");
  // The speed is set for the whole process, so it has to be put back for the tests that follow.
  // The checks above are EXPECT and not ASSERT, so this line is reached even when one of them
  // fails.
  Clock::SetSpeed(1);
}

TEST_F(TextControlTest, TellsThatItTakesNoKeysWhenSomebodyTypes) {
  Open(kTag);
  Update("<ControlData tag='2' value='20' enabled='0'/>");
  Find<QLineEdit>()->setFocus();
  // Return, Escape and copying would change nothing in a locked field, so they bring no hint. They
  // also do not delay the unlocking as a typed letter does: after the next update the field is
  // open at once.
  PressReturn();
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_C, Qt::ControlModifier);
  EXPECT_FALSE(QToolTip::isVisible());
  Update("<ControlData tag='2' value='20'/>");
  EXPECT_FALSE(Find<QLineEdit>()->isReadOnly());
  Update("<ControlData tag='2' value='20' enabled='0'/>");
  Type("3");
  EXPECT_TRUE(QToolTip::isVisible());
  TakePicture("Locked");
  QToolTip::hideText();
  QApplication::clipboard()->setText("3");
  // Calls paste() directly, so no key event comes before it. A lock that only filters keys would
  // let this text through.
  Find<QLineEdit>()->paste();  // from the field's menu, which the user opened before
  EXPECT_EQ(GetText(), "20");
  EXPECT_TRUE(QToolTip::isVisible());
}

// Nothing need be sent. But 20 % LEL is not 20 % of the air.
TEST_F(TextControlTest, ConfirmsTheShownValueInItsUnitWhenThatIsTyped) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  Update("<ControlData tag='2' value='20' unit='% LEL'/>");
  // Typing the same "20" over the selection leaves the text as it was, yet it counts as an entry.
  Find<QLineEdit>()->selectAll();
  Type("20");
  // A new value in another unit arrives before the entry ends. What is confirmed must be the value
  // and unit that the user saw when he typed, "20 % LEL", while the field goes on to show 1.
  Update("<ControlData tag='2' value='1' unit='%'/>");
  Find<QLineEdit>(1)->setFocus();
  EXPECT_EQ(GetText(), "1");
  EXPECT_THAT(confirmed, ElementsAre("2: 20 % LEL"));
  EXPECT_THAT(sent, IsEmpty());
}

// The window learns of another detector before that one has told its values: the old ones still show.
TEST_F(TextControlTest, IsMeantForTheDeviceThatToldTheShownValue) {
  Open(kTag);
  Update("<ControlData tag='2' value='10' available='0' modified='1'/>");  // an entry from before waits to be written
  Type("20");
  PressReturn();
  Update("<ControlData tag='2' value='20'/>");
  // From here on another device is connected, but the 20 in the field still comes from A. The
  // update with available='0' does not count as told by B.
  device = "B";
  Update("<ControlData tag='2' value='20' available='0'/>");
  // The entry belongs to the device whose value was shown when it began. B tells its value before
  // Return is pressed, and still the 3 goes out as meant for A. The 4, begun after that, carries
  // no such mark.
  Type("3");
  Update("<ControlData tag='2' value='20'/>");
  PressReturn();
  Update("<ControlData tag='2' value='20'/>");
  Type("4");
  PressReturn();
  EXPECT_THAT(sent, ElementsAre("2: 20", "2: 3 (for A)", "2: 4"));
}

TEST_F(TextControlTest, GivesAnEntryUpWithEscape) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  Update("<ControlData tag='2' value='GD-1'/>");
  Type("9");
  // The new value waits behind the entry. Escape must bring up this "GD-2" and not the "GD-1" that
  // stood there when typing began.
  Update("<ControlData tag='2' value='GD-2'/>");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
  EXPECT_EQ(GetText(), "GD-2");
  EXPECT_EQ(view->GetState(), DisplayState::kNormal);
  Find<QLineEdit>(1)->setFocus();
  EXPECT_THAT(sent, IsEmpty());

  Type("9");
  Update("<ControlData tag='2' value='GD-3'/>");
  // Undoing the whole entry has the same effect as Escape: the latest value shows, and leaving the
  // field sends nothing.
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(GetText(), "GD-3");
  EXPECT_EQ(view->GetState(), DisplayState::kNormal);
  Find<QLineEdit>(1)->setFocus();
  EXPECT_THAT(sent, IsEmpty()) << "who takes back what he typed has entered nothing";
  Update("<ControlData tag='2' value='GD-2'/>");

  refusal = "The device is busy.";
  Type("9");
  PressReturn();
  // A refused entry stays in the field after Return. Escape has to remove both the text and the
  // state that the refusal caused.
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
  EXPECT_EQ(GetText(), "GD-2");
  EXPECT_EQ(view->GetState(), DisplayState::kNormal);

  // This error belongs to the device's value. It is hidden while an entry stands and must come
  // back when the entry is given up.
  Update("<ControlData tag='2' value='GD-2' semanticError='Too long'/>");
  Type("9");
  EXPECT_EQ(view->GetState(), DisplayState::kModified);
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid) << "what was wrong before still is";
}

TEST_F(TextControlTest, WhatIsTakenBackIsNotSent) {
  // Each way reaches the field by another path: key events, a composition, the paste shortcut, the
  // paste() slot and a drop. One undo must bring back "GD-1" after each of them, even after the
  // four keys of "gd 2".
  const std::pair<const char*, std::function<void()>> kWays[] = {
      {"typed", [this] { Type("gd 2"); }},
      {"composed", [this] { Compose("", "g"); }},
      {"pasted", [this] { QTest::keyClick(Find<QLineEdit>(), Qt::Key_V, Qt::ControlModifier); }},
      {"from the menu", [this] { Find<QLineEdit>()->paste(); }},
      {"dropped", [this] { Drop("hall 7", Find<QLineEdit>()); }},
  };
  QApplication::clipboard()->setText("hall 7\n");
  // The second kind turns small letters into capitals, which changes the text once more after the
  // input. That change must not need an undo of its own.
  for (const auto* kind : {"FdtTextControl", "FdtPackedAsciiControl"}) {
    for (const auto& [way, enter] : kWays) {
      SCOPED_TRACE(std::string(kind) + ", " + way);
      Open(std::string("<") + kind + " tag='2'/><FdtTextControl tag='3'/>");
      Update("<ControlData tag='2' value='GD-1'/>");
      Find<QLineEdit>()->setFocus();
      enter();
      EXPECT_NE(GetText(), "GD-1");
      QTest::keyClick(Find<QLineEdit>(), Qt::Key_Z, Qt::ControlModifier);
      EXPECT_EQ(GetText(), "GD-1");
      Find<QLineEdit>(1)->setFocus();
      // Empties the list as it is checked, so that a failure in one round does not show up again
      // in the next.
      EXPECT_THAT(std::exchange(sent, {}), IsEmpty());
    }
  }
}

// The device is read again every few seconds.
TEST_F(TextControlTest, KeepsAnEntryThatIsBegunUntilItIsSent) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  Update("<ControlData tag='2' value='GD-1'/>");
  Find<QLineEdit>()->selectAll();
  Type("GD");
  // Arrives in the middle of the entry. If it replaced the text, the keys "-2" would no longer
  // follow "GD".
  Update("<ControlData tag='2' value='GD-1'/>");
  Type("-2");
  Find<QLineEdit>(1)->setFocus();
  EXPECT_THAT(sent, ElementsAre("2: GD-2"));
  // Once the entry is sent, the field follows the device again, even when that still tells the old
  // value.
  Update("<ControlData tag='2' value='GD-1'/>");
  EXPECT_EQ(GetText(), "GD-1");
}

TEST_F(TextControlTest, TakesATextThatIsDroppedInPlaceOfTheOldOne) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  Update("<ControlData tag='2' value='GD-9'/>");
  Find<QLineEdit>(1)->setFocus();
  // A field outside the view takes the focus, so no field of the view has it when the text is
  // dropped.
  QLineEdit of_the_frame(view->GetWidget()->window());
  of_the_frame.show();
  of_the_frame.setFocus();
  // The drop has to replace all of "GD-9" wherever it lands, and to begin an entry that is sent
  // when the user goes to another field.
  Drop("GD-1", Find<QLineEdit>());
  EXPECT_EQ(view->GetState(), DisplayState::kModified);
  Find<QLineEdit>(1)->setFocus();
  EXPECT_THAT(sent, ElementsAre("2: GD-1"));
}

// The user drags the text from the window of another program, and comes back with a click beside the fields.
TEST_F(TextControlTest, ATextFromAnotherProgramWaitsLikeATypedOne) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  auto* window = view->GetWidget()->window();
  // The position of the field that had the focus before the user went to the other program: once
  // the target of the drop itself, once its neighbour.
  for (const int earlier : {0, 1}) {
    Update("<ControlData tag='2' value='GD-9'/>");
    Find<QLineEdit>(earlier)->setFocus();
    QWidget other;
    other.show();
    other.activateWindow();
    // The rest of the round depends on real changes of the active window, so the test stops here
    // if there is none. The wait is an upper limit in milliseconds, not a fixed delay.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&other, 60000));
    Drop("GD-1", Find<QLineEdit>());
    other.close();
    window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window, 60000));
    // Coming back to the window must not end the entry. The focus belongs to the field with the
    // dropped text, also in the round where its neighbour had it before.
    EXPECT_THAT(sent, ElementsAre()) << earlier;
    EXPECT_TRUE(Find<QLineEdit>()->hasFocus());
    Find<QLineEdit>(1)->setFocus();
    EXPECT_THAT(std::exchange(sent, {}), ElementsAre("2: GD-1"));
  }
}

// Where nobody manages the windows, as on a panel, the click comes before its window is active.
TEST_F(TextControlTest, AClickThatBringsItsUserBackCountsWhereItIs) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  auto* window = view->GetWidget()->window();
  Update("<ControlData tag='2' value='GD-1'/>");
  Type("GD-2");
  QWidget other;
  other.show();
  other.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&other, 60000));
  // The click arrives while the other window is still active. When the own window becomes active
  // again, the focus must not return to the field with the entry: the click counts, and "GD-2" is
  // sent because its field was left.
  QTest::mouseClick(Find<QLineEdit>(1), Qt::LeftButton);
  window->activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(window, 60000));
  EXPECT_TRUE(Find<QLineEdit>(1)->hasFocus());
  EXPECT_THAT(sent, ElementsAre("2: GD-2"));
}

// The entry in another field ends then, and the device tells its values again.
TEST_F(TextControlTest, KeepsATextThatIsDroppedBesideAnEntry) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/><FdtTextControl tag='4'/>");
  const auto show = [&] { Update("<ControlData tag='2' value='GD-9'/><ControlData tag='3' value='GD-8'/>"); };
  show();
  Type("GD-2");
  // Sending "GD-2" now brings new values for both fields while the drop on the second one is still
  // being handled. The "GD-8" that arrives then must not wipe out the dropped "GD-3".
  while_sending = show;
  Drop("GD-3", Find<QLineEdit>(1));
  EXPECT_EQ(GetText(1), "GD-3");
  Find<QLineEdit>(2)->setFocus();
  EXPECT_THAT(sent, ElementsAre("2: GD-2", "3: GD-3"));
}

// With a dead key, an accent waits for its letter; elsewhere, whole words are composed.
TEST_F(TextControlTest, ALockedFieldTakesNoComposition) {
  for (const auto* kind : {"FdtTextControl", "FdtPackedAsciiControl", "FdtNumericControl", "FdtDatePickerControl",
                           "FdtIPAddressControl", "FdtEnumTextControl"}) {
    SCOPED_TRACE(kind);
    Open(std::string("<") + kind + " tag='2'/><FdtTextControl tag='3'/>");
    Update("<ControlData tag='2' value='' enabled='0'/>");
    Find<QLineEdit>()->setFocus();
    // Kept for comparison, since a kind of field need not show an empty value as an empty text.
    const auto before = GetText();
    // The hint must come as soon as a composition begins and not only when its text is committed.
    Compose("´", "");
    EXPECT_TRUE(QToolTip::isVisible());
    Compose("", "1");
    EXPECT_EQ(GetText(), before);
    Find<QLineEdit>(1)->setFocus();
    QToolTip::hideText();
  }
  EXPECT_THAT(sent, IsEmpty());

  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  Update("<ControlData tag='2' value='Hall'/>");
  Find<QLineEdit>()->setFocus();
  // The composition begins while the field is open. The update then locks it and brings "Pump",
  // but the committed "Säge" is still taken and sent.
  Compose("Sä", "");
  Update("<ControlData tag='2' value='Pump' enabled='0'/>");
  Compose("", "Säge");
  Find<QLineEdit>(1)->setFocus();
  EXPECT_THAT(sent, ElementsAre("2: Säge")) << "who has begun may finish";
}

// A dead key is easily hit by mistake, and then given up.
TEST_F(TextControlTest, WhoComposesNothingChangesNothing) {
  // marked is how many letters are selected from the start, typed what is entered before the
  // composition, and left what must remain. In the last case "Pump" is already an entry, which the
  // abandoned composition must neither undo nor lose.
  const struct {
    int marked;
    const char* typed;
    const char* left;
  } kCases[] = {{4, "", "Hall"}, {2, "", "Hall"}, {0, "", "Hall"}, {4, "Pump", "Pump"}};
  for (const auto& [marked, typed, left] : kCases) {
    SCOPED_TRACE(typed + std::to_string(marked));
    sent.clear();
    Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
    Update("<ControlData tag='2' value='Hall'/>");
    Find<QLineEdit>()->setFocus();
    Find<QLineEdit>()->setSelection(0, marked);
    Type(typed);
    // Done twice, since the first abandoned composition could leave the cursor or the selection in
    // a state that only harms the next one.
    for (int i = 0; i < 2; ++i) {
      Compose("´", "");
      Compose("", "");
      EXPECT_EQ(GetText(), left);
    }
    Find<QLineEdit>(1)->setFocus();
    // An abandoned composition alone is no entry, so only the case with typed text sends
    // something.
    EXPECT_EQ(sent.size(), *typed ? 1u : 0u);
  }
}

TEST_F(TextControlTest, KeysOfMenusAreNoText) {
  // The key is the same O in each case; only the modifiers and the text differ. Alt or Meta alone
  // belong to menus even though the event carries a letter, while AltGr and Ctrl with Alt produce
  // characters and count as typing.
  const struct {
    Qt::KeyboardModifiers with;
    const char* text;
    bool is_typed;
  } kKeys[] = {
      {Qt::AltModifier, "o", false},
      {Qt::AltModifier | Qt::ShiftModifier, "O", false},
      {Qt::MetaModifier, "o", false},
      {Qt::GroupSwitchModifier, "@", true},                // AltGr
      {Qt::ControlModifier | Qt::AltModifier, "€", true},  // and the same on other systems
      {Qt::ShiftModifier, "O", true},
  };
  for (const bool is_locked : {false, true}) {
    for (const auto& [with, text, is_typed] : kKeys) {
      SCOPED_TRACE(text + std::to_string(with.toInt()));
      Open(kTag);
      Update(std::string("<ControlData tag='2' value='' enabled='") + (is_locked ? "0'/>" : "1'/>"));
      QToolTip::hideText();
      QKeyEvent key(QEvent::KeyPress, Qt::Key_O, with, text);
      QApplication::sendEvent(Find<QLineEdit>(), &key);
      EXPECT_EQ(GetText(), is_typed && !is_locked ? text : "");
      // A locked field gives its hint only for keys that would have changed the text, so menu keys
      // stay silent there too.
      EXPECT_EQ(QToolTip::isVisible(), is_typed && is_locked);
      QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
    }
  }
}

TEST_F(TextControlTest, ShowsWhyAnEntryIsRefusedUntilTheUserGoesOn) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  // The reason is the tooltip of the second label in the view. Asking for it also checks that the
  // view reports the invalid state.
  const auto get_reason = [&] {
    EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
    return Find<QLabel>(1)->toolTip().toStdString();
  };
  Update("<ControlData tag='2' value='1'><Validator type='numericRange' min='0' max='20'/></ControlData>");
  Type("99");
  const std::string range = "Numeric value must be within 0 and 20";
  EXPECT_EQ(get_reason(), range);
  // 99 lies outside 0 to 20, so Return does not end the entry: the text stays for correction, even
  // when the next update arrives.
  PressReturn();
  Update("<ControlData tag='2' value='1'><Validator type='numericRange' min='0' max='20'/></ControlData>");
  EXPECT_EQ(GetText(), "99") << "he may mend it";
  Find<QLineEdit>(1)->setFocus();
  Update("<ControlData tag='2' value='1'/>");
  EXPECT_EQ(GetText(), "1");
  // The field has gone back to 1, so the reason now quotes the text that it was about.
  EXPECT_EQ(get_reason(), range + ": \"99\"");

  // The reason has been on show, so leaving the view clears it.
  view->OnLeft();
  EXPECT_EQ(view->GetState(), DisplayState::kNormal);

  refusal = "The device is busy.";
  Type("2");
  EXPECT_EQ(view->GetState(), DisplayState::kModified);
  PressReturn();
  // Here the view is left before the refusal could be read, so the reason must survive and show
  // after the next update. Its full stop gives way to the quoted entry: "The device is busy."
  // becomes "The device is busy: "2"".
  view->OnLeft();
  Update("<ControlData tag='2' value='1'/>");
  EXPECT_EQ(get_reason(), "The device is busy: \"2\"") << "he has not seen it yet";
  Update("<ControlData tag='2' value='3' modified='1'/>");
  EXPECT_EQ(view->GetState(), DisplayState::kModified) << "another entry stands";
  // The 99 is listed once, although both Return and leaving the field came after it.
  EXPECT_THAT(sent, ElementsAre("2: 99 (invalid)", "2: 2"));
}

TEST_F(TextControlTest, TellsBelowTheFieldWhyAnEntryDoesNotStand) {
  Open(std::string(kTag) + "<FdtTextControl tag='3'/>");
  Update("<ControlData tag='2' value='GD-1'/>");
  const auto get_note = [&] {
    // Only direct children of the viewport are looked at, so labels inside the scrolled content
    // are not mistaken for the note.
    const auto notes = view->GetWidget()->viewport()->findChildren<QLabel*>(Qt::FindDirectChildrenOnly);
    return notes.front()->isVisible() ? notes.front()->text().toStdString() : "";
  };
  refusal = "The device is busy.";
  Type("9");
  EXPECT_EQ(get_note(), "") << "he still types";
  const auto size = view->GetWidget()->widget()->size();
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Tab);
  EXPECT_EQ(get_note(), "The device is busy: \"9\"");
  EXPECT_TRUE(Find<QLineEdit>(1)->hasFocus());
  // The note must not take up room in the layout, or the fields would move while the user goes
  // from one to the next.
  EXPECT_EQ(view->GetWidget()->widget()->size(), size);
  Type("8");
  EXPECT_EQ(get_note(), "");
}

TEST_F(TextControlTest, ShowsTheGravestStateOfAValue) {
  // Two attributes compete in each case, which gives the order of the states. An empty
  // semanticError still makes a value invalid. Only '1' and '0' count as flags: 'true' and 'false'
  // have no effect, so the last case is normal.
  const std::pair<const char*, DisplayState> kCases[] = {
      {"modified='1' available='0'", DisplayState::kNotAvailable},
      {"modified='1' semanticError=''", DisplayState::kInvalid},
      {"modified='1' refreshing='1'", DisplayState::kModified},
      {"refreshing='1' available='false'", DisplayState::kRefreshing},
      {"refreshing='true' modified='true'", DisplayState::kNormal},
  };
  Open(kTag);
  for (const auto& [attributes, state] : kCases) {
    Update(std::string("<ControlData tag='2' value='1' ") + attributes + "/>");
    EXPECT_EQ(view->GetState(), state) << attributes;
  }
  Update("<ControlData tag='2' value='1' semanticError='Too low'/>");
  QTest::keyClicks(Find<QLineEdit>(), "2");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Return);
  EXPECT_NE(view->GetState(), DisplayState::kInvalid) << "that was for the value before";
  Update("<ControlData tag='2' value='1' available='0' semanticError='No access'/>");
  EXPECT_EQ(Find<QLabel>(1)->toolTip(), "No access");
  // Once the values are shown as old, the reason that came with the last one must go as well.
  view->ShowAsOld();
  EXPECT_NE(Find<QLabel>(1)->toolTip(), "No access") << "it is not asked any more";
  // With this attribute in the layout, the origin of the value takes precedence over the
  // refreshing state.
  Open("<FdtTextControl tag='2' showInstanceDatasetIcon='1'/>");
  Update("<ControlData tag='2' refreshing='1'/>");
  EXPECT_EQ(view->GetState(), DisplayState::kDataSetValue);
}

TEST_F(TextControlTest, CanBeEditedOnlyWhenNobodyForbidsIt) {
  // Three sources can lock a field: the layout, the data of the element and the view as a whole.
  // An update without the attribute opens the first field again, but enabled='1' in the data can't
  // open one that the layout has locked.
  Open("<FdtTextControl tag='2'/><FdtTextControl tag='3' enabled='0'/>");
  const auto is_read_only = [&](int position) { return Find<QLineEdit>(position)->isReadOnly(); };
  Update("<ControlData tag='2' enabled='0'/>");
  EXPECT_TRUE(is_read_only(0));
  Update("<ControlData tag='2'/><ControlData tag='3' enabled='1'/>");
  EXPECT_FALSE(is_read_only(0));
  EXPECT_TRUE(is_read_only(1));
  is_editing_allowed = false;
  // The changed permission takes effect with this call, without new data from the device.
  view->RefreshEditState();
  EXPECT_TRUE(is_read_only(0));
}

// Without its ä, "Säge" would be another name, and without its end, two pump houses would have the same one.
TEST_F(TextControlTest, KeepsWhatWasTypedAndTellsWhatIsWrong) {
  // The limit is 8 letters. "pump house 12" has 13 and is marked as invalid, not cut. A line break
  // at the end is dropped, so "hall 7" fits with 6; one in the middle stays and makes the entry
  // invalid.
  const struct {
    const char* text;
    const char* sent;
  } kCases[] = {{"b _1", "2: B _1"},         {"säge", "2: SÄGE (invalid)"},
                {"A~", "2: A~ (invalid)"},   {"pump house 12", "2: PUMP HOUSE 12 (invalid)"},
                {"hall 7\r\n", "2: HALL 7"}, {"A\nB", "2: A\nB (invalid)"}};
  const auto paste = [this](const char* layout, const char* text) {
    Open(layout);
    Update("<ControlData tag='2' value='' stringLength='8'/>");
    QApplication::clipboard()->setText(text);
    Find<QLineEdit>()->paste();
    sent.clear();
    PressReturn();
    return sent;
  };
  EXPECT_THAT(paste("<FdtTextControl tag='2'/>", "A\nB"), ElementsAre("2: A\nB (invalid)"));
  for (const auto& [text, value] : kCases) {
    EXPECT_THAT(paste("<FdtPackedAsciiControl tag='2'/>", text), ElementsAre(value));
  }
  Find<QLineEdit>()->setText("HALL");
  Find<QLineEdit>()->setCursorPosition(0);
  // The x gives "XHALL" with the cursor at 1, and the a then gives "XAHALL". If turning the letter
  // into a capital moved the cursor to the end, the result would be "XHALLA".
  Type("xa");
  EXPECT_EQ(GetText(), "XAHALL") << "the cursor stays behind a capital";
}

TEST_F(TextControlTest, TakesTheFirstTextInPlaceOfNone) {
  Open("<FdtPackedAsciiControl tag='2'/>");
  // The old text already fills the 4 letters that fit. The first key after a click therefore has
  // to replace it as a whole; an insertion would leave no valid text.
  Update("<ControlData tag='2' value=\"????\" stringLength='4'/>");
  QTest::mouseClick(Find<QLineEdit>(), Qt::LeftButton);
  QTest::keyClicks(Find<QLineEdit>(), "hall");
  EXPECT_EQ(GetText(), "HALL");
}

TEST_F(TextControlTest, NamesAValueOfAList) {
  Open("<FdtEnumTextControl tag='2' enabled='1'/>");
  const auto show = [&](const std::string& attributes) {
    Update("<ControlData tag='2' " + attributes + "><Choice tag='1' caption='Off'/><Choice tag='2' caption='On'/>" +
           "</ControlData>");
    return GetText();
  };
  // The value is looked up among the tags of the choices, so 2 gives "On". No choice has the tag
  // 7, so the number itself is shown. The field stays locked although the layout says enabled='1'.
  EXPECT_EQ(show("value='2'"), "On");
  EXPECT_EQ(show("value='7'"), "7");
  EXPECT_TRUE(Find<QLineEdit>()->isReadOnly());
}

TEST_F(TextControlTest, AnEntryStaysInItsFieldWhenAnotherOneShowsTheSameValue) {
  Open("<FdtTextControl tag='2'/><FdtTextControl tag='2'/>");
  Update("<ControlData tag='2' value='20'/>");
  auto* first = Find<QLineEdit>();
  QTest::mouseClick(first, Qt::LeftButton);
  first->selectAll();
  QTest::keyClicks(first, "3");
  QWidget other;
  // Goes to another window and back, which must neither send the entry nor end it.
  for (auto* window : {&other, first->window()}) {
    window->show();
    window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window, 60000));
  }
  // Both fields have the same tag, but only the one without an entry takes the 21. The 3 is sent
  // once, when the click moves the focus to the second field.
  Update("<ControlData tag='2' value='21'/>");
  EXPECT_EQ(first->text(), "3");
  EXPECT_EQ(Find<QLineEdit>(1)->text(), "21");
  QTest::mouseClick(Find<QLineEdit>(1), Qt::LeftButton);
  EXPECT_THAT(sent, ElementsAre("2: 3"));
}

// The DTM may give the view, and then stand still.
TEST_F(TextControlTest, ShowsThatItsValueHasNotCome) {
  Open("<FdtTextControl tag='2'/>");
  // No update has come before this call, so there is no old value to show. The field must look
  // empty and locked, not like one whose value is an empty text.
  view->ShowAsOld();
  EXPECT_EQ(view->GetState(), DisplayState::kNotAvailable);
  EXPECT_EQ(Find<QLineEdit>()->placeholderText(), "- - -");
  EXPECT_TRUE(Find<QLineEdit>()->isReadOnly());
}

}  // namespace dtm
