/*
 * Checks by rendered pixels that widgets keep the application's own look. One test draws the same
 * three scenes under two desktop palettes and compares the pictures; the other samples one pixel
 * of a box while editing is allowed and again while it is not. Both build the view with Open, fill
 * it with Update and reach its widgets through Find.
 */
#include "gui/Look.h"

#include <QAbstractItemView>
#include <QCalendarWidget>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QRadioButton>

#include "gui/Colours.h"
#include "ui/views/View_test.h"

namespace dtm {

using LookTest = ViewTest;

TEST_F(LookTest, IsTheSameOnADarkDesktop) {
  QList<QImage> pictures[2];
  const auto usual = QApplication::palette();
  for (const bool is_dark : {false, true}) {
    if (is_dark) QApplication::setPalette(QPalette(QColor(0xFF202020)));
    Open("<FdtCustomComboBoxControl tag='1' label='State'/><FdtDatePickerControl tag='2' label='Day'/>");
    Update(
        "<ControlData tag='1' value='1'><ChoiceCollection><Choice tag='1' caption='Methane'/><Choice tag='2' "
        "caption='Propane'/><Choice tag='3' caption='Butane'/></ChoiceCollection>"
        "</ControlData><ControlData tag='2' value='2027-12-11'/>");
    const auto take = [&, is_dark](QWidget* widget) {
      Settle();
      // The size is read before the picture is added, so the names run from "00" to "02", then
      // from "10" to "12".
      TakePicture((std::to_string(is_dark) + std::to_string(pictures[is_dark].size())).c_str());
      pictures[is_dark].push_back(widget->grab().toImage());
    };
    Find<QComboBox>()->setFocus();
    take(view->GetWidget()->window());
    auto* list = Find<QComboBox>();
    list->showPopup();
    take(list->view()->window());
    list->hidePopup();
    Settle();
    Find<QLineEdit>()->setFocus();
    QTest::keyClick(Find<QLineEdit>(), Qt::Key_Down, Qt::AltModifier);
    auto* calendar = Find<QCalendarWidget>();
    take(calendar);
    calendar->close();
  }
  // The palette belongs to the whole application and would otherwise carry over into later tests.
  QApplication::setPalette(usual);
  // A failure prints the scene: 0 is the window, 1 the open list, 2 the calendar.
  for (int i = 0; i < pictures[0].size(); ++i) EXPECT_TRUE(pictures[0][i] == pictures[1][i]) << i;
}

TEST_F(LookTest, ABoxThatIsLockedLooksSo) {
  Open(
      "<FdtOptionControl tag='1'><Choice tag='1' caption='On'/><Choice tag='2' caption='Off'/></FdtOptionControl>"
      "<FdtBitEnumeratedControl tag='2'/>");
  Update(
      "<ControlData tag='1' value='1'/><ControlData tag='2' value='0'>"
      "<BitEnumerator value='1' label='Horn'/></ControlData>");
  // The pixel must fall on the fill of the box, so x = 7 depends on the indicator's size and
  // margin.
  const auto look_at = [](QWidget* box) { return box->grab().toImage().pixelColor(7, box->height() / 2).rgba(); };
  for (const bool is_free : {true, false}) {
    is_editing_allowed = is_free;
    view->RefreshEditState();
    const auto expected = is_free ? colours::kField : colours::kReadOnlyField;
    // Value 1 selects the first button, so the second is sampled, where no mark covers the fill.
    EXPECT_EQ(look_at(Find<QRadioButton>(1)), expected);
    EXPECT_EQ(look_at(Find<QCheckBox>()), expected);
  }
}

}  // namespace dtm
