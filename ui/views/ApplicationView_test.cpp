/*
 * Checks pages that are opened from short pieces of layout and then fed with ControlData. A test
 * looks at the resulting Qt widgets, at the state of the view or at what the user's entries have
 * sent. Open comes first, because Update and Find work on the page that it made. Several tests
 * repeat an update or go back to earlier data, to show that no size or state is left over from the
 * step before.
 */
#include "ui/views/ApplicationView.h"

#include <QCheckBox>
#include <QComboBox>
#include <QHelpEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QWheelEvent>
#include <gmock/gmock.h>

#include "foundation/errors/LogCapture_test.h"
#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using ApplicationViewTest = ViewTest;

// The tag with a quote and a less-than sign has to be escaped in the request, and still has to
// match its data afterwards. The XML comment and the unknown control leave no entry in the list.
TEST_F(ApplicationViewTest, AsksForItsControlsAndGivesThemTheirData) {
  Open(
      "<FdtTextControl tag='2'/><!-- --><FdtUnknownControl tag='4'/>"
      "<FdtTextControl tag='\"&lt;' showInstanceDatasetIcon='1'/><FdtTextControl tag='2'/>");
  EXPECT_EQ(
      ToUtf8(view->GetListOfControls()),
      "<ListOfControls id=\"7\"><Control tag=\"2\" showInstanceDatasetIcon=\"0\"/>"
      "<Control tag=\"&quot;&lt;\" showInstanceDatasetIcon=\"1\"/><Control tag=\"2\" showInstanceDatasetIcon=\"0\"/>"
      "</ListOfControls>");
  Update("<ControlData tag='2' value='A'/><ControlData tag='2' value='B'/><ControlData tag='\"&lt;' value='C'/>");
  std::string texts;
  for (int i = 0; i < 3; ++i) texts += Find<QLineEdit>(i)->text().toStdString();
  // The data holds tag 2 twice, and the first one, A, goes to both the first and the third field.
  // The second field gets C.
  EXPECT_EQ(texts, "ACA");
}

// Values and flags in the layout element take effect before any update: the lamp is on because its
// value 2 is that of its enumerator.
TEST_F(ApplicationViewTest, ALayoutMayHaveTheFirstData) {
  Open(
      "<FdtLabelButtonControl tooltip='Erases all'/><FdtIPAddressControl visible='0'/>"
      "<FdtLEDControl value='2'><BitEnumerator value='2'/></FdtLEDControl>"
      "<FdtIPAddressControl tag='2' available='0'/>");
  EXPECT_EQ(Find<QPushButton>()->toolTip(), "Erases all");
  EXPECT_FALSE(Find<QLineEdit>(0)->isVisible());
  EXPECT_EQ(Find<QCheckBox>()->checkState(), Qt::Checked);
  Update("<ControlData tag='2' available='0' value=''/>");
  EXPECT_EQ(Find<QLineEdit>(1)->text(), "") << "no address was told";
  // The state of the view is the gravest among its controls, so one address that is not available
  // is enough.
  EXPECT_EQ(view->GetState(), DisplayState::kNotAvailable);
}

// The groupType of the first control can't be read. The list must therefore begin with tag 3,
// without a trace of tag 2.
TEST_F(ApplicationViewTest, AControlThatCannotBeMadeLeavesTheOthersAlone) {
  const LogCapture log;
  Open("<FdtTextControl tag='2' groupType='wide'/><FdtTextControl tag='3' label='Long'/>",
       "layoutManager='SingleColumnLayout' autoSizeLables='1'");
  EXPECT_THAT(ToUtf8(view->GetListOfControls()), HasSubstr("<ListOfControls id=\"7\"><Control tag=\"3\""));
  Open("<FdtTextControl tag='2'/>");
  // Without autoSizeLables the column of labels has its fixed width, so the field starts there
  // even though no label exists.
  EXPECT_EQ(Find<QLineEdit>()->x(), 186);
}

// Of the three tags only 120 gives a control. Its entry in the list has an empty tag, so the
// number of the dialog is not asked for as a value.
TEST_F(ApplicationViewTest, MayHoldADialogOfTheWindow) {
  const LogCapture log;
  Open("<FdtCustomDialogControl tag='120'/><FdtCustomDialogControl tag='0'/><FdtCustomDialogControl tag='x'/>");
  EXPECT_EQ(ToUtf8(view->GetListOfControls()),
            "<ListOfControls id=\"7\"><Control tag=\"\" showInstanceDatasetIcon=\"0\"/></ListOfControls>");
  EXPECT_EQ(view->GetControls().front()->GetWidget()->size(), QSize(120, 50));
}

TEST_F(ApplicationViewTest, WhatGrowsLaterMovesWhatFollows) {
  Open("<FdtLEDControl2 tag='1'/><FdtTextControl tag='2'/>");
  const auto* lamps = view->GetControls().front()->GetWidget();
  const auto* text = view->GetControls().back()->GetWidget();
  const int height = lamps->height();
  // The second round sends the same data again, and must give the same places: nothing may add up
  // from one pass to the next.
  for (int round = 0; round < 2; ++round) {
    Update("<ControlData tag='1'><BitEnumerator value='1'/><BitEnumerator value='2'/></ControlData>");
    EXPECT_GT(lamps->height(), height);
    // QRect::bottom() is the last row inside the rectangle, one less than y plus height. So 9 here
    // means a gap of 8 pixels, and 1 in the next line means that the area ends with the text
    // control.
    EXPECT_EQ(text->y(), lamps->geometry().bottom() + 9);
    EXPECT_EQ(view->GetWidget()->widget()->height(), text->geometry().bottom() + 1);
  }
}

// All six controls have tag 1, so one ControlData reaches every kind of control at once.
TEST_F(ApplicationViewTest, HasRoomForItsTextsAndNoMore) {
  Open(
      "<FdtTextControl tag='1'/><FdtLEDControl tag='1'/><FdtLEDControl2 tag='1'/><FdtLabelButtonControl tag='1'/>"
      "<FdtCaptionControl tag='1'/><FdtStaticTextControl tag='1'/>");
  const auto show = [this](const std::string& unit, const std::string& text) {
    Update("<ControlData tag='1' unit='" + unit + "' label='" + text + "' buttonText='" + text +
           "'><BitEnumerator value='1' label='" + text + "'/></ControlData>");
    return view->GetWidget()->widget()->size();
  };
  const auto size = show("%", "Output");
  show("parts per million",
       "Output current of the first sensor as it was measured before the last calibration, source");
  for (const auto* text : view->GetWidget()->findChildren<QLabel*>()) {
    if (text->text().isEmpty() || text->width() == 0) continue;
    // A label that wraps is free in its width and needs only the height for it, hence the 0.
    // Others need their full size hint.
    const auto needed = text->wordWrap() ? QSize(0, text->heightForWidth(text->width())) : text->sizeHint();
    // expandedTo takes the larger value in each direction. The size stays as it is only if the
    // label is large enough in both.
    EXPECT_EQ(text->size().expandedTo(needed), text->size()) << text->text().toStdString();
    EXPECT_TRUE(text->parentWidget()->rect().contains(text->geometry()));
  }
  // Back with the short texts, the page must shrink to its first size.
  EXPECT_EQ(show("%", "Output"), size);

  Open("<FdtTextControl label='Temperature of the cell'/>", "autoSizeLables='1'");
  auto* label = Find<QLabel>();
  // QLabel::heightForWidth gives at least the minimum height, which could make both heights equal
  // whatever the text needs. At a width of 1000 the label takes one line.
  label->setMinimumHeight(0);
  EXPECT_EQ(label->heightForWidth(label->width()), label->heightForWidth(1000)) << "the widest label takes one line";
}

// The counterpart of the label above: without autoSizeLables the column does not grow with the
// word, so the word has to break.
TEST_F(ApplicationViewTest, AWordThatIsWiderThanTheColumnOfLabelsGoesOnInTheNextLine) {
  Open("<FdtTextControl label='Konzentrationsmittelungsintervall'/>");
  auto* label = Find<QLabel>();
  label->setMinimumHeight(0);
  EXPECT_GT(label->heightForWidth(label->width()), label->heightForWidth(1000));
}

TEST_F(ApplicationViewTest, ALongTipTakesSeveralLines) {
  Open("<FdtButtonControl tooltip='Until this is finished, the sensor does not watch for gas: use other means.'/>");
  auto* button = Find<QPushButton>();
  // Asks for the tip directly, without waiting for the mouse to rest on the button.
  QHelpEvent question(QEvent::ToolTip, {}, button->mapToGlobal(QPoint()));
  QApplication::sendEvent(button, &question);
  const auto windows = QApplication::topLevelWidgets();
  // Qt shows the tip in a window of its own, which is found by the object name that Qt gives it.
  const auto tip = std::ranges::find(windows, "qtooltip_label", &QWidget::objectName);
  ASSERT_NE(tip, windows.end());
  EXPECT_LE((*tip)->width(), 310);
}

// All three kinds get the same 200 by 60 from the layout. The text control takes the height, while
// the other two stay 32 high.
TEST_F(ApplicationViewTest, ALayoutSizesOnlyWhatMayHaveAnySize) {
  const std::tuple<std::string, int, int> kCases[] = {
      {"FdtTextControl", 436, 60}, {"FdtComboBoxControl", 466, 32}, {"FdtIPAddressControl", 386, 32}};
  for (const auto& [kind, width, height] : kCases) {
    Open("<" + kind + " tag='2'><OverwriteSize controlWidth='200' controlHeight='60'/></" + kind + ">");
    EXPECT_EQ(view->GetControls().front()->GetWidget()->size(), QSize(width, height)) << kind;
  }
  // The layout gives the field a width of 20, but 90 characters with autoSize must win over it.
  Open("<FdtTextControl stringLength='90' autoSize='1'><OverwriteSize controlWidth='20'/></FdtTextControl>");
  EXPECT_GT(Find<QLineEdit>()->width(), 90) << "a text needs more room than the layout gives it";
}

// 2147483647 is the largest 32-bit int, so multiplying it by the size of a line or a letter would
// overflow. The result has to stay large, and may not turn negative or small.
TEST_F(ApplicationViewTest, ALayoutCanAskForMoreThanAViewHolds) {
  Open(
      "<FdtTextControl label='A'><OverwriteLabelLines labelLines='2147483647'/></FdtTextControl>"
      "<FdtTextControl stringLength='2147483647' autoSize='1'/>");
  EXPECT_GT(Find<QLabel>()->height(), 10000);
  EXPECT_GT(Find<QLineEdit>(1)->width(), 10000);
}

TEST_F(ApplicationViewTest, ADamagedUpdateLeavesNoOldValueThatLooksPresent) {
  const LogCapture log;
  // In the first two cases only a flag is damaged, and the new value 30 is shown. In the last two
  // the value itself can't be read, so the field is empty, locked and not available.
  const struct {
    const char* data;
    const char* text;
    DisplayState state;
    bool is_locked;
  } kCases[] = {
      {"enabled='yes'", "30", DisplayState::kNormal, true},
      {"visible='yes'", "30", DisplayState::kNormal, false},
      {"stringLength='x'", "", DisplayState::kNotAvailable, true},
      {"valueType='EUInt'", "", DisplayState::kNotAvailable, true},
  };
  Open("<FdtNumericControl tag='2'/>");
  for (const auto& [data, text, state, is_locked] : kCases) {
    // Each case starts from a sound 20, so an old value that stays would be seen. The second case
    // also shows that the lock of the first one does not last.
    Update("<ControlData tag='2' value='20'/>");
    Update(std::string("<ControlData tag='2' value='30' ") + data + "/>");
    EXPECT_EQ(Find<QLineEdit>()->text().toStdString(), text) << data;
    EXPECT_EQ(view->GetState(), state) << data;
    EXPECT_EQ(Find<QLineEdit>()->isReadOnly(), is_locked) << data;
  }
}

// A message comes up while the user types the 3 of 35, or goes through a list with the keys.
TEST_F(ApplicationViewTest, WhatInterruptsAnEntryDoesNotEndIt) {
  Open("<FdtNumericControl tag='2'/><FdtCustomComboBoxControl tag='3'/>");
  auto* number = Find<QLineEdit>();
  auto* list = Find<QComboBox>();
  number->setFocus();
  Update(
      "<ControlData tag='2' value='20'/><ControlData tag='3' value='1'><ChoiceCollection>"
      "<Choice tag='0' caption='Off'/><Choice tag='1' caption='On'/></ChoiceCollection></ControlData>");
  // Lets another window become active, runs what should happen meanwhile, and then gives the
  // activity back to the window of the view.
  const auto interrupt = [&](const std::function<void()>& meanwhile = [] {}) {
    QWidget message;
    message.show();
    message.activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&message, 60000));
    meanwhile();
    message.close();
    number->activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(number->window(), 60000));
  };
  QTest::keyClick(number, Qt::Key_3);
  interrupt();
  QLineEdit of_the_frame(number->window());
  of_the_frame.show();
  // Too low to show both fields at once, so that the view has to scroll to the one that gets the
  // focus.
  view->GetWidget()->resize(300, 20);
  for (const auto key : {Qt::Key_Tab, Qt::Key_Backtab}) {  // which lead to the first or the last field
    of_the_frame.setFocus();
    // Scrolls the number out of sight. Its entry is still open, so both keys must lead back to it,
    // and it must be visible again.
    view->GetWidget()->ensureWidgetVisible(list);
    QTest::keyClick(&of_the_frame, key);
    EXPECT_TRUE(number->hasFocus());
    EXPECT_FALSE(number->visibleRegion().isEmpty());
  }
  // One notch of the wheel over the list, while the number has the focus. It may neither change
  // the choice nor end the entry of the number.
  QWheelEvent wheel({}, list->mapToGlobal(QPointF()), {}, {0, 120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
  QSpontaneKeyEvent::setSpontaneous(&wheel);
  QApplication::sendEvent(list, &wheel);
  EXPECT_THAT(sent, IsEmpty());
  // The 5 joins the 3 typed before the interruption. Going to the list ends the entry, and 35 is
  // sent once.
  QTest::keyClick(number, Qt::Key_5);
  list->setFocus();
  EXPECT_THAT(sent, ElementsAre("2: 35"));

  // Moves the choice from On to Off, which is not sent yet. Neither the message nor the field
  // outside the view ends this entry; going to the number does, and sends 0 for tag 3.
  QTest::keyClick(list, Qt::Key_Up);
  interrupt();
  of_the_frame.setFocus();
  interrupt([&] { of_the_frame.setEnabled(false); });  // which leads the focus on to another field
  EXPECT_THAT(sent, ElementsAre("2: 35"));
  number->setFocus();
  EXPECT_THAT(sent, ElementsAre("2: 35", "3: 0"));
  QTest::keyClick(number, Qt::Key_4);
  EXPECT_EQ(number->text(), "4") << "a new value, and no 435";
}

}  // namespace dtm
