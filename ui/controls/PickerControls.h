#pragma once

#include <string>
#include <vector>

#include "ui/base/Choice.h"
#include "ui/base/ValueControl.h"

namespace dtm {

// A field in which the user looks for a value before he settles on one: in its list, with Return, or by leaving it.
// Until then nothing is sent, and no new value takes the place of what he looks at.
class CPickerControl : public CValueControl {
 protected:
  using CValueControl::CValueControl;

  // Shows the value of a ControlData element.
  virtual void Show(const XmlNode& data) = 0;
  // What the field shows, as it is sent; empty for nothing.
  virtual std::u16string GetPicked() const = 0;

  // The user begins to look for a value: it is meant for what he sees now.
  void OnLooking();
  // The user changed the field. One that may not be changed gets its value back.
  void OnChanged();
  // The user has settled on what the field shows, or left it.
  void OnPicked();

 private:
  void ShowValue(const XmlNode& data) final;
  bool IsEdited() const final { return GetPicked() != shown_; }
  void ShowLatest();
  bool IsOpen() const;

  XmlNode latest_;
  std::u16string shown_;    // the last value from the device model in the field
  std::u16string sent_;     // or what was sent since
  bool has_begun_ = false;  // to look for another one
};

// A list of choices.
class CChoiceControl : public CPickerControl {
 public:
  CChoiceControl(IControlView& view, ControlSettings settings);

 private:
  void Show(const XmlNode& data) override;
  std::u16string GetPicked() const override;
  void SetEditable(bool is_editable) override;
  void Fill(std::vector<Choice> choices);

  class List;
  List* const list_;
  std::vector<Choice> choices_;
};

}  // namespace dtm
