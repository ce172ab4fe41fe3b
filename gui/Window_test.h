#pragma once

#include <QWidget>
#include <cstdlib>
#include <gtest/gtest.h>

#include "gui/OffscreenApplication_test.h"

namespace dtm {

// A thread with windows, without a screen. To see the windows that a test leaves open, and those of its steps, name a
// folder for their pictures in the variable PICTURES.
class WindowTest : public testing::Test {
 protected:
  // Lets windows appear, and serves queued events.
  static void Settle() {
    for (int round = 0; round < 10; ++round) QApplication::processEvents();
  }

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
