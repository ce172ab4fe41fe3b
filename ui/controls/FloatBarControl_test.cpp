#include "ui/controls/FloatBarControl.h"

#include <QProgressBar>
#include <gtest/gtest.h>

#include "ui/views/View_test.h"

namespace dtm {

using FloatBarControlTest = ViewTest;

TEST_F(FloatBarControlTest, IsEmptyWithoutAPlaceForTheValue) {
  const struct {
    const char* data;
    int part;
    DisplayState state;
  } kCases[] = {
      {"value='50' min='0' max='200'", 25, DisplayState::kNormal},
      {"value='250' min='0' max='200'", 100, DisplayState::kInvalid},
      {"value='-1' min='0' max='200'", 0, DisplayState::kInvalid},
      {"value='29' min='0' max='100'", 29, DisplayState::kNormal},
      {"value='5' min='5' max='5'", 0, DisplayState::kNormal},
      {"value='50' min='100' max='0'", 0, DisplayState::kInvalid},
      {"value='6' min='5' max='5'", 0, DisplayState::kInvalid},
      {"value='-/-' min='0' max='200'", 0, DisplayState::kInvalid},
      {"value='>>>' min='0' max='200'", 100, DisplayState::kInvalid},  // too much for the sensor
      {"value='&lt;&lt;&lt;' min='0' max='200'", 0, DisplayState::kInvalid},
      {"value='50' min='0' max='200' available='0'", 0, DisplayState::kNotAvailable},
      {"value='100'", 50, DisplayState::kNormal},  // between the limits that were told before
  };
  Open("<FdtFloatBarControl tag='3'/>");
  for (const auto& [data, part, state] : kCases) {
    Update(std::string("<ControlData tag='3' ") + data + "/>");
    EXPECT_EQ(Find<QProgressBar>()->value(), part) << data;
    EXPECT_EQ(view->GetState(), state) << data;
    EXPECT_TRUE(Find<QProgressBar>()->isVisible()) << data;
  }
}

// The bar would be half full at every reading, or look empty with much gas.
TEST_F(FloatBarControlTest, HasNoBarWithoutLimits) {
  Open("<FdtFloatBarControl tag='3'/>");
  const std::string lowest = "min='-3.40282346638528860e+38' ", highest = "max='3.40282346638528860e+38' ";
  for (const auto& [limits, state] : {std::pair(lowest + highest, DisplayState::kNormal),
                                      {"min='0' " + highest, DisplayState::kNormal},
                                      {"min='' max=''", DisplayState::kInvalid}}) {
    Update("<ControlData tag='3' value='80' " + limits + "/>");
    EXPECT_FALSE(Find<QProgressBar>()->isVisible()) << limits;
    EXPECT_EQ(view->GetState(), state) << limits;
  }
}

}  // namespace dtm
