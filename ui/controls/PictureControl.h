#pragma once

#include "ui/base/FdtControl.h"

namespace dtm {

// A picture from a file, which may be a button as well.
class CPictureControl : public CFdtControl {
 public:
  // Raises an error for a file that holds no picture.
  CPictureControl(IControlView& view, ControlSettings settings);

  // A file that holds no picture changes nothing.
  void Update(const XmlNode& data) override;

 private:
  // A picture may also be named by its number.
  std::u16string ReadPath(const XmlNode& element) const;
  bool Load(const XmlNode& element);
  void OnClicked();

  class Picture;
  Picture* const picture_;
  std::u16string path_;
  bool is_enabled_ = true;
};

}  // namespace dtm
