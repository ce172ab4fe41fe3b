#include "ui/areas/ToolbarArea.h"

#include <QHBoxLayout>
#include <QHelpEvent>
#include <QToolButton>
#include <QToolTip>

#include "gui/Text.h"

namespace dtm {

namespace {

// A button tells when it can't be used now.
class Button : public QToolButton {
 public:
  explicit Button(std::function<QString()> explain) : explain_(std::move(explain)) {}

 private:
  bool event(QEvent* event) override {
    if (event->type() != QEvent::ToolTip || isEnabled()) return QToolButton::event(event);
    QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(), explain_(), this);
    return true;
  }

  const std::function<QString()> explain_;
};

}  // namespace

CToolbarArea::CToolbarArea(QWidget* parent, IUIController& controller)
    : controller_(controller), widget_(std::make_unique<QWidget>(parent)) {
  auto* buttons = new QHBoxLayout(widget_.get());
  buttons->setContentsMargins(6, 2, 6, 2);
  buttons->setSpacing(2);
  buttons->addStretch();
}

CToolbarArea::~CToolbarArea() = default;

QToolButton* CToolbarArea::FindButton(std::uint32_t id) const {
  return widget_->findChild<QToolButton*>(QString::number(id));
}

QToolButton* CToolbarArea::MakeButton(std::uint32_t id, Icon icon, std::u16string_view text) {
  auto* button = FindButton(id);
  if (!button) {
    button = new Button([this] { return ToQt(controller_.GetTexts().GetText(UIText::kButtonDisabled)); });
    button->setObjectName(QString::number(id));
    button->setAutoRaise(true);
    button->setIconSize({16, 16});
    button->setFixedSize(26, 26);
    QObject::connect(button, &QToolButton::clicked, [this, id](bool is_checked) {
      controller_.DoAction({id, {}, is_checked});
    });
    auto* buttons = static_cast<QHBoxLayout*>(widget_->layout());
    buttons->insertWidget(buttons->count() - 1, button);
  }
  button->setIcon(GetIconWithStates(icon));
  button->setToolTip(ToQt(text));
  return button;
}

void CToolbarArea::SetButton(std::uint32_t id, Icon icon, std::u16string_view text) { MakeButton(id, icon, text); }

void CToolbarArea::SetSwitch(std::uint32_t id, Icon icon, std::u16string_view text, bool is_checked) {
  auto* button = MakeButton(id, icon, text);
  button->setCheckable(true);
  button->setChecked(is_checked);
}

void CToolbarArea::EnableButton(std::uint32_t id, bool is_enabled) {
  if (auto* button = FindButton(id)) button->setEnabled(is_enabled);
}

}  // namespace dtm
