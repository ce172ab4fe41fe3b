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
  const auto read = [&data](std::u16string_view name) { return data.Attribute(name).value_or(u""); };
  const auto value = read(u"value"), min = read(u"min"), max = read(u"max");
  const auto unit = ToQt(read(u"unit"));
  value_->setText(IsPresent() ? ToQt(value) + unit : ToQt(kNoValue));
  min_->setText(ToQt(min) + unit);
  max_->setText(ToQt(max) + unit);

  double part = 0;
  error_ = TellRange(GetController().GetTexts(), min, max);
  try {
    const double lowest = CConversions::ToDouble(min);
    part = (CConversions::ToDouble(value) - lowest) / (CConversions::ToDouble(max) - lowest);
    if (part >= 0 && part <= 1) error_.clear();
  } catch (const std::exception&) {
    // A value that is no number has no place on the bar.
  }
  const bool has_place = IsPresent() && std::isfinite(part);
  bar_->setValue(has_place ? static_cast<int>(std::clamp(part, 0., 1.) * 100) : 0);
}

}  // namespace dtm
