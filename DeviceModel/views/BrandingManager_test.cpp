/*
 * Checks CBrandingManager against small XML files written to a temporary folder. The first test
 * reads a complete file and compares names, documents and paths; the second shows that unusable
 * files leave the manager empty. LogCapture collects what is logged meanwhile, and its Take call
 * returns the entries since the previous one, so each check of the log covers only the steps just
 * before it.
 */
#include "DeviceModel/views/BrandingManager.h"

#include <gmock/gmock.h>

#include "foundation/errors/LogCapture_test.h"
#include "platform/TemporaryFolder.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

TEST(BrandingManager, AnswersFromItsFile) {
  const TemporaryFolder folder;
  folder.Write("info.xml",
               "<DTMBrandingData xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
               "<DTMInformationXML><FDT xmlns='x-schema:DTMInformationSchema.xml'><DtmInfo/></FDT></DTMInformationXML>"
               "<SupportedDeviceTypes><DeviceType name=\"Gas 'A'\">"
               "<DeviceTypeInfoXML><fdt:DtmDeviceType deviceTypeId='1'/></DeviceTypeInfoXML>"
               "<DTMDeviceIdentInfoXML protocolId='ABC'><FDT id='first'/></DTMDeviceIdentInfoXML>"
               "<DTMDeviceIdentInfoXML protocolId='ABC'><FDT id='second'/></DTMDeviceIdentInfoXML>"
               "<DevicePicture path='.\\pictures\\a.png'/><LargeDevicePicture path='/absolute/a.png'/></DeviceType>"
               "<DeviceType name='B'><DeviceTypeInfoXML><fdt:DtmDeviceType deviceTypeId='2'/></DeviceTypeInfoXML>"
               "<LargeDevicePicture path='b.png'/></DeviceType></SupportedDeviceTypes>"
               "<CompanyLogo path='logo.png'/></DTMBrandingData>");
  LogCapture log;
  CBrandingManager branding(folder.Path());
  ASSERT_TRUE(branding.Initialize(u".\\info.xml"));

  // The second round would find four types instead of two if the first had appended its clones to
  // the manager's own data.
  for (int i = 0; i < 2; ++i) {
    std::vector<std::string> types;
    for (const auto& id : branding.GetDTMInformation().SelectAll(u"/FDT/DtmInfo/DtmDeviceTypes/*/@deviceTypeId")) {
      types.push_back(ToUtf8(id.Text()));
    }
    EXPECT_THAT(types, ElementsAre("1", "2")) << "the file's own data never changes";
  }
  // Two entries have the protocol ABC: the first one is taken, and the lower-case request still
  // matches.
  EXPECT_EQ(branding.GetDeviceIdentInformation(u"Gas 'A'", u"abc").Attribute(u"id"), u"first");
  EXPECT_FALSE(branding.GetDeviceIdentInformation(u"Gas 'A'", u"abcd"));
  // The quotes are part of the name that is looked for, so the condition inside it has no effect
  // and no type matches.
  EXPECT_FALSE(branding.GetDeviceIdentInformation(u"x' or '1'='1", u"abc"));

  const auto in_folder = [&](const char* path) { return (folder.Path() / path).u16string(); };
  // The file says ".\pictures\a.png": the leading dot goes, and the backslash becomes a separator.
  EXPECT_EQ(branding.GetDevicePicturePath(u"Gas 'A'"), in_folder("pictures/a.png"));
  EXPECT_EQ(branding.GetLargeDevicePicturePath(u"B"), in_folder("b.png"));
  // Type "Gas 'A'" stands first in the file, so its picture is the answer, and its absolute path
  // is not joined to the folder.
  EXPECT_EQ(branding.GetLargeDevicePicturePath(u""), u"/absolute/a.png");
  EXPECT_EQ(branding.GetCompanyLogoPath(), in_folder("logo.png"));
  // The logo has no homePage attribute. Unlike a missing path, this is not logged, as the next
  // check of the log confirms.
  EXPECT_EQ(branding.GetCompanyHomePageURL(), u"");
  EXPECT_THAT(log.Take(), IsEmpty());

  EXPECT_EQ(branding.GetAboutFilePath(), u"");
  EXPECT_EQ(branding.GetDeviceIconPath(u"C"), u"");
  EXPECT_THAT(log.Take(), ElementsAre("1 Invalid XPath|/DTMBrandingData/AboutFile", "1 Invalid XPath|DeviceIcon"));
}

TEST(BrandingManager, IsEmptyWithoutItsFile) {
  const TemporaryFolder folder;
  folder.Write("other.xml", "<Other/>");
  LogCapture log;
  CBrandingManager branding(folder.Path());
  EXPECT_FALSE(branding.Initialize(u"other.xml"));
  EXPECT_FALSE(branding.Initialize(u"missing.xml"));
  // Two failed loads leave one entry: other.xml is well-formed and is refused for its root element
  // without an exception, while missing.xml raises.
  EXPECT_THAT(log.Take(), ElementsAre(StartsWith("1 ")));
  EXPECT_FALSE(branding.GetDTMInformation().Root());
  EXPECT_EQ(branding.GetCompanyLogoPath(), u"");
  EXPECT_THAT(log.Take(), IsEmpty());
}

}  // namespace dtm
