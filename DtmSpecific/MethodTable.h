#pragma once

#include <span>

#include "DeviceModel/MethodDefinition.h"

namespace dtm {

// What the detector can be told to do.
extern const std::span<const MethodDefinition> kDetectorMethods;
extern const std::span<const MethodValue> kDetectorMethodValues;

}  // namespace dtm
