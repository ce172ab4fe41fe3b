#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace dtm {

enum class ByteOrder : std::uint8_t { kLittleEndian, kBigEndian };

// A growing array of bytes that stores numbers in its own byte order. A write grows the buffer as far as needed. A read
// that begins behind the end raises std::runtime_error.
class CBinaryBuffer {
 public:
  explicit CBinaryBuffer(ByteOrder order = ByteOrder::kLittleEndian) : order_(order) {}

  std::uint32_t GetSize() const { return static_cast<std::uint32_t>(bytes_.size()); }
  const std::uint8_t* GetData() const { return bytes_.data(); }
  std::span<const std::uint8_t> GetBytes() const { return bytes_; }
  bool operator==(const CBinaryBuffer& other) const { return bytes_ == other.bytes_; }

  // Copies up to `target.size()` bytes, fewer at the end of the buffer, and returns their number.
  std::uint32_t Read(std::span<std::uint8_t> target, std::uint32_t offset) const;
  void Write(std::uint32_t offset, std::span<const std::uint8_t> source);

  // Whole numbers of 1 to 4 bytes. Bytes missing at the end of the buffer count as 0.
  std::uint32_t ReadUInt(std::uint32_t offset, std::uint32_t width) const;
  void WriteUInt(std::uint32_t value, std::uint32_t offset, std::uint32_t width);

  std::int32_t ReadInt24(std::uint32_t offset) const;
  // Raise std::range_error for a value that 24 bits can't hold.
  void WriteInt24(std::int32_t value, std::uint32_t offset);
  void WriteUInt24(std::uint32_t value, std::uint32_t offset);

  void WriteDouble(double value, std::uint32_t offset);

  // Appends zero bytes and returns where they begin.
  std::uint32_t Allocate(std::uint32_t size);
  // Appends the bytes of one value, in reverse order when the buffer is big-endian. Returns where they begin.
  std::uint32_t AppendBytes(std::span<const std::uint8_t> source);

  std::u16string ToHexString() const;
  void FromHexString(std::u16string_view text);

 private:
  std::vector<std::uint8_t> bytes_;
  ByteOrder order_;
};

}  // namespace dtm
