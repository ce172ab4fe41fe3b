/*
 * Tests device types on their own and inside the information document that lists them. Most tests
 * build an element from a short fragment, change it through the class and compare outlines of the
 * XML, so the position of a child counts as much as its content. Two pieces of state outlive an
 * object: the language texts, which the first test sets and clears again, and the LC_ALL variable,
 * which one test sets for the rest of the process.
 */
#include "dtm/documents/DeviceType.h"

#include <functional>
#include <gtest/gtest.h>

#include "DeviceModel/views/BrandingManager.h"
#include "dtm/documents/DTMInformationDocument.h"
#include "dtm/documents/XMLTagFilter.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XmlOutline_test.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/TemporaryFolder.h"

namespace dtm {

namespace {

// A device type with this content.
std::u16string Type(std::u16string_view content) {
  // Binds the fdt prefix, so fragments can use it without declaring it. The same wrapper builds
  // inputs and expected results.
  return u"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>" + std::u16string(content) +
         u"</fdt:DtmDeviceType>";
}

// Turns an exception into its code so that a table can compare it; 0 means that nothing was
// raised. Exceptions of other types pass through and fail the test.
template <typename Function>
std::uint16_t ErrorOf(Function function) {
  try {
    function();
    return 0;
  } catch (const CBaseException& error) {
    return error.GetCode();
  }
}

}  // namespace

TEST(DTMInformationDocument, HoldsDeviceTypesThatCanBeExtended) {
  // The key in braces is expected to come out as this text, so it must be known before the
  // document is used.
  GetLanguageSupport().SetText(u"DETECTOR", u"Gas detector");
  CDTMInformationDocument document(
      XmlDocument::FromText(uR"(
    <FDT xmlns='x-schema:DTMInformationSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>
      <DtmInfo><DtmDeviceTypes>
        <fdt:DtmDeviceType deviceTypeInformation='{DETECTOR}'>
          <fdt:VersionInformation name='Type 1' vendor='Maker' version='1.0' date='2026-12-23'/>
          <fdt:BusCategories/>
        </fdt:DtmDeviceType>
        <fdt:DtmDeviceType><fdt:VersionInformation name='Type 2'/></fdt:DtmDeviceType>
      </DtmDeviceTypes></DtmInfo>
    </FDT>)"));
  // The device types share their elements with the document, so the icons appear in its XML
  // without being written back. The first icon has to follow the empty BusCategories, the second
  // follows VersionInformation directly.
  for (auto& type : document.GetDeviceTypes()) type.AddDeviceIcon(type.GetVersionInfo().name + u".png");
  EXPECT_EQ(Outline(document.GetXML()), Outline(uR"(
    <FDT xmlns='x-schema:DTMInformationSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>
      <DtmInfo><DtmDeviceTypes>
        <fdt:DtmDeviceType deviceTypeInformation='Gas detector'>
          <fdt:VersionInformation name='Type 1' vendor='Maker' version='1.0' date='2026-12-23'/>
          <fdt:BusCategories/>
          <fdt:DeviceIcon path='Type 1.png'/>
        </fdt:DtmDeviceType>
        <fdt:DtmDeviceType><fdt:VersionInformation name='Type 2'/><fdt:DeviceIcon path='Type 2.png'/></fdt:DtmDeviceType>
      </DtmDeviceTypes></DtmInfo>
    </FDT>)"));
  // The texts are shared by the whole process and would otherwise reach later tests. A failed
  // EXPECT does not end the test, so this line still runs after one.
  GetLanguageSupport().Clear();
}

TEST(DTMInformationDocument, CanBePutTogetherStepByStep) {
  CDTMInformationDocument document(
      XmlDocument::FromText(uR"(
    <FDT xmlns='x-schema:DTMInformationSchema.xml'><DtmInfo>
      <FDTVersion major='1' minor='2' release='1' build='3'/>
      <fdt:VersionInformation xmlns:fdt='x-schema:FDTDataTypesSchema.xml'/>
      <DtmDeviceTypes/>
    </DtmInfo></FDT>)"));
  EXPECT_EQ(document.GetFdtVersion(FdtVersion::k1_2_1), (SchemaVersion{1, 2, 1, 3}));
  // For 1.2 the release and build read as 0, although the document holds 1 and 3.
  EXPECT_EQ(document.GetFdtVersion(FdtVersion::k1_2), (SchemaVersion{1, 2, 0, 0}));
  // Writing for 1.2 changes major and minor only: the two sevens are dropped, and release 1 and
  // build 3 stay as they were.
  document.SetFdtVersion({1, 3, 7, 7}, FdtVersion::k1_2);
  document.SetVersionInformation({u"DTM", u"Maker", u"1.0", u"2026-12-24"});
  // The container does not exist yet and must be created ahead of DtmDeviceTypes. The path added
  // second is expected first.
  document.AddSchemaPath(u"HART", u"first");
  document.AddSchemaPath(u"Profibus", u"second");

  CDeviceType type(Type(u"<fdt:VersionInformation name='Type 1'/>"));
  type.SetAttribute(device_type::kDtmDevTypeID, u"A");
  EXPECT_FALSE(document.IsDeviceTypeSupported(type));
  document.AddDeviceType(type);
  EXPECT_TRUE(document.IsDeviceTypeSupported(type));
  // The document took a copy of the element, so this change stays outside it. The expected XML
  // still has 'A', and the type with 'B' counts as unsupported.
  type.SetAttribute(device_type::kDtmDevTypeID, u"B");
  EXPECT_FALSE(document.IsDeviceTypeSupported(type));
  EXPECT_EQ(Outline(document.GetXML()), Outline(uR"(
    <FDT xmlns='x-schema:DTMInformationSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><DtmInfo>
      <FDTVersion major='1' minor='3' release='1' build='3'/>
      <fdt:VersionInformation name='DTM' vendor='Maker' version='1.0' date='2026-12-24'/>
      <DtmSchemaPaths>
        <DtmSchemaPath fdt:busCategory='Profibus' fdt:path='second'/>
        <DtmSchemaPath fdt:busCategory='HART' fdt:path='first'/>
      </DtmSchemaPaths>
      <DtmDeviceTypes>
        <fdt:DtmDeviceType dtmDevTypeID='A'><fdt:VersionInformation name='Type 1'/></fdt:DtmDeviceType>
      </DtmDeviceTypes>
    </DtmInfo></FDT>)"));
}

// The DTM's own branding data, as a frame of each version gets it.
TEST(DTMInformationDocument, DescribesTheDetector) {
  CBrandingManager branding(std::filesystem::path(SOURCE_FOLDER) / "resources");
  // An ASSERT, because nothing below has meaning without the branding data.
  ASSERT_TRUE(branding.Initialize(u".\\XML\\DTMInfo.xml"));
  CDTMInformationDocument document(branding.GetDTMInformation());
  for (auto& type : document.GetDeviceTypes()) {
    type.AddDeviceIcon(branding.GetDeviceIconPath(type.GetVersionInfo().name));
  }

  // Attributes are joined in document order with a space after each, so order and trailing space
  // are part of the comparison. For 1.2 the release, the build, the classification and both
  // dtmDevType attributes must be gone.
  const std::pair<FdtVersion, const char*> cases[] = {
      {FdtVersion::k1_2_1,
       "major minor release build | manufacturerId deviceTypeId classificationId deviceTypeInformation dtmDevTypeID "
       "dtmDevTypeIDVersion "},
      {FdtVersion::k1_2, "major minor | manufacturerId deviceTypeId deviceTypeInformation "},
  };
  for (const auto& [version, attributes] : cases) {
    // The filter changes its argument, so each version starts from a fresh text. Otherwise the
    // pass for 1.2 would work on what the pass for 1.2.1 had left.
    auto xml = document.GetXML();
    FilterInformationDocument(xml, version, u"");
    const auto read = XmlDocument::FromText(xml);
    const auto type = read.Select(u"//fdt:DtmDeviceType");
    std::string known;
    for (const auto& attribute : read.Select(u"//FDTVersion").Attributes()) known += ToUtf8(attribute.Name()) + " ";
    known += "| ";
    for (const auto& attribute : type.Attributes()) known += ToUtf8(attribute.Name()) + " ";
    EXPECT_EQ(known, attributes);
    std::string children;
    for (const auto& child : type.Children()) children += ToUtf8(child.LocalName()) + " ";
    // The child elements are the same for both versions, with the added icon in its place at the
    // end.
    EXPECT_EQ(children, "VersionInformation SupportedLanguages BusCategories DeviceIcon ");
  }
}

TEST(DeviceType, KeepsTheOrderOfItsSchema) {
  // ClassificationIds is there from the start and the calls below come in no schema order, so each
  // insertion has to find its own place, some before this element and some after it.
  CDeviceType type(Type(u"<!-- c --><fdt:ClassificationIds/>"));
  type.AddCurrentDataSetFormat(u"2", u"new");
  type.AddCurrentDataSetFormat(u"3", u"");
  type.AddSupportedDataSetFormat(u"1", FullPartial::kPartial, u"old");
  type.AddDeviceBitmap(u"a.png", DeviceGraphicState::kDevice);
  type.AddDtmDocument({DeviceDocument::Kind::kFile, u"a.pdf", u"Manual", DocumentClassification::kHelp, 9});
  // Without a language the attribute is left out, while the empty label is still written. This
  // document comes second and is expected ahead of the manual.
  type.AddDtmDocument(
      {DeviceDocument::Kind::kProgram, u"a.exe", u"", DocumentClassification::kMiscellaneous, 0, u"/run"});
  // The third icon takes over the element of the first, so 1.png disappears and 3.png stands after
  // the diagnosis icon that was inserted in between.
  type.AddDeviceIcon(u"1.png");
  type.AddDeviceIcon(u"2.png", DeviceGraphicState::kDiagnosis);
  type.AddDeviceIcon(u"3.png");
  // The empty name leaves out busCategoryName, and the two uses keep their order.
  type.AddBusCategory(u"HART", u"", {RequiredSupported::kSupported, RequiredSupported::kRequired});
  type.AddBusCategory(u"Other", u"Other bus", {});
  type.SetVersionInfo({u"Old", u"Maker", u"1", u"2026-12-22"});
  // Overwrites the element from the call before; a second VersionInformation would break the
  // comparison.
  type.SetVersionInfo({u"Type", u"Maker", u"2", u"2026-12-23"});
  EXPECT_EQ(Outline(type.WriteToXML()), Outline(Type(uR"(<!-- c -->
    <fdt:VersionInformation name='Type' vendor='Maker' version='2' date='2026-12-23'/>
    <fdt:BusCategories>
      <fdt:BusCategory busCategory='Other' busCategoryName='Other bus'/>
      <fdt:BusCategory busCategory='HART'>
        <fdt:CommunicationTypeEntry communicationType='supported'/>
        <fdt:CommunicationTypeEntry communicationType='required'/>
      </fdt:BusCategory>
    </fdt:BusCategories>
    <fdt:DeviceIcon deviceGraphicState='diagnosis' path='2.png'/>
    <fdt:DeviceIcon path='3.png'/>
    <fdt:DtmDocuments>
      <fdt:DtmDocument label='' documentClassification='miscellaneous'>
        <fdt:DocumentExe file='a.exe' parameters='/run'/></fdt:DtmDocument>
      <fdt:DtmDocument label='Manual' documentClassification='help' documentLanguageId='9'>
        <fdt:DocumentFile file='a.pdf'/></fdt:DtmDocument>
    </fdt:DtmDocuments>
    <fdt:DeviceBitmap deviceGraphicState='device' path='a.png'/>
    <fdt:ClassificationIds/>
    <fdt:DataSetFormats>
      <fdt:Current dataSetID='3' description=''/>
      <fdt:Supported dataSetID='1' levelOfSupport='partial' description='old'/>
    </fdt:DataSetFormats>)")));
}

TEST(DeviceType, TellsWhatStandsInItsElement) {
  CDeviceType type(
      Type(uR"(
    <fdt:VersionInformation date='2026-12-23'/>
    <fdt:DeviceIcon path='all.png'/>
    <fdt:DtmDocuments>
      <fdt:DtmDocument label='Manual' documentClassification='help' documentLanguageId='9'>
        <fdt:DocumentUrl url='a.org'/></fdt:DtmDocument>
      <fdt:DtmDocument documentClassification='miscellaneous'/>
    </fdt:DtmDocuments>
    <fdt:DeviceBitmap deviceGraphicState='oem' path='oem.png'/>
    <fdt:DataSetFormats><fdt:Current dataSetID='3'/></fdt:DataSetFormats>)"));
  // Goes through text to get an element of its own. A plain copy would share the element, change
  // along with it, and still be equal below.
  const auto before = CDeviceType(type.WriteToXML());
  // A device type made from text starts out as modified, so the mark must be cleared before the
  // check can show that SetAttribute sets it.
  type.ResetModified();
  type.SetAttribute(device_type::kDeviceTypeId, u"17");
  EXPECT_TRUE(type.IsModified());
  EXPECT_EQ(type.GetNumber(device_type::kDeviceTypeId), 17u);
  EXPECT_EQ(type.GetAttribute(device_type::kSubDeviceType), u"");
  EXPECT_THROW(type.GetNumber(device_type::kManufacturerId), std::invalid_argument);
  EXPECT_EQ(type.GetCurrentDataSetFormat(), u"3");
  EXPECT_FALSE(type.Equals(before));

  EXPECT_EQ(type.GetDeviceIcon(DeviceGraphicState::kOem), u"all.png");
  // From here on there are two icons, so all.png no longer stands in for other states: kDevice
  // gets nothing, while a request without a state still gets all.png.
  type.AddDeviceIcon(u"oem.png", DeviceGraphicState::kOem);
  EXPECT_EQ(type.GetDeviceIcon(DeviceGraphicState::kOem), u"oem.png");
  EXPECT_EQ(type.GetDeviceIcon(DeviceGraphicState::kDevice), u"");
  EXPECT_EQ(type.GetDeviceIcon(), u"all.png");
  EXPECT_EQ(type.GetDeviceBitmap(DeviceGraphicState::kOem), u"oem.png");
  EXPECT_EQ(type.GetDeviceBitmap(DeviceGraphicState::kDevice), u"");

  // The manual is marked with language 9, so it is found for 9 and also for 0, which ignores the
  // language.
  for (const std::uint32_t language : {0, 9}) {
    const auto manual = type.GetDtmDocument(DocumentClassification::kHelp, language);
    // An ASSERT, because the lines below dereference the result.
    ASSERT_TRUE(manual);
    EXPECT_EQ(manual->kind, DeviceDocument::Kind::kUrl);
    EXPECT_EQ(manual->path + u" " + manual->label, u"a.org Manual");
  }
  EXPECT_FALSE(type.GetDtmDocument(DocumentClassification::kHelp, 7));
  // A document of this class exists but has no child that tells its place, so there is nothing to
  // return.
  EXPECT_FALSE(type.GetDtmDocument(DocumentClassification::kMiscellaneous, 0));

  // The locale is looked up from the environment at each call, so setting the variable here is
  // early enough and makes the expected format independent of the machine.
  setenv("LC_ALL", "C", 1);
  EXPECT_EQ(type.GetLocalDate(), u"12/23/26");
  type.SetVersionInfo({.date = u"soon"});
  EXPECT_EQ(ErrorOf([&] { type.GetLocalDate(); }), kErrorInvalidArgument);
}

TEST(DeviceType, TakesItsDescriptionFromAFile) {
  LogCapture log;
  const TemporaryFolder folder;
  folder.Write("about.txt", "Two sensors");
  CDeviceType type(Type(u""));
  type.ResetModified();
  type.SetDeviceTypeInformationFromFile(folder.Path() / "none.txt", FdtVersion::k1_2_1);
  // The missing file raises inside the call before any attribute is written, and leaves one log
  // entry.
  EXPECT_FALSE(type.IsModified());
  EXPECT_EQ(log.Take().size(), 1u);
  // 1.2 has to come first. Its pass writes no path but would not remove one either, so a path left
  // by 1.2.1 would fail the check for an empty one.
  for (const auto version : {FdtVersion::k1_2, FdtVersion::k1_2_1}) {
    const auto file = folder.Path() / "about.txt";
    type.SetDeviceTypeInformationFromFile(file, version);
    EXPECT_EQ(type.GetAttribute(device_type::kDeviceTypeInformation), u"Two sensors");
    EXPECT_EQ(type.GetAttribute(device_type::kDeviceTypeInformationPath),
              version == FdtVersion::k1_2 ? u"" : file.u16string());
  }
}

TEST(DeviceType, SharesItsElementWithCopiesAndNotItsMark) {
  CDeviceType type(Type(u""));
  EXPECT_TRUE(type.IsModified());
  type.ResetModified();
  // Copied after the reset, so the copy starts unmodified and its mark below can only come from
  // AddDeviceIcon.
  auto copy = type;
  // GetNode clones the element, so this snapshot must not get the icon that is added next.
  const auto before = type.GetNode();
  copy.AddDeviceIcon(u"a.png");
  EXPECT_EQ(Outline(type.WriteToXML()), Outline(Type(u"<fdt:DeviceIcon path='a.png'/>")));
  EXPECT_FALSE(before.FirstChild());
  EXPECT_TRUE(copy.IsModified());
  EXPECT_FALSE(type.IsModified());

  const LogCapture log;
  // The element has an icon but no DataSetFormats, so the call is refused before it reaches the
  // mark.
  type.AddSupportedDataSetFormat(u"1", FullPartial::kFull, u"");
  EXPECT_FALSE(type.IsModified()) << "there is no current format";
}

TEST(DeviceType, KnowsItsProtocols) {
  const CDeviceType type(
      Type(uR"(<fdt:BusCategories>
      <fdt:BusCategory busCategory='036D1498-a'/>
      <fdt:BusCategory busCategory='S'><fdt:CommunicationTypeEntry communicationType='supported'/></fdt:BusCategory>
      <fdt:BusCategory busCategory='R'><fdt:CommunicationTypeEntry communicationType='required'/></fdt:BusCategory>
    </fdt:BusCategories>)"));
  // The first protocol differs from the document in letter case and has no entry for its use, so
  // it is both known and required. An empty name must match nothing.
  for (const auto& [protocol, is_known, is_required] :
       {std::tuple(u"036d1498-A", true, true), {u"s", true, false}, {u"r", true, true}, {u"", false, false}}) {
    EXPECT_EQ(type.HasProtocol(protocol), is_known) << ToUtf8(protocol);
    EXPECT_EQ(type.RequiresProtocol(protocol), is_required) << ToUtf8(protocol);
  }
}

TEST(DeviceType, TellsWhatIsMissing) {
  const CDeviceType none;
  const CDeviceType empty(Type(u""));
  // An object without an element raises even for a yes-or-no question. Well-formed XML without a
  // device type and broken XML give the same code, while an element that merely lacks its version
  // name gives a different one.
  const std::pair<std::function<void()>, int> cases[] = {
      {[&] { none.WriteToXML(); }, kErrorNotInitialized},
      {[&] { none.HasProtocol(u""); }, kErrorNotInitialized},
      {[&] { CDeviceType(u"<a/>"); }, kErrorInvalidXml},
      {[&] { CDeviceType(u"<a>"); }, kErrorInvalidXml},
      {[&] { empty.GetVersionInfo(); }, kErrorInvalidXPath},
      {[&] { none.RequiresProtocol(u""); }, kErrorNotInitialized},
  };
  for (const auto& [use, code] : cases) EXPECT_EQ(ErrorOf(use), code);
}

}  // namespace dtm
