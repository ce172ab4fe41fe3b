#pragma once

#include <string>
#include <string_view>

#include "platform/xml/XmlDocument.h"
#include "ui/base/TextProvider.h"

namespace dtm {

// The range that a value must keep to, from the `Validator` element of a control.
class CValidator {
 public:
  // Accepts everything.
  CValidator() = default;
  // `control` is an element of a layout or of ControlData. Without a range that can be read, everything is accepted.
  explicit CValidator(const XmlNode& control);

  // Returns the reason why the text may not stand, for the user; empty when it may.
  std::u16string FindError(std::u16string_view text, const CTextProvider& texts) const;

 private:
  enum class Kind { kNone, kSigned, kUnsigned, kHexadecimal, kBinary, kFloating };

  static Kind ReadKind(const XmlNode& control, std::u16string_view type);
  // Returns false for a limit that can't be read.
  bool TakeRange(const XmlNode& validator);
  bool TakeWholeRange(const XmlNode& validator, Kind kind);
  std::u16string FindWholeNumberError(std::u16string_view text, const CTextProvider& texts) const;
  std::u16string FindNumberError(std::u16string_view text, const CTextProvider& texts) const;

  Kind kind_ = Kind::kNone;
  // Whole numbers of every kind fit in here.
  __extension__ using Whole = __int128;
  Whole min_ = 0;
  Whole max_ = 0;
  Whole step_ = 0;  // 0 accepts every number in the range
  double floating_min_ = 0;
  double floating_max_ = 0;
};

}  // namespace dtm
