#pragma once

#include <string>

#include "ui/base/ValueControl.h"

namespace dtm {

// Shows a reading as an instrument does. A reading that is not the present one goes dark.
class CAnalogDisplayControl : public CValueControl {
 public:
  CAnalogDisplayControl(IControlView& view, ControlSettings settings);

 private:
  void ShowValue(const XmlNode& data) override;
  std::u16string FindError() const override;

  class Display;
  Display* const display_;
  std::u16string value_;
  std::u16string format_;
};

}  // namespace dtm
