/*
 * Converts a Guid to its braced upper-case text and back, reading digits of either case, and makes
 * new ones from random numbers.
 */
#include "platform/com/Com.h"

#include <random>

#include "platform/Format.h"

namespace dtm {

namespace {

int HexDigit(char16_t c) {
  if (c >= u'0' && c <= u'9') return c - u'0';
  if (c >= u'a' && c <= u'f') return c - u'a' + 10;
  if (c >= u'A' && c <= u'F') return c - u'A' + 10;
  return -1;
}

}  // namespace

std::u16string ToString(const Guid& guid) {
  auto text = FormatText(u"{%08X-%04X-%04X-", guid.data1, guid.data2, guid.data3);
  for (int i = 0; i < 8; ++i) text += FormatText(i == 2 ? u"-%02X" : u"%02X", guid.data4[i]);
  return text + u"}";
}

bool FromString(std::u16string_view text, Guid& guid) {
  // Braces count only as a pair: a text with just one of them has 37 characters and fails the next
  // test.
  if (text.size() == 38 && text.front() == u'{' && text.back() == u'}') text = text.substr(1, 36);
  if (text.size() != 36) return false;

  std::uint8_t bytes[16] = {};
  int count = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (i == 8 || i == 13 || i == 18 || i == 23) {
      if (text[i] != u'-') return false;
      continue;
    }
    const int digit = HexDigit(text[i]);
    if (digit < 0) return false;
    // The first digit of a pair moves to the upper half when the second arrives: 6 and then D give
    // 0x6D.
    bytes[count / 2] = static_cast<std::uint8_t>(bytes[count / 2] << 4 | digit);
    ++count;
  }
  // Written only after the whole text has passed, so a failure leaves `guid` unchanged.
  guid.data1 = static_cast<std::uint32_t>(bytes[0] << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3]);
  guid.data2 = static_cast<std::uint16_t>(bytes[4] << 8 | bytes[5]);
  guid.data3 = static_cast<std::uint16_t>(bytes[6] << 8 | bytes[7]);
  for (int i = 0; i < 8; ++i) guid.data4[i] = bytes[8 + i];
  return true;
}

Guid CreateGuid() {
  std::random_device random;
  Guid guid{random(), static_cast<std::uint16_t>(random()), static_cast<std::uint16_t>((random() & 0x0FFF) | 0x4000)};
  for (auto& byte : guid.data4) byte = static_cast<std::uint8_t>(random());
  // With the 4 at the top of data3, the leading bits 10 mark a random (version 4) UUID.
  guid.data4[0] = static_cast<std::uint8_t>((guid.data4[0] & 0x3F) | 0x80);
  return guid;
}

}  // namespace dtm
