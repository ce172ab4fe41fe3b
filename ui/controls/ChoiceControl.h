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

 private:
  void ShowValue(const XmlNode& data) override;
  void SetEditable(bool is_editable) override;

  void Fill();
  void ShowTold() override;
  // The tag of the choice in the field; empty for none.
  std::u16string GetContent() const override;
  std::u16string GetTyped() const override;
  bool HasOpenList() const override;

  // The user may look also where he can't choose. What he picks is meant for what he sees now.
  void OnListOpened();
  void OnPicked();
  void OnListClosed();
  // With a key, he has left this choice for another one.
  void OnStepped(const std::u16string& left);
  void Send() override;

  class List;
  List* const list_;
  std::vector<Choice> choices_;  // in the list
  // What the device model has, which stands in the field when the user does not choose.
  std::vector<Choice> told_choices_;
  std::u16string told_;
  bool is_confirmed_ = true;   // told_ is no choice that was sent and may still be refused
  bool could_choose_ = false;  // when the list was opened: then he may finish
};

}  // namespace dtm
