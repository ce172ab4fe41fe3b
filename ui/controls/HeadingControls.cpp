/*
 * Lays out the texts that divide a view: headings with a line behind them, coloured section strips
 * and wrapped paragraphs. CHeading is the shared part: Show sets its text, and SetSize divides the
 * width between text and line, so a new text needs another SetSize to get its room. Sizes that the
 * layout leaves at 0 are replaced by the constants here.
 */
#include "ui/controls/HeadingControls.h"

#include <QFrame>
#include <QLabel>
#include <QLinearGradient>
#include <algorithm>

#include "gui/Colours.h"
#include "gui/Text.h"

namespace dtm {

namespace {

constexpr int kWidth = 400;
constexpr int kCaptionHeight = 20;
constexpr int kTextHeight = 24;

int Or(int size, int otherwise) { return size > 0 ? size : otherwise; }

}  // namespace

CHeading::CHeading(QWidget* parent) : text_(MakeLabel({}, parent)), line_(new QFrame(parent)) {
  auto font = text_->font();
  font.setBold(true);
  text_->setFont(font);
  line_->setFrameStyle(QFrame::HLine | QFrame::Sunken);
}

void CHeading::Show(std::u16string_view text) { text_->setText(ToQt(text)); }

int CHeading::SetSize(int width, int height) {
  const auto text = FromQt(text_->text());
  // The extra space keeps the line off the text. Without a text, the line starts at 0 and takes
  // the whole width.
  const int text_width = text.empty() ? 0 : GetTextWidth(text + u" ", text_->font());
  // The text is never cut: the width grows if need be, and callers must use the result.
  width = std::max(width, text_width);
  text_->setGeometry(0, 0, text_width, height);
  line_->setGeometry(text_width, 0, width - text_width, height);
  return width;
}

CCaptionControl::CCaptionControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)), heading_(GetWidget()) {
  heading_.Show(settings_.label);
}

void CCaptionControl::Update(const XmlNode& data) {
  if (const auto label = data.Attribute(u"label")) heading_.Show(*label);
}

void CCaptionControl::SetLayoutWidth(int width) {
  const int height = Or(settings_.height, kCaptionHeight);
  // The layout's width, or else 400, is a minimum: offered 325, the caption stays 400 wide, and
  // offered 600 it grows to 600.
  GetWidget()->resize(heading_.SetSize(std::max(Or(settings_.width, kWidth), width), height), height);
}

CSectionControl::CSectionControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)) {
  GetWidget()->resize(kWidth, kCaptionHeight);
  // The gradient runs over the same 400 pixels as the strip, so both end colours are reached at
  // its edges.
  QLinearGradient strip(0, 0, kWidth, 0);
  strip.setColorAt(0, QColor(colours::kSectionBegin));
  strip.setColorAt(1, QColor(colours::kSectionEnd));
  QPalette palette;
  palette.setBrush(QPalette::Window, strip);
  palette.setColor(QPalette::WindowText, QColor(colours::kField));

  auto* text = MakeLabel(settings_.label, GetWidget());
  auto font = text->font();
  font.setBold(true);
  text->setFont(font);
  text->setIndent(10);
  // A label leaves its background unpainted by default, and the strip would not show.
  text->setAutoFillBackground(true);
  text->setPalette(palette);
  text->resize(GetWidget()->size());
}

CStaticTextControl::CStaticTextControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)), text_(MakeLabel(settings_.label, GetWidget())) {
  text_->setWordWrap(true);
  text_->setAlignment(Qt::AlignLeft | Qt::AlignTop);
}

void CStaticTextControl::Update(const XmlNode& data) {
  if (const auto label = data.Attribute(u"label")) text_->setText(ToQt(*label));
}

void CStaticTextControl::SetLayoutWidth(int) {
  constexpr int kNarrowest = 150;
  constexpr int kMargin = 10;
  // Goes by the visible part of the view instead of the width that is passed in, so the text wraps
  // before it leaves the window.
  const int seen = view_.GetArea()->parentWidget()->width() - kViewMargin - kMargin;
  // The minimum of 150 applies to a narrow window only; a layout that asks for 120 still gets 120.
  const int width = std::min(Or(settings_.width, kWidth), std::max(kNarrowest, seen));
  // A narrower text wraps into more lines, so the height follows from the width and may exceed the
  // one in the layout.
  const int height = std::max(Or(settings_.height, kTextHeight), text_->heightForWidth(width));
  text_->resize(width, height);
  GetWidget()->resize(width, height);
}

}  // namespace dtm
