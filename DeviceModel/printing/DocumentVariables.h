#pragma once

#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/printing/Documentation.h"

namespace dtm {

// Prints a parameter as the user sees it into the present list: label, value, unit, and the ranges of a number. A value
// that the device did not give, or not lately, stands there as invalid and without its value, but for the initial ones
// of a new data set. One that the device itself does not rely on stands there with the reason, and a reading with the
// alarm that the device reports. What is hidden or no value is passed over, and so is a parameter that can't be
// printed, with a note in the log. Hold the image's lock meanwhile.
void InsertDocumentVariable(const CVirtualMemory& image, ParameterId id, const CDeviceModelLogger& logger,
                            CDocumentation& document, bool is_new = false);

}  // namespace dtm
