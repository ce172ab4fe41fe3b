#pragma once

#include <string>

#include "ui/base/ValueControl.h"

class QLabel;
class QProgressBar;

namespace dtm {

// Shows where a value stands between its limits, or the value alone when that can't be told.
class CFloatBarControl : public CValueControl {
 public:
  CFloatBarControl(IControlView& view, ControlSettings settings);

 private:
  void ShowValue(const XmlNode& data) override;
  std::u16string FindError() const override;

  QLabel* const value_;
  QWidget* const scale_;  // the bar and its limits
  QProgressBar* const bar_;
  QLabel* const min_;
  QLabel* const max_;
  // What was told last.
  std::u16string number_;
  std::u16string lowest_;
  std::u16string highest_;
  bool is_in_range_ = false;
};

}  // namespace dtm
