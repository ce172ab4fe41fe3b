#include "ui/base/ButtonGuard.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <algorithm>

namespace dtm {

namespace {

bool IsPress(const QEvent& event) {
  if (event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick) return true;
  if (event.type() != QEvent::KeyPress) return false;
  const int key = static_cast<const QKeyEvent&>(event).key();
  return key == Qt::Key_Space || key == Qt::Key_Return || key == Qt::Key_Enter;
}

QRect GetPlace(const QWidget& widget) { return {widget.mapToGlobal(QPoint()), widget.size()}; }

}  // namespace

Clock::milliseconds CFirstLook::GetDuration() {
  return std::max(Clock::milliseconds(500), Clock::milliseconds(QApplication::doubleClickInterval()));
}

CButtonGuard::CButtonGuard(QWidget* window) : window_(window) { qApp->installEventFilter(this); }

bool CButtonGuard::eventFilter(QObject* object, QEvent* event) {
  if (!object->isWidgetType()) return false;
  const auto& widget = static_cast<const QWidget&>(*object);
  const bool shows_more =
      event->type() == QEvent::Show ? &widget == window_ : event->type() == QEvent::Hide && StoodInFront(widget);
  if (shows_more) Begin();
  return !first_look_.IsOver() && IsPress(*event) && window_->isAncestorOf(&widget) &&
         qobject_cast<const QAbstractButton*>(object);
}

// A tooltip goes because the user presses something. What goes inside a window that does not show stood in front of
// nothing.
bool CButtonGuard::StoodInFront(const QWidget& widget) const {
  const bool is_tooltip = widget.windowType() == Qt::ToolTip;
  const bool was_shown = widget.isWindow() || widget.parentWidget()->isVisible();
  return !is_tooltip && was_shown && window_->isVisible() && !window_->isAncestorOf(&widget) &&
         GetPlace(widget).intersects(GetPlace(*window_));
}

}  // namespace dtm
