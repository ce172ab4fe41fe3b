#pragma once

#include "ui/controls/TextControl.h"

namespace dtm {

// A field for an address such as 192.168.0.1. The user need not look for the point: a comma or blank does as well, and
// no sign is needed where each number has three digits. When the device model tells a value that is no address, the
// field shows 0.0.0.0.
class CIPAddressControl : public CTextControl {
 public:
  using CTextControl::CTextControl;

 private:
  std::optional<std::u16string> ReadText(const XmlNode& data) const override;
  std::u16string FindEntryError() const override;
  std::u16string GetEntry() const override;
};

}  // namespace dtm
