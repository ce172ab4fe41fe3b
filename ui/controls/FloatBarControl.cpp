/*
 * Shows a number with its unit and, where both limits are usable, a bar that tells how far it is
 * from the lower to the upper one. The constructor builds a horizontal or a vertical arrangement
 * once. ShowValue then merges each update with what was told before, decides whether there is a
 * bar, and notes in is_in_range_ what FindError reports.
 */
#include "ui/controls/FloatBarControl.h"

#include <QGridLayout>
#include <QLabel>
#include <QProgressBar>
#include <QVBoxLayout>
#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/text/Conversions.h"
#include "gui/Text.h"

namespace dtm {

namespace {

// Returns NaN for a text that is no number. The device model tells infinite numbers with signs of their own.
double ReadNumber(std::u16string_view text) try {
  if (text == u">>>") return std::numeric_limits<double>::infinity();
  if (text == u"<<<") return -std::numeric_limits<double>::infinity();
  return CConversions::ToDouble(text);
} catch (const std::exception&) {
  return std::numeric_limits<double>::quiet_NaN();
}

// For a value without limits, the device model tells the limits of the type.
bool IsLimit(double limit) { return std::abs(limit) < std::numeric_limits<float>::max(); }

}  // namespace

CFloatBarControl::CFloatBarControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)),
      value_(new QLabel),
      scale_(new QWidget),
      bar_(new QProgressBar),
      min_(new QLabel),
      max_(new QLabel) {
  auto font = value_->font();
  font.setBold(true);
  value_->setFont(font);
  bar_->setTextVisible(false);

  const bool is_horizontal = ReadFlag(settings_.element, u"horizontalBar", true);
  // The labels and the bar are made without a parent; the layouts give them one when they are
  // added, and with it an owner.
  auto* field = new QWidget(GetWidget());
  auto* column = new QVBoxLayout(field);
  column->setContentsMargins({});
  column->setSpacing(4);
  column->addWidget(value_, 0, Qt::AlignTop | (is_horizontal ? Qt::AlignRight : Qt::AlignLeft));
  column->addWidget(scale_, 1);
  auto* grid = new QGridLayout(scale_);
  grid->setContentsMargins({});
  grid->setSpacing(4);
  if (is_horizontal) {
    grid->addWidget(bar_, 0, 0, 1, 2);
    grid->addWidget(min_, 1, 0, Qt::AlignLeft);
    grid->addWidget(max_, 1, 1, Qt::AlignRight);
  } else {
    bar_->setOrientation(Qt::Vertical);
    // The bar spans both rows, with the upper limit beside its top and the lower one beside its
    // bottom. The stretch goes to the limits' column, so the bar stays narrow.
    grid->addWidget(bar_, 0, 0, 2, 1);
    grid->addWidget(max_, 0, 1, Qt::AlignTop);
    grid->addWidget(min_, 1, 1, Qt::AlignBottom);
    grid->setColumnStretch(1, 1);
  }
  scale_->hide();
  SetField(field, 325, is_horizontal ? 68 : 240, 0);
}

void CFloatBarControl::ShowValue(const XmlNode& data) {
  // An attribute that is left out keeps its last text: after limits of 0 and 200, an update with
  // only the value 100 fills half the bar.
  number_ = data.Attribute(u"value").value_or(number_);
  lowest_ = data.Attribute(u"min").value_or(lowest_);
  highest_ = data.Attribute(u"max").value_or(highest_);
  const auto unit = ToQt(data.Attribute(u"unit").value_or(u""));
  value_->setText(IsPresent() ? ToQt(number_) + unit : ToQt(kNoValue));
  min_->setText(ToQt(lowest_) + unit);
  max_->setText(ToQt(highest_) + unit);

  const double min = ReadNumber(lowest_);
  const double max = ReadNumber(highest_);
  const double number = ReadNumber(number_);
  // Comparisons with NaN are false, so a value or limit that can't be read counts as out of range.
  is_in_range_ = min <= number && number <= max;
  // An empty bar would look like a low value, and a bar between the limits of a type always does.
  const bool has_place = IsPresent() && !std::isnan(number) && IsLimit(min) && IsLimit(max) && min < max;
  scale_->setVisible(has_place);
  // Multiplying first keeps whole percentages exact: 29 of 100 gives 29, while 29 / 100 * 100
  // falls just below and would be cut to 28. The clamp turns infinite values into an empty or a
  // full bar, and has_place rules out NaN and a division by zero.
  if (has_place) bar_->setValue(static_cast<int>(std::clamp((number - min) * 100 / (max - min), 0., 100.)));
}

std::u16string CFloatBarControl::FindError() const {
  return is_in_range_ ? std::u16string()
                      : GetController().GetTexts().GetTextByKey(u"FdtFloatBarControl_Value_Out_Of_Range");
}

}  // namespace dtm
