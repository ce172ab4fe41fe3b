/*
 * Converts between numbers and the little-endian bytes that stand for them in an image. A typed
 * call looks up the Encoding of the parameter's type, checks its own access bit against that row,
 * and passes the number as a double through ToNumber or ToBytes. Typed writes end in WriteBytes,
 * which stores into the edited buffer and then tells the image; WriteRaw, Commit and Revert change
 * the buffers without telling it. Outside an edit session the edited and the committed buffer are
 * one and the same.
 */
#include "DeviceModel/parameters/ValueWrapper.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <span>
#include <stdexcept>

#include "DeviceModel/parameters/GroupParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "foundation/LanguageSupport.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// The types in which a value can be read or written.
enum Access : std::uint8_t {
  kInt8 = 1,
  kInt16 = 2,
  kInt32 = 4,
  kUInt8 = 8,
  kUInt16 = 16,
  kUInt32 = 32,
  kFloat = 64,
  kDouble = 128,
};

// A row of the tables below. The getters and setters are Access bits joined by or; a type whose
// bit is absent makes Get or Set throw.
struct Encoding {
  std::uint8_t bytes;
  bool is_signed;
  bool is_floating;
  std::uint8_t getters;
  std::uint8_t setters;
};

// The getters are types that can hold the whole range of the value, except kInt8 on one unsigned
// byte, which wraps round above 127. The setters may be wider than the value, as Set checks the
// range itself.
constexpr Encoding kUnsigned[] = {
    {1, false, false, kInt8 | kUInt8 | kInt32 | kUInt16 | kUInt32 | kDouble, kUInt8 | kInt8 | kUInt32},
    {2, false, false, kUInt16 | kUInt32 | kDouble, kUInt16 | kUInt8 | kInt8 | kUInt32},
    {3, false, false, kUInt32 | kDouble, kUInt8 | kUInt16 | kInt8 | kUInt32},
    {4, false, false, kUInt32 | kDouble, kUInt32 | kUInt8 | kUInt16 | kInt8},
};
constexpr Encoding kSigned[] = {
    {1, true, false, kInt8 | kInt16 | kInt32 | kDouble, kInt8 | kInt32},
    {2, true, false, kInt16 | kInt32 | kDouble, kInt16 | kInt8 | kUInt8 | kInt32},
    {3, true, false, kInt32 | kDouble, kInt8 | kInt16 | kInt32},
    {4, true, false, kInt32 | kDouble, kInt32 | kInt8 | kInt16 | kUInt8 | kUInt16},
};
constexpr Encoding kFloating[] = {
    {4, true, true, kFloat | kDouble, kFloat | kInt8 | kInt16 | kUInt8},
    {8, true, true, kDouble, kDouble | kFloat | kInt8 | kInt16 | kUInt8},
};

// How a number stands in the bytes; null for texts, dates and times.
const Encoding* FindEncoding(DataType type) {
  const auto form = GetForm(type);
  // Kinds that are neither signed nor floating, an index among them, keep the unsigned rows.
  std::span<const Encoding> encodings = kUnsigned;
  if (form.kind == ValueKind::kSigned) encodings = kSigned;
  if (form.kind == ValueKind::kFloating) encodings = kFloating;
  const auto found = std::ranges::find(encodings, form.number_size, &Encoding::bytes);
  return found == encodings.end() ? nullptr : &*found;
}

std::uint64_t ToBits(const Encoding& encoding, double number) {
  // The detour over a signed integer turns a negative number into two's complement: -2 ends in the
  // bytes FE FF, of which ToBytes takes as many as the value has. A fraction is cut off.
  if (!encoding.is_floating) return static_cast<std::uint64_t>(static_cast<std::int64_t>(number));
  if (encoding.bytes == 8) return std::bit_cast<std::uint64_t>(number);
  return std::bit_cast<std::uint32_t>(static_cast<float>(number));
}

}  // namespace

std::uint32_t GetValueSize(const ParameterDefinition& definition) {
  switch (definition.type) {
    case DataType::kPackedAscii:
      // Four packed characters share three bytes, so 8 characters take 8 / 4 * 3 = 6 bytes.
      return definition.extent / 4 * 3;
    case DataType::kAscii:
    case DataType::kOctetString:
      return definition.extent;
    case DataType::kBitString:
      return definition.extent / 8;
    case DataType::kDate:
      return 3;
    case DataType::kTime:
      return 6;
    default:
      // Relies on the cases above to catch the types without an encoding, for which FindEncoding
      // returns null.
      return FindEncoding(definition.type)->bytes;
  }
}

std::vector<std::uint8_t> ToBytes(const ParameterDefinition& definition, double number) {
  const auto& encoding = *FindEncoding(definition.type);
  auto bits = ToBits(encoding, number);
  std::vector<std::uint8_t> bytes(encoding.bytes);
  // Lowest byte first: 258 in two bytes becomes 02 01.
  for (auto& byte : bytes) {
    byte = static_cast<std::uint8_t>(bits);
    bits >>= 8;
  }
  return bytes;
}

// Inverse of ToBytes. The type must have an encoding, and the span at least as many bytes as that
// encoding.
double ToNumber(const ParameterDefinition& definition, std::span<const std::uint8_t> bytes) {
  const auto& encoding = *FindEncoding(definition.type);
  std::uint64_t bits = 0;
  for (std::size_t i = encoding.bytes; i-- > 0;) bits = bits << 8 | bytes[i];
  if (encoding.bytes == 8) return std::bit_cast<double>(bits);
  const auto half = static_cast<std::uint32_t>(bits);
  if (encoding.is_floating) return std::bit_cast<float>(half);
  // Shifting up and back down copies the sign bit into the unused high bits. For three bytes FF FF
  // FF the shift is 8: 0x00FFFFFF becomes 0xFFFFFF00, and shifted back as a signed number it is
  // -1.
  const int unused = 32 - 8 * encoding.bytes;
  return encoding.is_signed ? static_cast<double>(static_cast<std::int32_t>(half << unused) >> unused) : half;
}

template <typename Number>
Number CValueWrapper::Get(std::uint8_t access) const {
  const auto* encoding = FindEncoding(definition_.type);
  if (!encoding || !(encoding->getters & access)) throw std::exception();
  const double value = ToNumber(definition_, GetBytes());
  // An unsigned byte may hold 200, and converting that double straight to int8 would be undefined.
  // By way of int32 it wraps to -56.
  if constexpr (std::is_same_v<Number, std::int8_t>)
    return static_cast<std::int8_t>(static_cast<std::int32_t>(value));
  else
    return static_cast<Number>(value);
}

template <typename Number>
void CValueWrapper::Set(Number value, std::uint8_t access) {
  const auto* encoding = FindEncoding(definition_.type);
  if (!encoding || !(encoding->setters & access)) throw std::exception();

  if (!encoding->is_floating) {
    const int bits = 8 * encoding->bytes;
    // For two signed bytes this gives 32767 and -32768, for one unsigned byte 255 and 0.
    const double largest = std::exp2(encoding->is_signed ? bits - 1 : bits) - 1;
    const double smallest = encoding->is_signed ? -largest - 1 : 0;
    const bool is_small = encoding->is_signed && encoding->bytes < 3;
    // These two returns drop the number silently and must stand before the throw. What is left to
    // throw is an unsigned value that is too large, such as 300 for one byte, or a number outside
    // three signed bytes.
    if (value < smallest && (is_small || !encoding->is_signed)) return;
    if (value > largest && is_small) return;
    if (value < smallest || value > largest) {
      throw std::range_error(encoding->is_signed ? "Int32 used for Int24Parameters is bigger than INT24_MAX"
                                                 : ToUtf8(Translate(u"EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE")));
    }
  }
  const auto bytes = ToBytes(definition_, static_cast<double>(value));
  // Checked before the write, so a refused index leaves the image as it was.
  if (!IsPossibleIndex(bytes)) throw std::range_error("The index selects nothing");
  WriteBytes(bytes);
}

std::int8_t CValueWrapper::GetInt8() const { return Get<std::int8_t>(kInt8); }
std::int16_t CValueWrapper::GetInt16() const { return Get<std::int16_t>(kInt16); }
std::int32_t CValueWrapper::GetInt32() const { return Get<std::int32_t>(kInt32); }
std::uint8_t CValueWrapper::GetUInt8() const { return Get<std::uint8_t>(kUInt8); }
std::uint16_t CValueWrapper::GetUInt16() const { return Get<std::uint16_t>(kUInt16); }
std::uint32_t CValueWrapper::GetUInt32() const { return Get<std::uint32_t>(kUInt32); }
float CValueWrapper::GetFloat() const { return Get<float>(kFloat); }
double CValueWrapper::GetDouble() const { return Get<double>(kDouble); }

void CValueWrapper::SetInt8(std::int8_t value) { Set(value, kInt8); }
void CValueWrapper::SetInt16(std::int16_t value) { Set(value, kInt16); }
void CValueWrapper::SetInt32(std::int32_t value) { Set(value, kInt32); }
void CValueWrapper::SetUInt8(std::uint8_t value) { Set(value, kUInt8); }
void CValueWrapper::SetUInt16(std::uint16_t value) { Set(value, kUInt16); }
void CValueWrapper::SetUInt32(std::uint32_t value) { Set(value, kUInt32); }
void CValueWrapper::SetFloat(float value) { Set(value, kFloat); }
void CValueWrapper::SetDouble(double value) { Set(value, kDouble); }

bool CValueWrapper::IsPossibleIndex(std::span<const std::uint8_t> bytes) const {
  if (GetForm(definition_.type).kind != ValueKind::kIndex) return true;
  // For an index, extent holds the id of its array, not a length. The cast gives null both for an
  // unknown id and for a parameter that is no group.
  const auto* array = dynamic_cast<const CGroupParameter*>(image_.FindParameter(definition_.extent));
  if (!array) return true;
  const auto index = static_cast<std::uint32_t>(ToNumber(definition_, bytes));
  // The index is compared with the keys of the members, not with their positions, so keys may have
  // gaps.
  return std::ranges::find(array->GetMembers(), index, &MemberDefinition::key) != array->GetMembers().end();
}

void CValueWrapper::RepairIndex() {
  const auto bytes = GetBytes();
  if (!IsPossibleIndex(bytes)) WriteBytes(std::vector<std::uint8_t>(bytes.size()));
}

std::span<const std::uint8_t> CValueWrapper::GetBytes() const {
  return image_.GetBuffer(true).GetBytes().subspan(offset_, GetSize());
}

void CValueWrapper::WriteBytes(std::span<const std::uint8_t> bytes) {
  // A missing value may hold the very bytes that are entered, such as 0 over 0. It must still be
  // stored and told, or it would stay missing.
  if (std::ranges::equal(bytes, GetBytes()) && !image_.IsMissing(definition_.id)) return;
  image_.GetBuffer(true).Write(offset_, bytes);
  image_.NotifyValueEdited(definition_.id);
}

std::span<const std::uint8_t> CValueWrapper::GetRawBytes() const {
  return image_.GetBuffer(false).GetBytes().subspan(offset_, GetSize());
}

void CValueWrapper::WriteRaw(std::span<const std::uint8_t> bytes) {
  // Needs at least GetSize() bytes and ignores the rest. Writing both buffers keeps the value from
  // looking edited afterwards.
  image_.GetBuffer(true).Write(offset_, bytes.first(GetSize()));
  image_.GetBuffer(false).Write(offset_, bytes.first(GetSize()));
}

bool CValueWrapper::IsUnmodified() const { return std::ranges::equal(GetRawBytes(), GetBytes()); }

void CValueWrapper::Commit() { image_.GetBuffer(false).Write(offset_, GetBytes()); }

void CValueWrapper::Revert() { image_.GetBuffer(true).Write(offset_, GetRawBytes()); }

}  // namespace dtm
