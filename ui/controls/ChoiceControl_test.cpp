/*
 * Drives a drop-down field with real key, mouse and touch events and checks what reaches `sent`,
 * `confirmed` and the display state. The fixture opens a window with the list as tag 6 and a text
 * field as tag 7, feeds device data in with an update, then plays the user; moving the focus to
 * the text field ends an entry. `sent` keeps growing within a test, so a later expectation
 * includes the earlier entries unless the test clears them. A list must be open and settled before
 * a row in it can be clicked.
 */
#include "ui/controls/ChoiceControl.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPointingDevice>
#include <QScrollBar>
#include <gmock/gmock.h>
#include <memory>

#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Rows count from 0 and tags from 1, so `Pick(1)` takes Propane and sends "6: 2".
constexpr auto kGases =
    "<ChoiceCollection><Choice tag='1' caption='Methane'/><Choice tag='2' caption='Propane'/>"
    "<Choice tag='3' caption='Butane'/></ChoiceCollection>";

// A list of gases, and a field to leave it for.
class ChoiceControlTest : public ViewTest {
 protected:
  ChoiceControlTest() {
    Open("<FdtCustomComboBoxControl tag='6'/><FdtTextControl tag='7'/>");
    ShowGas("1");
    Find<QComboBox>()->setFocus();
  }
  // Each call sends the whole collection along with the value. `attributes` go into the same
  // element, so a call without them also drops an earlier enabled='0'.
  void ShowGas(const std::string& tag, const std::string& attributes = "") {
    Update("<ControlData tag='6' value='" + tag + "' " + attributes + ">" + kGases + "</ControlData>");
  }
  std::string GetGas() { return Find<QComboBox>()->currentText().toStdString(); }
  void Press(Qt::Key key) { QTest::keyClick(Find<QComboBox>(), key); }
  void Leave() { Find<QLineEdit>()->setFocus(); }
  // Names that begin alike, in a new window.
  void ShowTables(const std::string& present = "4") {
    // Tag 2 stands last of the tables on purpose: a search that took the first caption beginning
    // with "Gas table 2" would stop at 20.
    std::string names;
    for (const auto* number : {"1", "4", "20", "21", "2"}) {
      names += std::string("<Choice tag='") + number + "' caption='Gas table " + number + "'/>";
    }
    names += "<Choice tag='101' caption='Calibration mode 1'/><Choice tag='103' caption='Calibration mode 3'/>";
    names += "<Choice tag='200' caption='Off'/><Choice tag='201' caption='On'/>";
    Open("<FdtCustomComboBoxControl tag='6'/><FdtTextControl tag='7'/>");
    Update("<ControlData tag='6' value='" + present + "'><ChoiceCollection>" + names +
           "</ChoiceCollection></ControlData>");
    Find<QComboBox>()->setFocus();
  }
  // The key goes to the open list, if there is one.
  void Type(char letter) {
    // While the popup is visible it has the keyboard, so keys sent to the combo box would test a
    // path that no user can take.
    QWidget* list = Find<QComboBox>();
    if (Find<QComboBox>()->view()->isVisible()) list = Find<QComboBox>()->view();
    letter == '<' ? QTest::keyClick(list, Qt::Key_Backspace) : QTest::keyClick(list, letter);
  }
  void OpenList() {
    Find<QComboBox>()->showPopup();
    Settle();
  }
  // `visualRect` answers in the coordinates of the viewport, so the click has to go to the
  // viewport and not to the view around it.
  void Pick(int row) {
    auto* list = Find<QComboBox>()->view();
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(list->model()->index(row, 0)).center());
    Settle();
  }
};

}  // namespace

// The second pick is sent again because the data still say 1. Once the device reports 2, a pick of
// that same row is no change, and leaving the field adds nothing either.
TEST_F(ChoiceControlTest, SendsWhatIsPickedInTheList) {
  OpenList();
  Pick(1);
  EXPECT_THAT(sent, ElementsAre("6: 2"));
  OpenList();
  Pick(1);
  EXPECT_THAT(sent, ElementsAre("6: 2", "6: 2")) << "the device may have refused it";
  ShowGas("2");
  OpenList();
  Pick(1);
  Leave();
  EXPECT_EQ(sent.size(), 2);
}

// The pointer goes from place to place with its button down, or a finger on the screen. A press that opens the list,
// and one that scrolls it, set nothing.
TEST_F(ChoiceControlTest, IsNotSetByASlipOfTheHand) {
  // Qt ignores a button release over a list for the double-click interval after the press that
  // opened it. An interval of 0 takes that help away, so the control itself must tell a slip from
  // a pick.
  QApplication::setDoubleClickInterval(0);  // he takes his time
  std::string gases;
  // Fifteen entries are more than the popup shows at once, so that there is something to scroll.
  // Row 6 has tag 7.
  for (int i = 1; i <= 15; ++i) gases += "<Choice tag='" + std::to_string(i) + "' caption='Gas'/>";
  Update("<ControlData tag='6' value='1'><ChoiceCollection>" + gases + "</ChoiceCollection></ControlData>");
  auto* list = Find<QComboBox>();
  // The events go to the native window, so Qt finds the receiver itself, as it does for real
  // input.
  auto* window = list->window()->windowHandle();
  const std::unique_ptr<QPointingDevice> finger(QTest::createTouchDevice());
  const std::function<void(const std::vector<QPoint>&)> drags[] = {
      [&](const auto& path) {
        QTest::mousePress(window, Qt::LeftButton, {}, path.front());
        for (const auto& place : path) QTest::mouseMove(window, place);
        QTest::mouseRelease(window, Qt::LeftButton, {}, path.back());
      },
      [&](const auto& path) {
        // A touch sequence is committed when the temporary object dies at the end of its
        // statement, so press, moves and release arrive one after the other.
        QTest::touchEvent(window, finger.get()).press(0, path.front());
        for (const auto& place : path) QTest::touchEvent(window, finger.get()).move(0, place);
        QTest::touchEvent(window, finger.get()).release(0, path.back());
      },
  };
  for (const auto& drag : drags) {
    SCOPED_TRACE(&drag - drags);
    const auto field = list->mapTo(list->window(), list->rect().center());
    // Pixels below the centre of the field. 0 is a press that stays in place; 60 goes over 30 to
    // 60, far enough to leave the field for the list that has just opened.
    for (const int slip : {0, 6, 12, 22, 60}) {
      drag({field, field + QPoint(0, slip / 2), field + QPoint(0, slip)});
      Settle();
      EXPECT_THAT(sent, IsEmpty()) << slip;
      // Closes the list whether or not the drag opened it, so that the next slip also begins at a
      // closed one.
      list->hidePopup();
      Settle();
    }
    OpenList();
    // Worked out anew for each path, since the flick scrolls the list and moves its rows. The
    // place goes from the viewport over the screen to the main window, where the drags send their
    // events.
    const auto in_list = [&](int row) {
      const auto place = list->view()->visualRect(list->model()->index(row, 0)).center();
      return list->window()->mapFromGlobal(list->view()->viewport()->mapToGlobal(place));
    };
    drag({in_list(5), in_list(3), in_list(1)});
    Settle();
    EXPECT_THAT(sent, IsEmpty()) << "a flick";
    EXPECT_GT(list->view()->verticalScrollBar()->value(), 0) << "shows the rest of the list";
    // The path ends where it began, so comparing the first and last place would make it a tap. The
    // way in between has to count.
    drag({in_list(6), in_list(6) + QPoint(QApplication::startDragDistance(), 0), in_list(6)});
    Settle();
    EXPECT_THAT(sent, IsEmpty()) << "a swipe over one entry";
    // A finger or mouse that shakes by 3 pixels still picks.
    drag({in_list(6), in_list(6) + QPoint(3, 1)});
    Settle();
    EXPECT_THAT(sent, ElementsAre("6: 7"));
    sent.clear();
    // Back to value 1 for the round with the finger. An update without a collection keeps the
    // choices, and the next round relies on the same 15 rows.
    Update("<ControlData tag='6' value='1'/>");
  }
}

// A pick of the value that is already shown goes to `confirmed` and not to `sent`. The second pick
// happens in a disabled list and adds no confirmation, so there is one in all.
TEST_F(ChoiceControlTest, ConfirmsTheShownValueWhenThatIsPicked) {
  OpenList();
  Pick(0);
  ShowGas("1", "enabled='0'");
  OpenList();
  Pick(0);
  EXPECT_THAT(confirmed, ElementsAre("6: 1 ")) << "not where he can't choose";
  EXPECT_THAT(sent, IsEmpty());
}

// Return sends only when the typed text is a whole caption, whatever its case: "Gas table" sends
// nothing though five captions begin with it. A doubled first letter or space does no harm, and
// "cc" steps to the second caption with C, tag 103. In "offon" no caption goes on after "off", so
// the "o" begins a new name and 201 is sent. "Gas table 22<1" loses its last 2 and becomes 21.
TEST_F(ChoiceControlTest, TakesAChoiceByItsWholeName) {
  const struct {
    const char* typed;  // < is Backspace, and \r is Return
    const char* sent;
  } kCases[] = {
      {"Gas table 21\r", "6: 21"},
      {"gas table 2\r", "6: 2"},
      {"Gas table 22<1\r", "6: 21"},
      {"ggas  table 21\r", "6: 21"},
      {"Calibration mode 3\r", "6: 103"},
      {"cc\r", "6: 103"},
      {"Gas table 1\rGas table 21\r", "6: 1, 6: 21"},
      {"offon\r", "6: 201"},
      {"offgas table 21\r", "6: 21"},
      {"Gas table\r", ""},
      {"x\r", ""},
      {"Gas table 21<<<<<<<<<<<<\r", ""},
  };
  Clock::SetSpeed(1000);
  for (const auto& [typed, expected] : kCases) {
    // Each case must end alike in all three ways. "slowly" waits a second after each letter, which
    // must not cut a name in two.
    for (const std::string way : {"at once", "slowly", "in the open list"}) {
      SCOPED_TRACE(typed + (", " + way));
      ShowTables();
      if (way == "in the open list") OpenList();
      for (const char letter : std::string_view(typed)) {
        Type(letter);
        if (way == "slowly") Clock::Sleep(std::chrono::seconds(1));
      }
      Settle();
      std::string all;
      // Joins the entries into one text, so an empty expectation means that nothing was sent, and
      // empties `sent` for the next round.
      for (const auto& entry : std::exchange(sent, {})) all += (all.empty() ? "" : ", ") + entry;
      EXPECT_EQ(all, expected);
    }
  }
  Clock::SetSpeed(1);
}

// No choice has tag 99, so the list opens without a current entry. Return must not take the first
// row for one.
TEST_F(ChoiceControlTest, ReturnPicksNothingInAListThatHasNoValueYet) {
  ShowTables("99");
  OpenList();
  QTest::keyClick(Find<QComboBox>()->view(), Qt::Key_Return);
  Settle();
  EXPECT_THAT(sent, IsEmpty());
}

// After a pause a letter goes on with the old text if that still fits a caption, and otherwise
// begins a new name. "Gas tabel" fits none, so the second "Gas table 21" stands alone; the Shift
// in between must not disturb it.
TEST_F(ChoiceControlTest, ANameCanBeginAgainAfterAPauseAndGoesOnAfterOne) {
  Clock::SetSpeed(1000);
  ShowTables();
  for (const char letter : std::string_view("Gas tabel")) Type(letter);
  Clock::Sleep(std::chrono::seconds(10));
  QTest::keyClick(Find<QComboBox>(), Qt::Key_Shift);  // for the capital
  for (const char letter : std::string_view("Gas table 21\r")) Type(letter);
  EXPECT_THAT(std::exchange(sent, {}), ElementsAre("6: 21"));
  Update(
      "<ControlData tag='6' value='1'><ChoiceCollection><Choice tag='1' caption='Sensor 1'/>"
      "<Choice tag='2' caption='Sensor 2'/><Choice tag='3' caption='Sensor 3'/></ChoiceCollection></ControlData>");
  // "Sen" and, ten seconds later, "s" still make "Sens", with which all three captions begin.
  // Begun anew, "sor 3" would fit none.
  for (const char letter : std::string_view("Sen")) Type(letter);
  Clock::Sleep(std::chrono::seconds(10));
  for (const char letter : std::string_view("sor 3\r")) Type(letter);
  EXPECT_THAT(sent, ElementsAre("6: 3"));
  Clock::SetSpeed(1);
}

TEST_F(ChoiceControlTest, TakesNoNameThatNoChoiceHas) {
  Update(
      "<ControlData tag='6' value='1'><ChoiceCollection><Choice tag='1' caption='Methane'/><Choice tag='2' "
      "caption='CO'/><Choice tag='3' caption='O2'/></ChoiceCollection></ControlData>");
  for (const char letter : std::string_view("co")) Type(letter);
  // The last argument marks the key as repeating by itself. The text becomes "coo", which fits
  // nothing; taken as a new name, the "o" would jump to O2.
  QTest::simulateEvent(Find<QComboBox>(), true, Qt::Key_O, Qt::NoModifier, "o", true);
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid) << "a key that is held too long begins no other name";

  ShowTables();
  for (const char letter : std::string_view("Gas table 22")) Type(letter);
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  Type('\r');
  // A name without a choice is sent with an empty value and marked invalid, so that the entry does
  // not vanish silently.
  EXPECT_THAT(sent, ElementsAre("6:  (invalid)"));
  EXPECT_EQ(Find<QLabel>(1)->toolTip(), "##ENUMPARAMETER_INVALID_VALUE");
  // Without its last 2 the text is "Gas table 2", a whole caption again, so leaving the field
  // sends tag 2.
  Type('<');
  Leave();
  EXPECT_EQ(sent.back(), "6: 2");

  ShowTables();
  OpenList();
  for (const char letter : std::string_view("Gas table 22\r")) Type(letter);
  EXPECT_TRUE(Find<QComboBox>()->view()->isVisible()) << "nothing is picked";
  // `sent` outlives the new window, so 2 counts the entries from the window before and shows that
  // the open list added none.
  EXPECT_EQ(sent.size(), 2u);

  // Both letters are taken back and the value has no choice to return to. An empty text must then
  // count as no entry, both for Return and for leaving.
  ShowTables("99");
  for (const char letter : std::string_view("Ga<<\r")) Type(letter);
  Leave();
  EXPECT_EQ(sent.size(), 2u) << "he has taken it back";
}

// Each step is no setting that a device should get.
TEST_F(ChoiceControlTest, SendsWhereTheKeysEnd) {
  // Two steps lead from tag 1 over 2 to 3. The field is only marked as modified on the way; Return
  // sends 3, and tag 2 in between is never sent.
  Press(Qt::Key_Down);
  Press(Qt::Key_Down);
  EXPECT_THAT(sent, IsEmpty());
  EXPECT_EQ(view->GetState(), DisplayState::kModified);
  Press(Qt::Key_Return);
  ShowGas("3");
  Press(Qt::Key_Up);
  Leave();
  EXPECT_THAT(sent, ElementsAre("6: 3", "6: 2"));
}

// Opening the list must not drop the step that the arrow key made. The entry ends while the list
// is still open, and tag 2 is sent.
TEST_F(ChoiceControlTest, KeepsWhatWasPickedBeforeTheListWasOpened) {
  Press(Qt::Key_Down);
  OpenList();
  view->EndEntry();
  EXPECT_THAT(sent, ElementsAre("6: 2"));
}

// While the user is at tag 2, the 3 from the device waits. Up leads back to tag 1, where he began;
// that ends the entry without sending, and the waiting value shows at once.
TEST_F(ChoiceControlTest, NothingIsEnteredByWhoIsBackWhereHeBegan) {
  Press(Qt::Key_Down);
  ShowGas("3");
  Press(Qt::Key_Up);
  EXPECT_EQ(GetGas(), "Butane") << "he sees what came meanwhile";
  Leave();
  EXPECT_THAT(sent, IsEmpty());

  Find<QComboBox>()->setFocus();
  Press(Qt::Key_Up);
  // The refused attempt is still recorded in `sent`, and it is the one entry expected at the end.
  // Stepping back to 3 afterwards gives the choice up, so leaving does not try again.
  refusal = "You were interrupted.";
  view->EndEntry();
  refusal.clear();
  Press(Qt::Key_Down);
  ShowGas("1");
  Leave();
  EXPECT_THAT(sent, ElementsAre("6: 2"));
}

// Escape goes to the newest value of the device, Butane, and not to Methane, which showed when the
// entry began.
TEST_F(ChoiceControlTest, GivesAChoiceUpWithEscape) {
  Press(Qt::Key_Down);
  ShowGas("3");
  Press(Qt::Key_Escape);
  EXPECT_EQ(GetGas(), "Butane");
  Leave();
  EXPECT_THAT(sent, IsEmpty());
}

// A refused choice stays in the field, and picking it again sends it again. Leaving the field does
// not make a third attempt.
TEST_F(ChoiceControlTest, SendsARefusedChoiceAgain) {
  refusal = "The device is busy.";
  for (int tries = 0; tries < 2; ++tries) {
    OpenList();
    Pick(1);
    EXPECT_EQ(GetGas(), "Propane");
  }
  Leave();
  EXPECT_THAT(sent, ElementsAre("6: 2", "6: 2"));
}

// Had one of these keys begun an entry, the update to tag 3 would be held back and Butane would
// not show. Up and Home cannot move from the first row, M finds Methane where the list already is,
// and X finds nothing.
TEST_F(ChoiceControlTest, AKeyThatChangesNothingBeginsNoEntry) {
  for (const auto key : {Qt::Key_Shift, Qt::Key_Alt, Qt::Key_Control, Qt::Key_F5, Qt::Key_Up, Qt::Key_Home, Qt::Key_M,
                         Qt::Key_X, Qt::Key_Return}) {
    SCOPED_TRACE(key);
    ShowGas("1");
    Find<QComboBox>()->setFocus();
    Press(key);
    ShowGas("3");
    EXPECT_EQ(GetGas(), "Butane");
    Leave();
  }
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(ChoiceControlTest, LeavesKeysForScrollingAndMenusToOthers) {
  // The middle entry, so that a step in either direction would show.
  ShowGas("2");
  const std::pair<Qt::Key, Qt::KeyboardModifiers> kKeys[] = {
      {Qt::Key_PageUp, {}},
      {Qt::Key_PageDown, {}},
      {Qt::Key_B, Qt::AltModifier},
      {Qt::Key_B, Qt::MetaModifier},
      {Qt::Key_Up, Qt::AltModifier},
      {Qt::Key_Home, Qt::ControlModifier},
      {Qt::Key_End, Qt::ControlModifier | Qt::ShiftModifier},
      {Qt::Key_Space, Qt::ControlModifier},
  };
  for (const auto& [key, with] : kKeys) {
    QTest::keyClick(Find<QComboBox>(), key, with);
    EXPECT_EQ(GetGas(), "Propane") << key;
    EXPECT_FALSE(Find<QComboBox>()->view()->isVisible()) << key;
  }
  // Too low for the layout, so there is something to scroll. The key has to get past the list to
  // the scroll area around it.
  view->GetWidget()->resize(300, 40);
  Press(Qt::Key_PageDown);
  EXPECT_GT(view->GetWidget()->verticalScrollBar()->value(), 0);
  QTest::keyClick(Find<QComboBox>(), Qt::Key_Down, Qt::AltModifier);
  EXPECT_TRUE(Find<QComboBox>()->view()->isVisible());
}

// The device may still be on its way to the first choice.
TEST_F(ChoiceControlTest, SendsAlsoTheWayBack) {
  // No update comes between the two entries, so the data still say 1. Tag 1 is sent all the same,
  // because it differs from what was sent last.
  Press(Qt::Key_Down);
  Press(Qt::Key_Return);
  Press(Qt::Key_Up);
  Press(Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre("6: 2", "6: 1"));
}

// An open list or a running entry holds new data back; they show as soon as either ends without a
// choice.
TEST_F(ChoiceControlTest, WhatComesMeanwhileShowsInTheEnd) {
  ShowGas("1", "enabled='0'");
  OpenList();
  ShowGas("3");
  EXPECT_EQ(GetGas(), "Methane");
  QTest::keyClick(Find<QComboBox>()->view(), Qt::Key_Escape);
  Settle();
  EXPECT_EQ(GetGas(), "Butane");

  ShowGas("3", "available='0'");  // the value is read again
  Press(Qt::Key_Up);
  Press(Qt::Key_Down);  // back at the device's value, so nothing is entered
  ShowGas("1");
  EXPECT_EQ(GetGas(), "Methane");
  Leave();
  EXPECT_THAT(sent, IsEmpty());

  ShowGas("3");
  Find<QComboBox>()->setFocus();
  Press(Qt::Key_Up);
  // The lock arrives when the user has already chosen Propane. His entry stays in the field and is
  // still sent when he leaves.
  ShowGas("1", "enabled='0'");
  EXPECT_EQ(GetGas(), "Propane");
  Leave();
  EXPECT_THAT(sent, ElementsAre("6: 2"));

  ShowGas("1");
  OpenList();
  ShowGas("3", "enabled='0'");
  // Row 0 was the value when the list opened, but the device has 3 by now, so the click is a real
  // change and must be sent.
  Pick(0);
  EXPECT_EQ(GetGas(), "Methane");
  EXPECT_THAT(sent, ElementsAre("6: 2", "6: 1")) << "it was the value when the list opened, and is no longer";
}

TEST_F(ChoiceControlTest, ReturnAtTheSeenValueChoosesNothing) {
  ShowGas("1");
  OpenList();
  ShowGas("3");  // somebody has changed it at the device
  // Return on the row where the list opened counts as agreeing with what was seen, unlike a click
  // on it: tag 1 is confirmed and not sent, and then the new value shows.
  QTest::keyClick(Find<QComboBox>()->view(), Qt::Key_Return);
  Settle();
  EXPECT_THAT(sent, IsEmpty());
  EXPECT_THAT(confirmed, ElementsAre("6: 1 ")) << "he is told";
  EXPECT_EQ(GetGas(), "Butane");
}

// An entry belongs to the device that showed when it began, even if another has taken its place
// before it ends. The second entry begins with the opening of the list, before any data of B have
// come, so it is for A as well.
TEST_F(ChoiceControlTest, IsMeantForTheDeviceThatShowedWhenItBegan) {
  Press(Qt::Key_Down);
  device = "B";
  Press(Qt::Key_Down);
  Leave();
  OpenList();
  ShowGas("1");
  Pick(1);
  EXPECT_THAT(sent, ElementsAre("6: 3 (for A)", "6: 2 (for A)")) << "B told nothing that he saw";
}

// As on the pages of a method, which get no later updates.
TEST_F(ChoiceControlTest, ChoicesOfTheLayoutPickNothing) {
  // The choices stand in the layout itself, without a value. The field must stay empty and not
  // fall to the first choice; the later update brings only a value and finds its caption among
  // these choices.
  Open(std::string("<FdtComboBoxControl tag='6'>") + kGases + "</FdtComboBoxControl>");
  EXPECT_EQ(GetGas(), "");
  Update("<ControlData tag='6' value='2'/>");
  EXPECT_EQ(GetGas(), "Propane");
  EXPECT_EQ(view->GetState(), DisplayState::kNormal);
  OpenList();
  Pick(2);
  OpenList();
  QTest::keyClick(Find<QComboBox>()->view(), Qt::Key_Escape);
  Settle();
  EXPECT_EQ(GetGas(), "Butane");
  EXPECT_THAT(sent, ElementsAre("6: 3"));
}

// A locked list can be opened to read it. What counts is the lock at the moment of the pick: the
// first pick comes after an update without it and is sent. In the second part the lock stays, so
// the pick is dropped, the tooltip names the lost choice, and the arrow key has no effect.
TEST_F(ChoiceControlTest, ALockedListCanBeReadOnly) {
  ShowGas("1", "enabled='0'");
  OpenList();
  ShowGas("1");
  Pick(2);
  EXPECT_THAT(sent, ElementsAre("6: 3")) << "it is no longer locked";
  sent.clear();

  ShowGas("1", "enabled='0'");
  OpenList();
  Pick(2);
  EXPECT_TRUE(Find<QLabel>(1)->toolTip().endsWith(": \"Butane\""));
  Press(Qt::Key_Down);
  OpenList();
  Pick(2);
  Leave();
  EXPECT_EQ(GetGas(), "Methane");
  EXPECT_THAT(sent, IsEmpty());
}

// Where nothing can ever be changed, no entry is lost.
TEST_F(ChoiceControlTest, ALockedListSaysWhetherItEverOpens) {
  // `opens_soon` holds where `may_ever_edit` is true and the parameter is not handled as
  // read-only. Only then does the tooltip speak of a lock for now, and only then is the pick kept
  // as a lost entry.
  const struct {
    const char* data;
    bool may_edit;
    bool may_ever_edit;
    bool opens_soon;
  } kCases[] = {{"enabled='0' handling='ParameterHandlingRead'", true, true, false},
                {"enabled='0'", true, true, true},
                {"", false, false, false},
                {"available='0'", false, false, false},
                {"available='0'", false, true, true},
                {"", false, true, true}};  // the device is gone, and the DTM could not tell yet that the value is old
  for (const auto& [data, is_allowed, is_ever_allowed, opens_soon] : kCases) {
    SCOPED_TRACE(testing::Message() << data << is_ever_allowed);
    is_editing_allowed = is_allowed;
    may_ever_edit = is_ever_allowed;
    ShowGas("1", data);
    OpenList();
    Pick(2);
    const auto* reason = opens_soon ? "##FIELD_LOCKED_NOW: \"Butane\"" : "##UISERVICE_READ_ONLY: \"Butane\"";
    EXPECT_EQ(Find<QLabel>(1)->toolTip(), reason);
    EXPECT_EQ(FindLost() != nullptr, opens_soon);
  }
}

// A user who presses a key twice does not mean the next choice when the list opens for changes in between.
TEST_F(ChoiceControlTest, TakesNoPartOfWhatIsTypedTooEarly) {
  // At this speed hardly any time passes between the two presses, so they count as one quick
  // double press. The first meets a locked list; the second must not become a step to Propane just
  // because the lock has gone.
  Clock::SetSpeed(0.001);
  ShowGas("1", "enabled='0'");
  Press(Qt::Key_Down);
  ShowGas("1");
  Press(Qt::Key_Down);
  Leave();
  Clock::SetSpeed(1);
  EXPECT_EQ(GetGas(), "Methane");
  EXPECT_THAT(sent, IsEmpty());
}

// Index -1 stands for no choice. A value without a caption, such as 9, is shown raw as the
// placeholder, so the user still sees what the device holds. Leaving such a field sends nothing.
TEST_F(ChoiceControlTest, ShowsNoChoiceForAValueThatIsOldOrHasNone) {
  ShowGas("1", "available='0' refreshing='1'");
  EXPECT_EQ(Find<QComboBox>()->currentIndex(), -1);
  ShowGas("9");
  EXPECT_EQ(Find<QComboBox>()->currentIndex(), -1);
  EXPECT_EQ(Find<QComboBox>()->placeholderText(), "9");
  ShowGas("");
  EXPECT_EQ(Find<QComboBox>()->currentIndex(), -1);
  Leave();
  EXPECT_THAT(sent, IsEmpty());
}

// The style sheet of a frame asks the list's own style until the list is gone.
TEST_F(ChoiceControlTest, AnOpenListMayEndInAFrameWithAStyleSheet) {
  view->GetWidget()->window()->setStyleSheet("QWidget { color: black }");
  OpenList();
  // Nothing is expected in words: the test passes if destroying the view under an open list, and
  // the events handled after that, do not crash.
  view.reset();
  Settle();
}

}  // namespace dtm
