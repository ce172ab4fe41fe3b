/*
 * Builds a row of small tool buttons and sends what the user does with them to the controller as
 * actions. Each button carries its id as its object name, and setting, enabling and removing find
 * it through this name. Both kinds of button come from MakeButton, which creates one at first use
 * and later only renews its picture and texts. A stretch stays last in the layout and holds the
 * row together at its beginning.
 */
#include "ui/areas/ToolbarArea.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QHelpEvent>
#include <QSignalBlocker>
#include <QToolButton>
#include <QToolTip>

#include "gui/Text.h"

namespace dtm {

namespace {

constexpr std::size_t kLongestTip = 255;

// A disabled button tells in its tooltip that it can't be used now.
class Button : public QToolButton {
 public:
  explicit Button(std::function<QString()> explain) : explain_(std::move(explain)) {}

 private:
  // Takes over only the tooltip of a disabled button. Returning true ends the event here, so its
  // usual tip does not show.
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

QToolButton* CToolbarArea::MakeButton(std::uint32_t id, const QIcon& icon, std::u16string_view text) {
  auto* button = FindButton(id);
  if (!button) {
    button = new Button([this] { return ToQt(controller_.GetTexts().GetText(UIText::kButtonDisabled)); });
    button->setObjectName(QString::number(id));
    button->setAutoRaise(true);
    button->setIconSize({16, 16});
    button->setFixedSize(26, 26);
    // A switch sends nothing from here: a click also toggles it, and the handler below would make
    // that a second action.
    QObject::connect(button, &QToolButton::clicked, [this, id, button] {
      if (!button->isCheckable()) controller_.DoAction({id});
    });
    // A screen reader changes a switch without a click.
    QObject::connect(button, &QToolButton::toggled, [this, id](bool is_checked) {
      controller_.DoAction({id, {}, is_checked});
    });
    Add(button);
  }
  button->setIcon(icon);
  button->setAccessibleName(ToQt(text));
  // Of 300 characters the tip shows 255 and three dots, while the accessible name keeps all.
  const bool is_long = text.size() > kLongestTip;
  SetTip(button, ToQt(text.substr(0, kLongestTip)) + (is_long ? "..." : ""));
  return button;
}

void CToolbarArea::Add(QWidget* widget) {
  auto* buttons = static_cast<QHBoxLayout*>(widget_->layout());
  // Goes before the stretch: with two buttons the count is 3, and the new one gets position 2.
  buttons->insertWidget(buttons->count() - 1, widget);
}

void CToolbarArea::SetButton(std::uint32_t id, Icon icon, std::u16string_view text) {
  MakeButton(id, GetIconWithStates(icon), text);
}

void CToolbarArea::SetButton(std::uint32_t id, const std::filesystem::path& picture, std::u16string_view text) {
  constexpr Colour kBlack = 0xFF000000;
  const auto pixels = LoadPicture(ToQt(picture.u16string()), kBlack);
  if (!pixels.isNull()) MakeButton(id, pixels, text);
}

void CToolbarArea::SetSwitch(std::uint32_t id, Icon icon, std::u16string_view text, bool is_checked) {
  auto* button = MakeButton(id, GetIconWithStates(icon), text);
  // Otherwise toggled would send the program's own setting to the controller as an action of the
  // user.
  const QSignalBlocker silence(button);
  button->setCheckable(true);
  button->setChecked(is_checked);
}

void CToolbarArea::EnableButton(std::uint32_t id, bool is_enabled) {
  if (auto* button = FindButton(id)) button->setEnabled(is_enabled);
}

void CToolbarArea::RemoveButton(std::uint32_t id) {
  auto* button = FindButton(id);
  if (!button) return;
  // The button lives on until deleteLater takes effect. Without its name it is not found, so the
  // same id can get a new button at once.
  button->setObjectName({});
  button->hide();
  button->deleteLater();  // the button's own press may be what removes it
}

void CToolbarArea::AddSeparator() {
  auto* line = new QFrame;
  line->setFrameStyle(QFrame::VLine | QFrame::Sunken);
  Add(line);
}

}  // namespace dtm
