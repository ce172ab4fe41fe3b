#include "ui/controls/IPAddressControl.h"

#include <QApplication>
#include <QFocusEvent>
#include <QFrame>
#include <QHBoxLayout>
#include <QIntValidator>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <algorithm>

#include "gui/Text.h"
#include "ui/base/Validator.h"

namespace dtm {

namespace {

constexpr int kMost = 255;
constexpr int kDigits = 3;

bool HasOnlyDigits(const QString& text) {
  const auto is_digit = [](QChar letter) { return letter >= u'0' && letter <= u'9'; };
  return std::ranges::all_of(text, is_digit) && text.size() <= kDigits;
}

bool IsNumber(const QString& text) { return !text.isEmpty() && HasOnlyDigits(text) && text.toInt() <= kMost; }

class NumberFilter : public QValidator {
 public:
  using QValidator::QValidator;

 private:
  State validate(QString& text, int&) const override { return HasOnlyDigits(text) ? Acceptable : Invalid; }
};

}  // namespace

class CIPAddressControl::Field : public QLineEdit {
 public:
  Field(CIPAddressControl& control, std::size_t position) : control_(control), position_(position) {
    setFrame(false);
    setAlignment(Qt::AlignCenter);
    setValidator(new NumberFilter(this));
    connect(this, &QLineEdit::textEdited, [this] { control_.OnEdited(position_); });
    connect(this, &QLineEdit::returnPressed, [this] { control_.Send(); });
  }

 private:
  void keyPressEvent(QKeyEvent* event) override {
    const auto text = event->text();
    if (text == "." || text == "," || text == " ") {
      if (!this->text().isEmpty() && !hasSelectedText()) control_.Move(position_, 1);
    } else if (event->key() == Qt::Key_Backspace && this->text().isEmpty()) {
      control_.Move(position_, -1);
    } else {
      QLineEdit::keyPressEvent(event);
    }
  }
  void focusOutEvent(QFocusEvent* event) override {
    QLineEdit::focusOutEvent(event);
    if (event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason) return;
    const auto* next = QApplication::focusWidget();
    const bool stays = next && next != this && next->parentWidget() == parentWidget();
    if (!stays) control_.Send();
  }

  CIPAddressControl& control_;
  const std::size_t position_;
};

CIPAddressControl::CIPAddressControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)), frame_(new QFrame(GetWidget())) {
  static_cast<QFrame*>(frame_)->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
  frame_->setAutoFillBackground(true);
  frame_->setBackgroundRole(QPalette::Base);
  auto* line = new QHBoxLayout(frame_);
  line->setContentsMargins(2, 0, 2, 0);
  line->setSpacing(0);
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    if (i > 0) line->addWidget(new QLabel("."));
    line->addWidget(fields_[i] = new Field(*this, i));
  }
  SetField(frame_);
}

void CIPAddressControl::ShowValue(const XmlNode& data) {
  const auto value = data.Attribute(u"value");
  if (is_typed_ || !value) return;
  auto parts = ToQt(*value).split('.');
  const bool is_address = parts.size() == 4 && std::ranges::all_of(parts, IsNumber);
  if (!is_address) parts = {"0", "0", "0", "0"};
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    const auto number = IsKnown() ? QString::number(parts[static_cast<int>(i)].toInt()) : QString();
    // The same one again would end its selection.
    if (fields_[i]->text() != number) fields_[i]->setText(number);
  }
}

void CIPAddressControl::SetEditable(bool is_editable) {
  for (auto* field : fields_) field->setReadOnly(!is_editable);
  SetFieldLook(frame_);
}

std::u16string CIPAddressControl::FindError() const {
  const bool is_whole = std::ranges::all_of(fields_, [](const auto* field) { return IsNumber(field->text()); });
  return !is_typed_ || is_whole ? std::u16string() : TellRange(GetController().GetTexts(), u"0", u"255");
}

void CIPAddressControl::OnEdited(std::size_t position) {
  if (!std::exchange(is_typed_, true)) BeginEntry();
  OnTyped();
  const auto* field = fields_[position];
  if (field->text().size() == kDigits && field->cursorPosition() == kDigits) Move(position, 1);
}

void CIPAddressControl::Move(std::size_t position, int step) {
  const auto next = position + static_cast<std::size_t>(step);  // before the first one it is a large number
  if (next >= fields_.size()) return;
  fields_[next]->setFocus();
  fields_[next]->selectAll();
}

void CIPAddressControl::Send() {
  if (!is_typed_ || !FindError().empty()) return;
  is_typed_ = false;
  std::u16string address;
  for (const auto* field : fields_) {
    address += (address.empty() ? u"" : u".") + FromQt(QString::number(field->text().toInt()));
  }
  SetValue(std::move(address));
}

}  // namespace dtm
