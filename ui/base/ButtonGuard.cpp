#include "ui/base/ButtonGuard.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QStyleHints>
#include <algorithm>

namespace dtm {

namespace {

bool PressesButtons(const QEvent& key) {
  const int code = static_cast<const QKeyEvent&>(key).key();
  return code == Qt::Key_Space || code == Qt::Key_Return || code == Qt::Key_Enter || code == Qt::Key_Escape;
}

bool IsClick(const QEvent& event) {
  return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
}

}  // namespace

Clock::milliseconds CFirstLook::GetDuration() {
  return std::max(Clock::milliseconds(500), Clock::milliseconds(QApplication::doubleClickInterval()));
}

CButtonGuard::CButtonGuard(QWidget* window) : window_(window) { qApp->installEventFilter(this); }

bool CButtonGuard::Press::IsRepeatedBy(const Press& next) const {
  if (!place || !next.place) return is_key && next.is_key;
  const auto way = *next.place - *place;
  return std::max(std::abs(way.x()), std::abs(way.y())) <= QApplication::styleHints()->mouseDoubleClickDistance();
}

// A press that nobody takes comes to the parents as well, but was made on the innermost widget. A click beside an open
// list comes to the list, but was made on what shows there.
std::optional<CButtonGuard::Press> CButtonGuard::ReadPress(QWidget& receiver, const QEvent& event) {
  if (IsClick(event)) {
    const auto place = static_cast<const QMouseEvent&>(event).globalPosition().toPoint();
    const auto inside = receiver.mapFromGlobal(place);
    auto* child = receiver.childAt(inside);
    return Press{.target = child || !receiver.rect().contains(inside) ? child : &receiver, .place = place};
  }
  if (event.type() == QEvent::ShortcutOverride) {  // comes before the key itself, and may already close a list
    auto* focused = receiver.focusWidget();
    return Press{.target = focused ? focused : &receiver, .is_key = PressesButtons(event)};
  }
  if (event.type() == QEvent::Close && event.spontaneous()) {  // a click on the window's title
    return Press{.target = &receiver, .place = QCursor::pos()};
  }
  return {};
}

bool CButtonGuard::eventFilter(QObject* object, QEvent* event) {
  if (!object->isWidgetType()) return false;
  auto& widget = static_cast<QWidget&>(*object);
  if (const auto press = ReadPress(widget, *event)) {
    if (last_press_ && !last_press_->IsRepeatedBy(*press)) repetition_.End();
    last_press_ = press;
  }
  const bool goes = event->type() == QEvent::Hide && last_press_ && &widget == last_press_->target;
  const bool comes = event->type() == QEvent::Show && &widget == window_;
  if ((goes || comes) && !event->spontaneous()) {  // not when its user minimises or restores the window
    const auto begin = [this] { repetition_.Begin(); };
    begin();
    QMetaObject::invokeMethod(this, begin, Qt::QueuedConnection);  // the thread may be busy until then
  }
  const bool is_press = IsClick(*event) || (event->type() == QEvent::KeyPress && PressesButtons(*event));
  const bool is_too_early = !first_look_.IsOver() || !repetition_.IsOver();
  return is_press && is_too_early && window_->isAncestorOf(&widget) && qobject_cast<QAbstractButton*>(object);
}

}  // namespace dtm
