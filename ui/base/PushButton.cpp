#include "ui/base/PushButton.h"

#include <QKeyEvent>
#include <QPushButton>

#include "gui/Text.h"

namespace dtm {

namespace {

class Button : public QPushButton {
 public:
  using QPushButton::QPushButton;

 private:
  static bool IsReturn(const QKeyEvent& event) { return event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter; }

  bool event(QEvent* event) override {
    const bool is_question = event->type() == QEvent::ShortcutOverride;  // of a frame that has a shortcut on this key
    if (is_question && IsReturn(static_cast<QKeyEvent&>(*event))) event->accept();
    return is_question || QPushButton::event(event);
  }
  void keyPressEvent(QKeyEvent* event) override {
    // A key that went down elsewhere, as in a dialog that it closed, does not press the button. Any other key takes the
    // press back.
    is_down_ = IsReturn(*event) && (is_down_ || !event->isAutoRepeat());
    if (!is_down_) QPushButton::keyPressEvent(event);
  }
  void keyReleaseEvent(QKeyEvent* event) override {
    if (!IsReturn(*event) || event->isAutoRepeat()) return QPushButton::keyReleaseEvent(event);
    if (std::exchange(is_down_, false)) click();
  }
  void focusOutEvent(QFocusEvent* event) override {
    is_down_ = false;
    QPushButton::focusOutEvent(event);
  }

  bool is_down_ = false;
};

}  // namespace

QPushButton* MakePushButton(std::u16string_view text, QWidget* parent, std::function<void()> on_pressed) {
  auto* button = new Button(ToButtonText(text), parent);
  button->setAutoDefault(false);  // or a dialog of the frame presses it with Return in any field
  QObject::connect(button, &QPushButton::clicked, [press = std::move(on_pressed)] { press(); });
  return button;
}

}  // namespace dtm
