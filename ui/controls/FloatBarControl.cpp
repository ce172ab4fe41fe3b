#include "ui/controls/FloatBarControl.h"

#include <QGridLayout>
#include <QLabel>
#include <QProgressBar>
#include <algorithm>
#include <cmath>

#include "foundation/text/Conversions.h"
#include "gui/Text.h"
#include "ui/base/Validator.h"

namespace dtm {

CFloatBarControl::CFloatBarControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)),
      value_(new QLabel),
      bar_(new QProgressBar),
      min_(new QLabel),
      max_(new QLabel) {
  auto font = value_->font();
  font.setBold(true);
  value_->setFont(font);
  bar_->setTextVisible(false);

  auto* field = new QWidget(GetWidget());
  auto* grid = new QGridLayout(field);
  grid->setContentsMargins({});
  grid->setSpacing(4);
  if (ReadFlag(settings_.element, u"horizontalBar", true)) {
    grid->addWidget(value_, 0, 0, 1, 2, Qt::AlignRight);
    grid->addWidget(bar_, 1, 0, 1, 2);
    grid->addWidget(min_, 2, 0, Qt::AlignLeft);
    grid->addWidget(max_, 2, 1, Qt::AlignRight);
    SetField(field, 325, 68, 0);
  } else {
    bar_->setOrientation(Qt::Vertical);
    grid->addWidget(value_, 0, 0, 1, 2, Qt::AlignLeft);
    grid->addWidget(bar_, 1, 0, 2, 1);
    grid->addWidget(max_, 1, 1, Qt::AlignTop);
    grid->addWidget(min_, 2, 1, Qt::AlignBottom);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(1, 1);
    grid->setRowStretch(2, 1);
    SetField(field, 150, 240, 0);
  }
}

void CFloatBarControl::ShowValue(const XmlNode& data) {
  number_ = data.Attribute(u"value").value_or(number_);
  lowest_ = data.Attribute(u"min").value_or(lowest_);
  highest_ = data.Attribute(u"max").value_or(highest_);
  const auto unit = ToQt(data.Attribute(u"unit").value_or(u""));
  value_->setText(IsPresent() ? ToQt(number_) + unit : ToQt(kNoValue));
  min_->setText(ToQt(lowest_) + unit);
  max_->setText(ToQt(highest_) + unit);

  int percent = 0;
  error_ = TellRange(GetController().GetTexts(), lowest_, highest_);
  try {
    const double min = CConversions::ToDouble(lowest_);
    const double max = CConversions::ToDouble(highest_);
    const double number = CConversions::ToDouble(number_);
    if (min <= number && number <= max) error_.clear();
    // A range without width has no place for the value.
    const double part = (number - min) * 100 / (max - min);
    if (min < max && std::isfinite(part)) percent = static_cast<int>(std::clamp(part, 0., 100.));
  } catch (const std::exception&) {
    // Nor has the bar one for a value that is no number.
  }
  bar_->setValue(IsPresent() ? percent : 0);
}

}  // namespace dtm
