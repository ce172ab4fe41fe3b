/*
 * Tests how a parameter's value turns into printed text, how the document nests lists and
 * variables, and in which order sections are kept. The printing tests build an image from one
 * table of definitions, insert chosen parameters into a document, parse its XML again and flatten
 * it to one line per variable. The document and the sections are tested directly, without an
 * image.
 */
#include "DeviceModel/printing/Documentation.h"

#include <gtest/gtest.h>
#include <limits>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/printing/DocumentSections.h"
#include "DeviceModel/printing/DocumentVariables.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XmlOutline_test.h"

namespace dtm {

namespace {

// As a bound, this stands for no limit on that side. The printed range then ends at the limit of
// the data type: {-kOpen, 50} of a kInt16 is printed as -32768 50.
constexpr double kOpen = std::numeric_limits<double>::max();
constexpr CNumericRange kOneRange[] = {{0, 100}};
// The middle range is open on both sides and is not printed. With the scaling factor of 0.5, the
// others become 0 to 5 and 10 to 15.
constexpr CNumericRange kTwoRanges[] = {{0, 10}, {-kOpen, kOpen}, {20, 30}};
constexpr CNumericRange kUpTo50[] = {{-kOpen, 50}};
// Covers all that a kUInt8 can hold, so no range is printed.
constexpr CNumericRange kWholeByte[] = {{0, 255}};
constexpr CPossibleEnumValue kFlags[] = {{1, u"Low"}, {2, u"High"}, {4, u"Fault"}};
// Only the entry for 0 has a status, so a reading with quality 1 is printed as usual.
constexpr CPossibleEnumValue kQualities[] = {{1, u"High"}, {0, u"Low", {}, FlagStatus::kWarning}};

// An entry's place in the table must equal its id, as tests pick entries by kDefinitions[id]. The
// trailing false hides parameter 8.
constexpr ParameterDefinition kDefinitions[] = {
    {0, u"", DataType::kUInt8, 0, {.label = u"one", .constant_unit = u"ppm", .ranges = kOneRange}},
    {1, u"", DataType::kInt16, 0, {.label = u"two", .scaling_factor = 0.5, .ranges = kTwoRanges}},
    {2, u"", DataType::kInt16, 0, {.label = u"half", .ranges = kUpTo50}},
    {3, u"", DataType::kUInt8, 0, {.label = u"type", .ranges = kWholeByte}},
    {4, u"", DataType::kIndex8, 0, {.label = u"index", .ranges = kOneRange}},
    {5, u"", DataType::kEnum8, 0, {.label = u"choice", .possible_values = kFlags}},
    {6, u"", DataType::kBitEnum8, 0, {.label = u"flags", .default_value = 0x0D, .possible_values = kFlags}},
    {7, u"", DataType::kAscii, 4, {.label = u"text"}},
    {8, u"", DataType::kUInt8, 0, {.label = u"hidden"}, false},
    {9, u"", DataType::kBitEnum8, 0, {.label = u"flags", .default_value = 0x08, .possible_values = kFlags}},
    {10, u"", DataType::kUInt8, 0, {.label = u"one", .constant_unit = u"ppm", .quality_parameter = 11}},
    {11, u"", DataType::kEnum8, 0, {.possible_values = kQualities}},
    {12, u"", DataType::kUInt8, 0, {.label = u"index", .quality_parameter = 11}},
};

class Printing : public testing::Test {
 protected:
  Printing() {
    // Each key is its own text, so the expected strings can use the keys. UNKNOWN_VALUE is printed
    // for a number or bit that has no possible value.
    for (const auto* key : {u"one", u"two", u"half", u"type", u"index", u"choice", u"flags", u"text", u"ppm", u"Low",
                            u"High", u"Fault", u"UNKNOWN_VALUE"}) {
      GetLanguageSupport().SetText(key, key);
    }
  }
  // The texts are shared beyond this fixture, so they are removed for the tests that follow.
  ~Printing() override { GetLanguageSupport().Clear(); }

  // What the document says about the parameters.
  std::string Print(CVirtualMemory& image, std::initializer_list<ParameterId> ids) {
    CDocumentation document(u"", {}, u"");
    for (const auto id : ids) InsertDocumentVariable(image, id, services_.logger, document);
    const auto read = XmlDocument::FromText(document.GetXML());
    std::string text;
    for (const auto& variable : read.SelectAll(u"//DocumentVariable")) {
      text += ToUtf8(variable.Attribute(u"fdt:name").value() + u"=" + variable.Attribute(u"fdt:display").value());
      if (const auto status = variable.Attribute(u"fdt:statusFlag")) text += " " + ToUtf8(*status);
      // The space is added even without a unit, hence the two spaces after the value of "two" and
      // "half" in the expected text.
      text += ToUtf8(u" " + variable.Select(u"fdt:Unit//@name").Text());
      for (const auto& number : variable.SelectAll(u"fdt:Ranges/fdt:Range/*/fdt:NumberData/@number")) {
        text += " " + ToUtf8(number.Text());
      }
      text += "\n";
    }
    return text;
  }

  CCommonServices services_;
};

}  // namespace

TEST_F(Printing, ShowsValuesAsTheUserSeesThem) {
  CVirtualMemory image(services_, u"OfflineParameters", false);
  for (const auto& definition : kDefinitions) CParameterFactory(image, nullptr).Create(definition);
  // The lines come in the order of the ids, with none for the hidden 8 and the unknown 99. The
  // default 0x0D of flags has the bits 1, 4 and 8; the last has no name, which gives Low | Fault |
  // UNKNOWN_VALUE.
  EXPECT_EQ(Print(image, {7, 0, 1, 2, 3, 4, 5, 6, 8, 9, 99}),
            "text= \n"
            "one=0 ppm 0 100\n"
            "two=0  0 5 10 15\n"
            "half=0  -32768 50\n"
            "type=0 \n"
            "index=0 \n"
            "choice=Low \n"
            "flags=Low | Fault | UNKNOWN_VALUE \n"
            "flags=UNKNOWN_VALUE \n");
}

TEST_F(Printing, ShowsNoOnlineValueThatTheDeviceDidNotGiveLately) {
  CVirtualMemory image(services_, u"OnlineParameters", true);
  auto& parameter = CParameterFactory(image, nullptr).Create(kDefinitions[0]);
  EXPECT_EQ(Print(image, {0}), "one= invalid ppm 0 100\n") << "never read";
  image.WriteRaw(0, std::vector<std::uint8_t>{7});
  EXPECT_EQ(Print(image, {0}), "one=7 ppm 0 100\n");
  // A value that is out of date is printed like one never read: the 7 disappears, while the unit
  // and the ranges stay.
  parameter.SetUpToDate(false);
  EXPECT_EQ(Print(image, {0}), "one= invalid ppm 0 100\n");
}

TEST_F(Printing, TellsWhichReadingTheDeviceDoesNotRelyOn) {
  CVirtualMemory image(services_, u"OnlineParameters", true);
  for (const auto id : {10, 11, 12}) CParameterFactory(image, nullptr).Create(kDefinitions[id]);
  GetLanguageSupport().SetText(u"DEVICE_DOUBTS_VALUE", u"Quality: %s");
  image.WriteRaw(10, std::vector<std::uint8_t>{0});
  // When the device has doubts, the unit moves into the display text ahead of the reason and the
  // unit element is left out, so no ppm follows the status. Quality 2 has no name and counts as
  // doubtful too.
  for (const auto& [quality, printed] : {std::pair{0, "one=0 ppm (Quality: Low) warning \n"},
                                         {1, "one=0 ppm\n"},
                                         {2, "one=0 ppm (Quality: UNKNOWN_VALUE) warning \n"}}) {
    image.WriteRaw(11, std::vector<std::uint8_t>{static_cast<std::uint8_t>(quality)});
    EXPECT_EQ(Print(image, {10}), printed);
  }
  // The quality is still 2 from the last turn of the loop.
  image.WriteRaw(12, std::vector<std::uint8_t>{7});
  EXPECT_EQ(Print(image, {12}), "index=7 (Quality: UNKNOWN_VALUE) warning \n") << "it has no unit";
}

TEST(Documentation, KeepsTheOrderOfItsSchema) {
  CDocumentation document(u"A & B", {u"Detector", u"Maker", u"1.0", u"2026-12-22"}, u"Tag");
  document.AddDocumentVariable({.label = u"first", .display = u"<1>"});
  document.PushVariableList(u"outer");
  document.PushVariableList(u"inner");
  document.PopVariableList();
  document.AddDocumentVariable({.label = u"second", .unit = u"%", .ranges = {{u"0", u"1"}, {u"5", u"6"}}});
  document.PopVariableList();
  // One pop more than there were pushes: the outermost list is already the present one, so this
  // has no effect and "last" lands beside "outer".
  document.PopVariableList();
  document.PushVariableList(u"last");
  EXPECT_EQ(Outline(document.GetXML()), Outline(uR"(
    <FDT xmlns='x-schema:DTMDocumentationSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml' title='A &amp; B'>
      <fdt:VersionInformation name='Detector' vendor='Maker' version='1.0' date='2026-12-22'/>
      <DocumentVariables fdt:name='Tag'>
        <DocumentVariables fdt:name='outer'>
          <DocumentVariables fdt:name='inner'/>
          <DocumentVariable fdt:name='second' fdt:display=''>
            <fdt:Unit><fdt:EnumeratorVariable><fdt:Variable><fdt:EnumeratorEntry index='1' name='%'/></fdt:Variable>
            </fdt:EnumeratorVariable></fdt:Unit>
            <fdt:Ranges>
              <fdt:Range><fdt:LowerRange><fdt:NumberData number='0'/></fdt:LowerRange>
                <fdt:UpperRange><fdt:NumberData number='1'/></fdt:UpperRange></fdt:Range>
              <fdt:Range><fdt:LowerRange><fdt:NumberData number='5'/></fdt:LowerRange>
                <fdt:UpperRange><fdt:NumberData number='6'/></fdt:UpperRange></fdt:Range>
            </fdt:Ranges>
          </DocumentVariable>
        </DocumentVariables>
        <DocumentVariables fdt:name='last'/>
        <DocumentVariable fdt:name='first' fdt:display='&lt;1&gt;'/>
      </DocumentVariables>
    </FDT>)"));
}

TEST(DocumentSections, StandInTheOrderInWhichTheyWereAdded) {
  CDMDocumentation documentation(u"title", u"general");
  EXPECT_TRUE(documentation.AddSection(7, u"B"));
  EXPECT_TRUE(documentation.AddSection(3, u"A"));
  // The id is taken, so the section keeps its title B.
  EXPECT_FALSE(documentation.AddSection(7, u"C"));
  EXPECT_TRUE(documentation.RemoveSection(CDMDocumentation::kGeneralSection));
  EXPECT_FALSE(documentation.RemoveSection(CDMDocumentation::kGeneralSection));
  // A section that was removed can be added again and then stands at the end, not in its former
  // place. The ids play no part in the order.
  EXPECT_TRUE(documentation.AddSection(CDMDocumentation::kGeneralSection, u"D"));
  std::u16string titles;
  for (const auto& section : documentation.GetSections()) titles += section.title;
  EXPECT_EQ(titles, u"BAD");
}

}  // namespace dtm
