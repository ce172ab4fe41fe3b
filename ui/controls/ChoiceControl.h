#pragma once

#include <string>
#include <vector>

#include "ui/base/Choice.h"
#include "ui/base/ValueControl.h"

namespace dtm {

// A list of choices. The user may look at several before he settles on one: in the open list, with Return, or by
// leaving the field. Until then nothing is sent, and no new value replaces the choice that he looks at.
class CChoiceControl : public CValueControl {
 public:
  CChoiceControl(IControlView& view, ControlSettings settings);

 private:
  void ShowValue(const XmlNode& data) override;
  void SetEditable(bool is_editable) override;

  void Fill();
  void ShowTold() override;
  // Returns the tag of the choice in the field; empty when there is none.
  std::u16string GetContent() const override;
  std::u16string GetTyped() const override;
  // A name that the user types may be that of no choice.
  std::u16string FindError() const override;
  bool HasOpenList() const override;

  // The user may open the list also where he can't choose. What he picks is meant for what he sees now.
  void OnListOpened();
  void OnPicked(bool is_return);
  void OnListClosed();
  // With a key, the user has gone from this choice to another one.
  void OnStepped(const std::u16string& left);
  void Send() override;

  class List;
  List* const list_;
  std::vector<Choice> choices_;  // in the list
  // The choices and the value of the device model, which show when the user does not choose.
  std::vector<Choice> told_choices_;
  std::u16string told_;
  bool is_confirmed_ = true;   // false while told_ is a choice that was sent and may still be refused
  bool could_choose_ = false;  // when the user opened the list: then he may finish
};

}  // namespace dtm
