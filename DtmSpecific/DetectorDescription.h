#pragma once

#include "DeviceModel/DeviceDescription.h"

// The gas detector, as the device model needs to know it.
const DeviceDescription& GetDetectorDescription();
