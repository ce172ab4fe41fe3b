/*
 * Checks the text of an entry against the range in a control's `Validator` element. The
 * constructor settles the kind of number first, then reads the limits, and sets `kind_` last, so a
 * range that can't be read leaves a validator that accepts everything. `FindError` branches on
 * that kind: whole numbers are compared exactly in 128 bits, floating ones as doubles with a small
 * tolerance. A refusal comes back as a text with the limits or the step filled in.
 */
#include "ui/base/Validator.h"

#include <charconv>
#include <limits>
#include <optional>

#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

namespace {

__extension__ using Whole = __int128;

// Absolute, not relative: with a maximum of 1, 1.000005 passes and 1.0001 does not.
constexpr double kTolerance = 0.00001;

// A limit tells its own base: 0x for 16, 0 for 8.
constexpr int kBaseOfText = 0;

std::u16string ReadText(const XmlNode& element, std::u16string_view name) {
  return element.Attribute(name).value_or(u"");
}

// The trimmed text must be a number to its end and fit into `Number`. For an unsigned type
// `from_chars` takes no minus sign, so "-1" is refused instead of wrapping round.
template <typename Number>
std::optional<Whole> ParseDecimal(std::u16string_view text) {
  auto digits = ToUtf8(CStringUtilities::Trim(text));
  // `from_chars` knows no plus sign, so one is dropped. "+-5" keeps its plus and fails; otherwise
  // it would pass as -5.
  if (digits.starts_with('+') && !digits.starts_with("+-")) digits.erase(0, 1);
  Number number;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  if (error != std::errc() || end != digits.data() + digits.size()) return {};
  return number;
}

// Numbers in another base have 32 bits.
std::optional<Whole> ParseInBase(std::u16string_view text, int base) try {
  return CConversions::ToULong(text, base);
} catch (const std::exception&) {
  return {};
}

// `std::to_string` has no overload for 128 bits. Limits and steps are read as numbers of at most
// 64 bits, so the cast chosen by the sign loses nothing.
std::u16string Format(Whole number) {
  return FromUtf8(number < 0 ? std::to_string(static_cast<std::int64_t>(number))
                             : std::to_string(static_cast<std::uint64_t>(number)));
}

std::u16string TellRange(const CTextProvider& texts, std::u16string_view min, std::u16string_view max) {
  const auto pattern = CStringUtilities::Replace(texts.GetText(UIText::kNumberOutOfRange), u"{min}", min);
  return CStringUtilities::Replace(pattern, u"{max}", max);
}

}  // namespace

CValidator::CValidator(const XmlNode& control) {
  const auto validator = control.Select(u"./Validator");
  const auto kind = ReadKind(control, ReadText(validator, u"type"));
  if (kind == Kind::kNone) return;
  const bool has_range = kind == Kind::kFloating ? TakeRange(validator) : TakeWholeRange(validator, kind);
  if (has_range) kind_ = kind;
}

// Plain `numericRange` also looks at the control, where `%b` outranks the value type. Without an
// `EUInt` type the number counts as signed.
CValidator::Kind CValidator::ReadKind(const XmlNode& control, std::u16string_view type) {
  if (type == u"numericRange_hex" || type == u"numericRange_Hexa") return Kind::kHexadecimal;
  if (type == u"numericRange_bin") return Kind::kBinary;
  if (type == u"numericRange_double") return Kind::kFloating;
  if (type != u"numericRange") return Kind::kNone;
  if (ReadText(control, u"editFormat") == u"%b") return Kind::kBinary;
  return ReadText(control, u"valueType").starts_with(u"EUInt") ? Kind::kUnsigned : Kind::kSigned;
}

// A missing limit becomes infinity, which leaves that side open. If the maximum fails after the
// minimum was stored, `kind_` stays `kNone` and the half-read range goes unused.
bool CValidator::TakeRange(const XmlNode& validator) try {
  constexpr auto kInfinity = std::numeric_limits<double>::infinity();
  const auto min = ReadText(validator, u"min");
  const auto max = ReadText(validator, u"max");
  floating_min_ = min.empty() ? -kInfinity : CConversions::ToDouble(min);
  floating_max_ = max.empty() ? kInfinity : CConversions::ToDouble(max);
  return true;
} catch (const std::exception&) {
  return false;
}

bool CValidator::TakeWholeRange(const XmlNode& validator, Kind kind) {
  // A missing attribute gives `otherwise`; one that can't be read gives nothing, which makes the
  // whole range fail.
  const auto read = [&](std::u16string_view name, Whole otherwise) -> std::optional<Whole> {
    const auto text = ReadText(validator, name);
    if (text.empty()) return otherwise;
    if (kind == Kind::kSigned) return ParseDecimal<std::int64_t>(text);
    return kind == Kind::kUnsigned ? ParseDecimal<std::uint64_t>(text) : ParseInBase(text, kBaseOfText);
  };
  const bool is_decimal = kind == Kind::kSigned || kind == Kind::kUnsigned;
  const Whole smallest = kind == Kind::kSigned ? std::numeric_limits<std::int64_t>::min() : 0;
  const Whole largest = kind == Kind::kSigned     ? Whole{std::numeric_limits<std::int64_t>::max()}
                        : kind == Kind::kUnsigned ? Whole{std::numeric_limits<std::uint64_t>::max()}
                                                  : Whole{std::numeric_limits<std::uint32_t>::max()};
  const auto min = read(u"min", smallest);
  const auto max = read(u"max", largest);
  // Hexadecimal and binary ranges ignore a step.
  const auto step = is_decimal ? read(u"step", 0) : 0;
  if (!min || !max || !step) return false;
  min_ = *min;
  max_ = *max;
  // A negative step counts as none: with -3, the entry 7 is accepted.
  step_ = std::max<Whole>(*step, 0);
  return true;
}

std::u16string CValidator::FindError(std::u16string_view text, const CTextProvider& texts) const {
  if (kind_ == Kind::kNone) return {};
  return kind_ == Kind::kFloating ? FindNumberError(text, texts) : FindWholeNumberError(text, texts);
}

std::u16string CValidator::FindWholeNumberError(std::u16string_view text, const CTextProvider& texts) const {
  // Unlike a limit, an entry is read in the base of its kind: "11" in a hexadecimal field is 17
  // and breaks a maximum of 0x10, which the message tells as 16.
  const auto number = kind_ == Kind::kSigned     ? ParseDecimal<std::int64_t>(text)
                      : kind_ == Kind::kUnsigned ? ParseDecimal<std::uint64_t>(text)
                                                 : ParseInBase(text, kind_ == Kind::kBinary ? 2 : 16);
  if (!number) return texts.GetText(UIText::kNoWholeNumber);
  if (*number < min_ || *number > max_) return TellRange(texts, Format(min_), Format(max_));
  // The step counts from 0, not from the minimum: 16 leaves 1 when divided by 5 and is refused.
  // The test for 0 comes first because a division by zero is undefined.
  if (step_ == 0 || *number % step_ == 0) return {};
  return CStringUtilities::Replace(texts.GetText(UIText::kNoMultiple), u"{step}", Format(step_));
}

std::u16string CValidator::FindNumberError(std::u16string_view text, const CTextProvider& texts) const {
  double number = 0;
  try {
    number = CConversions::ToDouble(text);
  } catch (const std::exception&) {
    return texts.GetText(UIText::kNoNumber);
  }
  // The condition names what is accepted, so "nan", which fails both comparisons, is refused.
  if (number >= floating_min_ - kTolerance && number <= floating_max_ + kTolerance) return {};
  return TellRange(texts, FormatText(u"%g", floating_min_), FormatText(u"%g", floating_max_));
}

}  // namespace dtm
