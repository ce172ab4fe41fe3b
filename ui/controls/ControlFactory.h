#pragma once

#include "ui/base/FdtControl.h"

namespace dtm {

// Makes the control that an element of a layout names; none for a kind that does not exist. Raises what is wrong with
// its settings. A label width takes the place of the usual one.
ControlPointer CreateControl(IControlView& view, const XmlNode& element, int label_width);

}  // namespace dtm
