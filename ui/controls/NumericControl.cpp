#include "ui/controls/NumericControl.h"

#include <QLineEdit>
#include <QRegularExpression>

#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "gui/Text.h"

namespace dtm {

CNumericControl::CNumericControl(IControlView& view, ControlSettings settings)
    : CTextControl(view, std::move(settings)) {
  ReadFormat(settings_.element.Attribute(u"editFormat").value_or(u""));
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

// Such as "%4.2f". One of another kind changes nothing, nor does a limit that is left out.
void CNumericControl::ReadFormat(std::u16string_view format) {
  const auto match = QRegularExpression(R"(^%(\d*)(?:\.(\d+))?([fdxX])$)").match(ToQt(format));
  if (!match.hasMatch()) return;
  const auto letter = match.capturedView(3);
  notation_ = letter == u"f" ? Notation::kFloating : letter == u"d" ? Notation::kWhole : Notation::kHexadecimal;
  if (const int digits = match.capturedView(1).toInt(); digits > 0) digits_ = digits;
  if (const int decimals = match.capturedView(2).toInt(); decimals > 0) decimals_ = decimals;
}

std::u16string CNumericControl::FindEntryError() const {
  const struct {
    const char* pattern;
    UIText otherwise;
  } kNotations[] = {{R"(-?(?=\.?\d)(\d*)(?:\.(\d*))?(?:[eE][-+]?\d{1,3})?)", UIText::kNoNumber},
                    {R"(-?(\d+))", UIText::kNoWholeNumber},
                    {R"(([0-9A-Fa-f]{1,8}))", UIText::kNoWholeNumber}};
  const auto& [pattern, otherwise] = kNotations[static_cast<std::size_t>(notation_)];
  const auto entry = ToQt(GetEntry());
  const auto match = QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(entry);
  const auto& texts = GetController().GetTexts();
  if (!match.hasMatch() || (entry.startsWith('-') && !is_signed_)) return texts.GetText(otherwise);
  const auto is_longer = [&match](int part, int limit) { return limit > 0 && match.capturedLength(part) > limit; };
  if (!is_longer(1, digits_) && !is_longer(2, decimals_)) return {};
  return texts.GetTextByKey(u"VALIDATION_ERROR_NOTMATCH_EDITFORMAT");
}

// A comma is taken for a decimal point, unless nobody can tell: 1,000 may be one or a thousand.
std::u16string CNumericControl::GetEntry() const {
  auto text = GetField()->text().trimmed();
  if (notation_ == Notation::kFloating) text.replace(QRegularExpression(",(?!\\d{3}$)"), ".");
  return FromQt(text);
}

std::u16string CNumericControl::GetValue() const {
  const auto entry = GetEntry();
  if (notation_ != Notation::kHexadecimal || !FindEntryError().empty()) return entry;
  return CConversions::ToString(CConversions::ToULong(entry, 16));
}

}  // namespace dtm
