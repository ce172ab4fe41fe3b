#pragma once

#include <QString>
#include <optional>

#include "ui/base/ValueControl.h"

class QLineEdit;

namespace dtm {

// A field for a text. What the user types is sent with Return or when he leaves the field, and given up with Escape.
// Until then, no new value replaces his entry.
class CTextControl : public CValueControl {
 public:
  CTextControl(IControlView& view, ControlSettings settings);

 protected:
  void ShowValue(const XmlNode& data) override;
  void SetEditable(bool is_editable) override;
  std::u16string FindError() const final;
  std::u16string GetContent() const final;
  std::u16string GetTyped() const final;
  // Returns what the field shows of a ControlData element; nothing when the element does not tell that.
  virtual std::optional<std::u16string> ReadText(const XmlNode& data) const;
  // Returns why the text in the field is no value of this kind; empty when it is one. The field leaves out no key that
  // does not fit, since the other keys may make another valid number. Asked only for what the user typed: any other
  // value is for the device model to judge.
  virtual std::u16string FindEntryError() const;
  // Returns the entry as the device writes it.
  virtual std::u16string GetEntry() const;
  // Returns what is sent for the entry.
  std::u16string GetValue() const override { return GetEntry(); }

  QLineEdit* GetField() const { return field_; }
  // What stands in the field when the user does not type.
  const QString& GetTold() const { return told_; }
  // Sends the text as if the user had typed it.
  void Enter(const QString& text);

 private:
  class Field;

  void ShowTold() final;
  void Send() final;
  void AwaitEntry();
  void SetText(const QString& text);  // which is no entry
  void OnEdited();                    // by the user, also with a screen reader

  QLineEdit* const field_;
  QString told_;  // what the device model has
  int length_;    // the most letters that the device can store; 0 for any number
};

// A field for the letters that a HART device can store. Small letters become capitals.
class CPackedAsciiControl : public CTextControl {
 public:
  CPackedAsciiControl(IControlView& view, ControlSettings settings);

 private:
  std::u16string FindEntryError() const override;
};

// Shows the name of a value that can't be changed.
class CEnumTextControl : public CTextControl {
 public:
  CEnumTextControl(IControlView& view, ControlSettings settings);

 private:
  std::optional<std::u16string> ReadText(const XmlNode& data) const override;
};

}  // namespace dtm
