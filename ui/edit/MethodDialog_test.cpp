#include <QPushButton>
#include <gmock/gmock.h>
#include <random>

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

// Nothing that user, frame and detector do to each other may lock the window or keep the DTM.
TEST_F(Methods, LeaveTheWindowFreeWhateverHappens) {
  std::mt19937 random(1);
  const auto one_in = [&](unsigned count) { return random() % count == 0; };
  const std::function<void()> troubles[] = {
      [&] {
        if (auto* cancel = FindButton("Cancel")) QTest::mouseClick(cancel, Qt::LeftButton);
      },
      [&] {
        QTreeWidgetItemIterator item(GetTree());
        for (auto steps = random() % 21; steps > 0; --steps) ++item;
        if (IsFree()) GetTree()->setCurrentItem(*item);
      },
      [&] { workplace_.GetDetector().SetGone(true); },
      [&] { workplace_.GetChannel().LoseConnection(); },
      [&] { workplace_.GetDetector().SetBusy(5); },
      [&] {
        VARIANT_BOOL accepted = VARIANT_FALSE;
        control_->PrepareToRelease(&accepted);
        if (accepted != VARIANT_TRUE && !one_in(4)) return;
        delete widget_;
        control_.Reset();
        Open();
      },
  };
  Open();
  for (int i = 0; i < 100; ++i) {
    if (one_in(20)) troubles[random() % std::size(troubles)]();
    if (one_in(20)) workplace_.GetDetector().SetGone(false);
    const auto buttons = FindInView<QPushButton>();
    if (!buttons.empty() && one_in(3)) QTest::mouseClick(buttons[random() % buttons.size()], Qt::LeftButton);
    for (auto rounds = random() % 50; rounds > 0; --rounds) WaitALittle();
  }

  workplace_.GetDetector().SetGone(false);
  EXPECT_TRUE(WaitUntil([&] {
    auto* button = IsFree() ? nullptr : FindButton("Cancel");
    if (!button) button = FindButton("OK");
    if (button) QTest::mouseClick(button, Qt::LeftButton);
    return IsFree();
  }));
  ShowView("Gas detector");
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  Close();
}

}  // namespace dtm
