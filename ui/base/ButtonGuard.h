#pragma once

#include <QObject>

#include "platform/Clock.h"

class QWidget;

namespace dtm {

// The second click of a double click, or the second key, is meant for what has gone meanwhile. So what has just come
// into view takes no press for as long as a double click lasts.
class CFirstLook {
 public:
  static Clock::milliseconds GetDuration();

  void Begin() { end_ = Clock::Elapsed() + GetDuration(); }
  bool IsOver() const { return Clock::Elapsed() >= end_; }

 private:
  Clock::milliseconds end_{0};
};

// Keeps all buttons of a window from such presses: when the window opens or comes back, and when something goes that
// stood in front of it, such as an open list, or another window or widget of the frame. A user who comes back from
// another application need not wait.
class CButtonGuard : private QObject {
 public:
  // The window outlives the guard.
  explicit CButtonGuard(QWidget* window);

  // To be called when other buttons show inside the window.
  void Begin() { first_look_.Begin(); }

 private:
  bool eventFilter(QObject* object, QEvent* event) override;
  bool StoodInFront(const QWidget& widget) const;

  const QWidget* const window_;
  CFirstLook first_look_;
};

}  // namespace dtm
