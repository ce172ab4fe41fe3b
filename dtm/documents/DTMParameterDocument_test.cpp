/*
 * Tests the document that carries a DTM's parameters in both directions: built from a parameter
 * struct for a frame of a given FDT version, or read from the XML text of another DTM and then
 * changed in place. Each test compares outlines of the whole XML, so a setter that disturbs a
 * neighbouring element shows up as well as one that writes a wrong value. The tests share no state
 * and can run in any order.
 */
#include "dtm/documents/DTMParameterDocument.h"

#include <gtest/gtest.h>

#include "foundation/documents/XmlOutline_test.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

TEST(DTMParameterDocument, TellsAFrameWhatItsVersionKnows) {
  const CDeviceType type(
      u"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml' manufacturerId='227'>"
      u"<fdt:VersionInformation name='Type'/></fdt:DtmDeviceType>");
  CSlaveAddressInfo address;
  address.SetSlaveAddress(5);
  // The tag has to come through unchanged although it has braces, which can enclose a language
  // key, and an apostrophe, which could end a quoted attribute.
  DtmParameters parameters{.version = FdtVersion::k1_2_1,
                           .tag = u"{PUMP}'",
                           .data_set_state = DataSetState::kValidModified,
                           .is_stored = false,
                           .is_modified_in_device = true,
                           .device_type = type,
                           .bus_information = address};
  const CDTMParameterDocument document(parameters);
  EXPECT_EQ(document.GetTag(), u"{PUMP}'");
  EXPECT_EQ(Outline(document.GetXML()), Outline(uR"(
    <FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'
        fdt:storageState='transient' fdt:dataSetState='validModified' fdt:modifiedInDevice='1'>
      <fdt:DtmDeviceType manufacturerId='227'><fdt:VersionInformation name='Type'/></fdt:DtmDeviceType>
      <DtmDevice fdt:tag="{PUMP}'"><BusInformation><SlaveAddress slaveAddress='5'/></BusInformation></DtmDevice>
    </FDT>)"));

  // is_modified_in_device is still true here, yet the XML for 1.2 must lack fdt:modifiedInDevice,
  // because the version decides whether it is written. The device type must also survive the
  // making of the first document, since it is expected again.
  parameters.version = FdtVersion::k1_2;
  parameters.is_stored = true;
  EXPECT_EQ(Outline(CDTMParameterDocument(parameters).GetXML()), Outline(uR"(
    <FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'
        fdt:storageState='persistent' fdt:dataSetState='validModified'>
      <fdt:DtmDeviceType manufacturerId='227'><fdt:VersionInformation name='Type'/></fdt:DtmDeviceType>
      <DtmDevice fdt:tag="{PUMP}'"><BusInformation><SlaveAddress slaveAddress='5'/></BusInformation></DtmDevice>
    </FDT>)"));
}

// The document has a prefix for the schema itself, and braces that enclose no language keys.
TEST(DTMParameterDocument, ChangesOnlyTheAddressOfAnotherDtm) {
  // Only the address varies, so the text made with 12 is the exact expectation once the document
  // made with 3 has been changed.
  const auto document_with = [](std::u16string_view address) {
    return u"<p:FDT xmlns:p='x-schema:DTMParameterSchema.xml' xmlns:f='x-schema:FDTDataTypesSchema.xml'>"
           u"<f:DtmDeviceType id='{036D1498-387B-11D4-86E1-00E0987270B9}'/><p:DtmDevice f:tag='{PUMP}'>"
           u"<f:ChannelReferences/><p:BusInformation><p:SlaveAddress slaveAddress='" +
           std::u16string(address) + u"'/></p:BusInformation><p:ExportedVariables/></p:DtmDevice></p:FDT>";
  };
  CDTMParameterDocument document(document_with(u"3"));
  EXPECT_EQ(document.GetTag(), u"{PUMP}");
  CSlaveAddressInfo address;
  document.GetBusInformation(address);
  EXPECT_EQ(address.GetSlaveAddress(), 3);
  address.SetSlaveAddress(12);
  document.SetBusInformation(address);
  EXPECT_EQ(Outline(document.GetXML()), Outline(document_with(u"12")));

  EXPECT_THROW(CDTMParameterDocument(u""), CBaseException);
  // A bare root loads without an error, as the next test shows with the same text. The exception
  // therefore comes from SetBusInformation.
  EXPECT_THROW(CDTMParameterDocument(u"<FDT/>").SetBusInformation(address), CBaseException);
}

TEST(DTMParameterDocument, ChangesWhatAnotherDtmTellsOfItself) {
  const auto document_with = [](std::u16string_view attributes, std::u16string_view tag) {
    return std::u16string(u"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:f='x-schema:FDTDataTypesSchema.xml' ")
        .append(attributes)
        .append(u"><DtmDevice f:tag='")
        .append(tag)
        .append(u"'><ExportedVariables/></DtmDevice></FDT>");
  };
  CDTMParameterDocument document(document_with(u"f:dataSetState='allDataLoaded' f:modifiedInDevice='1'", u"PUMP 7"));
  EXPECT_EQ(document.GetDataSetState(), DataSetState::kAllDataLoaded);
  EXPECT_TRUE(document.IsModifiedInDevice());
  EXPECT_TRUE(document.HasExportedVariables());
  document.SetTag(u"PUMP 8");
  document.SetDataSetState(DataSetState::kValidModified);
  // False is written as '0'; the attribute stays in the document.
  document.SetModifiedInDevice(false);
  EXPECT_EQ(Outline(document.GetXML()),
            Outline(document_with(u"f:dataSetState='validModified' f:modifiedInDevice='0'", u"PUMP 8")));

  // Neither setter raises on a bare root, unlike SetBusInformation, and the state still reads as
  // kDefault after it was set.
  CDTMParameterDocument other(u"<FDT/>");
  other.SetTag(u"PUMP 8");
  other.SetDataSetState(DataSetState::kValidModified);
  EXPECT_EQ(other.GetDataSetState(), DataSetState::kDefault);
  EXPECT_FALSE(other.IsModifiedInDevice() || other.HasExportedVariables());
}

}  // namespace dtm
