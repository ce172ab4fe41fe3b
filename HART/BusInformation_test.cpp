/*
 * Checks that a slave address object keeps its number, the document text it came from and its
 * modified flag in step. One test parses a frame document, moves the stored form into a second
 * object and compares the two. The other feeds in documents whose address is missing or unusable
 * and expects the earlier address to survive.
 */
#include "HART/BusInformation.h"

#include <gtest/gtest.h>

#include "foundation/errors/BaseException.h"

namespace dtm {

TEST(SlaveAddressInfo, SurvivesDocumentsAndTheStoredForm) {
  CSlaveAddressInfo address;
  // A new object counts as modified although no address was set, so the flag has to be reset
  // before it can show a change.
  EXPECT_TRUE(address.IsModified());
  address.ResetModified();
  address.SetSlaveAddress(5);
  EXPECT_TRUE(address.IsModified());
  address.ResetModified();
  address.SetSlaveAddress(5);
  EXPECT_FALSE(address.IsModified());

  address.Parse(
      u"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><DtmDevice>"
      u"<BusInformation><SlaveAddress slaveAddress='007' fdt:readAccess='1'/></BusInformation></DtmDevice></FDT>");
  EXPECT_TRUE(address.IsModified());
  CSlaveAddressInfo restored;
  restored.SetValue(address.GetValue());
  EXPECT_FALSE(restored.IsModified());
  EXPECT_EQ(restored.GetSlaveAddress(), 7);
  EXPECT_EQ(restored.GetClonedNode().FirstChild().Attribute(u"slaveAddress"), u"007") << "as the frame wrote it";
  EXPECT_EQ(restored.GetValue(), address.GetValue());
  EXPECT_TRUE(restored.Equals(address));
  address.ResetModified();
  address.SetSlaveAddress(7);
  EXPECT_FALSE(address.IsModified()) << "007 and 7 are one place";
  EXPECT_FALSE(restored.Equals(*address.CreateEmpty()));
  EXPECT_EQ(restored.GetClonedNode().FirstChild().Attribute(u"fdt:readAccess"), u"1");
}

TEST(SlaveAddressInfo, KeepsItsAddressWhenADocumentHasNone) {
  CSlaveAddressInfo address;
  EXPECT_THROW(address.GetSlaveAddress(), CBaseException);
  address.SetSlaveAddress(5);
  // A document without any BusInformation is accepted and changes nothing, whereas SetValue below
  // rejects a stored form that lacks its SlaveAddress.
  address.Parse(u"<FDT xmlns='x-schema:DTMParameterSchema.xml'/>");
  EXPECT_EQ(address.GetSlaveAddress(), 5);
  for (const char16_t* attributes : {u"", u"slaveAddress='-1'", u"slaveAddress='300'", u"slaveAddress=''"}) {
    const auto xml = u"<BusInformation xmlns='x-schema:DTMParameterSchema.xml'><SlaveAddress " +
                     std::u16string(attributes) + u"/></BusInformation>";
    EXPECT_THROW(address.Parse(xml), CBaseException);
    EXPECT_EQ(address.GetSlaveAddress(), 5);
  }
  EXPECT_THROW(address.SetValue(u"<BusInformation xmlns='x-schema:DTMParameterSchema.xml'/>"), CBaseException)
      << "a stored one is always there";
  EXPECT_EQ(address.GetSlaveAddress(), 5);
}

}  // namespace dtm
