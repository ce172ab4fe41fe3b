#pragma once

#include "ui/base/FdtControl.h"

class QFrame;
class QLabel;

namespace dtm {

// A bold text, and a line from there to the end of its place.
class CHeading {
 public:
  explicit CHeading(QWidget* parent);

  void Show(std::u16string_view text);
  // Returns the width that the heading takes: the text is never cut.
  int SetSize(int width, int height);

 private:
  QLabel* const text_;
  QFrame* const line_;
};

// A heading whose line runs to the end of the view's widest line.
class CCaptionControl : public CFdtControl {
 public:
  CCaptionControl(IControlView& view, ControlSettings settings);

  void Update(const XmlNode& data) override;
  void SetLayoutWidth(int width) override;

 private:
  CHeading heading_;
};

// The heading of a section: a bold text on a strip of colour.
class CSectionControl : public CFdtControl {
 public:
  CSectionControl(IControlView& view, ControlSettings settings);

  void Update(const XmlNode&) override {}
};

// A text that tells the user something, as high as it needs. In a narrow view, it has shorter lines than the layout
// wants.
class CStaticTextControl : public CFdtControl {
 public:
  CStaticTextControl(IControlView& view, ControlSettings settings);

  void Update(const XmlNode& data) override;
  void SetLayoutWidth(int width) override;

 private:
  QLabel* const text_;
};

}  // namespace dtm
