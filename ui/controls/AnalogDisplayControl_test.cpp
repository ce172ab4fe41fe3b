#include "ui/controls/AnalogDisplayControl.h"

#include <QLabel>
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
    return Find<QLabel>(3)->text().toStdString();
  }
};

}  // namespace

// An old reading that looks fresh may hide a gas alarm.
TEST_F(AnalogDisplayControlTest, ShowsOnlyPresentReadings) {
  Open("<FdtAnalogDisplayControl tag='8'/>");
  EXPECT_EQ(Show("value='12.5' editFormat='%.2f' refreshing='1'"), "12.50");
  EXPECT_EQ(view->GetState(), DisplayState::kRefreshing);
  EXPECT_EQ(Show("value='12.5'"), "12.50");
  EXPECT_EQ(Show("value='3.4e38'"), "3.4e+38") << "there is no room for all digits";
  for (const std::string text : {"-/-", "&gt;&gt;&gt;", "&lt;&lt;&lt;"}) {
    EXPECT_EQ(Show("value='" + text + "' semanticError='No reading'").size(), 3u);
    EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  }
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
  EXPECT_EQ(Show("value='12.5' available='0'"), "- - -");
  EXPECT_EQ(view->GetState(), DisplayState::kNotAvailable);
}

}  // namespace dtm
