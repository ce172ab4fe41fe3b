/*
 * Stores numbers as bytes at given offsets of a growing array. The numbers are taken apart in the
 * machine's order, which must be little-endian, and reversed for a big-endian buffer. All of them
 * pass through Read and Write, which check the offset or make room.
 */
#include "foundation/data/BinaryBuffer.h"

#include <algorithm>
#include <array>
#include <bit>
#include <stdexcept>

#include "foundation/text/Conversions.h"

namespace dtm {

std::uint32_t CBinaryBuffer::Read(std::span<std::uint8_t> target, std::uint32_t offset) const {
  if (offset >= bytes_.size()) throw std::runtime_error("Invalid index at CBinaryBuffer::Read");
  const auto count = std::min(target.size(), bytes_.size() - offset);
  std::copy_n(bytes_.begin() + offset, count, target.begin());
  return static_cast<std::uint32_t>(count);
}

void CBinaryBuffer::Write(std::uint32_t offset, std::span<const std::uint8_t> source) {
  // A gap before the offset is filled with zeros: one byte written at 4 into an empty buffer makes
  // it 5 long. Growing may move the bytes, so the source must not lie in this buffer.
  if (offset + source.size() > bytes_.size()) bytes_.resize(offset + source.size());
  std::copy(source.begin(), source.end(), bytes_.begin() + offset);
}

std::uint32_t CBinaryBuffer::ReadUInt(std::uint32_t offset, std::uint32_t width) const {
  std::array<std::uint8_t, 4> bytes = {};
  Read(std::span(bytes).first(width), offset);
  // Only the bytes of the number are turned, and width must not exceed 4: 12 34 becomes 34 12 00
  // 00, which is 0x1234.
  if (order_ == ByteOrder::kBigEndian) std::reverse(bytes.begin(), bytes.begin() + width);
  return std::bit_cast<std::uint32_t>(bytes);
}

void CBinaryBuffer::WriteUInt(std::uint32_t value, std::uint32_t offset, std::uint32_t width) {
  auto bytes = std::bit_cast<std::array<std::uint8_t, 4>>(value);
  if (order_ == ByteOrder::kBigEndian) std::reverse(bytes.begin(), bytes.begin() + width);
  Write(offset, std::span(bytes).first(width));
}

std::int32_t CBinaryBuffer::ReadInt24(std::uint32_t offset) const {
  // Shifting up and back copies the sign bit into the top byte: 0xFFFFFE becomes 0xFFFFFE00 and
  // then -2.
  return static_cast<std::int32_t>(ReadUInt(offset, 3) << 8) >> 8;
}

void CBinaryBuffer::WriteInt24(std::int32_t value, std::uint32_t offset) {
  if (value > 0x7FFFFF || value < -0x800000) throw std::range_error("Value is too large for Int24");
  // The top byte is cut off, which the check above has made harmless: -1 is stored as FF FF FF.
  WriteUInt(static_cast<std::uint32_t>(value), offset, 3);
}

void CBinaryBuffer::WriteUInt24(std::uint32_t value, std::uint32_t offset) {
  if (value > 0xFFFFFF) throw std::range_error("Value is too large for UInt24");
  WriteUInt(value, offset, 3);
}

void CBinaryBuffer::WriteDouble(double value, std::uint32_t offset) {
  auto bytes = std::bit_cast<std::array<std::uint8_t, 8>>(value);
  if (order_ == ByteOrder::kBigEndian) std::reverse(bytes.begin(), bytes.end());
  Write(offset, bytes);
}

std::uint32_t CBinaryBuffer::Allocate(std::uint32_t size) {
  const std::uint32_t offset = GetSize();
  bytes_.resize(offset + size);
  return offset;
}

std::uint32_t CBinaryBuffer::AppendBytes(std::span<const std::uint8_t> source) {
  const std::uint32_t offset = GetSize();
  Write(offset, source);
  // This turns everything from the offset to the end, so each call must append just one value; two
  // at once would also change places.
  if (order_ == ByteOrder::kBigEndian) std::reverse(bytes_.begin() + offset, bytes_.end());
  return offset;
}

std::u16string CBinaryBuffer::ToHexString() const { return CConversions::ByteArrayToString(bytes_); }

void CBinaryBuffer::FromHexString(std::u16string_view text) { bytes_ = CConversions::to_byte_array(text); }

}  // namespace dtm
