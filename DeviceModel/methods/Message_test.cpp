/*
 * Checks the expansion of messages by a table of texts and results, and by names that have no
 * value.
 */
#include "DeviceModel/methods/Message.h"

#include <gtest/gtest.h>

#include "foundation/errors/BaseException.h"
#include "platform/Text.h"

namespace dtm {

TEST(Message, FillsItsPlaces) {
  // In "50% of {value}" the place reaches from the percent sign to the closing brace, so " of "
  // vanishes. The value of odd looks like a place, but is not expanded again.
  const std::pair<std::u16string_view, std::u16string_view> cases[] = {
      {u"", u""},
      {u"no place", u"no place"},
      {u"Value %{0} mA", u"Value 4.20 mA"},
      {u"%[5.2f]{value}%{0}", u"12.504.20"},
      {u"%%{0}", u"%4.20"},
      {u"50% of {value}", u"5012.50"},
      {u"50 %, {value", u"50 %, {value"},
      {u"%{0} and 100 %", u"4.20 and 100 %"},
      {u"%{odd}", u"%{0}"},
  };
  for (const auto& [message, text] : cases) {
    EXPECT_EQ(ExpandMessage(message, {{u"0", u"4.20"}, {u"value", u"12.50"}, {u"odd", u"%{0}"}}), text)
        << ToUtf8(message);
  }
  for (const auto* message : {u"%{1}", u"%{}", u"%{ 0}"}) {
    EXPECT_THROW(ExpandMessage(message, {{u"0", u"4.20"}}), CBaseException) << ToUtf8(message);
  }
}

}  // namespace dtm
