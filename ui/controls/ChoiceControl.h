#pragma once

#include <string>
#include <vector>

#include "ui/base/Choice.h"
#include "ui/base/ValueControl.h"

namespace dtm {

// A list of choices, in which the user looks for one before he settles on it: in the open list, with Return, or by
// leaving the field. Until then nothing is sent, and no new value takes the place of what he looks at.
class CChoiceControl : public CValueControl {
 public:
  CChoiceControl(IControlView& view, ControlSettings settings);

  void EndEntry() override;

 private:
  void ShowValue(const XmlNode& data) override;
  void SetEditable(bool is_editable) override;
  bool IsEdited() const override { return GetPicked() != shown_ || GetPicked() != sent_; }

  void Fill(std::vector<Choice> choices);
  void ShowTold() override;
  // The tag of the choice in the field; empty for none.
  std::u16string GetPicked() const;
  bool IsOpen() const;

  // The user begins to look for a choice: it is meant for what he sees now.
  void OnLooking();
  // He changed the field. One that may not be changed gets its value back.
  void OnChanged();

  class List;
  List* const list_;
  std::vector<Choice> choices_;
  XmlNode latest_;          // a ControlData element
  std::u16string shown_;    // the last value from the device model in the field
  std::u16string sent_;     // or what was sent since
  bool has_begun_ = false;  // to look for another one
};

}  // namespace dtm
