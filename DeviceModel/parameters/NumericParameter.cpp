/*
 * Converts between the raw number in the image and the text that the user sees, and judges numbers
 * against their limits. Format adds the offset, applies the factor and leaves the layout to
 * FormatNumber; ReadEntry undoes this and then tests the type, the index and the ranges in that
 * order. Ranges are compared with the raw number. CheckValue judges the state after an entry, and
 * first looks for a refused text that the stored bytes don't show.
 */
#include "DeviceModel/parameters/NumericParameter.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// Undoing the scaling can leave a small rounding error, so without this margin a typed limit could
// be refused.
constexpr double kTolerance = 0.00001;

// The whole range of a type.
CNumericRange TypeRange(DataType type) {
  if (type == DataType::kFloat) return {-std::numeric_limits<float>::max(), std::numeric_limits<float>::max()};
  if (type == DataType::kDouble) return {-std::numeric_limits<double>::max(), std::numeric_limits<double>::max()};
  const auto form = GetForm(type);
  const bool is_signed = form.kind == ValueKind::kSigned;
  // Two unsigned bytes give 2^16 - 1 = 65535; two signed bytes give 2^15 - 1 = 32767, and -32768
  // as the minimum.
  const double largest = std::exp2(8 * form.number_size - is_signed) - 1;
  return {is_signed ? -largest - 1 : 0, largest};
}

// The largest numbers stand for a bound that does not limit.
bool IsOpen(double bound) { return std::fabs(bound) >= std::numeric_limits<double>::max(); }

// Up to six digits that count, but at least two decimals.
std::u16string FormatDigits(double value) {
  constexpr int kDigits = 6;
  constexpr std::size_t kDecimals = 2;
  const double size = std::fabs(value);
  if (size == 0) return u"0.00";
  if (size > 1e9 || size < 1e-9) return FormatText(u"%G", value);
  // For 123.4 this gives 3, which leaves 3 decimals; for 0.05 it gives -1, which leaves 7.
  const int before_point = static_cast<int>(std::floor(std::log10(size))) + 1;
  const auto decimals = std::max(kDigits - before_point, static_cast<int>(kDecimals));
  auto text = FormatText(FormatText(u"%%.%df", decimals), value);
  // Trailing zeros go, but two decimals stay: 123.400 becomes 123.40.
  const auto shortest = text.find(u'.') + 1 + kDecimals;
  text.resize(std::max(text.find_last_not_of(u'0') + 1, shortest));
  return text;
}

}  // namespace

std::u16string CNumericParameter::Format(std::span<const std::uint8_t> value) const {
  const double raw = ToNumber(Definition(), value);
  if (std::isnan(raw)) return u"-/-";
  if (std::isinf(raw)) return raw > 0 ? u">>>" : u"<<<";
  return FormatNumber((raw + Attributes().offset) * Attributes().scaling_factor);
}

// The format decides whether the value shows as a floating or as a whole number; capitals count as small letters.
std::u16string CNumericParameter::FormatNumber(double value) const {
  const auto format = CStringUtilities::ToLower(Attributes().display_format);
  const auto asks_for = [&format](std::u16string_view letters) {
    return format.find_first_of(letters, 1) != format.npos;
  };
  // A whole type can come here too: raw 123 with factor 0.1 and the format %.1f shows 12.3, where
  // the whole-number way below would cut it to 12.
  if (!format.empty() && (asks_for(u"f") || (IsFloating() && !asks_for(u"dgiux")))) return FormatText(format, value);
  if (IsFloating() && (format.empty() || asks_for(u"g"))) return FormatDigits(value);
  const bool is_signed = GetForm(GetDataType()).kind == ValueKind::kSigned;
  const auto whole = static_cast<std::int64_t>(value);
  if (format.empty())
    return is_signed ? FormatText(u"%d", whole) : FormatText(u"%u", static_cast<std::uint32_t>(whole));
  return FormatText(format, static_cast<std::int32_t>(whole));
}

// A typed 1e39 is finite as a double but too large for a float, so being finite is not enough.
bool CNumericParameter::FitsType(double raw) const {
  const auto range = TypeRange(GetDataType());
  return raw >= range.minimum && raw <= range.maximum;
}

ParameterEntry CNumericParameter::ReadEntry(std::u16string_view text) const {
  // Remains NaN for a hexadecimal text and when the conversion throws, so these cases end at the
  // same test for a finite number.
  double raw = std::numeric_limits<double>::quiet_NaN();
  try {
    const bool is_hexadecimal = text.find_first_of(u"xX") != text.npos;
    // With offset 10 and factor 0.5, raw 30 shows as 20, and a typed 20 gives 20 / 0.5 - 10 = 30
    // again.
    if (!is_hexadecimal) raw = CConversions::ToDouble(text) / Attributes().scaling_factor - Attributes().offset;
  } catch (const std::exception&) {
  }
  if (!std::isfinite(raw)) return {{}, Translate(u"EDMERROR_INVALID_NUMBER_FORMAT")};

  const double number = IsFloating() ? raw : std::round(raw);
  if (!FitsType(number)) return {{}, GetOutOfRangeText()};
  auto value = ToBytes(Definition(), number);
  if (!GetValueWrapper().IsPossibleIndex(value)) return {{}, Translate(u"ENUMPARAMETER_VALUE_NOT_DEFINED")};
  // The number before rounding counts: with a whole type and a maximum of 100, a raw 100.4 is
  // stored as 100 but still reported.
  if (!IsInRanges(raw)) return {std::move(value), GetOutOfRangeText()};
  return {std::move(value), {}};
}

void CNumericParameter::InitializeValue() {
  if (Attributes().default_value == 0) return;  // the image begins with zeros
  std::u16string ignored;
  // The default takes the way of a typed text, so it is given in the user's scale, and a refusal
  // is remembered although its message is dropped.
  SetFromEngineeringValue(CConversions::ToString(Attributes().default_value), ignored);
}

bool CNumericParameter::CheckValue(std::u16string& message) const {
  // The bytes may still hold the former, valid value, so the refused text is read again for its
  // reason. The answer is false even if that reading finds no problem any more.
  if (const auto* refused = GetRefusedEntry()) {
    message = ReadEntry(*refused).problem.value_or(std::u16string());
    return false;
  }
  const double raw = GetValueWrapper().GetDouble();
  const bool is_number = !std::isnan(raw) && !(GetDataType() == DataType::kFloat && std::isinf(raw));
  if (is_number && IsInRanges(raw)) return IsValueValid(message);
  message = GetOutOfRangeText();
  return false;
}

bool CNumericParameter::IsInRanges(double raw) const {
  for (const auto& range : Attributes().ranges) {
    if (raw >= range.minimum - kTolerance && raw <= range.maximum + kTolerance) return true;
  }
  return Attributes().ranges.empty();
}

bool CNumericParameter::HasOnlyTypeRange() const {
  const auto ranges = Attributes().ranges;
  const auto whole = TypeRange(GetDataType());
  return ranges.size() == 1 && ranges[0].minimum == whole.minimum && ranges[0].maximum == whole.maximum;
}

std::u16string CNumericParameter::FormatLimit(const CNumericRange* range, double CNumericRange::*bound) const {
  if (range && !IsOpen(range->*bound)) return FormatNumber(range->*bound * Attributes().scaling_factor);
  const double limit = TypeRange(GetDataType()).*bound;
  return IsFloating() ? CConversions::ToString(limit) : FormatText(u"%d", static_cast<std::int64_t>(limit));
}

std::u16string CNumericParameter::GetMinText() const {
  return IsIndex() && Attributes().ranges.empty() ? std::u16string()
                                                  : FormatLimit(FirstRange(), &CNumericRange::minimum);
}
std::u16string CNumericParameter::GetMaxText() const {
  return IsIndex() && Attributes().ranges.empty() ? std::u16string()
                                                  : FormatLimit(FirstRange(), &CNumericRange::maximum);
}

std::vector<RangeText> CNumericParameter::GetRangeTexts() const {
  std::vector<RangeText> texts;
  if (IsIndex()) return texts;
  for (const auto& range : Attributes().ranges) {
    // A range that is open at one end only is kept, and its open end shows the limit of the type.
    if (IsOpen(range.minimum) && IsOpen(range.maximum)) continue;
    texts.push_back({FormatLimit(&range, &CNumericRange::minimum), FormatLimit(&range, &CNumericRange::maximum)});
  }
  return texts;
}

std::u16string CNumericParameter::GetOutOfRangeText() const {
  const bool has_limits = !Attributes().ranges.empty() && !HasOnlyTypeRange();
  // A whole type without ranges still names its limits, such as 0 and 255 for one unsigned byte.
  if (IsFloating() && !has_limits) return Translate(u"EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE");
  return FormatText(Translate(u"EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE_FORMATTED"),
                    FormatLimit(FirstRange(), &CNumericRange::minimum),
                    FormatLimit(FirstRange(), &CNumericRange::maximum));
}

}  // namespace dtm
