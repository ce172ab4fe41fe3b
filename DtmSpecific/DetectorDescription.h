#pragma once

#include "DeviceModel/DeviceDescription.h"

namespace dtm {

// The gas detector, as the device model needs to know it.
const DeviceDescription& GetDetectorDescription();

}  // namespace dtm
