#pragma once

#include <string>

#include "platform/xml/XmlDocument.h"
#include "ui/base/Layout.h"

namespace dtm {

constexpr int kLabelWidth = 160;

// How a layout wants a control. Sizes are in pixels; 0 leaves them to the kind of control.
struct ControlSettings {
  XmlNode element = {};  // for the settings that only one kind of control has
  std::u16string tag = {};
  std::u16string label = {};
  std::u16string unit = {};
  int label_width = kLabelWidth;
  int label_lines = 1;  // room for at least so many lines
  int top = 0;          // room above label and field
  int width = 0;
  int height = 0;
  int text_length = 0;     // 0 for any length
  bool fits_text = false;  // as wide as its longest text needs
  bool is_enabled = true;
  bool is_data_set_value = false;  // shows the stored data set, not the device
  bool explains_state = false;     // the icon of the state has a tooltip
  LayoutItem place = {};
};

// Raises std::runtime_error or std::invalid_argument for an attribute that should be a number and is none.
ControlSettings ReadControlSettings(const XmlNode& element);

}  // namespace dtm
