/*
 * Checks the export and import of variables with two images that are filled from a small table of
 * parameters. The fixture creates the parameters in both images and opens the offline one for
 * editing. One test compares the written XML as text, the other sends hand-made variables through
 * Import and looks for a value or an error text in the result. The rows of that test share one
 * image, so some of them rely on values that earlier rows left there.
 */
#include "DeviceModel/storage/HARTExportService.h"

#include <gmock/gmock.h>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/System.h"
#include "platform/com/Unknown.h"

namespace dtm {

using testing::HasSubstr;

namespace {

// Serves twice: as the choices of unit and wide, and, through unit, as the source of the unit text
// of level.
constexpr CPossibleEnumValue kUnits[] = {{57, u"Percent"}, {139, u"ppm"}};
constexpr CPossibleEnumValue kFlags[] = {{1, u"low"}, {2, u"high"}};
// The gap between the ranges matters: 6 to 9 fit into the data type but are invalid, and the tests
// use 7.
constexpr CNumericRange kRanges[] = {{0, 5}, {10, kUnlimited.maximum}};
// The parameters that name no handling are taken back without a writeAccess attribute, while flags
// and gas are kRead and need one. The data type of wide has no form as a variable although its
// choices are good.
constexpr ParameterDefinition kDefinitions[] = {
    {1, u"unit", DataType::kEnum8, 0, {.possible_values = kUnits}},
    {2, u"level", DataType::kUInt8, 0, {.unit_parameter = 1, .ranges = kRanges}},
    {3, u"wide", DataType::kEnum16, 0, {.possible_values = kUnits}},
    {4, u"flags", DataType::kBitEnum8, 0, {.handling = Handling::kRead, .possible_values = kFlags}},
    {5, u"text", DataType::kAscii, 4},
    {6, u"day", DataType::kDate},
    {7, u"gas", DataType::kFloat, 0, {.handling = Handling::kRead, .constant_unit = u"mA", .ranges = {&kUnlimited, 1}}},
};
// Holds an ExportedVariables element from the start, so that the first export has something to
// remove and Document has a place to insert variables.
constexpr std::u16string_view kEmpty =
    u"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><DtmDevice>"
    u"<ExportedVariables><fdt:DtmVariables/></ExportedVariables></DtmDevice></FDT>";

class HARTExportService : public testing::Test {
 protected:
  HARTExportService() {
    parameters_.AddVirtualMemory(online_, kOnlineImage);
    parameters_.AddVirtualMemory(offline_, kOfflineImage);
    for (const auto& definition : kDefinitions) {
      CParameterFactory(offline_, &services_).Create(definition);
      CParameterFactory(online_, nullptr).Create(definition);
    }
    offline_.BeginEdit();
  }

  XmlDocument Load(std::u16string_view text) const {
    // Validation is off because the tests load variables that lack elements or hold bad values,
    // which the service itself must detect.
    return GetXMLLoader().LoadFromString(text, Validation::kNone, kFdtPrefixes);
  }
  // `value` and `access` are XML elements.
  static std::string Variable(const std::string& name, const std::string& value, const std::string& access = "") {
    return "<fdt:DtmVariable name=\"" + name + "\"><fdt:Value><fdt:Variant>" + value + "</fdt:Variant></fdt:Value>" +
           access + "</fdt:DtmVariable>";
  }
  XmlDocument Document(const std::string& variables) const {
    // The variables land beside fdt:DtmVariables, not inside it. The import finds them all the
    // same, as it looks for them at any depth.
    auto text = ToUtf8(kEmpty);
    return Load(FromUtf8(text.insert(text.find("</ExportedVariables>"), variables)));
  }
  // Returns the parameter's value after the import, or the error.
  std::string Import(const std::string& name, const std::string& value, const std::string& access = "") {
    try {
      // The result is not looked at: a variable that was passed over shows itself by the old value
      // of the parameter.
      service_.ReadExportedParameters(Document(Variable(name, value, access)));
    } catch (const CBaseException& error) {
      // Joined, so that a row can expect words from either the error text or the details.
      return ToUtf8(error.GetErrorText() + error.GetDetails());
    }
    return ToUtf8(offline_.GetPrimitiveParameter(services_.names.GetIDForName(FromUtf8(name))).GetEngineeringValue());
  }

  LogCapture log_;
  // The images and the service are built from this member, and the service also from parameters_,
  // so these must stay declared before their users.
  CCommonServices services_;
  CVirtualMemory online_{services_, u"OnlineParameters", true};
  CVirtualMemory offline_{services_, u"OfflineParameters", false};
  CParameters parameters_;
  CHARTExportService service_{services_, parameters_};
};

}  // namespace

TEST_F(HARTExportService, ShowsWhatTheOfflineImageHolds) {
  const auto document = Load(kEmpty);
  // Without exported parameters, the old element goes and no new one comes.
  service_.WriteExportedParameters(document);
  EXPECT_FALSE(document.Select(u"//dtmPara:ExportedVariables"));

  // Adding accepts each of the eight, but 99 is no parameter and 3 has no format, so six variables
  // are expected below.
  for (const ParameterId id : {2, 3, 99, 4, 5, 6, 1, 7}) EXPECT_TRUE(service_.AddExportedParameter(id));
  EXPECT_FALSE(service_.AddExportedParameter(2));
  // 7 lies in the gap between the ranges, which makes the number invalid.
  offline_.WriteRaw(2, std::vector<std::uint8_t>{7});
  // 3 sets both flags and so equals neither of the choices 1 and 2.
  offline_.WriteRaw(4, std::vector<std::uint8_t>{3});
  // The second export must replace the variables of the first. If it added to them, there would be
  // twelve instead of six.
  for (int i = 0; i < 2; ++i) service_.WriteExportedParameters(document);
  const std::string tail =
      "<fdt:StatusInformation readAccess=\"1\" writeAccess=\"0\"><fdt:EnumeratorEntry index=\"0\" name=\"\"/>"
      "</fdt:StatusInformation></fdt:DtmVariable>";
  EXPECT_EQ(document.SelectAll(u"//dtmPara:ExportedVariables/fdt:DtmVariables/fdt:DtmVariable").size(), 6);
  const auto text = ToUtf8(document.Xml());
  // The number is 0 and not the stored 7, and the open limit has become 255. The unit reads
  // ##Percent while no language file is loaded; the next test loads one and expects a percent
  // sign.
  EXPECT_THAT(
      text,
      HasSubstr(
          "<fdt:DtmVariable name=\"level\" statusFlag=\"invalid\"><fdt:Value><fdt:Variant dataType=\"int\" "
          "byteLength=\"1\"><fdt:NumberData number=\"0\"/></fdt:Variant></fdt:Value><fdt:Unit>"
          "<fdt:EnumeratorVariable><fdt:Variable><fdt:EnumeratorEntry index=\"1\" name=\"##Percent\"/></fdt:Variable>"
          "</fdt:EnumeratorVariable></fdt:Unit><fdt:Ranges><fdt:Range><fdt:LowerRange><fdt:NumberData number=\"0\"/>"
          "</fdt:LowerRange><fdt:UpperRange><fdt:NumberData number=\"5\"/></fdt:UpperRange></fdt:Range><fdt:Range>"
          "<fdt:LowerRange><fdt:NumberData number=\"10\"/></fdt:LowerRange><fdt:UpperRange><fdt:NumberData "
          "number=\"255\"/></fdt:UpperRange></fdt:Range></fdt:Ranges>" +
          tail));
  // The flags have no unit and no ranges, so the status follows the value directly.
  EXPECT_THAT(
      text,
      HasSubstr("<fdt:DtmVariable name=\"flags\"><fdt:Value><fdt:Variant dataType=\"bitEnumerator\" byteLength=\"1\">"
                "<fdt:BitEnumeratorVariable><fdt:BitVariable><fdt:EnumeratorEntry index=\"3\" name=\"UNKNOWN_VALUE\"/>"
                "</fdt:BitVariable><fdt:EnumeratorEntries><fdt:EnumeratorEntry index=\"1\" name=\"low\"/>"
                "<fdt:EnumeratorEntry index=\"2\" name=\"high\"/></fdt:EnumeratorEntries></fdt:BitEnumeratorVariable>"
                "</fdt:Variant></fdt:Value>" +
                tail));
}

TEST_F(HARTExportService, TakesBackWhatMayBeWritten) {
  for (const ParameterId id : {1, 2, 4, 5, 6, 7}) service_.AddExportedParameter(id);
  const auto document = Load(kEmpty);
  service_.WriteExportedParameters(document);
  // Differs from the value in the document, so that a write by the import would show.
  offline_.WriteRaw(2, std::vector<std::uint8_t>{3});
  service_.ReadExportedParameters(document);
  EXPECT_EQ(offline_.GetPrimitiveParameter(2).GetEngineeringValue(), u"3") << "exported variables are not writable";

  // The expected error texts and the percent sign below come from this language file.
  GetLanguageSupport().SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
  const std::string may = "<fdt:StatusInformation writeAccess=\"1\"/>";
  const auto choice = [](const std::string& index) {
    return "<fdt:EnumeratorVariable><fdt:Variable><fdt:EnumeratorEntry index=\"" + index +
           "\"/></fdt:Variable></fdt:EnumeratorVariable>";
  };
  const std::string four = "<fdt:NumberData number=\"4\"/>";
  const auto in_unit = [](const std::string& name) {
    return "<fdt:Unit><fdt:EnumeratorVariable><fdt:Variable><fdt:EnumeratorEntry index=\"1\" name=\"" + name +
           "\"/></fdt:Variable></fdt:EnumeratorVariable></fdt:Unit>";
  };
  // Each row gives the name, the value element, further elements and a part of the expected
  // result. The rows run in order: the third one would find 4 from the first even if it wrote
  // nothing. For gas, the first attempt leaves 0.00 because of its handling, and the second is let
  // in by writeAccess. The choice for wide is known, so only its data type can be the reason for
  // the refusal. The name with quotes must be sought as it stands, and is unknown.
  const std::tuple<std::string, std::string, std::string, std::string> cases[] = {
      {"level", four, "", "4"},
      {"level", four, in_unit("##ppm"), "another unit"},
      {"level", four, in_unit("%"), "4"},
      {"gas", four, "", "0.00"},
      {"gas", four, may, "4.00"},
      {"unit", choice("139"), "", "139"},
      {"unit", choice("7"), "", "\"unit\" could not be set. The device does not know this choice."},
      {"level", "<fdt:NumberData number=\"7\"/>", "", "must lie between 0 and 5"},
      {"level", "", "", "The XML query is not valid"},
      {"wide", choice("139"), "", "type of data is not supported"},
      {"x' or '1'='1", four, "", "does not have this parameter"},
      {"level", four, "<fdt:StatusInformation writeAccess=\"True\"/>", "format is not valid"},
  };
  for (const auto& [name, value, access, expected] : cases)
    EXPECT_THAT(Import(name, value, access), HasSubstr(expected));

  // The good variable comes first, so an import that wrote while reading would leave level at 3.
  const auto half_good = Document(Variable("level", "<fdt:NumberData number=\"3\"/>") + Variable("unit", choice("7")));
  EXPECT_THROW(service_.ReadExportedParameters(half_good), CBaseException);
  EXPECT_EQ(offline_.GetPrimitiveParameter(services_.names.GetIDForName(u"level")).GetEngineeringValue(), u"4")
      << "a refused document changes nothing";
  // The language belongs to the whole process and would change the texts that other tests see.
  GetLanguageSupport().Clear();
  // The imported values count as changes of the image but were committed one by one, so no edit is
  // pending.
  EXPECT_TRUE(offline_.IsModified());
  EXPECT_FALSE(offline_.HasEditChanges());
}

}  // namespace dtm
