#pragma once

#include <string>

#include "ui/base/ValueControl.h"

class QLabel;
class QProgressBar;

namespace dtm {

// Shows between its limits where a value stands.
class CFloatBarControl : public CValueControl {
 public:
  CFloatBarControl(IControlView& view, ControlSettings settings);

 private:
  void ShowValue(const XmlNode& data) override;
  std::u16string FindError() const override { return error_; }

  QLabel* const value_;
  QProgressBar* const bar_;
  QLabel* const min_;
  QLabel* const max_;
  // What was told last.
  std::u16string number_;
  std::u16string lowest_;
  std::u16string highest_;
  std::u16string error_;
};

}  // namespace dtm
