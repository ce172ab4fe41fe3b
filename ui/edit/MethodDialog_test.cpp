#include <QPushButton>
#include <gmock/gmock.h>

#include "platform/Text.h"
#include "ui/OnlineControl_test.h"

// The device's methods, as the user goes through them in the window.

namespace dtm {

using testing::Contains;
using testing::HasSubstr;

namespace {

class Methods : public OnlineControl {
 protected:
  // All texts of the page or view, from top to bottom.
  std::string Read() const {
    std::string texts;
    for (const auto* label : FindInView<QLabel>()) texts += label->text().toStdString() + "\n";
    return texts;
  }
  QPushButton* FindButton(const char* text) const {
    for (auto* button : FindInView<QPushButton>()) {
      if (button->text() == text) return button;
    }
    return nullptr;
  }
  bool WaitFor(const char* text) const {
    return WaitUntil([&] { return Read().find(text) != std::string::npos; });
  }
  // Waits until the button can be pressed.
  void Press(const char* text) const {
    ASSERT_TRUE(WaitUntil([&] { return FindButton(text) && FindButton(text)->isEnabled(); })) << text << "\n" << Read();
    QTest::mouseClick(FindButton(text), Qt::LeftButton);
  }
  void Start(const char* method) {
    ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
    ShowView("Calibration of sensor 1");
    Press(method);
  }
};

}  // namespace

TEST_F(Methods, LeadThroughACalibration) {
  Open();
  Start("Start calibration of sensor 1");
  EXPECT_FALSE(IsFree());
  ASSERT_TRUE(WaitFor("Starts the calibration"));
  TakePicture("1");
  Press("OK");
  EXPECT_FALSE(FindButton("OK")->isEnabled());
  TakePicture("2");
  ASSERT_TRUE(WaitFor("begins"));
  TakePicture("3");
  // A waiting page counts the seconds, and stays the same otherwise: a press on its button is not lost.
  auto* cancel = FindButton("Cancel");
  ASSERT_TRUE(WaitFor("Only in operating mode"));
  EXPECT_EQ(FindButton("Cancel"), cancel);
  TakePicture("4");
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  EXPECT_TRUE(FindButton("Next calibration step of sensor 1"));
  Close();
}

TEST_F(Methods, GiveTheWindowBackWhenTheyAreCancelled) {
  Open();
  for (const auto* page : {"Please wait", "Starts the calibration", "begins"}) {
    SCOPED_TRACE(page);
    Start("Start calibration of sensor 1");
    if (std::string("begins") == page) Press("OK");
    ASSERT_TRUE(WaitFor(page));
    Press("Cancel");
    EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  }
  EXPECT_TRUE(frame_->WaitFor(
      "OnErrorMessage GD-1 Sensor 1 may not be measuring gas: its calibration has not come to its end. Go on with its "
      "next step, or choose \"Abort calibration\"."));
  Close();
}

TEST_F(Methods, KeepTheWindowOpenUntilTheyHaveEnded) {
  Open();
  Start("Start calibration of sensor 1");
  frame_->TakeLines();
  VARIANT_BOOL accepted = VARIANT_TRUE;
  EXPECT_EQ(control_->PrepareToRelease(&accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_FALSE);
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("A method of the device is running")));
  Press("Cancel");
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  Close();
}

}  // namespace dtm
