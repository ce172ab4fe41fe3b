#include "ui/controls/NumericControl.h"

#include <QLineEdit>
#include <QRegularExpression>
#include <algorithm>

#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "gui/Text.h"

namespace dtm {

namespace {

enum class Completeness { kNone, kPartly, kWhole };

Completeness Match(const QString& pattern, const QString& text) {
  const QRegularExpression expression(QRegularExpression::anchoredPattern(pattern));
  const auto match = expression.match(text, 0, QRegularExpression::PartialPreferCompleteMatch);
  if (match.hasMatch()) return Completeness::kWhole;
  return text.isEmpty() || match.hasPartialMatch() ? Completeness::kPartly : Completeness::kNone;
}

}  // namespace

CNumericControl::CNumericControl(IControlView& view, ControlSettings settings)
    : CTextControl(view, std::move(settings)) {
  ReadFormat(settings_.element.Attribute(u"editFormat").value_or(u""));
  SetFilter([this](const QString& earlier, QString& text) {
    const auto number = text.trimmed();
    const bool is_blank_typed = number != text && (number.isEmpty() || number == earlier);
    text = number;
    return !is_blank_typed && (IsAmbiguous(text) || Match(GetPattern(), WithPoint(text)) != Completeness::kNone);
  });
}

void CNumericControl::ShowValue(const XmlNode& data) {
  ReadType(data.Attribute(u"valueType").value_or(u""));
  ReadFormat(data.Attribute(u"editFormat").value_or(u""));
  CTextControl::ShowValue(data);
}

std::optional<std::u16string> CNumericControl::ReadText(const XmlNode& data) const {
  return std::u16string(CStringUtilities::Trim(data.Attribute(u"value").value_or(u"")));
}

// Such as "EUInt16".
void CNumericControl::ReadType(std::u16string_view type) {
  const auto name = type.find(u"Int");
  if (name == type.npos) return;
  const int bits = CConversions::ToLong(type.substr(name + 3), 10);
  is_signed_ = !type.starts_with(u"EU");
  digits_ = bits * 3 / 10 + 1;
  if (notation_ == Notation::kFloating) notation_ = Notation::kWhole;
}

// Such as "%4.2f". One of another kind changes nothing.
void CNumericControl::ReadFormat(std::u16string_view format) {
  const auto match = QRegularExpression(R"(^%(\d*)(?:\.(\d+))?([fdxX])$)").match(ToQt(format));
  if (!match.hasMatch()) return;
  const auto letter = match.capturedView(3);
  notation_ = letter == u"f" ? Notation::kFloating : letter == u"d" ? Notation::kWhole : Notation::kHexadecimal;
  digits_ = match.capturedView(1).toInt();
  decimals_ = match.capturedView(2).toInt();
}

QString CNumericControl::GetPattern() const {
  constexpr int kHexadecimalDigits = 8;
  const auto up_to = [](int count) { return count > 0 ? QString("{0,%1}").arg(count) : QString("*"); };
  switch (notation_) {
    case Notation::kHexadecimal:
      return QString("[0-9A-Fa-f]{1,%1}").arg(digits_ > 0 ? std::min(digits_, kHexadecimalDigits) : kHexadecimalDigits);
    case Notation::kWhole:
      return QString(is_signed_ ? "-?" : "") + "(?=\\d)\\d" + up_to(digits_);
    default:
      return "-?(?=\\.?\\d)\\d" + up_to(digits_) + "(\\.\\d" + up_to(decimals_) + ")?([eE][-+]?\\d{1,3})?";
  }
}

std::u16string CNumericControl::FindEntryError() const {
  const auto text = GetField()->text();
  if (!IsAmbiguous(text) && Match(GetPattern(), WithPoint(text)) == Completeness::kWhole) return {};
  const auto reason = notation_ == Notation::kFloating ? UIText::kNoNumber : UIText::kNoWholeNumber;
  return GetController().GetTexts().GetText(reason);
}

bool CNumericControl::IsAmbiguous(const QString& text) const {
  return notation_ == Notation::kFloating && QRegularExpression("^-?\\d+,\\d{3}$").match(text).hasMatch();
}

QString CNumericControl::WithPoint(QString text) const {
  return notation_ == Notation::kFloating ? text.replace(',', '.') : text;
}

std::u16string CNumericControl::GetEntry() const { return FromQt(WithPoint(GetField()->text())); }

std::u16string CNumericControl::GetValue() const {
  const auto text = GetEntry();
  if (notation_ != Notation::kHexadecimal || !FindEntryError().empty()) return text;
  return CConversions::ToString(CConversions::ToULong(text, 16));
}

}  // namespace dtm
