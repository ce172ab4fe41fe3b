/*
 * Decides whether a typed number may go to the device model, and in what form. The constructor
 * reads the layout's format; each ShowValue then reads type, format and range into the members
 * from which FindEntryError takes its limits. GetEntry gives the text that is checked, and
 * GetValue differs from it only for a valid hexadecimal entry.
 */
#include "ui/controls/NumericControl.h"

#include <QLineEdit>
#include <QLocale>
#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "gui/Text.h"

namespace dtm {

CNumericControl::CNumericControl(IControlView& view, ControlSettings settings)
    : CTextControl(view, std::move(settings)) {
  ReadFormat(settings_.element.Attribute(u"editFormat").value_or(u""));
}

void CNumericControl::ShowValue(const XmlNode& data) {
  // The order matters: a format overrides the digits and the notation of the type, and the range
  // is counted in the notation that these two leave.
  ReadType(data.Attribute(u"valueType").value_or(u""));
  ReadFormat(data.Attribute(u"editFormat").value_or(u""));
  ReadRange(data);
  CTextControl::ShowValue(data);
}

std::optional<std::u16string> CNumericControl::ReadText(const XmlNode& data) const {
  return std::u16string(CStringUtilities::Trim(data.Attribute(u"value").value_or(u"")));
}

// The type is a name such as "EUInt16".
void CNumericControl::ReadType(std::u16string_view type) {
  const auto name = type.find(u"Int");
  if (name == type.npos) return;
  // The clamp keeps bits * 3 within an int for a type such as "EUInt2147483647".
  const int bits = std::clamp(CConversions::ToLong(type.substr(name + 3), 10), 0, 64);
  is_signed_ = !type.starts_with(u"EU");
  // Ten bits make about three digits: 8 bits give 2 + 1 = 3, 16 give 4 + 1 = 5 and 64 give 19 + 1
  // = 20.
  if (!has_format_) digits_ = bits * 3 / 10 + 1;
  if (notation_ == Notation::kFloating) notation_ = Notation::kWhole;
}

// The format is a text such as "%4.2f". A format of another kind changes nothing, nor does a number that it leaves out.
void CNumericControl::ReadFormat(std::u16string_view format) {
  const auto match = QRegularExpression(R"(^%(\d*)(?:\.(\d+))?([fdxX])$)").match(ToQt(format));
  if (!match.hasMatch()) return;
  has_format_ = true;
  const auto letter = match.capturedView(3);
  notation_ = letter == u"f" ? Notation::kFloating : letter == u"d" ? Notation::kWhole : Notation::kHexadecimal;
  // "%4.2f" allows four digits before the point and two after it.
  if (const int digits = match.capturedView(1).toInt(); digits > 0) digits_ = digits;
  if (const int decimals = match.capturedView(2).toInt(); decimals > 0) decimals_ = decimals;
}

void CNumericControl::ReadRange(const XmlNode& data) {
  range_digits_ = 0;
  for (const auto* limit : {u"min", u"max"}) {
    // The sign takes no digit, and a limit that is missing or unreadable counts as 0.
    const double number = std::abs(ToQt(data.Attribute(limit).value_or(u"")).toDouble());
    if (number >= std::numeric_limits<float>::max()) continue;  // the limit of the type, for a value without limits
    const auto digits = notation_ == Notation::kHexadecimal ? QString::number(static_cast<qulonglong>(number), 16)
                                                            : QString::number(std::floor(number), 'f', 0);
    range_digits_ = std::max(range_digits_, static_cast<int>(digits.size()));
  }
}

bool CNumericControl::IsAmbiguous() const {
  if (notation_ != Notation::kFloating) return false;
  const QChar other = QLocale().decimalPoint() == "," ? '.' : ',';
  const auto has_three_digits = [other](const QString& text) {
    return text.contains(QRegularExpression(QString("[%1]\\d{3}(?!\\d)").arg(other)));
  };
  // This reads the field itself, since GetEntry has already turned the commas into points.
  const auto text = GetField()->text().trimmed();
  const bool is_below_one = text.contains(QRegularExpression("^-?0[.,]"));
  // "0,125" cannot mean thousands, and a told value such as "1.125" on a German computer shows how
  // this field writes its numbers.
  return has_three_digits(text) && !is_below_one && !has_three_digits(GetTold());
}

std::u16string CNumericControl::FindEntryError() const {
  // The patterns stand in the order of Notation. Group 1 holds the digits before the point, group
  // 2 those after it and group 3 those of the exponent; a group that a pattern lacks has the
  // length 0.
  const struct {
    const char* pattern;
    UIText otherwise;
  } kNotations[] = {{R"(-?(?=\.?\d)(\d*)(?:\.(\d*))?(?:[eE][-+]?(\d{1,3}))?)", UIText::kNoNumber},
                    {R"(-?(\d+))", UIText::kNoWholeNumber},
                    {R"(([0-9A-Fa-f]{1,8}))", UIText::kNoWholeNumber}};
  const auto& [pattern, otherwise] = kNotations[static_cast<std::size_t>(notation_)];
  const auto entry = ToQt(GetEntry());
  const auto match = QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(entry);
  const auto& texts = GetController().GetTexts();
  if (!match.hasMatch() || (entry.startsWith('-') && !is_signed_)) return texts.GetText(otherwise);
  if (IsAmbiguous()) return texts.GetTextByKey(u"NUMBER_AMBIGUOUS");
  const auto is_longer = [&match](int part, int limit) { return limit > 0 && match.capturedLength(part) > limit; };
  // The range can only widen the limit: "%2d" with a maximum of 255 takes 180.
  const int digits = digits_ > 0 ? std::max(digits_, range_digits_) : 0;
  const int exponent_digits = has_format_ ? 2 : 0;
  if (!is_longer(1, digits) && !is_longer(2, decimals_) && !is_longer(3, exponent_digits)) return {};
  return texts.GetTextByKey(u"VALIDATION_ERROR_NOTMATCH_EDITFORMAT");
}

std::u16string CNumericControl::GetEntry() const {
  auto text = GetField()->text().trimmed();
  if (notation_ == Notation::kFloating) text.replace(',', '.');
  return FromQt(text);
}

std::u16string CNumericControl::GetValue() const {
  const auto entry = GetEntry();
  // An invalid entry is returned as it stands. ToULong gets one to eight hexadecimal digits, as
  // the pattern demands: "fF00" becomes 65280.
  if (notation_ != Notation::kHexadecimal || !FindEntryError().empty()) return entry;
  return CConversions::ToString(CConversions::ToULong(entry, 16));
}

}  // namespace dtm
