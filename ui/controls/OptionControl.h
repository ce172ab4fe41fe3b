#pragma once

#include <vector>

#include "ui/base/Choice.h"
#include "ui/base/ValueControl.h"

class QRadioButton;

namespace dtm {

// A button for each choice. One button is down, or none when the device model tells no value. The buttons fill columns
// or lines of the length that the layout wants.
class COptionControl : public CValueControl {
 public:
  COptionControl(IControlView& view, ControlSettings settings);

 private:
  void ShowValue(const XmlNode& data) override;
  void ShowTold() override;
  void SetEditable(bool is_editable) override;

  void Pick(const Choice& choice);

  const std::vector<Choice> choices_;
  std::vector<QRadioButton*> buttons_;  // one for each choice
  std::u16string told_;                 // what the device model has
};

}  // namespace dtm
