/*
 * Checks, through the COM entry, how the DTM answers a frame that asks for the identification of a
 * device type on a protocol. A helper builds the device type document, asks, and returns the
 * answer as UTF-8, while the mock frame collects the messages that come with it.
 */
#include <filesystem>

#include "dtm/Dtm_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST_F(DtmTest, TellsAFrameHowItsDevicesAreRecognised) {
  const std::string hart = "036D1498-387B-11D4-86E1-00E0987270B9";
  frame_->Set("GetXMLSchemaPath", {S_OK, true, folder_.Path().u16string() + u"/schemas"});
  std::filesystem::create_directories(folder_.Path() / "schemas" / hart);
  DtmInstance(dtm_, frame_).SetUp();

  // The protocol listed in the document and the one asked for are separate, so that a case can
  // make them differ.
  const auto ask = [&](const std::string& type, const std::string& listed, const std::string& asked) {
    const Bstr document(
        FromUtf8("<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
                 "<fdt:VersionInformation name='" +
                 type +
                 "'/><fdt:BusCategories>"
                 "<fdt:BusCategory busCategory='" +
                 listed +
                 "'/></fdt:BusCategories>"
                 "</fdt:DtmDeviceType>"));
    // Drops older messages, so that what is taken after the call belongs to this question.
    frame_->TakeLines();
    Bstr answer;
    EXPECT_EQ(dtm_->GetDeviceIdentificationInformation(document.Get(), Bstr(FromUtf8(asked)).Get(), answer.Out()),
              S_OK);
    return ToUtf8(answer.View());
  };
  EXPECT_THAT(ask("HART gas detector", hart, hart), HasSubstr("IdManufacturer match=\"227\""));
  EXPECT_THAT(frame_->TakeLines(), IsEmpty());
  // The folder's name has capitals, so this passes only if case is ignored there too.
  const std::string in_small_letters = "036d1498-387b-11d4-86e1-00e0987270b9";
  EXPECT_THAT(ask("HART gas detector", in_small_letters, in_small_letters), HasSubstr("IdManufacturer match=\"227\""));
  EXPECT_THAT(frame_->TakeLines(), IsEmpty());
  const struct {
    std::string type, listed, asked;
    const char* message;
  } cases[] = {
      {"HART gas detector", hart, "another", "protocol"},
      {"Valve", hart, hart, "device type"},
      {"HART gas detector", "..", "..", "schema"},  // no name in the folder, though it exists
      {"HART gas detector", "../schemas", "../schemas", "schema"},
  };
  for (const auto& [type, listed, asked, message] : cases) {
    EXPECT_EQ(ask(type, listed, asked), "") << message;
    // Exactly one message: a request that fails one check must not report a second.
    EXPECT_THAT(frame_->TakeLines(), ElementsAre(HasSubstr(message)));
  }
}

}  // namespace dtm
