/*
 * Shows a reading as right-aligned digits on a rounded panel. ShowValue picks text and colour from
 * an update and from what CValueControl knows of the value's presence, and hands both to the
 * nested label, which keeps them for its next painting. Value and format outlast an update, so a
 * later one may leave out either. At each painting the label asks the control whether it shows
 * whole, and otherwise draws the bare panel.
 */
#include "ui/controls/AnalogDisplayControl.h"

#include <QLabel>
#include <QPainter>

#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "gui/Colours.h"
#include "gui/Text.h"
#include "platform/Format.h"

namespace dtm {

class CAnalogDisplayControl::Display : public QLabel {
 public:
  Display(QWidget* parent, const CAnalogDisplayControl& control) : QLabel(parent), control_(control) {
    // A value such as "<<<" has to appear as it is and not be taken for markup.
    setTextFormat(Qt::PlainText);
    auto digits = font();
    digits.setPixelSize(15);
    digits.setBold(true);
    setFont(digits);
  }

  // Uses the same margins as the painting: a width of 150 leaves 134 pixels for digits.
  bool HasRoomFor(std::u16string_view text) const { return GetTextWidth(text, font()) <= width() - 2 * kMargin; }

  void Show(const QString& text, Colour colour) {
    colour_ = colour;
    setText(text);
    // With an unchanged text setText paints nothing, and a new colour alone would not show.
    update();
  }

 private:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(colours::kInstrument));
    painter.drawRoundedRect(rect(), 4, 4);
    if (!control_.ShowsWhole()) return;
    painter.setPen(QColor(colour_));
    painter.drawText(rect().adjusted(kMargin, 0, -kMargin, 0), Qt::AlignRight | Qt::AlignVCenter, text());
  }

  static constexpr int kMargin = 8;

  const CAnalogDisplayControl& control_;
  Colour colour_ = 0;
};

CAnalogDisplayControl::CAnalogDisplayControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)), display_(new Display(GetWidget(), *this)) {
  SetField(display_);
}

void CAnalogDisplayControl::ShowValue(const XmlNode& data) {
  value_ = data.Attribute(u"value").value_or(value_);
  // Only a format such as "%.2f" tells how many digits stand behind the point.
  const auto format = data.Attribute(u"editFormat").value_or(u"");
  if (format.ends_with(u'f') && format.find(u'.') != std::u16string::npos) format_ = format;

  if (!IsKnown()) return display_->Show(ToQt(kNoValue), colours::kInstrumentOff);
  try {
    // Throws for a text that is no number, which then shows unformatted.
    const double reading = CConversions::ToDouble(value_);
    auto digits = std::u16string(CStringUtilities::Trim(format_.empty() ? value_ : FormatText(format_, reading)));
    // Without its first digits, the reading would be another number.
    if (!display_->HasRoomFor(digits)) digits = FormatText(u"%.3g", reading);
    const bool is_doubtful = data.Attribute(u"semanticError").has_value();
    // The order matters: an old reading stays dark even when it has an error or a remark.
    const auto colour = !IsPresent()                ? colours::kInstrumentOff
                        : is_doubtful               ? colours::kWarning
                        : data.Attribute(u"remark") ? colours::kInstrumentAlarm
                                                    : colours::kInstrumentText;
    display_->Show(ToQt(digits), colour);
  } catch (const std::exception&) {
    // A sensor without a reading tells "-/-", one beyond its range ">>>" or "<<<".
    display_->Show(ToQt(value_), colours::kWarning);
  }
}

// Checks the value as it was told, not the rounded digits on the display.
std::u16string CAnalogDisplayControl::FindError() const { return Validate(value_); }

}  // namespace dtm
