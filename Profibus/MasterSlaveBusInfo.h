#pragma once

#include "HART/BusInformation.h"

namespace dtm {

// The address of a device on a master-slave bus, and its part of the bus master's configuration.
class CMasterSlaveBusInfo : public CBusInformation {
 public:
  // Raises kErrorStandardCaught when the address is no number below 256.
  std::uint8_t GetBusAddress() const;

  // Raises an error for bus information of another kind.
  bool Parse(std::u16string_view xml) override;
  bool Equals(const CBusInformation& other) const override;
  std::unique_ptr<CBusInformation> CreateEmpty() const override { return std::make_unique<CMasterSlaveBusInfo>(); }

 private:
  XmlDocument Build() const override;

  std::u16string bus_address_;
  std::u16string configuration_;
};

// Makes the bus information for the identifier of a bus category. Returns null for an unknown bus.
std::unique_ptr<CBusInformation> CreateBusInformation(std::u16string_view bus_category);

}  // namespace dtm
