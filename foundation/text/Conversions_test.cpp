/*
 * Pins down what the conversions accept and, for refused texts, the exact message, so a change of
 * wording fails here too. Many accepted values are the last that fit their type, and the refused
 * ones include the next number beyond. All refusals share one table of a call, its text and the
 * reason expected.
 */
#include "foundation/text/Conversions.h"

#include <functional>
#include <gtest/gtest.h>
#include <stdexcept>

#include "platform/Text.h"

namespace dtm {

TEST(Conversions, ReadsWholeNumbers) {
  // Written as a difference because 2147483648 does not fit an int, even with a minus before it.
  EXPECT_EQ(CConversions::ToLong(u" -2147483648", 10), -2147483647 - 1);
  EXPECT_EQ(CConversions::ToULong(u"4294967295", 10), 4294967295u);
  EXPECT_EQ(CConversions::ToULong(u"0x1F", 16), 31u);
  EXPECT_EQ(CConversions::ToULong(u"0x1F", 0), 31u);
  EXPECT_EQ(CConversions::ToUShort(u"65535", 10), 65535);
  EXPECT_EQ(CConversions::ToByte(u"255", 10), 255);
  EXPECT_EQ(CConversions::ToDouble(u"-1.5e3"), -1500.0);
  EXPECT_TRUE(CConversions::ToBool(u"true"));
  EXPECT_FALSE(CConversions::ToBool(u""));
}

TEST(Conversions, RefusesWithItsReason) {
  using Text = std::u16string_view;
  const auto to_long = [](Text text) { CConversions::ToLong(text, 10); };
  const auto to_ulong = [](Text text) { CConversions::ToULong(text, 10); };
  // The explicit length 3 keeps the zero character in the text; without it, the view would end
  // after 12 and be accepted. 2147483648 fails only the 32-bit limit, while the row of twenty
  // nines already overflows in the C library.
  const std::tuple<std::function<void(Text)>, Text, const char*> cases[] = {
      {to_long, u"", "Input is empty"},
      {to_long, u"12 ", "Input format is not valid"},
      {to_long, u"12abc", "Input format is not valid"},
      {to_long, u" ", "Input format is not valid"},
      {to_long, Text(u"12\0", 3), "Input format is not valid"},
      {to_long, u"2147483648", "Value is out of range"},
      {to_long, u"99999999999999999999", "Value is out of range"},
      {to_ulong, u"-1", "Input format is not valid"},
      {to_ulong, u" -1", "Input format is not valid"},
      {to_ulong, u"-99999999999999999999", "Input format is not valid"},
      {to_ulong, u"0x1F", "Input format is not valid"},
      {to_ulong, u"4294967296", "Value is out of range"},
      {[](Text text) { CConversions::ToByte(text, 10); }, u"256", "Value is out of range"},
      {[](Text text) { CConversions::ToUShort(text, 10); }, u"65536", "Value is out of range"},
      {[](Text text) { CConversions::ToDouble(text); }, u"1e400", "Value is out of range"},
      {[](Text text) { CConversions::ToDouble(text); }, u"1,5", "Input format is not valid"},
      {[](Text text) { CConversions::ToBool(text); }, u"TRUE", "Input format is not valid"},
      {[](Text text) { CConversions::to_byte_array(text); }, u"0G", "Input format is not valid"},
      {[](Text text) { CConversions::to_byte_array(text); }, u" 1", "Input format is not valid"},
      {[](Text text) { CConversions::to_byte_array(text); }, u"ABC", "Invalid argument at CConversions::to_byte_array"},
  };
  for (const auto& [convert, text, reason] : cases) {
    try {
      convert(text);
      // Reached only when nothing was thrown; the remaining cases still run.
      ADD_FAILURE() << "accepted: " << ToUtf8(text);
    } catch (const std::exception& error) {
      EXPECT_STREQ(error.what(), reason) << ToUtf8(text);
    }
  }
}

TEST(Conversions, WritesNumbersAndBytes) {
  // Eighteen digits show that the nearest double to 0.1 is slightly greater.
  EXPECT_EQ(CConversions::ToString(0.1), u"0.100000000000000006");
  EXPECT_EQ(CConversions::ToString(-5), u"-5");
  EXPECT_EQ(CConversions::ToString(4294967295u), u"4294967295");
  EXPECT_EQ(CConversions::ByteArrayToString(std::vector<std::uint8_t>{0x00, 0xAB, 0x0F}), u"00AB0F");
  // Reading takes both cases of letters, writing gives capitals.
  EXPECT_EQ(CConversions::to_byte_array(u"00ab0F"), (std::vector<std::uint8_t>{0x00, 0xAB, 0x0F}));
}

}  // namespace dtm
