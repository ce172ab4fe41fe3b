#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// An entry of a list that the user picks from.
struct Choice {
  std::u16string caption;
  std::u16string tag;  // identifies the choice in the device model
  std::u16string tooltip;

  bool operator==(const Choice&) const = default;
};

// The choices below an element of a layout or of ControlData.
std::vector<Choice> ReadChoices(const XmlNode& element);
// Returns the position of the first choice with this tag, or -1.
int FindChoice(const std::vector<Choice>& choices, std::u16string_view tag);

// A bit of a value that has a name of its own, or several such bits.
struct Flag {
  std::optional<std::uint32_t> mask;  // 0 tells that no bit is set; nothing when the mask can't be read
  std::u16string label;
  std::u16string tooltip;
  std::u16string status;  // how grave the flag is: "ok", "error" and the like

  bool operator==(const Flag&) const = default;
};

// The flags below an element of a layout or of ControlData.
std::vector<Flag> ReadFlags(const XmlNode& element);

}  // namespace dtm
