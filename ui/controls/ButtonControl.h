#pragma once

#include "ui/base/FdtControl.h"

class QLabel;
class QPushButton;

namespace dtm {

// Runs a method of the device, which the button's tag names.
class CButtonControl : public CFdtControl {
 public:
  CButtonControl(IControlView& view, ControlSettings settings);

  void Update(const XmlNode& data) override;
  void RefreshEditState() override;

 protected:
  // Shows what an element of a layout or of ControlData tells; what it leaves out stays.
  virtual void ShowTexts(const XmlNode& element);
  // Makes the button as wide as its text needs.
  void PlaceButton(int x, int least_width);

  QPushButton* const button_;

 private:
  bool is_enabled_ = true;
  bool needs_lock_ = true;
};

// The same button after a label, with a text or a picture of its own.
class CLabelButtonControl : public CButtonControl {
 public:
  CLabelButtonControl(IControlView& view, ControlSettings settings);

 private:
  void ShowTexts(const XmlNode& element) override;

  QLabel* const label_;
};

}  // namespace dtm
