#pragma once

#include <QWidget>
#include <cstdlib>
#include <gtest/gtest.h>

#include "gui/OffscreenApplication_test.h"
#include "platform/Clock.h"

namespace dtm {

// A thread with windows, without a screen. To see the windows that a test leaves open, and those of its steps, name a
// folder for their pictures in the variable PICTURES.
class WindowTest : public testing::Test {
 protected:
  // Lets windows appear, and serves queued events.
  static void Settle() {
    for (int round = 0; round < 10; ++round) QApplication::processEvents();
  }

  struct FastClock {
    FastClock() { Clock::SetSpeed(20); }
    ~FastClock() { Clock::SetSpeed(1); }
  };
  // What has just come into view takes no press of its buttons for a moment.
  static void LookFirst() { Clock::Sleep(std::chrono::milliseconds(500)); }

  static void TakePicture(const char* step = "") {
    const auto* folder = std::getenv("PICTURES");
    if (!folder) return;
    for (auto* window : QApplication::topLevelWidgets()) {
      const auto* test = testing::UnitTest::GetInstance()->current_test_info();
      if (window->isVisible()) window->grab().save(QString("%1/%2%3.png").arg(folder, test->name(), step));
    }
  }

  void TearDown() override { TakePicture("End"); }

 private:
  const OffscreenApplication application_;
};

}  // namespace dtm
