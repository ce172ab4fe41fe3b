#include "ui/controls/HeadingControls.h"

#include <QFrame>
#include <QLabel>
#include <algorithm>

#include "gui/Text.h"

namespace dtm {

namespace {

constexpr int kWidth = 400;
constexpr int kCaptionHeight = 20;
constexpr int kTextHeight = 24;

int Or(int size, int otherwise) { return size > 0 ? size : otherwise; }

}  // namespace

CCaptionControl::CCaptionControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)), text_(new QLabel(GetWidget())), line_(new QFrame(GetWidget())) {
  auto font = text_->font();
  font.setBold(true);
  text_->setFont(font);
  static_cast<QFrame*>(line_)->setFrameStyle(QFrame::HLine | QFrame::Sunken);
  GetWidget()->resize(Or(settings_.width, kWidth), Or(settings_.height, kCaptionHeight));
  Show(settings_.label);
}

void CCaptionControl::Update(const XmlNode& data) {
  if (const auto label = data.Attribute(u"label")) Show(*label);
}

void CCaptionControl::SetLayoutWidth(int width) {
  GetWidget()->resize(std::max(GetWidget()->width(), width), GetWidget()->height());
  Show(FromQt(text_->text()));
}

void CCaptionControl::Show(std::u16string_view text) {
  text_->setText(ToQt(text));
  const auto size = GetWidget()->size();
  const int text_width = text.empty() ? 0 : GetTextWidth(std::u16string(text) + u" ", text_->font());
  text_->setGeometry(0, 0, std::min(text_width, size.width()), size.height());
  line_->setGeometry(text_width, 0, std::max(0, size.width() - text_width), size.height());
}

CStaticTextControl::CStaticTextControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)), text_(new QLabel(GetWidget())) {
  text_->setWordWrap(true);
  text_->setAlignment(Qt::AlignLeft | Qt::AlignTop);
  Show(settings_.label);
}

void CStaticTextControl::Update(const XmlNode& data) {
  if (const auto label = data.Attribute(u"label")) Show(*label);
}

void CStaticTextControl::Show(std::u16string_view text) {
  text_->setText(ToQt(text));
  const int width = Or(settings_.width, kWidth);
  const int height = std::max(Or(settings_.height, kTextHeight), text_->heightForWidth(width));
  text_->resize(width, height);
  GetWidget()->resize(width, height);
}

}  // namespace dtm
