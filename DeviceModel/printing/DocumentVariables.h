#pragma once

#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/printing/Documentation.h"

namespace dtm {

// Adds a parameter to the present list of the document, as the user sees it: label, value, unit, and the ranges of a
// number.
// - The device did not tell the value, or not lately: printed as invalid, without the value. The initial values of a
//   new data set (`is_new`) are printed all the same.
// - The device itself does not rely on the value: printed with the reason.
// - The device reports an alarm: a reading is printed with the alarm.
// - The parameter is hidden, or is no value: passed over.
// - The parameter can't be printed: passed over, with an error in the log.
// The caller holds the image's lock.
void InsertDocumentVariable(const CVirtualMemory& image, ParameterId id, const CDeviceModelLogger& logger,
                            CDocumentation& document, bool is_new = false);

}  // namespace dtm
