#pragma once

#include <array>

#include "ui/base/ValueControl.h"

namespace dtm {

// Four small fields for the numbers of an address, sent as a whole. Without one of them it is none, and stays to be
// mended. What the device model tells and is none shows as 0.0.0.0.
class CIPAddressControl : public CValueControl {
 public:
  CIPAddressControl(IControlView& view, ControlSettings settings);

 private:
  void ShowValue(const XmlNode& data) override;
  void SetEditable(bool is_editable) override;
  std::u16string FindError() const override;
  bool IsEdited() const override { return is_typed_; }

  void OnEdited(std::size_t position);
  // Into the field before or behind this one, if there is one.
  void Move(std::size_t position, int step);
  void Send();

  class Field;
  QWidget* const frame_;
  std::array<Field*, 4> fields_;
  bool is_typed_ = false;  // and not sent yet
};

}  // namespace dtm
