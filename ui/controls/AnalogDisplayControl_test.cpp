/*
 * Feeds updates to controls in a view and checks the text, the state and the painted pixels. The
 * first test sends one update after another to the same display, so later steps rely on the format
 * that an earlier one has set. The second looks at the screen while the view gets narrower or
 * scrolls, and expects the digits of a field either whole or not at all.
 */
#include "ui/controls/AnalogDisplayControl.h"

#include <QLabel>
#include <QLineEdit>
#include <QScreen>
#include <QScrollBar>
#include <gmock/gmock.h>

#include "gui/Colours.h"
#include "ui/views/View_test.h"

namespace dtm {

namespace {

class AnalogDisplayControlTest : public ViewTest {
 protected:
  // Returns what the display shows of a reading.
  std::string Show(const std::string& attributes) {
    Update("<ControlData tag='8' " + attributes + "/>");
    // Label, icon and unit are QLabels too, so the display is told from them by its position.
    return Find<QLabel>(3)->text().toStdString();
  }
};

}  // namespace

// An old reading that looks fresh may hide a gas alarm.
TEST_F(AnalogDisplayControlTest, ShowsOnlyPresentReadings) {
  Open("<FdtAnalogDisplayControl tag='8'/>");
  EXPECT_EQ(Show("value='12.5' editFormat='%.2f' refreshing='1'"), "12.50");
  EXPECT_EQ(view->GetState(), DisplayState::kRefreshing);
  // Without editFormat, the "%.2f" of the update before still holds.
  EXPECT_EQ(Show("value='12.5'"), "12.50");
  // With "%.2f" this would be 39 digits before the point, so the display falls back to "%.3g".
  EXPECT_EQ(Show("value='3.4e38'"), "3.4e+38") << "there is no room for all digits";
  for (const std::string text : {"-/-", "&gt;&gt;&gt;", "&lt;&lt;&lt;"}) {
    EXPECT_EQ(Show("value='" + text + "' semanticError='No reading'").size(), 3u);
    EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  }
  // Text alone does not tell the colour, so this looks for a pixel in exactly the colour of a good
  // reading.
  const auto looks_good = [this] {
    const auto picture = view->GetWidget()->grab().toImage();
    for (int y = 0; y < picture.height(); ++y) {
      for (int x = 0; x < picture.width(); ++x) {
        if (picture.pixelColor(x, y) == QColor(colours::kInstrumentText)) return true;
      }
    }
    return false;
  };
  Show("value='0.00'");
  EXPECT_TRUE(looks_good());
  Show("value='0.00' semanticError='It is being calibrated'");
  EXPECT_FALSE(looks_good());
  EXPECT_EQ(Show("value='12.5' available='0' refreshing='1'"), "- - -");
  EXPECT_EQ(view->GetState(), DisplayState::kNotAvailable);
  // Only `lasting` differs from the update before: the old reading may now stay while the device
  // is read, though not in the colour of a present one.
  EXPECT_EQ(Show("value='12.5' available='0' refreshing='1' lasting='1'"), "12.50")
      << "it tells of the last calibration";
  EXPECT_FALSE(looks_good());
}

// The pane of a frame may be narrow, its tree wide, and the user may scroll.
TEST_F(AnalogDisplayControlTest, ShowsNoPartOfAReading) {
  Open("<FdtAnalogDisplayControl tag='8' label='Reading'/><FdtTextControl tag='9' label='Setpoint'/>");
  Update("<ControlData tag='8' value='75.00' unit='% LEL'/><ControlData tag='9' value='88.00' unit='% LEL'/>");
  auto* area = view->GetWidget();
  auto* reading = Find<QLabel>(3);
  auto* setpoint = Find<QLineEdit>();
  reading->window()->setFocus();
  // Returns the colours of digits that show on the screen.
  const auto shows = [&](const QWidget* field, Colour colour) {
    Settle();
    // QWidget::grab would have the fields painted afresh, and digits left standing from an earlier
    // width would go unnoticed.
    const auto picture = area->screen()->grabWindow(area->window()->winId()).toImage();  // without painting anew
    const QRect place(field->mapTo(area->window(), QPoint()), field->size());
    // Only the part of the field inside the viewport counts, in coordinates of the window.
    const auto seen = place & QRect(area->mapTo(area->window(), QPoint()), area->viewport()->size());
    for (int y = seen.top(); y <= seen.bottom(); ++y) {
      for (int x = seen.left(); x <= seen.right(); ++x) {
        if (picture.pixelColor(x, y) == QColor(colour)) return true;
      }
    }
    return false;
  };
  const auto show = [&] {
    return std::pair(shows(reading, colours::kInstrumentText), shows(setpoint, colours::kText));
  };
  EXPECT_EQ(show(), std::pair(true, true));
  const int end = area->widget()->width();
  // The first width is the full one, where both values must show; at the 35 narrower ones, down to
  // end - 245, neither may.
  for (int width = end; width > end - 250; width -= 7) {
    area->resize(width, 300);
    const bool is_whole = width >= end;
    EXPECT_EQ(show(), std::pair(is_whole, is_whole)) << width;
  }
  TakePicture("Narrow");
  area->resize(end - 50, 300);
  // The view lacks 50 pixels, so only at 50 does the right edge come into sight; at 49 one pixel
  // is missing. The second 50 checks that the digits come back.
  for (const int scrolled : {50, 49, 50, 20}) {
    area->horizontalScrollBar()->setValue(scrolled);
    EXPECT_EQ(show(), std::pair(scrolled == 50, scrolled == 50)) << scrolled;
  }
  area->resize(end, 50);
  // The view now begins 12 pixels below the top of the reading, which cuts its digits from above.
  area->verticalScrollBar()->setValue(reading->mapTo(area->widget(), QPoint(0, 12)).y());
  EXPECT_FALSE(show().first);

  Open("<FdtTextControl tag='9' label='Descriptor' stringLength='32' autoSize='1'/>");
  Update("<ControlData tag='9' value='PUMP 7'/>");
  view->GetWidget()->resize(300, 100);
  // The lambda `shows` holds this variable by reference, so it must point to the present widget
  // before the next call.
  area = view->GetWidget();
  EXPECT_TRUE(shows(Find<QLineEdit>(), colours::kText)) << "a long text may be wider than any view";
}

}  // namespace dtm
