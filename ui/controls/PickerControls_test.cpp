/*
 * Drives the list and the date field as a user would, with keys, clicks and changes of focus, and
 * checks what is shown and what is sent. Updates play the part of the device; the text control
 * with tag 7 is there to take the focus, which ends an entry. Sent values are collected as tag and
 * value, such as "6: 2". Calls to ShowGas or ShowDate after a send stand for the device's answer,
 * and later steps depend on them because they reset what the control compares with.
 */
#include "ui/controls/PickerControls.h"

#include <QAbstractItemView>
#include <QCalendarWidget>
#include <QComboBox>
#include <QDateEdit>
#include <QLineEdit>
#include <gmock/gmock.h>

#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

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
  // Brings the same choices with each value, as an update that leaves the filled list alone.
  void ShowGas(const std::string& tag, const std::string& attributes = "") {
    Update("<ControlData tag='6' value='" + tag + "' " + attributes + ">" + kGases + "</ControlData>");
  }
  std::string GetGas() { return Find<QComboBox>()->currentText().toStdString(); }
  void Press(Qt::Key key) { QTest::keyClick(Find<QComboBox>(), key); }
  void Leave() { Find<QLineEdit>()->setFocus(); }
  void OpenList() {
    Find<QComboBox>()->showPopup();
    Settle();
  }
  // Rows count from 0, so Pick(1) clicks Propane, which has tag 2.
  void Pick(int row) {
    auto* list = Find<QComboBox>()->view();
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(list->model()->index(row, 0)).center());
    Settle();
  }
};

}  // namespace

TEST_F(ChoiceControlTest, SendsWhatIsPickedInTheList) {
  OpenList();
  Pick(1);
  EXPECT_THAT(sent, ElementsAre("6: 2"));
  // The answer makes the shown and the sent value equal, so leaving the field sends nothing more.
  ShowGas("2");
  Leave();
  EXPECT_THAT(sent, ElementsAre("6: 2"));
}

// Each step is no setting that a device should get.
TEST_F(ChoiceControlTest, SendsWhereTheKeysEnd) {
  // Two steps lead from 1 over 2 to 3. Neither is sent, though the state already tells of a
  // change; Return then sends just the last.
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

// The device may still be on its way to the first choice.
TEST_F(ChoiceControlTest, SendsAlsoTheWayBack) {
  Press(Qt::Key_Down);
  Press(Qt::Key_Return);
  // No answer has come, so 1 is still the value last shown, yet 2 was sent. The way back must
  // therefore go out.
  Press(Qt::Key_Up);
  Press(Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre("6: 2", "6: 1"));
}

TEST_F(ChoiceControlTest, WhatComesMeanwhileShowsInTheEnd) {
  OpenList();
  // Held back while the list is open. Leaving without a choice then brings up 3, Butane, and sends
  // nothing.
  ShowGas("3");
  EXPECT_EQ(GetGas(), "Methane");
  QTest::keyClick(Find<QComboBox>()->view(), Qt::Key_Escape);
  Leave();
  EXPECT_EQ(GetGas(), "Butane");
  EXPECT_THAT(sent, IsEmpty());

  Find<QComboBox>()->setFocus();
  Press(Qt::Key_Up);
  // The entry began before the field was locked: it stays in place and is still sent.
  ShowGas("1", "enabled='0'");
  EXPECT_EQ(GetGas(), "Propane");
  Leave();
  EXPECT_THAT(sent, ElementsAre("6: 2"));
}

TEST_F(ChoiceControlTest, IsMeantForTheDeviceThatShowedWhenItBegan) {
  Press(Qt::Key_Down);
  // The first Down began the entry for A, so the second step and the sending belong to A as well.
  device = "B";
  Press(Qt::Key_Down);
  Leave();
  OpenList();
  // Opening the list began a new entry for B. Neither the change to C nor the new value moves it.
  device = "C";
  ShowGas("1");
  Pick(1);
  EXPECT_THAT(sent, ElementsAre("6: 3 (for A)", "6: 2 (for B)"));
}

// As on the pages of a method.
TEST_F(ChoiceControlTest, ChoicesOfTheLayoutPickNothing) {
  Open(std::string("<FdtComboBoxControl tag='6'>") + kGases + "</FdtComboBoxControl>");
  EXPECT_EQ(GetGas(), "");
  // Carries no choices, so those from the layout must still be there to turn 2 into Propane.
  Update("<ControlData tag='6' value='2'/>");
  EXPECT_EQ(GetGas(), "Propane");
  EXPECT_EQ(view->GetState(), DisplayState::kNormal);
}

TEST_F(ChoiceControlTest, ALockedListCanBeReadOnly) {
  ShowGas("1", "enabled='0'");
  // Both ways of choosing are tried, by key and by click; after each the old value returns.
  Press(Qt::Key_Down);
  OpenList();
  Pick(2);
  Leave();
  EXPECT_EQ(GetGas(), "Methane");
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(ChoiceControlTest, ShowsNoChoiceForAValueThatIsOldOrHasNone) {
  ShowGas("1", "available='0' refreshing='1'");
  EXPECT_EQ(Find<QComboBox>()->currentIndex(), -1);
  // The tag 9 is not in the list: no row is current, and the placeholder shows the tag.
  ShowGas("9");
  EXPECT_EQ(Find<QComboBox>()->currentIndex(), -1);
  EXPECT_EQ(Find<QComboBox>()->placeholderText(), "9");
  Leave();
  EXPECT_THAT(sent, IsEmpty());
}

namespace {

class DateControlTest : public ViewTest {
 protected:
  DateControlTest() { Open("<FdtDatePickerControl tag='8'/><FdtTextControl tag='7'/>"); }
  // Returns the text of the field after the update, which is the old text if an entry held the
  // update back.
  std::string ShowDate(const std::string& value, const std::string& attributes = "") {
    Update("<ControlData tag='8' value='" + value + "' " + attributes + "/>");
    return Find<QDateEdit>()->text().toStdString();
  }
};

}  // namespace

TEST_F(DateControlTest, ShowsOnlyADayThatExists) {
  // A fixed format keeps the expected texts independent of the locale.
  Find<QDateEdit>()->setDisplayFormat("yyyy/MM/dd");
  const std::string kNone = "- - -";
  EXPECT_EQ(ShowDate("2024-02-29"), "2024/02/29");
  EXPECT_EQ(ShowDate("2024-2-5"), "2024/02/05");
  // A day that is not in the calendar, a word and an empty value all show as none.
  for (const auto* text : {"2023-02-29", "1900-00-00", "today", ""}) EXPECT_EQ(ShowDate(text), kNone) << text;
  EXPECT_EQ(ShowDate("2024-02-29", "available='0' refreshing='1'"), kNone);
  Find<QDateEdit>()->setFocus();
  // The date field has a line edit of its own at index 0, so the text control is at index 1.
  Find<QLineEdit>(1)->setFocus();
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(DateControlTest, TakesOrMarksWhateverIsTyped) {
  Find<QDateEdit>()->setDisplayFormat("dd MMM yyyy");
  // Each row gives the date shown first, the section typed over, the keys, the text at the end and
  // what is sent. An empty last column means that the entry is invalid and stays in the field.
  const struct {
    const char* value;
    QDateEdit::Section section;
    const char* typed;
    const char* text;
    std::vector<std::string> sent;
  } kCases[] = {
      {"2000-01-12", QDateEdit::YearSection, "25", "12 Jan 2025", {"8: 2025-01-12"}},
      {"2000-01-12", QDateEdit::YearSection, "05", "12 Jan 2005", {"8: 2005-01-12"}},
      {"2000-01-12", QDateEdit::YearSection, "2200", "12 Jan 2200", {"8: 2200-01-12"}},
      {"2000-01-12", QDateEdit::YearSection, "1850", "12 Jan 1850", {}},
      {"2000-01-12", QDateEdit::YearSection, "202", "12 Jan 202", {}},
      {"2000-01-12", QDateEdit::YearSection, "2", "12 Jan 2", {}},
      {"2000-01-12", QDateEdit::MonthSection, "J", "12 J 2000", {}},
      {"2000-01-31", QDateEdit::MonthSection, "Feb", "29 Feb 2000", {"8: 2000-02-29"}},
  };
  for (const auto& [value, section, typed, text, expected] : kCases) {
    SCOPED_TRACE(typed);
    Open("<FdtDatePickerControl tag='8'/><FdtTextControl tag='7'/>");
    auto* date = Find<QDateEdit>();
    date->setDisplayFormat("dd MMM yyyy");
    ShowDate(value);
    sent.clear();
    date->setFocus();
    date->setSelectedSection(section);
    QTest::keyClicks(date, typed);
    const auto wanted = expected.empty() ? DisplayState::kInvalid : DisplayState::kModified;
    EXPECT_EQ(view->GetState(), wanted);
    QTest::keyClick(date, Qt::Key_Return);
    Find<QLineEdit>(1)->setFocus();
    EXPECT_EQ(date->text().toStdString(), text);
    EXPECT_EQ(sent, expected);
    // Taking 3 characters off "8: 2025-01-12" leaves the date for the answer. Where nothing was
    // sent, the old value comes again and must not replace the wrong text.
    EXPECT_EQ(ShowDate(sent.empty() ? value : sent.front().substr(3)), text);
  }
}

TEST_F(DateControlTest, SendsTheDayThatIsTypedOrPicked) {
  Find<QDateEdit>()->setDisplayFormat("yyyy-MM-dd");
  ShowDate("2026-12-23");
  auto* date = Find<QDateEdit>();
  date->setFocus();
  date->setSelectedSection(QDateEdit::YearSection);
  QTest::keyClicks(date, "2027");
  // Comes in the middle of an entry: the typed 2027 must survive it and go out with Return.
  ShowDate("2026-12-23");
  EXPECT_THAT(sent, IsEmpty());
  QTest::keyClick(date, Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre("8: 2027-12-23"));
  ShowDate("2027-12-23");

  const auto open = [&] {
    // 8 pixels from the right edge lies on the arrow that opens the calendar.
    QTest::mouseClick(date, Qt::LeftButton, {}, {date->width() - 8, date->height() / 2});
    Settle();
    return date->calendarWidget()->findChild<QAbstractItemView*>();
  };
  auto* days = open();
  ShowDate("2027-01-01");
  EXPECT_EQ(date->text(), "2027-12-23");
  EXPECT_EQ(sent.size(), 1u);
  const auto today = days->currentIndex();
  // A row of the calendar is a week. 23 December 2027 is a Thursday, so the next column holds the
  // 24th unless weeks begin on a Friday.
  const auto tomorrow = days->visualRect(today.siblingAtColumn(today.column() + 1)).center();
  QTest::mouseClick(days->viewport(), Qt::LeftButton, {}, tomorrow);
  Settle();
  EXPECT_THAT(sent, ElementsAre("8: 2027-12-23", "8: 2027-12-24"));
  ShowDate("2027-12-24");
  // The way by keys: Alt and Down open the calendar, Right moves on to the 25th and Return picks
  // it.
  QTest::keyClick(date, Qt::Key_Down, Qt::AltModifier);
  Settle();
  QTest::keyClick(days, Qt::Key_Right);
  QTest::keyClick(days, Qt::Key_Return);
  Settle();
  EXPECT_THAT(sent, ElementsAre("8: 2027-12-23", "8: 2027-12-24", "8: 2027-12-25"));
}

}  // namespace dtm
