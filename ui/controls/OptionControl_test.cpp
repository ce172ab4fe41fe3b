/*
 * Writes the buttons as a text, with "x" for one that is down, "o" for one that is not and "/"
 * between lines, and compares it after told values, clicks and keys. sent holds what the control
 * tried to set, and refusal makes such a try fail. Together the tests demand that a choice is sent
 * once and that the buttons show what the device model has.
 */
#include "ui/controls/OptionControl.h"

#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <gmock/gmock.h>

#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class OptionControlTest : public ViewTest {
 protected:
  void OpenOptions(const std::string& attributes, int count) {
    std::string choices;
    // The captions are all alike, so only place and state tell the buttons apart.
    for (int i = 0; i < count; ++i) choices += "<Choice tag='" + std::to_string(i) + "' caption='Option'/>";
    Open("<FdtOptionControl tag='4' " + attributes + ">" + choices + "</FdtOptionControl>");
  }
  // A line of text for each line of buttons.
  std::string GetLines() {
    std::string lines;
    int y = 0;
    auto buttons = view->GetWidget()->findChildren<QRadioButton*>();
    // The stable sort keeps the order of creation within a line, which runs from left to right
    // whether lines or columns are filled.
    std::ranges::stable_sort(buttons, {}, &QWidget::y);
    for (const auto* button : buttons) {
      if (std::exchange(y, button->y()) != y) lines += "/";
      lines += button->isChecked() ? "x" : "o";
    }
    return lines;
  }
};

}  // namespace

TEST_F(OptionControlTest, FillsLinesOrColumns) {
  // In columns of 3, seven choices stand as 0 to 2, 3 to 5 and 6, so the lines hold 0 3 6, then 1
  // 4, then 2 5. A length of 0 sets no limit, and one far above the count leaves a single column.
  const std::pair<const char*, const char*> kCases[] = {{"horizontal='1' itemsEachLine='3'", "ooo/ooo/o"},
                                                        {"horizontal='0' itemsEachLine='3'", "ooo/oo/oo"},
                                                        {"horizontal='1' itemsEachLine='1'", "o/o/o/o/o/o/o"},
                                                        {"horizontal='1' itemsEachLine='0'", "ooooooo"},
                                                        {"itemsEachLine='4294967295'", "o/o/o/o/o/o/o"}};
  for (const auto& [attributes, lines] : kCases) {
    OpenOptions(attributes, 7);
    EXPECT_EQ(GetLines(), lines) << attributes;
  }
  // With no choices the length of a line is 0, and the view must still open.
  OpenOptions("", 0);
}

TEST_F(OptionControlTest, SendsAnotherChoiceOnce) {
  OpenOptions("horizontal='1'", 3);
  Update("<ControlData tag='4' value='1'/>");
  EXPECT_EQ(GetLines(), "oxo");
  // Button 1 is picked already, so this click sends nothing.
  QTest::mouseClick(Find<QRadioButton>(1), Qt::LeftButton);
  QTest::mouseClick(Find<QRadioButton>(2), Qt::LeftButton);
  EXPECT_EQ(GetLines(), "oox");
  EXPECT_THAT(sent, ElementsAre("4: 2"));

  for (const auto* attributes : {"value='1' available='0'", "value='9'", ""}) {
    Update(std::string("<ControlData tag='4' ") + attributes + "/>");
    EXPECT_EQ(GetLines(), "ooo") << attributes;
  }
  refusal = "The device is busy.";
  QTest::mouseClick(Find<QRadioButton>(0), Qt::LeftButton);
  EXPECT_EQ(Find<QLabel>(1)->toolTip(), "The device is busy: \"Option\"");
  // A refused try is recorded in sent as well.
  EXPECT_THAT(sent, ElementsAre("4: 2", "4: 0")) << "nobody could set a choice that already looked picked";
  Update("<ControlData tag='4' value='1' enabled='0'/>");
  QTest::mouseClick(Find<QRadioButton>(0), Qt::LeftButton);
  EXPECT_EQ(GetLines(), "oxo");
  EXPECT_EQ(sent.size(), 2u);

  Update("<ControlData tag='4' value='1'/>");
  QTest::mousePress(Find<QRadioButton>(0), Qt::LeftButton);
  // The entry belongs to the device that was there when the button was pressed, though another has
  // taken its place before the release.
  device = "B";
  QTest::mouseRelease(Find<QRadioButton>(0), Qt::LeftButton);
  EXPECT_EQ(sent.back(), "4: 0 (for A)");
}

TEST_F(OptionControlTest, ShowsTheDevicesChoiceWhenAnotherIsRefused) {
  OpenOptions("horizontal='1'", 3);
  Update("<ControlData tag='4' value='1'/>");
  refusal = "The device is busy.";
  // The second click tries again, because the refusal left the told value at 1.
  for (int i = 0; i < 2; ++i) {
    QTest::mouseClick(Find<QRadioButton>(2), Qt::LeftButton);
    EXPECT_EQ(GetLines(), "oxo");
    EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  }
  EXPECT_THAT(sent, ElementsAre("4: 2", "4: 2"));
}

TEST_F(OptionControlTest, SetsNothingThatTheKeysPass) {
  OpenOptions("", 4);
  Update("<ControlData tag='4' value='1'/>");
  // The focus moves with the arrow keys, so each key goes to the widget that has it by then.
  const auto press = [](Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); };
  Find<QRadioButton>(1)->setFocus();
  // From button 1 the arrows pass 2 and reach 3. The first Space picks 3, and the second finds it
  // picked and sends nothing.
  for (const auto key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Space, Qt::Key_Space}) press(key);
  EXPECT_EQ(GetLines(), "o/o/o/x");
  EXPECT_THAT(sent, ElementsAre("4: 3"));
}

TEST_F(OptionControlTest, TabStopsOnceAtThePickedChoice) {
  // Without a value the first button is the stop. The next Tab must leave the group for the second
  // text field.
  for (const auto& [value, stop] : {std::pair("1", 1), {"", 0}}) {
    Open(
        "<FdtTextControl/><FdtOptionControl tag='4'><Choice tag='0'/><Choice tag='1'/><Choice tag='2'/>"
        "</FdtOptionControl><FdtTextControl/>");
    Update(std::string("<ControlData tag='4' value='") + value + "'/>");
    Find<QLineEdit>(0)->setFocus();
    for (QWidget* next : std::initializer_list<QWidget*>{Find<QRadioButton>(stop), Find<QLineEdit>(1)}) {
      QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
      EXPECT_EQ(QApplication::focusWidget(), next) << value;
    }
  }
}

}  // namespace dtm
