#include "foundation/text/Conversions.h"

#include <cerrno>
#include <cstdlib>
#include <limits>
#include <locale.h>
#include <stdexcept>
#include <utility>

#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

namespace {

[[noreturn]] void ThrowInvalid() { throw std::runtime_error("Input format is not valid"); }
[[noreturn]] void ThrowRange() { throw std::runtime_error("Value is out of range"); }

// Runs a conversion of the C library, which must take the whole text.
template <typename Function>
auto Convert(std::u16string_view text, Function convert) {
  if (text.empty()) throw std::invalid_argument("Input is empty");
  const std::string narrow = ToUtf8(text);
  char* end = nullptr;
  // The C library sets errno on failure but does not clear it on success, so an old ERANGE would
  // look like an overflow.
  errno = 0;
  const auto value = convert(narrow.c_str(), &end);
  // Comparing with the full size also refuses a zero character inside the text, where the C
  // library stops early.
  if (end != narrow.c_str() + narrow.size() || end == narrow.c_str()) ThrowInvalid();
  if (std::exchange(errno, 0) == ERANGE) ThrowRange();
  return value;
}

template <typename Number>
Number ToInteger(std::u16string_view text, int base) {
  // Makes any minus a matter of format and not of range, so even "-0" is refused for unsigned
  // types.
  if (std::is_unsigned_v<Number> && text.find(u'-') != text.npos) ThrowInvalid();
  const long long value = Convert(text, [base](const char* from, char** end) { return std::strtoll(from, end, base); });
  // A long long holds the limits of all types used here, so 4294967296 is read correctly and then
  // refused as a 32-bit number.
  if (value < std::numeric_limits<Number>::min() || value > std::numeric_limits<Number>::max()) ThrowRange();
  return static_cast<Number>(value);
}

int HexDigit(char16_t c) {
  if (c >= u'0' && c <= u'9') return c - u'0';
  if (c >= u'A' && c <= u'F') return c - u'A' + 10;
  if (c >= u'a' && c <= u'f') return c - u'a' + 10;
  ThrowInvalid();
}

}  // namespace

std::int32_t CConversions::ToLong(std::u16string_view text, int base) { return ToInteger<std::int32_t>(text, base); }
std::uint32_t CConversions::ToULong(std::u16string_view text, int base) { return ToInteger<std::uint32_t>(text, base); }
std::uint16_t CConversions::ToUShort(std::u16string_view text, int base) {
  return ToInteger<std::uint16_t>(text, base);
}
std::uint8_t CConversions::ToByte(std::u16string_view text, int base) { return ToInteger<std::uint8_t>(text, base); }

double CConversions::ToDouble(std::u16string_view text) {
  // Made once; the decimal point stays a dot whatever locale the process has set.
  static const locale_t kPlain = newlocale(LC_ALL_MASK, "C", nullptr);
  return Convert(text, [](const char* from, char** end) { return strtod_l(from, end, kPlain); });
}

bool CConversions::ToBool(std::u16string_view text) {
  if (text == u"1" || text == u"true") return true;
  if (text == u"0" || text == u"false" || text.empty()) return false;
  ThrowInvalid();
}

std::u16string CConversions::ToString(std::int32_t value) { return FormatText(u"%d", value); }
std::u16string CConversions::ToString(std::uint32_t value) { return FormatText(u"%u", value); }
std::u16string CConversions::ToString(double value) { return FormatText(u"%.18g", value); }

std::u16string CConversions::ByteArrayToString(std::span<const std::uint8_t> bytes) {
  constexpr char16_t kDigits[] = u"0123456789ABCDEF";
  std::u16string text;
  text.reserve(bytes.size() * 2);
  for (const auto byte : bytes) {
    text += kDigits[byte >> 4];
    text += kDigits[byte & 15];
  }
  return text;
}

std::vector<std::uint8_t> CConversions::to_byte_array(std::u16string_view text) {
  if (text.size() % 2 != 0) throw std::invalid_argument("Invalid argument at CConversions::to_byte_array");
  std::vector<std::uint8_t> bytes(text.size() / 2);
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    // "Ab" gives 10 << 4 | 11 = 171.
    bytes[i] = static_cast<std::uint8_t>(HexDigit(text[2 * i]) << 4 | HexDigit(text[2 * i + 1]));
  }
  return bytes;
}

}  // namespace dtm
