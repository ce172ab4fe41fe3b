#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// An entry of a list that the user picks from.
struct Choice {
  std::u16string caption;
  std::u16string tag;  // what the device model knows it by

  bool operator==(const Choice&) const = default;
};

// The choices below an element of a layout or of ControlData.
std::vector<Choice> ReadChoices(const XmlNode& element);
// The first with this tag, or -1.
int FindChoice(const std::vector<Choice>& choices, std::u16string_view tag);

}  // namespace dtm
