#pragma once

#include "ui/base/FdtControl.h"

namespace dtm {

// Makes the control that an element of a layout names. Returns null for a kind that does not exist. Raises an error for
// settings that are wrong. `label_width` replaces the usual width of a label.
ControlPointer CreateControl(IControlView& view, const XmlNode& element, int label_width);

}  // namespace dtm
