/*
 * Types or pastes entries into a numeric field and checks whether they pass for the type, format
 * and locale at hand. Enter opens a new field for each case, so that no limit of an earlier case
 * lives on in the control. The other tests open the field themselves, as they look at its state,
 * text or colours.
 */
#include "ui/controls/NumericControl.h"

#include <QLabel>
#include <QLineEdit>
#include <QLocale>
#include <gmock/gmock.h>

#include "gui/Colours.h"
#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;

namespace {

class NumericControlTest : public ViewTest {
 protected:
  // Returns what Return sends after these keys.
  std::vector<std::string> Enter(const std::string& format, const std::string& keys, const std::string& shown = "") {
    Open("<FdtNumericControl tag='5'/>");
    Update("<ControlData tag='5' value='" + shown + "' " + format + "/>");
    // This drops what earlier cases sent, so that the result holds this entry alone.
    sent.clear();
    Find<QLineEdit>()->selectAll();
    QTest::keyClicks(Find<QLineEdit>(), keys.c_str());
    QTest::keyClick(Find<QLineEdit>(), Qt::Key_Return);
    return sent;
  }
};

}  // namespace

// A key that does not fit is not left out: 25.5 must not become 255.
TEST_F(NumericControlTest, TakesOnlyAWholeEntryThatFitsItsFormat) {
  // "%u" is no format that the control reads, so EUInt8 alone sets the limit of 3 digits. EUInt16
  // allows 5, and EUInt2147483647 counts as 64 bits with 20 digits, one fewer than are typed here.
  // With "%4.2f", 12345 has too many digits before the point and 0.005 too many after it. The
  // exponent of 1e123 has three digits where a format allows two.
  const struct {
    const char* format;
    const char* keys;
    const char* sent;
  } kCases[] = {
      {"valueType='EUInt8' editFormat='%u'", "255", "5: 255"},
      {"valueType='EUInt8' editFormat='%u'", "25.5", "5: 25.5 (invalid)"},
      {"valueType='EUInt8'", "-5", "5: -5 (invalid)"},
      {"valueType='EUInt16' editFormat='%d'", "100000", "5: 100000 (invalid)"},
      {"valueType='EInt16' editFormat='%d'", "-123", "5: -123"},
      {"valueType='EInt16'", "1-2", "5: 1-2 (invalid)"},
      {"valueType='EInt16'", "-", "5: - (invalid)"},
      {"valueType='EUInt2147483647'", "123456789012345678901", "5: 123456789012345678901 (invalid)"},
      {"valueType='EFloat'", "1.5e-3", "5: 1.5e-3"},
      {"valueType='EFloat'", "1.5e", "5: 1.5e (invalid)"},
      {"valueType='EFloat'", "1o0", "5: 1o0 (invalid)"},
      {"valueType='EFloat'", " 2,5", "5: 2.5"},
      {"valueType='EFloat' editFormat='%4.2f'", "1,000", "5: 1.000 (invalid)"},
      {"valueType='EFloat' editFormat='%4.2f'", "12345", "5: 12345 (invalid)"},
      {"valueType='EFloat' editFormat='%4.2f'", "0.005", "5: 0.005 (invalid)"},
      {"valueType='EFloat' editFormat='%4.2f'", ".5", "5: .5"},
      {"valueType='EFloat' editFormat='%6.2f' max='3.40282e+38'", "1e123", "5: 1e123 (invalid)"},
      {"valueType='EUInt8' editFormat='%2d' max='255'", "180", "5: 180"},
      {"valueType='EUInt8' editFormat='%2d' max='20'", "180", "5: 180 (invalid)"},
      {"valueType='EUInt16' editFormat='%04X'", "fF00", "5: 65280"},
      {"valueType='EUInt16' editFormat='%04X'", "fFg", "5: fFg (invalid)"},
  };
  for (const auto& [format, keys, value] : kCases) EXPECT_THAT(Enter(format, keys), ElementsAre(value)) << format;
}

// On one computer 1.000 is one, and on another a thousand.
TEST_F(NumericControlTest, TakesNoNumberThatMayBeOneOrAThousand) {
  // In doubt is the sign that is not the locale's own, with exactly three digits behind it.
  // "0,125" is clear because it starts with 0, and "1.250" because the field shows 1.125 already.
  // "1.000,5" fails even before that question: once its comma is a point, it has two points.
  const struct {
    const char* locale;
    const char* shown;
    const char* keys;
    const char* sent;
  } kCases[] = {
      {"en_US", "20", "1.000", "5: 1.000"},    {"en_US", "20", "1,000", "5: 1.000 (invalid)"},
      {"en_US", "20", "0,125", "5: 0.125"},    {"en_US", "20", "1,25", "5: 1.25"},
      {"de_DE", "20", "1,000", "5: 1.000"},    {"de_DE", "20", "1.000", "5: 1.000 (invalid)"},
      {"de_DE", "1.125", "1.250", "5: 1.250"}, {"de_DE", "20", "1.000,5", "5: 1.000.5 (invalid)"},
  };
  for (const auto& [locale, shown, keys, value] : kCases) {
    QLocale::setDefault(QLocale(locale));
    EXPECT_THAT(Enter("valueType='EFloat'", keys, shown), ElementsAre(value)) << locale;
  }
  // The default locale belongs to the whole process, so later tests would run with the last one
  // that was set here.
  QLocale::setDefault(QLocale::c());
}

TEST_F(NumericControlTest, AValueTypeLeavesTheLimitOfAFormat) {
  Open("<FdtNumericControl tag='5' editFormat='%5d'/>");
  // EUInt8 by itself would allow 3 digits, but the 5 of the layout's format stay.
  Update("<ControlData tag='5' value='' valueType='EUInt8'/>");
  QTest::keyClicks(Find<QLineEdit>(), "12345");
  EXPECT_EQ(view->GetState(), DisplayState::kModified);
}

TEST_F(NumericControlTest, TakesNoPastedNumberWithACommaForThousands) {
  Open("<FdtNumericControl tag='5'/>");
  Update("<ControlData tag='5' value='20'/>");
  auto* field = Find<QLineEdit>();
  for (const auto& [pasted, state] : {std::pair("1,000", DisplayState::kInvalid),
                                      {" 1,000\n", DisplayState::kInvalid},
                                      {"2,5 ", DisplayState::kModified}}) {
    field->selectAll();
    // The blanks come along with the pasted text and are trimmed from the entry, so " 1,000" is
    // refused for its comma alone, while "2,5 " counts as 2.5.
    field->insert(pasted);
    EXPECT_EQ(view->GetState(), state) << pasted;
  }
}

// A limit that is emptied by mistake must not become 0.
TEST_F(NumericControlTest, AnEmptyEntryIsNoNumber) {
  Open("<FdtNumericControl tag='5' editFormat='%X'/>");
  Update("<ControlData tag='5' value=' 1F '/>");
  EXPECT_EQ(Find<QLineEdit>()->text(), "1F");
  Find<QLineEdit>()->selectAll();
  // The pattern for hexadecimal numbers asks for at least one digit, so an empty field is an error
  // and not 0.
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Delete);
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  EXPECT_EQ(Find<QLabel>(1)->toolTip(), "Input is not a valid whole number");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Return);
  // The empty entry stands between the two blanks.
  EXPECT_THAT(sent, ElementsAre("5:  (invalid)"));
}

// The 0 of a value that was never read may not pass for the device's, nor an old status for the present one.
TEST_F(NumericControlTest, ShowsOnlyWhatTheDeviceToldAndCanBeRight) {
  Open("<FdtNumericControl tag='5'/>");
  const auto show = [&](const std::string& attributes) {
    Update("<ControlData tag='5' " + attributes + "/>");
    return Find<QLineEdit>()->text().toStdString();
  };
  EXPECT_EQ(show("value='0' available='0'"), "");
  EXPECT_EQ(show("value='5' available='0' modified='1'"), "5") << "an entry on its way to the device";
  EXPECT_EQ(show("value='20'"), "20");
  // The 20 was told as available just before. It stays, but in the faint colours that are checked
  // next, for plain and for selected text.
  EXPECT_EQ(show("value='20' available='0'"), "20");
  const auto palette = Find<QLineEdit>()->palette();
  EXPECT_EQ(palette.color(QPalette::Text), QColor(colours::kFaintText));
  EXPECT_EQ(palette.color(QPalette::HighlightedText), QColor(colours::kFaintSelectedText));
  // Once the value is being refreshed, even the faint one is gone.
  EXPECT_EQ(show("value='20' available='0' refreshing='1'"), "");
}

}  // namespace dtm
