#pragma once

#include "ui/base/Validator.h"
#include "ui/base/ValueControl.h"

class QLineEdit;

namespace dtm {

// A field for a text. What the user types is sent with Return or when he leaves the field; until then, no new value
// takes its place.
class CTextControl : public CValueControl {
 public:
  CTextControl(IControlView& view, ControlSettings settings);

 protected:
  void ShowValue(const XmlNode& data) override;
  void SetEditable(bool is_editable) override;
  std::u16string FindError() const override;
  bool IsEdited() const override { return is_typed_; }
  // What is sent for the text in the field.
  virtual std::u16string GetValue() const;

  QLineEdit* GetField() const { return field_; }

 private:
  void Send();

  QLineEdit* const field_;
  CValidator validator_;
  bool is_typed_ = false;  // and not sent yet
};

// A field for the letters that a HART device can store: the others don't get in, and small ones become capitals.
class CPackedAsciiControl : public CTextControl {
 public:
  CPackedAsciiControl(IControlView& view, ControlSettings settings);
};

}  // namespace dtm
