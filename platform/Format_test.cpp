/*
 * Checks FormatText in two steps: what each kind of placeholder writes, and what stays in the text
 * when a placeholder can't be filled.
 */
#include "platform/Format.h"

#include <gtest/gtest.h>
#include <limits>

#include "platform/Text.h"

namespace dtm {

TEST(Format, FillsPlaceholdersLikeAPattern) {
  EXPECT_EQ(FormatText(u"%s: %d of %u%%", u"Sensor", -5, 4294967295u), u"Sensor: -5 of 4294967295%");
  EXPECT_EQ(FormatText(u"%04d-%02d-%02d|%5d|%-5d|%+d", 2026, 1, 2, 7, 7, 7), u"2026-01-02|    7|7    |+7");
  EXPECT_EQ(FormatText(u"%08X %x %#x", 0xBEEF, 0xBEEF, 16), u"0000BEEF beef 0x10");
  // 1.005 is stored slightly below its decimal value, so two digits give 1.00; 2.25 is exact, and
  // the tie goes to the even digit, 2.2.
  EXPECT_EQ(FormatText(u"%.2f %4.1f %07.2f %g %G", 1.005, 2.25, -3.14159, 0.0001, 1e10),
            u"1.00  2.2 -003.14 0.0001 1E+10");
  EXPECT_EQ(FormatText(u"%e %.1E", 1500.0, -0.00025), u"1.500000e+03 -2.5E-04");
  EXPECT_EQ(FormatText(u"%.3s %c", u"abcdef", u'x'), u"abc x");
  EXPECT_EQ(FormatText(u"%d %u %lu", 4294967295u, -1, -1), u"-1 4294967295 4294967295");
  // 309 digits, then the point and six decimals.
  EXPECT_EQ(FormatText(u"%f", std::numeric_limits<double>::max()).size(), 309u + 7);
}

TEST(Format, LeavesWhatItCanNotFill) {
  EXPECT_EQ(FormatText(u"%s %s", u"one"), u"one %s");
  // The text placeholder refuses 5 but still uses it up, so %d gets 6.
  EXPECT_EQ(FormatText(u"%s then %d", 5, 6), u"%s then 6");
  EXPECT_EQ(FormatText(u"%d %f", u"text", 5), u"%d %f");
  for (const auto* pattern : {u"%n", u"100%", u"%", u"%-", u"%5", u"%.", u"%l", u"%*d"}) {
    EXPECT_EQ(FormatText(pattern, 1), pattern) << ToUtf8(pattern);
  }
  // Holds only if width and precision are limited.
  EXPECT_LT(FormatText(u"%999999999d %.999999999f", 1, 1.0).size(), 2000u);
}

}  // namespace dtm
