#pragma once

#include <cstdint>
#include <string_view>

#include "DeviceModel/parameters/ParameterDefinition.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// What stands below a control, in layouts and in data alike.
namespace CSharedUITags {

// Adds one choice to the control's list.
void AddChoice(XmlNode control, std::u16string_view caption, std::u16string_view tag);
// Adds one flag to the control's list. Without a tooltip, the flag has none.
void AddBitEnumerator(XmlNode control, std::u16string_view label, std::uint32_t bit, std::u16string_view tooltip,
                      FlagStatus status);

}  // namespace CSharedUITags

}  // namespace dtm
