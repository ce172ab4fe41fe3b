#pragma once

#include "ui/base/FdtControl.h"

namespace dtm {

// Shows a dialog that an edit model has registered with the window. The control's tag is the dialog's number.
class CDialogControl : public CFdtControl {
 public:
  // Raises an error for a dialog that does not exist.
  CDialogControl(IControlView& view, ControlSettings settings);

  void Update(const XmlNode&) override {}
};

}  // namespace dtm
