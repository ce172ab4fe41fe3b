#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace dtm {

// Texts to numbers and back, strictly and in every locale alike: a text converts only when all of it is a number of the
// wanted kind. Any other text raises std::invalid_argument (nothing to convert) or std::runtime_error (not a number,
// out of range).
class CConversions {
 public:
  // Base 0 lets the text choose: 0x for 16, 0 for 8, else 10. Leading white space is accepted.
  static std::int32_t ToLong(std::u16string_view text, int base);
  static std::uint32_t ToULong(std::u16string_view text, int base);
  static std::uint16_t ToUShort(std::u16string_view text, int base);
  static std::uint8_t ToByte(std::u16string_view text, int base);
  static double ToDouble(std::u16string_view text);
  // "0", "1", "true", "false"; an empty text is false.
  static bool ToBool(std::u16string_view text);

  static std::u16string ToString(bool value) { return value ? u"1" : u"0"; }
  static std::u16string ToString(std::int32_t value);
  static std::u16string ToString(std::uint32_t value);
  // Enough digits to read the same number again.
  static std::u16string ToString(double value);

  // Two upper-case hexadecimal digits a byte, without separators.
  static std::u16string ByteArrayToString(std::span<const std::uint8_t> bytes);
  static std::vector<std::uint8_t> to_byte_array(std::u16string_view text);
};

}  // namespace dtm
