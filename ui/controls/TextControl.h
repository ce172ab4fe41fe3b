#pragma once

#include <functional>

#include "ui/base/Validator.h"
#include "ui/base/ValueControl.h"

class QLineEdit;
class QString;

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
  // What the field shows of a ControlData element.
  virtual std::u16string ReadText(const XmlNode& data) const;
  // What is sent for the text in the field.
  virtual std::u16string GetValue() const;

  QLineEdit* GetField() const { return field_; }
  // Lets the user type only what `accepts` takes, which may put the text right.
  void SetFilter(std::function<bool(QString& text)> accepts);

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

// Tells the name of a value that can't be changed.
class CEnumTextControl : public CTextControl {
 public:
  CEnumTextControl(IControlView& view, ControlSettings settings);

 private:
  std::u16string ReadText(const XmlNode& data) const override;
};

// A field for four numbers with points between them. One that is left out is 0.
class CIPAddressControl : public CTextControl {
 public:
  CIPAddressControl(IControlView& view, ControlSettings settings);

 private:
  std::u16string ReadText(const XmlNode& data) const override;
  std::u16string GetValue() const override;
};

}  // namespace dtm
