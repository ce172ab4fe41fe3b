#pragma once

#include <span>

#include "DeviceModel/parameters/VirtualMemory.h"

namespace dtm {

// The parameter `target` is visible only while the parameter `watched` has the value `visible_when`.
struct VisibilityRule {
  ParameterId watched;
  ParameterId target;
  std::uint32_t visible_when;
};

// All parameters of a device, in the order that fixes the bytes of its stored data sets. The visibility rules of one
// watched parameter stand together, and are applied in their order.
struct ParameterTable {
  std::span<const ParameterDefinition> parameters;
  std::span<const GroupDefinition> groups;
  std::span<const VisibilityRule> visibility;
  std::span<const PictureDefinition> pictures = {};
};

// Creates the parameters of the table after those that the image already holds, and makes all values of the image live.
// Enters the names into the name lookup only when `services` is given. An error ends the work: the error is logged, and
// false is returned.
bool DefineParameters(const ParameterTable& table, CVirtualMemory& image, CCommonServices* services);

// A separate image for a piece of work. Begins with the values of a new device model.
class CWorkingImage : public CVirtualMemory {
 public:
  CWorkingImage(const ParameterTable& table, const CCommonServices& services, std::u16string_view name, bool is_online);
};

}  // namespace dtm
