#pragma once

#include "ui/controls/TextControl.h"

namespace dtm {

// A field for a number. A hexadecimal one shows and takes such digits, and sends the number in decimal ones.
class CNumericControl : public CTextControl {
 public:
  CNumericControl(IControlView& view, ControlSettings settings);

 private:
  enum class Notation { kFloating, kWhole, kHexadecimal };

  void ShowValue(const XmlNode& data) override;
  std::optional<std::u16string> ReadText(const XmlNode& data) const override;
  std::u16string FindEntryError() const override;
  std::u16string GetEntry() const override;
  std::u16string GetValue() const override;

  void ReadType(std::u16string_view type);
  void ReadFormat(std::u16string_view format);
  // As many as the largest number of the range needs.
  void ReadRange(const XmlNode& data);
  // Whether nobody can tell if 1,000 is one or a thousand. The computer's own decimal sign counts as one.
  bool IsAmbiguous() const;

  Notation notation_ = Notation::kFloating;
  bool is_signed_ = true;
  bool has_format_ = false;
  // The most that may stand before the point; 0 is any number.
  int digits_ = 0;
  int decimals_ = 0;      // likewise behind it
  int range_digits_ = 0;  // may always stand before it
};

}  // namespace dtm
