/*
 * Opens views from layout texts and checks what the user sees and what the view sends. Update
 * plays the device model that tells new data, and sent collects what comes back. Beside the line
 * of a caption, the tests cover texts that look like HTML and the buttons that run methods by key
 * or by mouse.
 */
#include "ui/controls/HeadingControls.h"

#include <QFrame>
#include <QLabel>
#include <QPushButton>
#include <gmock/gmock.h>

#include "gui/Text.h"
#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;

using HeadingControlsTest = ViewTest;

TEST_F(HeadingControlsTest, ACaptionsLineRunsToTheEndOfTheWidestLine) {
  FixTextWidths(10);
  for (const auto* layout : {"layoutManager='SingleColumnLayout'", "layoutManager='DoubleColumnLayout'"}) {
    Open(
        "<FdtCaptionControl label='Relays'/><FdtStaticTextControl label='Text'>"
        "<OverwriteSize controlWidth='600'/></FdtStaticTextControl>",
        layout);
    // A QLabel is a QFrame too, so position 0 is the caption's text and position 1 its line.
    const auto line = Find<QFrame>(1)->geometry();
    EXPECT_EQ(line.left(), 70);
    // QRect::right() is left + width - 1, so a line that ends together with a text 600 wide has
    // its right side at 599.
    EXPECT_EQ(line.right(), 599);
  }

  // The line does not run through a neighbour.
  Open("<FdtCaptionControl label='Relays' groupType='1'/><FdtTextControl groupType='1'/>");
  EXPECT_EQ(Find<QFrame>(1)->geometry().right(), 399);
  FixTextWidths(0);
}

TEST_F(HeadingControlsTest, ATextThatLooksLikeHtmlIsShownAsItStands) {
  Open("<FdtStaticTextControl label='&lt;P&gt; 7'/><FdtTextControl tag='1' label='&lt;P&gt; 7'/>");
  Update("<ControlData tag='1' value='A' tooltip='&lt;P&gt; 7'/>");
  for (const int position : {0, 1}) EXPECT_EQ(Find<QLabel>(position)->textFormat(), Qt::PlainText);
  // A tool tip may be taken for rich text, so the < stays escaped there; a label with PlainText
  // needs no escape.
  EXPECT_TRUE(Find<QLabel>(1)->toolTip().contains("&lt;P&gt; 7"));
}

// A key that closed a dialog comes up over the button that has the focus then.
TEST_F(HeadingControlsTest, ReturnPressesAButtonOnceWhenItComesUp) {
  Open("<FdtButtonControl label='Go' tag='METHOD_Go' actionId='20003'/>");
  auto* button = Find<QPushButton>();
  // A release that had no press before it runs nothing.
  QTest::keyRelease(button, Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre());
  QTest::keyPress(button, Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre());
  QTest::keyRelease(button, Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre("20003: METHOD_Go"));
  sent.clear();

  // The last argument marks the press as a repeat, which is what Qt reports for a key that is held
  // down.
  const auto hold = [&] { QTest::simulateEvent(button, true, Qt::Key_Return, Qt::NoModifier, {}, true); };
  hold();
  QTest::keyRelease(button, Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre()) << "held since it closed the dialog";
  QTest::keyPress(button, Qt::Key_Return);
  button->clearFocus();
  button->setFocus();
  QTest::keyRelease(button, Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre()) << "he has been elsewhere";
  QTest::keyPress(button, Qt::Key_Return);
  QTest::keyClick(button, Qt::Key_Escape);
  QTest::keyRelease(button, Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre()) << "he has taken it back";
  // Here a real press came first, so the repeat after it does not undo the entry.
  QTest::keyPress(button, Qt::Key_Return);
  hold();
  QTest::keyRelease(button, Qt::Key_Return);
  EXPECT_THAT(sent, ElementsAre("20003: METHOD_Go")) << "held until it repeats";

  is_editing_allowed = false;
  view->RefreshEditState();
  QTest::mouseClick(button, Qt::LeftButton);
  // The one item is still that of the held key: the click added nothing.
  EXPECT_EQ(sent.size(), 1u);
}

TEST_F(HeadingControlsTest, ALabelButtonRunsItsMethod) {
  Open("<FdtLabelButtonControl label='Memory' buttonText='Erase' tag='METHOD_Erase' actionId='7'/>");
  EXPECT_EQ(Find<QPushButton>()->text(), "Erase");
  // The XML gives a single &, which Qt would take as the mark of a mnemonic unless it is doubled.
  Update("<ControlData tag='METHOD_Erase' label='Log' buttonText='Erase &amp; go'/>");
  EXPECT_EQ(Find<QPushButton>()->text(), "Erase && go") << "the & is no shortcut";
  QTest::mouseClick(Find<QPushButton>(), Qt::LeftButton);
  EXPECT_THAT(sent, ElementsAre("7: METHOD_Erase"));
}

}  // namespace dtm
