#pragma once

#include <QApplication>
#include <QWidget>
#include <cstdlib>
#include <gtest/gtest.h>

#include "gui/EventLoop.h"
#include "platform/com/Apartment.h"

namespace dtm {

// A thread with windows, without a screen. To see the windows that a test leaves open, and those of its steps, name a
// folder for their pictures in the variable PICTURES.
class WindowTest : public testing::Test {
 protected:
  // Lets windows appear and what is queued happen.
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

  void TearDown() override { TakePicture(); }

 private:
  struct Screen {
    Screen() { setenv("QT_QPA_PLATFORM", "offscreen", 1); }
  };

  const Screen screen_;
  int count_ = 1;
  char name_[5] = "test";
  char* arguments_[2] = {name_, nullptr};
  const Apartment::Scope apartment_;
  const QApplication application_{count_, arguments_};
  const CEventLoop loop_;
};

}  // namespace dtm
