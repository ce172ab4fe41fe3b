#pragma once

#include "ui/base/FdtControl.h"

class QPushButton;

namespace dtm {

// Runs a method of the device, which the button's tag names.
class CButtonControl : public CFdtControl {
 public:
  CButtonControl(IControlView& view, ControlSettings settings);

  void Update(const XmlNode& data) override;
  void RefreshEditState() override;

 private:
  void FitText();

  QPushButton* const button_;
  bool is_enabled_;
};

}  // namespace dtm
