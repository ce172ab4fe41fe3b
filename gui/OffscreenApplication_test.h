#pragma once

#include <QApplication>
#include <QLocale>
#include <clocale>

#include "gui/EventLoop.h"
#include "platform/com/Apartment.h"

namespace dtm {

// Lets its thread have windows, without a screen: for tests and measurements. Numbers, dates and the
// system's messages are written as in English, whatever the language of the desktop.
class OffscreenApplication {
 public:
  OffscreenApplication() {
    QLocale::setDefault(QLocale::c());
    std::setlocale(LC_MESSAGES, "C");
  }

 private:
  const bool has_no_screen_ = qputenv("QT_QPA_PLATFORM", "offscreen");
  int count_ = 1;
  char name_[10] = "offscreen";
  char* arguments_[2] = {name_, nullptr};
  const Apartment::Scope apartment_;
  const QApplication application_{count_, arguments_};
  const CEventLoop loop_;
};

}  // namespace dtm
