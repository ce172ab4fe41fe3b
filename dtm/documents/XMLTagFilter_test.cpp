/*
 * Runs each filter on a document with new content and compares the outcome for both FDT versions,
 * then covers unreadable text and the decision whether to filter at all. Root wraps the contents
 * into documents, and Compare runs both versions on the same text, so the input and the expected
 * result of a test can be read side by side.
 */
#include "dtm/documents/XMLTagFilter.h"

#include <gtest/gtest.h>

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XmlOutline_test.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/TemporaryFolder.h"

namespace dtm {

namespace {

using Filter = decltype(&FilterParameterDocument);

// The default namespace is the document's own schema, so elements without a prefix belong to it;
// fdt and appId are the prefixes that the contents below use.
std::u16string Root(std::u16string_view schema, std::u16string_view content) {
  return u"<FDT xmlns='x-schema:" + std::u16string(schema) +
         u"' xmlns:fdt='x-schema:FDTDataTypesSchema.xml' xmlns:appId='x-schema:FDTApplicationIdSchema.xml'>" +
         std::u16string(content) + u"</FDT>";
}

// Expects that a frame of FDT 1.2 gets `filtered`, and a frame of FDT 1.2.1 gets `whole`. Returns the lines of the log.
std::vector<std::string> Compare(Filter filter, std::u16string_view schema, std::u16string_view whole,
                                 std::u16string_view filtered) {
  LogCapture log;
  auto xml = Root(schema, whole);
  filter(xml, FdtVersion::k1_2_1, u"tag");
  EXPECT_EQ(xml, Root(schema, whole));
  filter(xml, FdtVersion::k1_2, u"tag");
  // The filter writes the document anew, so the outlines are compared instead of the text.
  EXPECT_EQ(Outline(xml), Outline(Root(schema, filtered)));
  return log.Take();
}

}  // namespace

// The second BusInformation goes, and in the first one MasterSlaveBus goes because SlaveAddress
// stands before it. UpperRange loses its TimeData and stays as an empty element, while
// fdt:StringData outside a range is kept.
TEST(XMLTagFilter, TakesNewContentOutOfParameters) {
  const auto log = Compare(FilterParameterDocument, u"DTMParameterSchema.xml",
                           uR"(
      <fdt:DtmDeviceType classificationId='analyser' dtmDevTypeID='1' dtmDevTypeIDVersion='1' manufacturerId='2'/>
      <DtmDevice fdt:tag='T'>
        <fdt:ChannelReferences><fdt:ChannelReference idref='1'><fdt:ChannelInformation/></fdt:ChannelReference>
        </fdt:ChannelReferences>
        <BusInformation fdt:busCategory='H'><fdt:BusRedundancy/><SlaveAddress/><MasterSlaveBus/></BusInformation>
        <BusInformation/>
        <ExportedVariables><fdt:DtmVariable>
          <fdt:SemanticInformation/><fdt:LowerRawValue/><fdt:UpperRawValue/>
          <fdt:LowerRange><fdt:NumberData/></fdt:LowerRange><fdt:UpperRange><fdt:TimeData/></fdt:UpperRange>
          <fdt:StringData/>
        </fdt:DtmVariable></ExportedVariables>
      </DtmDevice>)",
                           uR"(
      <fdt:DtmDeviceType manufacturerId='2'/>
      <DtmDevice fdt:tag='T'>
        <fdt:ChannelReferences><fdt:ChannelReference idref='1'/></fdt:ChannelReferences>
        <BusInformation><SlaveAddress/></BusInformation>
        <ExportedVariables><fdt:DtmVariable>
          <fdt:LowerRange><fdt:NumberData/></fdt:LowerRange><fdt:UpperRange/>
          <fdt:StringData/>
        </fdt:DtmVariable></ExportedVariables>
      </DtmDevice>)");
  // Only the removals at kLogWarning are expected here; what the tables take out is logged at
  // kLogInfo.
  EXPECT_EQ(log, (std::vector<std::string>{"2 Removed element \"BusInformation\" from ParameterDocument",
                                           "2 Removed element \"MasterSlaveBus\" from ParameterDocument"}));
}

// The first device type keeps icon 2, the first one without a state, although icon 1 stands before
// it. In the second type both icons have a state, so icon 1 stays and loses its
// deviceGraphicState. The class temperature is not a new one and stays.
TEST(XMLTagFilter, TakesNewContentOutOfInformation) {
  Compare(FilterInformationDocument, u"DTMInformationSchema.xml",
          uR"(
      <DtmInfo>
        <FDTVersion major='1' minor='2' release='1' build='0'/>
        <DtmSchemaPaths/>
        <DtmDeviceTypes>
          <fdt:DtmDeviceType classificationId='temperature' deviceTypeInformationPath='a'>
            <fdt:BusCategories><fdt:BusCategory><fdt:PhysicalLayer/></fdt:BusCategory></fdt:BusCategories>
            <fdt:DeviceIcon path='1' deviceGraphicState='device'/><fdt:DeviceIcon path='2'/><fdt:DeviceIcon path='3'/>
            <fdt:DtmDocuments/><fdt:DeviceBitmap/><fdt:DeviceBitmap/><fdt:ClassificationIds/><fdt:DataSetFormats/>
            <fdt:DeviceTypeVariants><fdt:DeviceTypeVariant/></fdt:DeviceTypeVariants>
          </fdt:DtmDeviceType>
          <fdt:DtmDeviceType>
            <fdt:DeviceIcon path='1' deviceGraphicState='oem'/><fdt:DeviceIcon path='2' deviceGraphicState='device'/>
          </fdt:DtmDeviceType>
        </DtmDeviceTypes>
      </DtmInfo>)",
          uR"(
      <DtmInfo>
        <FDTVersion major='1' minor='2'/>
        <DtmDeviceTypes>
          <fdt:DtmDeviceType classificationId='temperature'>
            <fdt:BusCategories><fdt:BusCategory/></fdt:BusCategories>
            <fdt:DeviceIcon path='2'/>
          </fdt:DtmDeviceType>
          <fdt:DtmDeviceType><fdt:DeviceIcon path='1'/></fdt:DtmDeviceType>
        </DtmDeviceTypes>
      </DtmInfo>)");
}

// The outer element and one inner element have new ids, and both become ordinary with the id as
// their label. The function for fdtConfiguration keeps its name and its printableStandardFunction,
// as its id is not in the list of new ones. In the function that was ordinary before,
// fdtMainOperation goes and fdtObserve stays.
TEST(XMLTagFilter, MakesNewStandardFunctionsOrdinaryOnes) {
  Compare(FilterFunctionsDocument, u"DTMFunctionsSchema.xml",
          uR"(
      <StandardFunctions fdt:name='a' moduleId='1'>
        <appId:ApplicationId applicationId='fdtIdentify'/>
        <StandardFunction fdt:name='b' printableStandardFunction='1' resizableStandardFunction='0' functionId='2'>
          <Status/><appId:ApplicationId applicationId='fdtCalibration'/>
        </StandardFunction>
        <StandardFunction printableStandardFunction='1'>
          <Status/><appId:ApplicationId applicationId='fdtConfiguration'/>
        </StandardFunction>
      </StandardFunctions>
      <Functions moduleId='1'><Function><appId:FDTApplicationIds>
        <appId:ApplicationId applicationId='fdtMainOperation'/><appId:ApplicationId applicationId='fdtObserve'/>
      </appId:FDTApplicationIds></Function></Functions>)",
          uR"(
      <Functions fdt:name='a' label='fdtIdentify'>
        <Function fdt:name='b' label='fdtCalibration' printable='1' resizable='0' functionId='2'><Status/></Function>
        <StandardFunction printableStandardFunction='1'>
          <Status/><appId:ApplicationId applicationId='fdtConfiguration'/>
        </StandardFunction>
      </Functions>
      <Functions><Function><appId:FDTApplicationIds>
        <appId:ApplicationId applicationId='fdtObserve'/>
      </appId:FDTApplicationIds></Function></Functions>)");
}

TEST(XMLTagFilter, LeavesWhatItCannotRead) {
  LogCapture log;
  // The missing end tag makes the parser fail, which the filter reports with a single line in the
  // log.
  std::u16string xml = u"<FDT>";
  FilterFunctionsDocument(xml, FdtVersion::k1_2, u"tag");
  EXPECT_EQ(xml, u"<FDT>");
  EXPECT_EQ(log.Take().size(), 1u);
}

TEST(XMLTagFilter, SparesADocumentThatTheFramesSchemasKnow) {
  const TemporaryFolder folder;
  // The attribute v must be an integer: 1 passes and the document returns untouched, while new
  // fails and calls for the filter.
  folder.Write("S.xml",
               "<Schema><AttributeType name='v' type='int'/><ElementType name='E'><attribute type='v'/>"
               "</ElementType></Schema>");
  GetXMLLoader().LoadSchemas(folder.Path(), false);
  const auto fit = [](const char16_t* xml) {
    // The result of this filter is not XML, so the test also shows that the frame gets the text
    // when the last check fails.
    const auto filter = [](std::u16string& text, FdtVersion, std::u16string_view) { text = u"filtered"; };
    return MakeFitForFrame(xml, filter, FdtVersion::k1_2, {});
  };
  EXPECT_EQ(fit(u"<E xmlns='x-schema:S.xml' v='1'/>"), u"<E xmlns='x-schema:S.xml' v='1'/>");
  EXPECT_EQ(fit(u"<E xmlns='x-schema:S.xml' v='new'/>"), u"filtered");
  // The loader is shared, so the schema must not stay for other tests.
  GetXMLLoader().ReleaseSchemaCache();
}

}  // namespace dtm
