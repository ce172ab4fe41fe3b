#pragma once

#include <span>

#include "DeviceModel/MethodDefinition.h"

namespace dtm {

// The detector's methods, and the values that their texts name.
extern const std::span<const MethodDefinition> kDetectorMethods;
extern const std::span<const MethodValue> kDetectorMethodValues;

}  // namespace dtm
