/*
 * Converts between UTF-16 and UTF-8. Both directions copy the ASCII start as it is, then take one
 * code point at a time with the matching Next and write it in the other form. Next moves on by at
 * least one unit, so the loops end, and it returns U+FFFD for what is invalid.
 */
#include "platform/Text.h"

#include <algorithm>
#include <cstdint>

namespace dtm {

namespace {

constexpr char32_t kReplacement = 0xFFFD;

// How many characters at the start are ASCII, which both forms write alike. Most texts have no others.
template <typename Char>
std::size_t CountAscii(std::basic_string_view<Char> text) {
  // Works for a signed char too: a byte such as 0xC2 becomes negative, and its upper bits are set.
  const auto is_other = [](Char c) { return (c & ~0x7F) != 0; };
  return static_cast<std::size_t>(std::find_if(text.begin(), text.end(), is_other) - text.begin());
}

// Takes the code point at `index` and moves behind it.
char32_t Next(std::u16string_view text, std::size_t& index) {
  const char16_t unit = text[index++];
  if (unit < 0xD800 || unit > 0xDFFF) return unit;
  const bool has_pair = unit < 0xDC00 && index < text.size() && text[index] >= 0xDC00 && text[index] <= 0xDFFF;
  if (!has_pair) return kReplacement;
  // D83D DD25 gives 0x10000 + 0xF400 + 0x125 = 0x1F525.
  return 0x10000 + ((unit - 0xD800u) << 10) + (text[index++] - 0xDC00u);
}

char32_t Next(std::string_view text, std::size_t& index) {
  const auto first = static_cast<std::uint8_t>(text[index++]);
  if (first < 0x80) return first;
  const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
  // Bytes 80 to BF can't start a character, C0 and C1 could only start forms that are too long,
  // and F5 upwards would exceed 10FFFF.
  if (first < 0xC2 || first > 0xF4) return kReplacement;

  char32_t code = first & (0x3F >> more);
  for (int i = 0; i < more; ++i) {
    // The byte that doesn't fit is not consumed but read anew: E2 82 and then z give U+FFFD and z.
    if (index >= text.size() || (static_cast<std::uint8_t>(text[index]) & 0xC0) != 0x80) return kReplacement;
    code = (code << 6) | (static_cast<std::uint8_t>(text[index++]) & 0x3F);
  }
  // Indexed by the number of following bytes. A smaller code was written in too long a form, such
  // as E0 80 80.
  constexpr char32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
  const bool is_valid = code >= kSmallest[more] && code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF);
  return is_valid ? code : kReplacement;
}

}  // namespace

std::string ToUtf8(std::u16string_view text) {
  const auto plain = CountAscii(text);
  std::string result(text.begin(), text.begin() + plain);
  if (plain == text.size()) return result;
  result.reserve(text.size() + text.size() / 8);
  const auto append = [&result](char32_t byte) { result += static_cast<char>(byte); };
  for (std::size_t i = plain; i < text.size();) {
    const char32_t code = Next(text, i);
    if (code < 0x80) {
      append(code);
    } else if (code < 0x800) {
      append(0xC0 | (code >> 6));
      append(0x80 | (code & 0x3F));
    } else if (code < 0x10000) {
      append(0xE0 | (code >> 12));
      append(0x80 | ((code >> 6) & 0x3F));
      append(0x80 | (code & 0x3F));
    } else {
      append(0xF0 | (code >> 18));
      append(0x80 | ((code >> 12) & 0x3F));
      append(0x80 | ((code >> 6) & 0x3F));
      append(0x80 | (code & 0x3F));
    }
  }
  return result;
}

std::u16string FromUtf8(std::string_view text) {
  const auto plain = CountAscii(text);
  std::u16string result(text.begin(), text.begin() + plain);
  if (plain == text.size()) return result;
  result.reserve(text.size());
  for (std::size_t i = plain; i < text.size();) {
    const char32_t code = Next(text, i);
    if (code < 0x10000) {
      result += static_cast<char16_t>(code);
    } else {
      // 0x1F525 less 0x10000 is 0xF525: its upper bits, 0x3D, give D83D, and its lower ten, 0x125,
      // give DD25.
      result += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
      result += static_cast<char16_t>(0xDC00 + ((code - 0x10000) & 0x3FF));
    }
  }
  return result;
}

}  // namespace dtm
