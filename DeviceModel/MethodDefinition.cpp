/*
 * Finds a device's method by turning its name into an id and searching the table for that.
 */
#include "DeviceModel/MethodDefinition.h"

#include <algorithm>

namespace dtm {

const MethodDefinition* MethodTable::GetMethodByName(std::u16string_view name) const {
  const auto method = std::ranges::find(methods, names.GetIDForName(name), &MethodDefinition::id);
  return method != methods.end() ? &*method : nullptr;
}

}  // namespace dtm
