#pragma once

#include <QPointer>
#include <QWidget>
#include <optional>

#include "platform/Clock.h"

namespace dtm {

// The second click of a double click, or the second key, is meant for what has gone meanwhile. So what has just come
// into view takes no press for as long as a double click lasts.
class CFirstLook {
 public:
  static Clock::milliseconds GetDuration();

  void Begin() { end_ = Clock::Elapsed() + GetDuration(); }
  void End() { end_ = {}; }
  bool IsOver() const { return Clock::Elapsed() >= end_; }

 private:
  Clock::milliseconds end_{0};
};

// Keeps all buttons of a window from such presses. After a press that made something go, such as a list or a window of
// the frame, or that made this window come, only its repetition is withheld: a click at the same place, or a key after
// a key. Any other press reaches its button at once.
class CButtonGuard : private QObject {
 public:
  // The window outlives the guard.
  explicit CButtonGuard(QWidget* window);

  // To be called when other buttons show inside the window. They take no press at all for a moment: they may have come
  // by themselves, just before the user presses what stood there.
  void Begin() { first_look_.Begin(); }
  // For a key that presses a button which has not the focus: whether the key only repeats an earlier press.
  bool IsRepetition() const { return !repetition_.IsOver(); }

 private:
  struct Press {
    bool IsRepeatedBy(const Press& next) const;

    QPointer<QWidget> target;
    bool is_key = false;          // one that presses buttons
    std::optional<QPoint> place;  // of a click
  };
  static std::optional<Press> ReadPress(QWidget& receiver, const QEvent& event);
  bool eventFilter(QObject* object, QEvent* event) override;

  const QWidget* const window_;
  CFirstLook first_look_;
  CFirstLook repetition_;  // of the last press, after what it made go or come
  // Empty until the first press. The one that opened the window came before this object: any press may repeat it.
  std::optional<Press> last_press_;
};

}  // namespace dtm
