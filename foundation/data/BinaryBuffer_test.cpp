/*
 * These tests pin down the byte layout of a buffer in both byte orders. They write numbers at
 * chosen positions and compare the buffer's hex text, or load hex text and read from it. They also
 * fix the limits: a value too wide for 24 bits changes nothing, and a read near the end gives what
 * is left.
 */
#include "foundation/data/BinaryBuffer.h"

#include <gtest/gtest.h>
#include <stdexcept>

namespace dtm {

TEST(BinaryBuffer, StoresNumbersInItsByteOrder) {
  CBinaryBuffer little;
  little.WriteUInt(258, 0, 4);
  little.WriteInt24(-2, 4);
  little.WriteUInt(0x1234, 7, 2);
  // 258 is 0x0102, so its low byte 02 comes first; -2 takes three bytes as FEFFFF.
  EXPECT_EQ(little.ToHexString(), u"02010000FEFFFF3412");

  CBinaryBuffer big(ByteOrder::kBigEndian);
  big.WriteUInt(258, 0, 4);
  big.WriteInt24(-0x800000, 4);
  big.WriteDouble(1.0, 7);
  EXPECT_EQ(big.ToHexString(), u"000001028000003FF0000000000000");
  EXPECT_EQ(big.ReadInt24(4), -0x800000);
  EXPECT_EQ(big.ReadUInt(4, 3), 0x800000u);
}

TEST(BinaryBuffer, RefusesWhat24BitsCanNotHold) {
  CBinaryBuffer buffer;
  for (const std::int32_t value : {0x800000, -0x800001}) {
    EXPECT_THROW(buffer.WriteInt24(value, 0), std::range_error) << value;
  }
  EXPECT_THROW(buffer.WriteUInt24(0x1000000, 0), std::range_error);
  EXPECT_EQ(buffer.GetSize(), 0u);
}

TEST(BinaryBuffer, ReadsOnlyWhatIsThere) {
  CBinaryBuffer buffer;
  buffer.FromHexString(u"010203");
  std::uint8_t bytes[4] = {};
  EXPECT_EQ(buffer.Read(bytes, 1), 2u);
  // One byte is left at position 2, so the result is 3 although four bytes were asked for.
  EXPECT_EQ(buffer.ReadUInt(2, 4), 3u);
  EXPECT_THROW(buffer.Read(bytes, 3), std::runtime_error);
}

TEST(BinaryBuffer, AppendsOneValueInItsByteOrder) {
  const std::uint8_t bytes[] = {1, 2, 3};
  CBinaryBuffer big(ByteOrder::kBigEndian);
  EXPECT_EQ(big.Allocate(1), 0u);
  EXPECT_EQ(big.AppendBytes(bytes), 1u);
  // The three bytes count as one value with its lowest byte first, so big-endian order stores them
  // reversed behind the allocated zero.
  EXPECT_EQ(big.ToHexString(), u"00030201");
}

}  // namespace dtm
