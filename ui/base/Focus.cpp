#include "ui/base/Focus.h"

#include <QApplication>
#include <QFocusEvent>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QToolButton>
#include <algorithm>

namespace dtm {

namespace {

void GoTo(QWidget* place, Qt::FocusReason reason) {
  place->setFocus(reason);
  if (reason != Qt::TabFocusReason && reason != Qt::BacktabFocusReason) return;  // the user has seen where he goes
  for (auto* parent = place->parentWidget(); parent; parent = parent->parentWidget()) {
    if (auto* area = qobject_cast<QScrollArea*>(parent)) area->ensureWidgetVisible(place);
  }
}

}  // namespace

class CFocus::Events : public QObject {
 public:
  Events(CFocus& focus, std::function<void(const QWidget*)> on_moved) : focus_(focus), on_moved_(std::move(on_moved)) {
    qApp->installEventFilter(this);
    QObject::connect(qApp, &QApplication::focusChanged, this, [this] { OnMoved(); });
  }

 private:
  // The title of a sub-window hands the focus on before Qt tells that it came there: the last move is told first.
  void OnMoved() {
    // Qt leads the focus through a sub-window that it hides to give it another size.
    focus_.was_here_ = focus_.IsHere() && focus_.control_->isVisible();
    if (!focus_.was_here_) return;
    focus_.place_ = QApplication::focusWidget();
    on_moved_(focus_.place_);
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    if (!focus_.place_) return false;
    if (event->type() == QEvent::Show && object == focus_.control_) focus_.LeadTo(FindPlace());
    if (event->type() == QEvent::Drop) NotePlace(qobject_cast<QWidget*>(object));
    const bool is_early = event->type() == QEvent::MouseButtonPress && !focus_.control_->isActiveWindow();
    if (is_early) NotePlace(focus_.control_->window()->focusWidget());
    return event->type() == QEvent::FocusIn && ComesBack(object, static_cast<QFocusEvent*>(event)->reason());
  }
  // A text that is dropped from another program brings the focus along, of which Qt tells only when the user comes
  // back. So does the click with which he comes back, where no window manager makes the window active before.
  void NotePlace(QWidget* place) {
    if (focus_.control_->isAncestorOf(place)) focus_.place_ = place;
  }
  // With Tab, or when a tab of the frame opens, Qt takes the user to any stop in the control, as if he had finished
  // what he was typing.
  bool ComesBack(const QObject* stop, Qt::FocusReason reason) {
    if (!focus_.IsHere()) focus_.was_here_ = false;  // at once, as the title of a sub-window hands the focus on
    const bool is_new = stop == QApplication::focusWidget() && focus_.IsHere() && !focus_.was_here_;
    if (!is_new || reason == Qt::MouseFocusReason) return false;
    auto* place = FindPlace();
    GoTo(place, reason);
    return stop != place;
  }
  // A place that is locked or hidden takes no keys.
  QWidget* FindPlace() const {
    const bool is_open = focus_.place_->isVisibleTo(focus_.control_) && focus_.place_->isEnabled();
    return is_open ? focus_.GetPlace() : focus_.control_;
  }

  CFocus& focus_;
  const std::function<void(const QWidget*)> on_moved_;
};

CFocus::CFocus(QWidget* control, std::function<void(const QWidget*)> on_moved)
    : control_(control), events_(std::make_unique<Events>(*this, std::move(on_moved))) {}

CFocus::~CFocus() = default;

bool CFocus::IsHere() const { return control_->isAncestorOf(QApplication::focusWidget()); }

QWidget* CFocus::GetPlace() const { return place_; }

void CFocus::LeadTo(QWidget* place) {
  place_ = place;
  const auto* focused = control_->window()->focusWidget();  // also behind another window
  const bool is_elsewhere = !was_here_ && focused && !control_->isAncestorOf(focused);
  if (control_->isVisible() && !is_elsewhere) place->setFocus();
}

void CFocus::Enter(const std::vector<QWidget*>& areas) {
  if (const auto stops = GetStops(areas); !stops.empty()) LeadTo(stops.front());
}

std::vector<QWidget*> CFocus::GetStops(const std::vector<QWidget*>& areas) const {
  std::vector<QWidget*> stops;
  const auto is_stop = [this](const QWidget* widget) {
    const bool is_open = widget->isVisibleTo(control_) && widget->isEnabled();
    return is_open && (widget->focusPolicy() & Qt::TabFocus) && !widget->focusProxy();
  };
  // The keys scroll a view from each stop in it. When there is none, the view is a stop itself.
  const auto is_lone_view = [&](const QWidget* widget) {
    const auto* view = qobject_cast<const QScrollArea*>(widget);
    if (!view || !view->isVisibleTo(control_)) return false;
    const bool scrolls = view->verticalScrollBar()->maximum() > 0 || view->horizontalScrollBar()->maximum() > 0;
    return scrolls && std::ranges::none_of(view->findChildren<QWidget*>(), is_stop);
  };
  const auto add = [&](QWidget* widget) {
    if (widget == control_->focusWidget() || is_stop(widget) || is_lone_view(widget)) stops.push_back(widget);
  };
  for (auto* area : areas) {
    if (!area) continue;
    const auto first = std::ssize(stops);
    add(area);
    for (auto* widget : area->findChildren<QWidget*>()) add(widget);
    // A user who types one value after another needs only one Tab for each.
    std::stable_partition(stops.begin() + first, stops.end(), [](const auto* stop) {
      return !qobject_cast<const QPushButton*>(stop) && !qobject_cast<const QToolButton*>(stop);
    });
  }
  return stops;
}

// Qt would follow the age of the widgets, and views come and go.
bool CFocus::MoveOn(bool is_next, const std::vector<QWidget*>& areas) {
  if (!control_->isVisible()) return false;  // Qt asks also when it hides the control
  auto* focused = control_->focusWidget();
  if (focused && !(focused->isEnabled() && focused->isVisible())) {
    // The widget was disabled or hidden just now. The next key may not go to another widget: it could change a setting.
    LeadTo(control_);
    return true;
  }
  auto stops = GetStops(areas);
  if (stops.empty()) return false;

  if (!is_next) std::ranges::reverse(stops);
  auto next = std::ranges::find(stops, focused);
  if (next == stops.end() || ++next == stops.end()) next = stops.begin();
  GoTo(*next, is_next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
  return true;
}

}  // namespace dtm
