#pragma once

#include "ui/base/FdtControl.h"

class QLabel;

namespace dtm {

// A bold heading with a line that runs to the end of the view's widest line.
class CCaptionControl : public CFdtControl {
 public:
  CCaptionControl(IControlView& view, ControlSettings settings);

  void Update(const XmlNode& data) override;
  void SetLayoutWidth(int width) override;

 private:
  void Show(std::u16string_view text);

  QLabel* const text_;
  QWidget* const line_;
};

// A text that tells the user something, as high as it needs.
class CStaticTextControl : public CFdtControl {
 public:
  CStaticTextControl(IControlView& view, ControlSettings settings);

  void Update(const XmlNode& data) override;

 private:
  void Show(std::u16string_view text);

  QLabel* const text_;
};

}  // namespace dtm
