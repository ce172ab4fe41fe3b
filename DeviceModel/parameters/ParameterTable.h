#pragma once

#include <span>

#include "DeviceModel/parameters/VirtualMemory.h"

namespace dtm {

// A parameter that shows only while another one has a value.
struct VisibilityRule {
  ParameterId watched;
  ParameterId target;
  std::uint32_t visible_when;
};

// All parameters of a device, in the order that fixes the bytes of its stored data sets. The rules of one watched
// parameter stand together, and run in their order.
struct ParameterTable {
  std::span<const ParameterDefinition> parameters;
  std::span<const GroupDefinition> groups;
  std::span<const VisibilityRule> visibility;
  std::span<const PictureDefinition> pictures = {};
};

// Creates them behind those that the image holds already, and makes all values of the image live. Names enter the
// lookup only when `services` is given. An error ends the definitions: it is logged, and the answer is false.
bool DefineParameters(const ParameterTable& table, CVirtualMemory& image, CCommonServices* services);

// An image of its own for a piece of work, at first with the values of a new device model.
class CWorkingImage : public CVirtualMemory {
 public:
  CWorkingImage(const ParameterTable& table, const CCommonServices& services, std::u16string_view name, bool is_online);
};

}  // namespace dtm
