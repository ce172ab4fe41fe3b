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
  enum class Entry { kNone, kReading, kLooking, kPicked };

  void ShowValue(const XmlNode& data) override;
  void SetEditable(bool is_editable) override;
  bool IsEdited() const override { return entry_ == Entry::kPicked && GetPicked() != latest_tag_; }

  void Fill(std::vector<Choice> choices);
  void ShowTold() override;
  // The tag of the choice in the field; empty for none.
  std::u16string GetPicked() const;
  bool IsOpen() const;

  // The user begins to look for a choice: it is meant for what he sees now.
  void OnLooking();
  // He changed the field. One that may not be changed gets its value back.
  void OnChanged();
  void OnListClosed();

  class List;
  List* const list_;
  std::vector<Choice> choices_;
  XmlNode latest_;             // a ControlData element
  std::u16string latest_tag_;  // told by it, or sent since; empty when nobody knows
  Entry entry_ = Entry::kNone;
};

}  // namespace dtm
