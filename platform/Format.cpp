#include "platform/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <vector>

#include "platform/Text.h"

namespace dtm {

namespace {

// Patterns come from files, so a width is held to what a screen can show.
constexpr int kMaxWidth = 500;

// An absent precision differs from 0: "%f" writes six decimals, "%.0f" none.
struct Placeholder {
  bool is_left = false;
  bool has_plus = false;
  bool has_blank = false;
  bool has_zeros = false;
  bool has_prefix = false;
  int width = 0;
  std::optional<int> precision;
  char16_t conversion = 0;
};

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }

// Returns 0 when no digit follows, so "%.f" has precision 0. Limiting the number at each digit
// also keeps a long one from overflowing.
int TakeNumber(std::u16string_view pattern, std::size_t& index) {
  int number = 0;
  for (; index < pattern.size() && IsDigit(pattern[index]); ++index) {
    number = std::min(kMaxWidth, number * 10 + (pattern[index] - u'0'));
  }
  return number;
}

// Reads what follows a percent sign and moves behind it.
Placeholder Parse(std::u16string_view pattern, std::size_t& index) {
  Placeholder result;
  // Flags may come in any order. A zero is a flag only here, before the width: "%050d" has the
  // flag and a width of 50.
  for (; index < pattern.size(); ++index) {
    const char16_t c = pattern[index];
    if (c == u'-')
      result.is_left = true;
    else if (c == u'+')
      result.has_plus = true;
    else if (c == u' ')
      result.has_blank = true;
    else if (c == u'0')
      result.has_zeros = true;
    else if (c == u'#')
      result.has_prefix = true;
    else
      break;
  }
  result.width = TakeNumber(pattern, index);
  if (index < pattern.size() && pattern[index] == u'.') result.precision = TakeNumber(pattern, ++index);
  // The l is only skipped, because the argument itself tells whether it is wide.
  if (index < pattern.size() && pattern[index] == u'l') ++index;
  // When the pattern ends too early, the conversion stays 0, which Fill doesn't know, so the text
  // is kept as written.
  if (index < pattern.size()) result.conversion = pattern[index++];
  return result;
}

std::u16string Pad(const Placeholder& placeholder, std::u16string_view sign, std::u16string text, bool zeros) {
  const auto width = static_cast<std::size_t>(placeholder.width);
  const std::size_t length = sign.size() + text.size();
  const std::size_t missing = width > length ? width - length : 0;
  // For -42 and a width of 6, this gives "-42   ", the zeros give "-00042" and the default "
  // -42". The sign is passed apart from the digits so that zeros can go between them.
  if (placeholder.is_left) return std::u16string(sign) + text + std::u16string(missing, u' ');
  if (zeros) return std::u16string(sign) + std::u16string(missing, u'0') + text;
  return std::u16string(missing, u' ') + std::u16string(sign) + text;
}

std::u16string_view Sign(const Placeholder& placeholder, bool is_negative) {
  return is_negative ? u"-" : placeholder.has_plus ? u"+" : placeholder.has_blank ? u" " : u"";
}

std::u16string FormatInteger(const Placeholder& placeholder, std::uint64_t bits, bool is_wide) {
  const bool is_signed = placeholder.conversion == u'd' || placeholder.conversion == u'i';
  const bool is_hex = placeholder.conversion == u'x' || placeholder.conversion == u'X';
  if (!is_wide) {
    // Brings a narrow value to 64 bits by its conversion: 0xFFFFFFFF is -1 for d, but 4294967295
    // for u.
    bits = is_signed ? static_cast<std::uint64_t>(static_cast<std::int32_t>(bits)) : static_cast<std::uint32_t>(bits);
  }
  const bool is_negative = is_signed && static_cast<std::int64_t>(bits) < 0;
  // Negating without a sign also works for the smallest 64-bit number, whose positive value no
  // signed type of that size holds.
  if (is_negative) bits = 0 - bits;

  char buffer[24];
  const auto end = std::to_chars(buffer, buffer + sizeof(buffer), bits, is_hex ? 16 : 10).ptr;
  std::u16string digits(buffer, end);
  if (placeholder.conversion == u'X') {
    for (auto& c : digits) c = c >= u'a' ? static_cast<char16_t>(c - u'a' + u'A') : c;
  }
  // A precision is the least number of digits: "%.3d" writes 7 as "007".
  const auto least = static_cast<std::size_t>(placeholder.precision.value_or(1));
  if (digits.size() < least) digits.insert(0, least - digits.size(), u'0');

  std::u16string_view prefix = is_signed ? Sign(placeholder, is_negative) : u"";
  // The prefix takes the place of the sign, so zeros follow it: "%#06x" writes 255 as "0x00ff".
  // Zero gets no prefix.
  if (placeholder.has_prefix && is_hex && bits != 0) prefix = placeholder.conversion == u'x' ? u"0x" : u"0X";
  // A precision switches the filling with zeros off: "%08.3d" writes 7 as five blanks and "007".
  return Pad(placeholder, prefix, std::move(digits), placeholder.has_zeros && !placeholder.precision);
}

std::u16string FormatDouble(const Placeholder& placeholder, double value) {
  using enum std::chars_format;
  // Capitals come before small letters in the character set, so this finds E and G.
  const bool has_capitals = placeholder.conversion < u'a';
  const int letter = has_capitals ? placeholder.conversion - u'A' + u'a' : placeholder.conversion;
  const auto form = letter == u'f' ? fixed : letter == u'e' ? scientific : general;
  const int precision = placeholder.precision.value_or(6);
  std::vector<char> buffer(static_cast<std::size_t>(320 + precision));  // the largest double has 309 digits
  const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), std::fabs(value), form, precision).ptr;
  std::u16string digits(buffer.data(), end);
  if (has_capitals) {
    for (auto& c : digits) c = c >= u'a' ? static_cast<char16_t>(c - u'a' + u'A') : c;
  }
  // The digits were made from the absolute value. The sign bit also gives -0.0 its minus, which a
  // comparison with zero would miss. Infinity and NaN are filled with blanks, never zeros.
  return Pad(placeholder, Sign(placeholder, std::signbit(value)), std::move(digits),
             placeholder.has_zeros && std::isfinite(value));
}

std::u16string FormatString(const Placeholder& placeholder, std::u16string_view text) {
  // Cuts the text to at most this many UTF-16 units: "%.3s" makes "abc" of "abcdef".
  if (placeholder.precision) text = text.substr(0, static_cast<std::size_t>(*placeholder.precision));
  return Pad(placeholder, {}, std::u16string(text), false);
}

}  // namespace

class Formatter {
 public:
  // Empty when the value is of another kind than the placeholder.
  static std::optional<std::u16string> Fill(const Placeholder& placeholder, const FormatArgument& argument) {
    const auto* integer = std::get_if<FormatArgument::Integer>(&argument.value_);
    switch (placeholder.conversion) {
      case u'd':
      case u'i':
      case u'u':
      case u'x':
      case u'X':
        if (integer) return FormatInteger(placeholder, integer->bits, integer->is_wide);
        break;
      case u'c':
        if (integer) return FormatString(placeholder, std::u16string(1, static_cast<char16_t>(integer->bits)));
        break;
      case u'e':
      case u'E':
      case u'f':
      case u'g':
      case u'G':
        if (const auto* number = std::get_if<double>(&argument.value_)) return FormatDouble(placeholder, *number);
        break;
      case u's':
        if (const auto* text = std::get_if<std::u16string_view>(&argument.value_)) {
          return FormatString(placeholder, *text);
        }
        break;
    }
    return std::nullopt;
  }
};

std::u16string FormatArguments(std::u16string_view pattern, const FormatArgument* arguments, std::size_t count) {
  std::u16string result;
  std::size_t next = 0;
  for (std::size_t index = 0; index < pattern.size();) {
    const std::size_t percent = pattern.find(u'%', index);
    // Without a further percent sign the length is huge, and substr limits it to the rest of the
    // pattern.
    result += pattern.substr(index, percent - index);
    if (percent == std::u16string_view::npos) break;

    index = percent + 1;
    const Placeholder placeholder = Parse(pattern, index);
    // Takes no argument, so the next placeholder still gets its own.
    if (placeholder.conversion == u'%') {
      result += u'%';
      continue;
    }
    // An argument of the wrong kind is used up all the same, so that later ones keep their places:
    // "%d %s" with the texts "a" and "b" gives "%d b". Placeholders beyond the last argument stay
    // as written.
    const auto filled = next < count ? Formatter::Fill(placeholder, arguments[next++]) : std::nullopt;
    result += filled ? *filled : std::u16string(pattern.substr(percent, index - percent));
  }
  return result;
}

}  // namespace dtm
