/*
 * Checks that valid text survives the way to UTF-8 and back, and that damaged text keeps its valid
 * neighbours.
 */
#include "platform/Text.h"

#include <gtest/gtest.h>

namespace dtm {

TEST(Text, SurvivesUtf8) {
  const std::u16string text = u"Gas 20 \u00B5g/m\u00B3 \u20AC \U0001F525";
  EXPECT_EQ(ToUtf8(text), "Gas 20 \xC2\xB5g/m\xC2\xB3 \xE2\x82\xAC \xF0\x9F\x94\xA5");
  EXPECT_EQ(FromUtf8(ToUtf8(text)), text);
}

TEST(Text, ShowsWhatIsNotValidAsReplacement) {
  // A lone following byte, a form that is too long, a surrogate, a start byte out of range and a
  // sequence cut short.
  for (const auto* damaged : {"a\x80z", "a\xC0\x80z", "a\xED\xA0\x80z", "a\xF5z", "a\xE2\x82z"}) {
    const auto text = FromUtf8(damaged);
    EXPECT_EQ(text.front(), u'a');
    EXPECT_EQ(text.back(), u'z');
    EXPECT_NE(text.find(u'\uFFFD'), text.npos) << damaged;
  }
  const char16_t half_pair[] = {u'a', 0xD83D, u'z', 0};
  EXPECT_EQ(ToUtf8(half_pair), "a\xEF\xBF\xBDz");
}

}  // namespace dtm
