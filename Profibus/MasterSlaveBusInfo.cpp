/*
 * Keeps a device's master-slave bus address and configuration part, which Parse reads from XML and
 * Build writes back. The address is held as text, and its range is checked only when GetBusAddress
 * converts it. CreateBusInformation chooses the class for a bus category.
 */
#include "Profibus/MasterSlaveBusInfo.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"

namespace dtm {

std::uint8_t CMasterSlaveBusInfo::GetBusAddress() const try {
  return CConversions::ToByte(bus_address_, 10);
} catch (...) {
  Rethrow(HERE);
}

bool CMasterSlaveBusInfo::Parse(std::u16string_view xml) try {
  const auto document = GetXMLLoader().LoadFromString(xml);
  const bool has_information = static_cast<bool>(document.Select(u"//BusInformation"));
  if (has_information) {
    const auto address = CXMLUtilities::GetNodeValueChecked(document, u"//BusInformation/MasterSlaveBus/@busAddress");
    // Drops leading zeros, so "007" is stored as "7". A number such as 300 is accepted here and
    // raises later, in GetBusAddress.
    auto normalised = CConversions::ToString(CConversions::ToULong(address, 10));
    configuration_ =
        CXMLUtilities::GetNodeValueChecked(document, u"//BusInformation/MasterSlaveBus/@busMasterConfigurationPart");
    // Stored only after both values were read, so a missing one raises and leaves address and
    // configuration as they were.
    bus_address_ = std::move(normalised);
    access_ = ReadAccess(document.Select(u"//BusInformation/MasterSlaveBus"));
  }
  // Set even when the document has no bus information and the old values stay.
  is_modified_ = true;
  return has_information;
} catch (...) {
  Rethrow(HERE);
}

bool CMasterSlaveBusInfo::Equals(const CBusInformation& other) const try {
  const auto* bus = dynamic_cast<const CMasterSlaveBusInfo*>(&other);
  // An address that does not fit a byte, on either side, raises and so ends as "not equal".
  return bus && bus->GetBusAddress() == GetBusAddress() && bus->configuration_ == configuration_;
} catch (...) {
  LogCaught(HERE);
  return false;
}

XmlDocument CMasterSlaveBusInfo::Build() const {
  return BuildElement(u"MasterSlaveBus",
                      {{u"busAddress", bus_address_}, {u"busMasterConfigurationPart", configuration_}});
}

std::unique_ptr<CBusInformation> CreateBusInformation(std::u16string_view bus_category) {
  const auto is = [&](std::u16string_view category) {
    return CStringUtilities::EqualsIgnoreCase(bus_category, category);
  };
  if (is(u"036D1499-387B-11D4-86E1-00E0987270B9")) return std::make_unique<CMasterSlaveBusInfo>();
  if (is(u"036D1498-387B-11D4-86E1-00E0987270B9")) return std::make_unique<CSlaveAddressInfo>();
  return nullptr;
}

}  // namespace dtm
