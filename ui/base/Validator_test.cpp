/*
 * Runs a table of entries through `CValidator` and compares the exact English message, where an
 * empty one means that the entry may stand. A case gives the attributes of the control and of its
 * `Validator` element, from which the loop builds a small XML text, so reading the range and
 * judging the entry are tested together. The cases sit at the edges: the last accepted value
 * beside the first refused one, signs, overflow, tolerance and ranges that can't be read.
 */
#include "ui/base/Validator.h"

#include <gtest/gtest.h>

#include "platform/Text.h"

namespace dtm {

TEST(Validator, TellsWhyAnEntryMayNotStand) {
  const std::string kNoWhole = "Input is not a valid whole number";
  const std::string kNoNumber = "Input is not a valid floating number";
  // Both attribute texts are pasted into XML between double-quoted C++ strings, so their values
  // use single quotes.
  const struct {
    const char* control;  // attributes of the control
    const char* range;
    const char* entry;
    std::string error;
  } kCases[] = {
      {"editFormat='%b'", "type='numericRange' min='0' max='0xFF'", "11111111", ""},
      {"editFormat='%b'", "type='numericRange' min='0' max='0xFF'", "100000000",
       "Numeric value must be within 0 and 255"},
      {"editFormat='%b'", "type='numericRange'", "2", kNoWhole},
      {"", "type='numericRange_hex' max='0x10'", "10", ""},
      {"", "type='numericRange_hex' max='0x10'", "11", "Numeric value must be within 0 and 16"},
      {"valueType='EUInt8'", "type='numericRange' min='0' max='100' step='5'", "15", ""},
      {"valueType='EUInt8'", "type='numericRange' min='0' max='100' step='5'", "16",
       "Input value must be divisible by 5"},
      {"valueType='EUInt8'", "type='numericRange'", "-1", kNoWhole},
      {"valueType='EUInt32'", "type='numericRange'", "18446744073709551615", ""},
      {"", "type='numericRange' min='-10' max='10' step='-3'", " +7 ", ""},
      {"", "type='numericRange'", "9223372036854775808", kNoWhole},
      {"", "type='numericRange_double' min='0' max='1'", "1.000005", ""},
      {"", "type='numericRange_double' min='0' max='1'", "1.0001", "Numeric value must be within 0 and 1"},
      {"", "type='numericRange_double' min='0' max='1'", "one", kNoNumber},
      {"", "type='numericRange_double' min='0' max='1'", "nan", "Numeric value must be within 0 and 1"},
      {"", "type='numericRange_double'", "-1e300", ""},
      // What can't be read forbids nothing.
      {"", "type='numericRange' min='low'", "one", ""},
      {"", "type='colour'", "one", ""},
  };
  // Without a language file the English defaults apply, which the expected messages repeat word
  // for word.
  const CTextProvider texts;
  for (const auto& [control, range, entry, error] : kCases) {
    const auto xml = std::string("<ControlData ") + control + "><Validator " + range + "/></ControlData>";
    const CValidator validator(XmlDocument::FromText(FromUtf8(xml)).Root());
    // The XML and the entry are printed on failure, since the loop has no other sign of the case
    // that failed.
    EXPECT_EQ(ToUtf8(validator.FindError(FromUtf8(entry), texts)), error) << xml << " " << entry;
  }
}

}  // namespace dtm
