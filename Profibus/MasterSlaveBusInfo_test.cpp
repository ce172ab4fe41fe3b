/*
 * Checks how bus information is created, parsed and compared, with documents that differ in
 * address or configuration only. The lower-case identifier also shows that case does not matter to
 * CreateBusInformation.
 */
#include "Profibus/MasterSlaveBusInfo.h"

#include <gtest/gtest.h>

#include "foundation/errors/BaseException.h"

namespace dtm {

TEST(MasterSlaveBusInfo, ReadsAndComparesAddresses) {
  const auto parse = [](std::u16string_view address, std::u16string_view configuration) {
    auto bus = CreateBusInformation(u"036d1499-387b-11d4-86e1-00e0987270b9");
    bus->Parse(u"<BusInformation xmlns='x-schema:DTMParameterSchema.xml'><MasterSlaveBus busAddress='" +
               std::u16string(address) + u"' busMasterConfigurationPart='" + std::u16string(configuration) +
               u"'/></BusInformation>");
    return bus;
  };
  const auto bus = parse(u"007", u"AB");
  EXPECT_EQ(dynamic_cast<CMasterSlaveBusInfo&>(*bus).GetBusAddress(), 7);
  EXPECT_EQ(bus->GetClonedNode().FirstChild().Attribute(u"busAddress"), u"7");
  EXPECT_TRUE(bus->Equals(*parse(u"7", u"AB")));
  EXPECT_FALSE(bus->Equals(*parse(u"7", u"AC")));
  // Parsing 300 succeeds; the comparison is false because GetBusAddress raises and Equals catches
  // it.
  EXPECT_FALSE(bus->Equals(*parse(u"300", u"AB")));
  EXPECT_FALSE(bus->Equals(CSlaveAddressInfo()));
  EXPECT_THROW(bus->Parse(u"<BusInformation/>"), CBaseException);
  // After the failed Parse the object must still hold address 7 and configuration AB.
  EXPECT_TRUE(bus->Equals(*parse(u"7", u"AB")));

  EXPECT_NE(dynamic_cast<CSlaveAddressInfo*>(CreateBusInformation(u"036D1498-387B-11D4-86E1-00E0987270B9").get()),
            nullptr);
  EXPECT_EQ(CreateBusInformation(u""), nullptr);
}

}  // namespace dtm
