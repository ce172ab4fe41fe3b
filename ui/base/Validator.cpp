#include "ui/base/Validator.h"

#include <charconv>
#include <cmath>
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

constexpr double kTolerance = 0.00001;

// A limit tells its own base: 0x for 16, 0 for 8.
constexpr int kBaseOfText = 0;

template <typename Number>
std::optional<Whole> ParseDecimal(std::u16string_view text) {
  auto digits = ToUtf8(CStringUtilities::Trim(text));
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
  const auto read = [](const XmlNode& node, std::u16string_view name) { return node.Attribute(name).value_or(u""); };
  const auto type = read(validator, u"type");
  const auto min = read(validator, u"min");
  const auto max = read(validator, u"max");

  Kind kind = Kind::kNone;
  if (type == u"numericRange") {
    const bool is_unsigned = read(control, u"valueType").starts_with(u"EUInt");
    kind = read(control, u"editFormat") == u"%b" ? Kind::kBinary : is_unsigned ? Kind::kUnsigned : Kind::kSigned;
  } else if (type == u"numericRange_hex" || type == u"numericRange_Hexa") {
    kind = Kind::kHexadecimal;
  } else if (type == u"numericRange_bin") {
    kind = Kind::kBinary;
  } else if (type == u"numericRange_double") {
    kind = Kind::kFloating;
  }

  const auto limit = [](std::u16string_view text, Whole otherwise, auto parse) {
    return text.empty() ? std::optional(otherwise) : parse(text);
  };
  std::optional<Whole> lowest, highest, step = 0;
  switch (kind) {
    case Kind::kNone:
      return;
    case Kind::kFloating:
      try {
        constexpr auto kInfinity = std::numeric_limits<double>::infinity();
        floating_min_ = min.empty() ? -kInfinity : CConversions::ToDouble(min);
        floating_max_ = max.empty() ? kInfinity : CConversions::ToDouble(max);
        kind_ = kind;
      } catch (const std::exception&) {
        // No range then.
      }
      return;
    case Kind::kSigned:
      lowest = limit(min, std::numeric_limits<std::int64_t>::min(), ParseDecimal<std::int64_t>);
      highest = limit(max, std::numeric_limits<std::int64_t>::max(), ParseDecimal<std::int64_t>);
      step = limit(read(validator, u"step"), 0, ParseDecimal<std::int64_t>);
      break;
    case Kind::kUnsigned:
      lowest = limit(min, 0, ParseDecimal<std::uint64_t>);
      highest = limit(max, std::numeric_limits<std::uint64_t>::max(), ParseDecimal<std::uint64_t>);
      step = limit(read(validator, u"step"), 0, ParseDecimal<std::uint64_t>);
      break;
    case Kind::kHexadecimal:
    case Kind::kBinary: {
      const auto parse = [](std::u16string_view text) { return ParseInBase(text, kBaseOfText); };
      lowest = limit(min, 0, parse);
      highest = limit(max, std::numeric_limits<std::uint32_t>::max(), parse);
      break;
    }
  }
  if (!lowest || !highest || !step) return;
  kind_ = kind;
  min_ = *lowest;
  max_ = *highest;
  step_ = std::max<Whole>(*step, 0);
}

std::u16string CValidator::FindError(std::u16string_view text, const CTextProvider& texts) const {
  if (kind_ == Kind::kNone) return {};
  return kind_ == Kind::kFloating ? FindNumberError(text, texts) : FindWholeNumberError(text, texts);
}

std::u16string CValidator::FindWholeNumberError(std::u16string_view text, const CTextProvider& texts) const {
  const auto number = kind_ == Kind::kSigned     ? ParseDecimal<std::int64_t>(text)
                      : kind_ == Kind::kUnsigned ? ParseDecimal<std::uint64_t>(text)
                                                 : ParseInBase(text, kind_ == Kind::kBinary ? 2 : 16);
  if (!number) return texts.GetText(UIText::kNoWholeNumber);
  if (*number < min_ || *number > max_) return TellRange(texts, Format(min_), Format(max_));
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
  if (number >= floating_min_ - kTolerance && number <= floating_max_ + kTolerance) return {};
  return TellRange(texts, FormatText(u"%g", floating_min_), FormatText(u"%g", floating_max_));
}

}  // namespace dtm
