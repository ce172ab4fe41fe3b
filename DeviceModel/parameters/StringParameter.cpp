#include "DeviceModel/parameters/StringParameter.h"

#include <algorithm>
#include <stdexcept>

#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

namespace {

using Bytes = std::vector<std::uint8_t>;

// Puts four characters into three bytes: the lowest six bits of each character.
Bytes PackPackedAscii(std::u16string_view text) {
  Bytes bytes;
  for (std::size_t i = 0; i < text.size(); i += 4) {
    std::uint32_t group = 0;
    for (std::size_t c = i; c < i + 4; ++c) group = group << 6 | (text[c] & 0x3F);
    for (const int shift : {16, 8, 0}) bytes.push_back(static_cast<std::uint8_t>(group >> shift));
  }
  return bytes;
}

std::u16string UnpackPackedAscii(Bytes bytes) {
  if (std::all_of(bytes.begin(), bytes.end(), [](auto byte) { return byte == 0; }))
    std::fill(bytes.begin(), bytes.end(), 0xFF);
  std::u16string text;
  for (std::size_t i = 0; i < bytes.size(); i += 3) {
    const auto group = static_cast<std::uint32_t>(bytes[i] << 16 | bytes[i + 1] << 8 | bytes[i + 2]);
    for (const int shift : {18, 12, 6, 0}) {
      const auto code = static_cast<char16_t>(group >> shift & 0x3F);
      text += static_cast<char16_t>(code < 0x20 ? code + 0x40 : code);
    }
  }
  return std::u16string(CStringUtilities::TrimRight(text));
}

std::u16string ReadAscii(const Bytes& bytes) {
  std::u16string text;
  for (const auto byte : bytes) {
    if (byte == 0) break;
    if (byte != 0xFF) text += byte;
  }
  return std::u16string(CStringUtilities::TrimRight(text));
}

Bytes PackBits(std::u16string_view text) {
  Bytes bytes(text.size() / 8);
  for (std::size_t i = 0; i < bytes.size() * 8; ++i) {
    if (text[i] == u'1') bytes[i / 8] = static_cast<std::uint8_t>(bytes[i / 8] | 0x80 >> i % 8);
  }
  return bytes;
}

std::u16string UnpackBits(const Bytes& bytes) {
  std::u16string text;
  for (const auto byte : bytes) {
    for (int bit = 7; bit >= 0; --bit) text += byte >> bit & 1 ? u'1' : u'0';
  }
  return text;
}

std::u16string ToText(DataType type, const Bytes& bytes) {
  switch (type) {
    case DataType::kPackedAscii:
      return UnpackPackedAscii(bytes);
    case DataType::kAscii:
      return ReadAscii(bytes);
    case DataType::kBitString:
      return UnpackBits(bytes);
    default:
      return CConversions::ByteArrayToString(bytes);
  }
}

Bytes ToBytes(DataType type, std::u16string text, std::size_t length) {
  switch (type) {
    case DataType::kPackedAscii:
      text.resize(length, u' ');
      return PackPackedAscii(text);
    case DataType::kAscii:
      text.resize(length, u'\0');
      return Bytes(text.begin(), text.end());
    case DataType::kBitString:
      return PackBits(text);
    default:
      return CConversions::to_byte_array(text);
  }
}

// Changes only the letters that the device knows: "ı" does not become "I".
std::u16string ToCapitals(std::u16string_view text) {
  std::u16string capitals(text);
  for (auto& c : capitals) {
    if (c >= u'a' && c <= u'z') c = static_cast<char16_t>(c - u'a' + u'A');
  }
  return capitals;
}

// The characters that a kind of text accepts, and the key of the message for a text with other characters.
struct Rule {
  bool has_fixed_length;
  bool (*accepts)(char16_t);
  const char16_t* message;
};

Rule RuleOf(DataType type) {
  switch (type) {
    case DataType::kPackedAscii:
      return {false, [](char16_t c) { return c >= 0x20 && c <= 0x5F; }, u"EDMERROR_INVALID_PACKED_ASCII_STRING"};
    case DataType::kAscii:
      return {false, [](char16_t c) { return c <= 0xFF; }, u"EDMERROR_INVALID_ASCII_STRING"};
    case DataType::kBitString:
      return {true, [](char16_t c) { return c == u'0' || c == u'1'; }, u"EDMERROR_INVALID_BIT_STRING_FORMAT"};
    default:
      return {true, [](char16_t c) { return (c >= u'0' && c <= u'9') || (c >= u'A' && c <= u'F'); },
              u"FF_OCTET_PARAMETER_INVALID_FORMAT"};
  }
}

}  // namespace

CStringParameter::CStringParameter(CVirtualMemory& image, const ParameterDefinition& definition)
    : CPrimitiveParameter(image, definition) {
  if (definition.type == DataType::kPackedAscii && definition.extent % 4 != 0) {
    throw std::range_error(ToUtf8(Translate(u"EDMERROR_INVALID_PACKED_ASCII_STRING_LENGTH")));
  }
  if (definition.type == DataType::kOctetString) SetConstantUnit(u"hex");
}

std::u16string CStringParameter::Format(std::span<const std::uint8_t> value) const {
  return ToText(GetDataType(), {value.begin(), value.end()});
}

ParameterEntry CStringParameter::ReadEntry(std::u16string_view text) const {
  const auto type = GetDataType();
  const bool has_capitals = type == DataType::kPackedAscii || type == DataType::kOctetString;
  const auto entry = has_capitals ? ToCapitals(text) : std::u16string(text);

  const auto rule = RuleOf(type);
  const std::size_t length = type == DataType::kOctetString ? 2 * GetExtent() : GetExtent();
  if (entry.size() > length || (rule.has_fixed_length && entry.size() != length)) {
    return {{}, FormatText(Translate(u"EDMERROR_ENGINEERING_VALUE_STRING_LENGTH_EXCEEDED"), GetExtent())};
  }
  if (!std::all_of(entry.begin(), entry.end(), rule.accepts)) return {{}, Translate(rule.message)};

  const auto shown = CStringUtilities::TrimRight(entry);
  const auto present = GetValueWrapper().GetBytes();
  Bytes value(present.begin(), present.end());
  // An entry that shows the same text changes nothing. But when the value is not current, its bytes may come from
  // another device.
  if (!IsUpToDate() || ToText(type, value) != shown) value = ToBytes(type, std::u16string(shown), length);
  if (ToText(type, value) != shown) return {{}, Translate(rule.message)};
  return {std::move(value), {}};
}

}  // namespace dtm
