/*
 * Feeds one bar control a row of updates and checks after each whether the bar is visible, how
 * full it is and which state the view reports. The control is opened once, so what an update
 * leaves out comes from the cases before it and their order matters.
 */
#include "ui/controls/FloatBarControl.h"

#include <QProgressBar>
#include <gtest/gtest.h>

#include "ui/views/View_test.h"

namespace dtm {

using FloatBarControlTest = ViewTest;

// An empty bar would pass for a low value.
TEST_F(FloatBarControlTest, HasABarOnlyWhereTheValueHasAPlace) {
  // Lies outside the range of 0 to 100 that a visible bar can have.
  constexpr int kHidden = -1;
  const struct {
    const char* data;
    int part;
    DisplayState state;
  } kCases[] = {
      {"value='50' min='0' max='200'", 25, DisplayState::kNormal},
      {"value='250' min='0' max='200'", 100, DisplayState::kInvalid},
      {"value='-1' min='0' max='200'", 0, DisplayState::kInvalid},
      {"value='29' min='0' max='100'", 29, DisplayState::kNormal},
      {"value='5' min='5' max='5'", kHidden, DisplayState::kNormal},
      {"value='50' min='100' max='0'", kHidden, DisplayState::kInvalid},
      {"value='-/-' min='0' max='200'", kHidden, DisplayState::kInvalid},
      {"value='>>>' min='0' max='200'", 100, DisplayState::kInvalid},  // too much for the sensor
      {"value='&lt;&lt;&lt;' min='0' max='200'", 0, DisplayState::kInvalid},
      {"value='50' min='0' max='200' available='0'", kHidden, DisplayState::kNotAvailable},
      {"value='100'", 50, DisplayState::kNormal},  // between the limits that were told before
      {"value='80' min='-3.40282346638528860e+38' max='3.40282346638528860e+38'", kHidden, DisplayState::kNormal},
      {"value='80' min='0' max='3.40282346638528860e+38'", kHidden, DisplayState::kNormal},
      {"value='80' min='' max=''", kHidden, DisplayState::kInvalid},
  };
  Open("<FdtFloatBarControl tag='3'/>");
  EXPECT_FALSE(Find<QProgressBar>()->isVisible()) << "nothing was told yet";
  for (const auto& [data, part, state] : kCases) {
    Update(std::string("<ControlData tag='3' ") + data + "/>");
    const auto* bar = Find<QProgressBar>();
    EXPECT_EQ(bar->isVisible() ? bar->value() : kHidden, part) << data;
    EXPECT_EQ(view->GetState(), state) << data;
  }
}

}  // namespace dtm
