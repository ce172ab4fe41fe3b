/*
 * Shows the choices as radio buttons that do not decide their own state. A press calls BeginEntry
 * and the click calls Pick, which changes told_ only when SetValue accepts the choice. The buttons
 * are set from told_, so a refused choice gives way to the one that held before.
 */
#include "ui/controls/OptionControl.h"

#include <QKeyEvent>
#include <QRadioButton>
#include <QSignalBlocker>
#include <algorithm>

#include "gui/Colours.h"
#include "gui/Text.h"

namespace dtm {

namespace {

// The arrow keys go from one button to the next, but do not set the buttons that they pass. A click changes no button
// by itself: the control shows what comes of it.
class Button : public QRadioButton {
 public:
  // Qt's own exclusion would keep one button down, but none may be down when no value is told.
  Button(const QString& text, QWidget* parent) : QRadioButton(text, parent) { setAutoExclusive(false); }

 private:
  void nextCheckState() override {}
  void keyPressEvent(QKeyEvent* event) override {
    const bool goes_on = event->key() == Qt::Key_Down || event->key() == Qt::Key_Right;
    const bool goes_back = event->key() == Qt::Key_Up || event->key() == Qt::Key_Left;
    if (!goes_on && !goes_back) return QRadioButton::keyPressEvent(event);
    const auto buttons = parentWidget()->findChildren<QRadioButton*>();
    // Beyond either end value() gives null, and the focus stays where it is.
    if (auto* next = buttons.value(buttons.indexOf(this) + (goes_on ? 1 : -1))) next->setFocus(Qt::TabFocusReason);
  }
};

}  // namespace

COptionControl::COptionControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)), choices_(ReadChoices(settings_.element)) {
  constexpr int kMark = 22;
  constexpr int kHeight = 20;
  constexpr int kGap = 6;
  auto* group = new QWidget(GetWidget());
  const bool fills_lines = ReadFlag(settings_.element, u"horizontal", false);
  const auto each_line = ReadId(settings_.element, u"itemsEachLine");
  // Without a length, or with 0, all choices share one line. This also keeps the division below
  // from dividing by 0; with no choices the loop does not run.
  const std::size_t length = each_line > 0 ? each_line : choices_.size();

  int width = 100;
  for (const auto& choice : choices_) width = std::max(width, kMark + GetTextWidth(choice.caption, group->font()));
  QRect place;
  for (std::size_t i = 0; i < choices_.size(); ++i) {
    // With a length of 3, choice 5 stands in column 1 and row 2, or after the swap in column 2 and
    // row 1.
    auto column = static_cast<int>(i / length);
    auto row = static_cast<int>(i % length);
    if (fills_lines) std::swap(column, row);
    auto* button = new Button(ToButtonText(choices_[i].caption), group);
    button->setGeometry(column * (width + kGap), row * (kHeight + kGap), width, kHeight);
    place |= button->geometry();
    auto palette = button->palette();
    palette.setColor(QPalette::Disabled, QPalette::WindowText, QColor(colours::kText));
    palette.setColor(QPalette::Disabled, QPalette::Base, QColor(colours::kReadOnlyField));
    button->setPalette(palette);
    QObject::connect(button, &QRadioButton::pressed, [this] { BeginEntry(); });
    QObject::connect(button, &QRadioButton::clicked, [this, i] { Pick(choices_[i]); });
    // A screen reader sets a button without pressing it.
    QObject::connect(button, &QRadioButton::toggled, [this, i] {
      // A click does not come this way, as nextCheckState leaves the button unchanged.
      BeginEntry();
      Pick(choices_[i]);
    });
    buttons_.push_back(button);
  }
  ShowTold();
  SetField(group, place.width(), place.height(), 0);
}

void COptionControl::ShowValue(const XmlNode& data) {
  told_ = IsPresent() ? data.Attribute(u"value").value_or(u"") : u"";
}

void COptionControl::ShowTold() {
  const auto picked = FindChoice(choices_, told_);
  for (int i = 0; auto* button : buttons_) {
    // Without this, setChecked would emit toggled and reach Pick: when 2 is told after 1, letting
    // button 1 up would send 1 back.
    const QSignalBlocker silence(button);
    button->setChecked(i == picked);
    // Tab leads to one of the buttons, the arrow keys to the others.
    button->setFocusPolicy(i == std::max(picked, 0) ? Qt::StrongFocus : Qt::ClickFocus);
    ++i;
  }
}

void COptionControl::Pick(const Choice& choice) {
  // The choice that already holds is not sent again.
  if (choice.tag != told_ && SetValue(choice.tag, choice.caption)) told_ = choice.tag;
  ShowToldAgain();
}

void COptionControl::SetEditable(bool is_editable) {
  for (auto* button : buttons_) button->setEnabled(is_editable);
}

}  // namespace dtm
