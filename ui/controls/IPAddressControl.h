#pragma once

#include "ui/controls/TextControl.h"

namespace dtm {

// A field for an address such as 192.168.0.1. Whoever types need not look for the point: a comma or blank does as well,
// and none is needed where each number has three digits. What the device model tells and is no address shows as
// 0.0.0.0.
class CIPAddressControl : public CTextControl {
 public:
  using CTextControl::CTextControl;

 private:
  std::optional<std::u16string> ReadText(const XmlNode& data) const override;
  std::u16string FindEntryError() const override;
  std::u16string GetEntry() const override;
};

}  // namespace dtm
