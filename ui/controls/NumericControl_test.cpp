#include "ui/controls/NumericControl.h"

#include <QLabel>
#include <QLineEdit>
#include <gmock/gmock.h>

#include "gui/Colours.h"
#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;

namespace {

class NumericControlTest : public ViewTest {
 protected:
  // What stands in the field after the keys, and what Return then sends.
  std::vector<std::string> Type(const std::string& format, const std::string& keys) {
    Open("<FdtNumericControl tag='5'/>");
    Update("<ControlData tag='5' value='' " + format + "/>");
    sent.clear();
    QTest::keyClicks(Find<QLineEdit>(), keys.c_str());
    std::vector<std::string> result{Find<QLineEdit>()->text().toStdString()};
    QTest::keyClick(Find<QLineEdit>(), Qt::Key_Return);
    result.insert(result.end(), sent.begin(), sent.end());
    return result;
  }
};

}  // namespace

TEST_F(NumericControlTest, LetsOnlyNumbersOfItsFormatIn) {
  const struct {
    const char* format;
    const char* keys;
    const char* text;
    const char* sent;
  } kCases[] = {
      {"valueType='EUInt8' editFormat='%u'", "-2x5 5.5", "255", "5: 255"},
      {"valueType='EInt16'", "1-2", "12", "5: 12"},
      {"valueType='EInt16' editFormat='%d'", "-123", "-123", "5: -123"},
      {"valueType='EInt16'", "-", "-", "5: - (invalid)"},
      {"valueType='EFloat'", "1.5e-3x", "1.5e-3", "5: 1.5e-3"},
      {"valueType='EFloat'", "1.5e", "1.5e", "5: 1.5e (invalid)"},
      {"valueType='EFloat'", " 2,5", "2,5", "5: 2.5"},
      {"valueType='EFloat' editFormat='%4.2f'", "1,000", "1,000", "5: 1.000 (invalid)"},
      {"valueType='EFloat' editFormat='%4.2f'", "12345.678", "1234.67", "5: 1234.67"},
      {"valueType='EFloat' editFormat='%4.2f'", ".5", ".5", "5: .5"},
      {"valueType='EUInt16' editFormat='%04X'", "-fFg00", "fF00", "5: 65280"},
  };
  for (const auto& [format, keys, text, value] : kCases) {
    EXPECT_THAT(Type(format, keys), ElementsAre(text, value)) << format;
  }
}

TEST_F(NumericControlTest, LetsNothingElseHappenThanTheKeySays) {
  Open("<FdtNumericControl tag='5'/>");
  const struct {
    const char* text;
    int cursor;
    std::vector<int> keys;
    const char* result;
  } kCases[] = {
      {"12.5", 0, {Qt::Key_Space, Qt::Key_3}, "312.5"},
      {"12.5", 4, {Qt::Key_Space, Qt::Key_3}, "12.53"},
      {"1e5", 1, {Qt::Key_Backspace}, "e5"},
      {"1e5", 0, {Qt::Key_Delete, Qt::Key_2}, "2e5"},
      {"-/-", 3, {Qt::Key_Backspace, Qt::Key_X}, "-/"},
  };
  for (const auto& [text, cursor, keys, result] : kCases) {
    Update(std::string("<ControlData tag='5' value='") + text + "'/>");
    auto* field = Find<QLineEdit>();
    field->setCursorPosition(cursor);
    for (const int key : keys) QTest::keyClick(field, static_cast<Qt::Key>(key));
    EXPECT_EQ(field->text(), result);
    QTest::keyClick(field, Qt::Key_Escape);
  }
}

TEST_F(NumericControlTest, TakesNoPastedNumberWithACommaForThousands) {
  Open("<FdtNumericControl tag='5'/>");
  Update("<ControlData tag='5' value='20'/>");
  auto* field = Find<QLineEdit>();
  for (const auto& [pasted, state] : {std::pair("1,000", DisplayState::kInvalid),
                                      {" 1,000\n", DisplayState::kInvalid},
                                      {"2,5 ", DisplayState::kModified}}) {
    field->selectAll();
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
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Delete);
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  EXPECT_EQ(Find<QLabel>(1)->toolTip(), "Input is not a valid whole number");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Return);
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
  EXPECT_EQ(show("value='20' available='0'"), "20");
  EXPECT_EQ(Find<QLineEdit>()->palette().color(QPalette::Text), QColor(colours::kFaintText));
  EXPECT_EQ(show("value='20' available='0' refreshing='1'"), "");
}

}  // namespace dtm
