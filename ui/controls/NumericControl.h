#pragma once

#include "ui/controls/TextControl.h"

namespace dtm {

// A field for a number. A hexadecimal field shows and takes hexadecimal digits, and sends the number in decimal digits.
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
  // Makes room for as many digits as the largest number of the range needs.
  void ReadRange(const XmlNode& data);
  // Whether nobody can tell if 1,000 is one or a thousand. The computer's own decimal sign leaves no doubt.
  bool IsAmbiguous() const;

  Notation notation_ = Notation::kFloating;
  bool is_signed_ = true;
  bool has_format_ = false;
  // The most digits that may stand before the point; 0 for any number.
  int digits_ = 0;
  int decimals_ = 0;      // the same for digits after the point
  int range_digits_ = 0;  // digits that may always stand before the point
};

}  // namespace dtm
