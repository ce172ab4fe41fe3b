#include "ui/controls/OptionControl.h"

#include <QRadioButton>
#include <algorithm>

#include "gui/Colours.h"
#include "gui/Text.h"

namespace dtm {

COptionControl::COptionControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)), choices_(ReadChoices(settings_.element)) {
  constexpr int kMark = 22;
  constexpr int kHeight = 20;
  constexpr int kGap = 6;
  auto* group = new QWidget(GetWidget());
  const bool fills_lines = ReadFlag(settings_.element, u"horizontal", false);
  const auto each_line = ReadId(settings_.element, u"itemsEachLine");
  const std::size_t length = each_line > 0 ? each_line : choices_.size();

  int width = 100;
  for (const auto& choice : choices_) width = std::max(width, kMark + GetTextWidth(choice.caption, group->font()));
  QRect place;
  for (std::size_t i = 0; i < choices_.size(); ++i) {
    auto column = static_cast<int>(i / length);
    auto row = static_cast<int>(i % length);
    if (fills_lines) std::swap(column, row);
    auto* button = new QRadioButton(ToButtonText(choices_[i].caption), group);
    button->setGeometry(column * (width + kGap), row * (kHeight + kGap), width, kHeight);
    place |= button->geometry();
    auto palette = button->palette();
    palette.setColor(QPalette::Disabled, QPalette::WindowText, QColor(colours::kText));
    button->setPalette(palette);
    // Otherwise the arrow keys would set what they only pass.
    button->setAutoExclusive(false);
    QObject::connect(button, &QRadioButton::pressed, [this] { BeginEntry(); });
    QObject::connect(button, &QRadioButton::clicked, [this, i] { Pick(choices_[i]); });
    buttons_.push_back(button);
  }
  SetField(group, place.width(), place.height(), 0);
}

void COptionControl::ShowValue(const XmlNode& data) {
  value_ = IsPresent() ? data.Attribute(u"value").value_or(u"") : u"";
  ShowPicked();
}

void COptionControl::ShowPicked() {
  for (std::size_t i = 0; i < buttons_.size(); ++i) buttons_[i]->setChecked(choices_[i].tag == value_);
}

void COptionControl::Pick(const Choice& choice) {
  const bool is_another = choice.tag != value_;
  value_ = choice.tag;
  ShowPicked();
  if (is_another) SetValue(choice.tag, choice.caption);
}

void COptionControl::SetEditable(bool is_editable) {
  for (auto* button : buttons_) button->setEnabled(is_editable);
}

}  // namespace dtm
