/*
 * Checks a date field under various locales: what it shows, which typed texts it takes as a date,
 * and how its calendar opens, picks and closes. The fixture sets the default locale, opens a
 * window with the date as tag 8 and a text field as tag 7, and the tests compare `sent` with dates
 * in the form that the device gets. Typing and picking both end in the same field, so several
 * tests mix the two.
 */
#include "ui/controls/DateControl.h"

#include <QAbstractItemView>
#include <QCalendarWidget>
#include <QLineEdit>
#include <QScreen>
#include <gmock/gmock.h>
#include <set>

#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class DateControlTest : public ViewTest {
 protected:
  DateControlTest() { Open("C"); }
  // The default locale belongs to the whole process, so later tests would otherwise inherit the
  // last one set here.
  ~DateControlTest() override { QLocale::setDefault(QLocale::c()); }

  void Open(const char* locale) {
    // The locale must be set before the window opens, because the control reads its date format
    // once, in its constructor.
    QLocale::setDefault(QLocale(locale));
    ViewTest::Open("<FdtDatePickerControl tag='8'/><FdtTextControl tag='7'/>");
  }
  void ShowDate(const std::string& value, const std::string& attributes = "") {
    Update("<ControlData tag='8' value='" + value + "' " + attributes + "/>");
  }
  std::string GetText() { return Find<QLineEdit>()->text().toStdString(); }
  void Press(Qt::Key key, Qt::KeyboardModifiers with = {}) { QTest::keyClick(Find<QLineEdit>(), key, with); }
  // The date field is a line edit itself and comes first, so the text field has index 1.
  void Leave() { Find<QLineEdit>(1)->setFocus(); }
  // Returns the table of days, which takes the keys and clicks. It belongs to the calendar and is
  // deleted with it, so the pointer is good only until the calendar closes.
  QAbstractItemView* OpenCalendar() {
    Press(Qt::Key_Down, Qt::AltModifier);
    Settle();
    return Find<QCalendarWidget>()->findChild<QAbstractItemView*>();
  }
};

}  // namespace

TEST_F(DateControlTest, ShowsOnlyADayThatExists) {
  Open("sv_SE");
  ShowDate("2024-2-5");
  EXPECT_EQ(GetText(), "2024-02-05");
  // 2023 had no 29 February, and month 0 does not exist. Such values leave the field empty with
  // its placeholder, and the state stays normal because the user has entered nothing.
  for (const auto* text : {"2023-02-29", "1900-00-00", "today", ""}) {
    ShowDate(text);
    EXPECT_EQ(GetText(), "") << text;
    EXPECT_EQ(Find<QLineEdit>()->placeholderText(), "- - -");
    EXPECT_EQ(view->GetState(), DisplayState::kNormal);
  }
  ShowDate("2024-02-29", "available='0' refreshing='1'");
  EXPECT_EQ(GetText(), "");
  Find<QLineEdit>()->setFocus();
  Leave();
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(DateControlTest, SendsTheDateThatIsTypedAndNoOther) {
  // "12 J 2000" could be January, June or July, so it is no date. "7 Feb 68" is first read as
  // 1968, which lies before 1969, and so becomes 2068, while 69 stays 1969. "29 Feb 00" must come
  // out as a day in 2000, a leap year. 1850 and 2156 lie outside the range from 1900 to 2155.
  const struct {
    const char* locale;
    const char* typed;
    const char* sent;  // nothing for what is no date, or could be two
  } kCases[] = {
      {"C", "7 Feb 2028", "2028-02-07"},   {"C", "12 apr 25", "2025-04-12"},
      {"C", "7 Feb 68", "2068-02-07"},     {"C", "7 Feb 69", "1969-02-07"},
      {"C", "2028-02-07", "2028-02-07"},   {"C", "29 Feb 00", "2000-02-29"},
      {"C", "31 Feb 2000", nullptr},       {"C", "12 J 2000", nullptr},
      {"C", "12 Jan 202", nullptr},        {"C", "12 Jan 20255", nullptr},
      {"C", "12 Jan 1850", nullptr},       {"C", "1 Jan 2156", nullptr},
      {"C", "8 4 2025", nullptr},          {"C", "", nullptr},
      {"en_US", "2/7/2028", "2028-02-07"}, {"en_US", "02/07/28", "2028-02-07"},
      {"en_US", "7.2.2028", nullptr},      {"en_GB", "07/02/2028", "2028-02-07"},
      {"de_DE", "7.2.2028", "2028-02-07"}, {"sv_SE", "2028-02-07", "2028-02-07"},
  };
  for (const auto& [locale, typed, expected] : kCases) {
    SCOPED_TRACE(std::string(locale) + ": " + typed);
    Open(locale);
    ShowDate("2027-01-23");
    const auto before = GetText();
    // Runs twice for each case: first to check the state and that Escape brings the old text back,
    // then to leave the field and see what is sent.
    const auto type = [&, typed = typed] {
      Find<QLineEdit>()->setFocus();
      Press(Qt::Key_A, Qt::ControlModifier);
      Press(Qt::Key_Delete);
      QTest::keyClicks(Find<QLineEdit>(), typed);
    };
    type();
    EXPECT_EQ(view->GetState(), expected ? DisplayState::kModified : DisplayState::kInvalid);
    Press(Qt::Key_Escape);
    EXPECT_EQ(GetText(), before);
    EXPECT_EQ(view->GetState(), DisplayState::kNormal);
    type();
    Leave();
    EXPECT_THAT(sent,
                ElementsAre(expected ? std::string("8: ") + expected : std::string("8: ") + typed + " (invalid)"));
    sent.clear();
  }
}

// With the letters that a keyboard has.
TEST_F(DateControlTest, TakesADateAsItIsShownInAnyLanguage) {
  std::set<QString> formats;
  for (const auto& locale : QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::AnyScript, QLocale::AnyTerritory)) {
    // Many locales share a short format, and each format needs to be tried only once.
    if (!formats.insert(locale.dateFormat(QLocale::ShortFormat)).second) continue;
    SCOPED_TRACE(locale.name().toStdString());
    Open(locale.name().toUtf8());
    ShowDate("2027-01-23");
    const auto before = Find<QLineEdit>()->text();
    ShowDate("2028-02-07");
    auto shown = Find<QLineEdit>()->text();
    // `shown` loses its invisible direction marks, as if typed on a keyboard, while `before` keeps
    // them, as if pasted. Both have to be read.
    shown.removeIf([](QChar letter) { return letter.category() == QChar::Other_Format; });
    ShowDate("2027-01-23");
    for (const auto& text : {shown, before}) {
      Find<QLineEdit>()->selectAll();
      Find<QLineEdit>()->insert(text);
      Press(Qt::Key_Return);
    }
    EXPECT_THAT(std::exchange(sent, {}), ElementsAre("8: 2028-02-07", "8: 2027-01-23"));
  }
}

TEST_F(DateControlTest, KeepsTheCalendarOnTheScreen) {
  const auto screen = view->GetWidget()->screen()->availableGeometry();
  // At the top left there is room below the field. At the bottom right only 60 pixels are left, so
  // the calendar has to go above the field and be moved to the left.
  for (const auto& corner : {screen.topLeft(), screen.bottomRight() - QPoint(150, 60)}) {
    view->GetWidget()->window()->move(corner);
    Settle();
    auto* calendar = OpenCalendar()->window();
    EXPECT_TRUE(screen.contains(calendar->geometry()));
    EXPECT_FALSE(calendar->geometry().contains(Find<QLineEdit>()->mapToGlobal(QPoint(5, 10))));
    calendar->close();
  }
}

TEST_F(DateControlTest, ACalendarWithoutAChoiceBeginsNoEntry) {
  ShowDate("2027-12-11");
  Find<QLineEdit>()->setFocus();
  // Moves the selection within the calendar without picking. If opening or moving counted as a
  // change, the update to 2028 would be held back and the old date would stay.
  QTest::keyClick(OpenCalendar(), Qt::Key_Right);
  QTest::keyClick(Find<QCalendarWidget>(), Qt::Key_Escape);
  Settle();
  EXPECT_TRUE(view->GetWidget()->findChildren<QCalendarWidget*>().empty());
  ShowDate("2028-01-01");
  Leave();
  EXPECT_EQ(GetText(), "1 Jan 2028");
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(DateControlTest, SendsTheDayThatIsPicked) {
  ShowDate("2027-12-11");
  Find<QLineEdit>()->setFocus();
  Find<QLineEdit>()->selectAll();
  QTest::keyClicks(Find<QLineEdit>(), "23 Dec 2027");
  auto* days = OpenCalendar();
  const auto today = days->currentIndex();
  // The calendar opens at the typed 23 December 2027, not at the 11th from the device. That day is
  // a Thursday, so the next one lies in the same row, one column on.
  const auto tomorrow = days->visualRect(today.siblingAtColumn(today.column() + 1)).center();
  QTest::mouseClick(days->viewport(), Qt::LeftButton, {}, tomorrow);
  Settle();
  EXPECT_THAT(sent, ElementsAre("8: 2027-12-24"));
  ShowDate("2027-12-24");

  days = OpenCalendar();
  device = "B";
  // The calendar keeps its own selection, the 24th, when new data arrive. Right and Return
  // therefore give the 25th, meant for device A, which showed when it opened.
  ShowDate("2027-01-01");
  QTest::keyClick(days, Qt::Key_Right);
  QTest::keyClick(days, Qt::Key_Return);
  Settle();
  Leave();
  EXPECT_THAT(sent, ElementsAre("8: 2027-12-24", "8: 2027-12-25 (for A)"));

  ShowDate("2027-12-25");
  Find<QLineEdit>()->setFocus();
  days = OpenCalendar();
  // The entry ends here, but the calendar stays open. A day picked afterwards must still be sent,
  // as an entry of its own.
  view->EndEntry();  // the frame wants to close the window, and then does not
  QTest::keyClick(days, Qt::Key_Right);
  QTest::keyClick(days, Qt::Key_Return);
  EXPECT_EQ(sent.back(), "8: 2027-12-26");
}

TEST_F(DateControlTest, TakesWhatIsTypedInTheCalendarAsADate) {
  const std::pair<const char*, const char*> kCases[] = {{"05", "8: 05 (invalid)"}, {"5 May 2025", "8: 2025-05-05"}};
  for (const auto& [typed, expected] : kCases) {
    ShowDate("2025-05-14");
    Find<QLineEdit>()->setFocus();
    // The first character closes the calendar and replaces the text of the field; the others are
    // typed into the field itself. "05" thus stays an incomplete date and does not pick the 5th of
    // the month.
    QTest::keyClick(OpenCalendar(), typed[0]);
    Settle();
    EXPECT_TRUE(view->GetWidget()->findChildren<QCalendarWidget*>().empty());
    QTest::keyClicks(Find<QLineEdit>(), typed + 1);
    Press(Qt::Key_Return);
    EXPECT_THAT(std::exchange(sent, {}), ElementsAre(expected));
    // Gives up the invalid text, which would otherwise hold back the date for the next case.
    Press(Qt::Key_Escape);
  }
  ShowDate("2025-05-14");
  // A space begins no date, so the calendar keeps the key and stays open. Return then picks the
  // selected 14th, which is sent although the field already shows it.
  QTest::keyClick(OpenCalendar(), Qt::Key_Space);
  QTest::keyClick(Find<QCalendarWidget>()->findChild<QAbstractItemView*>(), Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre("8: 2025-05-14"));
}

}  // namespace dtm
