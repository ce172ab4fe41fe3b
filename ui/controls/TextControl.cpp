#include "ui/controls/TextControl.h"

#include <QLineEdit>
#include <QValidator>
#include <algorithm>

#include "foundation/text/Conversions.h"
#include "gui/Look.h"
#include "gui/Text.h"

namespace dtm {

namespace {

class PackedAscii : public QValidator {
 public:
  using QValidator::QValidator;

 private:
  State validate(QString& text, int&) const override {
    text = text.toUpper();
    const bool fits = std::ranges::all_of(text, [](QChar letter) { return letter >= u' ' && letter <= u'_'; });
    return fits ? Acceptable : Invalid;
  }
};

constexpr int kFrame = 6;

int GetFieldWidth(const ControlSettings& settings, const QFont& font) {
  constexpr int kWidth = 150;
  const int needed = settings.fits_text ? settings.text_length * GetTextWidth(u"W", font) + kFrame : 0;
  return std::max(kWidth, needed);
}

}  // namespace

CTextControl::CTextControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)), field_(new QLineEdit(GetWidget())), validator_(settings_.element) {
  if (settings_.text_length > 0) field_->setMaxLength(settings_.text_length);
  if (settings_.element.Attribute(u"isPassword") == u"1") field_->setEchoMode(QLineEdit::Password);
  QObject::connect(field_, &QLineEdit::textEdited, [this] {
    is_typed_ = true;
    RefreshState();
  });
  QObject::connect(field_, &QLineEdit::editingFinished, [this] { Send(); });
  SetField(field_, GetFieldWidth(settings_, field_->font()));
}

void CTextControl::ShowValue(const XmlNode& data) {
  validator_ = CValidator(data);
  if (const auto length = data.Attribute(u"stringLength")) {
    if (const int characters = CConversions::ToLong(*length, 10); characters >= 0) field_->setMaxLength(characters);
  }
  if (const auto value = data.Attribute(u"value"); value && !is_typed_) {
    field_->setText(ToQt(*value));
    field_->setCursorPosition(0);
    const bool is_cut = GetTextWidth(*value, field_->font()) > field_->contentsRect().width() - kFrame;
    field_->setToolTip(is_cut ? ToQt(*value) : QString());
  }
}

void CTextControl::SetEditable(bool is_editable) {
  // Who began to type may finish, also while the device is read again.
  const bool is_read_only = !is_editable && !is_typed_;
  field_->setReadOnly(is_read_only);
  SetReadOnlyLook(field_, is_read_only);
}

std::u16string CTextControl::FindError() const {
  return validator_.FindError(FromQt(field_->text()), GetController().GetTexts());
}

std::u16string CTextControl::GetValue() const { return FromQt(field_->text()); }

void CTextControl::Send() {
  if (std::exchange(is_typed_, false)) SetValue(GetValue());
}

CPackedAsciiControl::CPackedAsciiControl(IControlView& view, ControlSettings settings)
    : CTextControl(view, std::move(settings)) {
  GetField()->setValidator(new PackedAscii(GetField()));
}

}  // namespace dtm
