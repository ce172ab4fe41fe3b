#include <QProgressBar>
#include <algorithm>

#include "platform/Text.h"
#include "ui/OnlineControl_test.h"

namespace dtm {

using DeviceCheck = OnlineControl;

TEST_F(DeviceCheck, ShowsHowFarItIsAndLetsTheUserGoOn) {
  workplace_.GetDetector().SetLinkSpeed(1200);
  Open();
  EXPECT_FALSE(IsFree());
  const auto* progress = widget_->findChild<QProgressBar*>();
  EXPECT_TRUE(WaitUntil([&] { return progress->isVisible() && progress->value() > 0; }));
  TakePicture("1");
  workplace_.GetChannel().LoseConnection();
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  EXPECT_FALSE(progress->isVisible());
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0 && Shows("Connected"); }));
  Close();
}

TEST_F(DeviceCheck, RefusesAnotherDeviceAndTakesTheRightOneLater) {
  auto& detector = workplace_.GetDetector();
  detector.SetIdentity(1, 2, 3);
  Open();
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  Settle();
  TakePicture("1");
  EXPECT_TRUE(WaitUntil([&] {
    return std::ranges::any_of(frame_->TakeLines(),
                               [](const auto& line) { return line.find("Another device is connected") != line.npos; });
  }));
  EXPECT_EQ(GetReading(), 0);
  detector.SetIdentity(0xE3, 0x73, 1);
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  Close();
}

}  // namespace dtm
