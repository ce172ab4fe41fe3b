#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "DeviceModel/parameters/ParameterDefinition.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// What layouts of views, layouts of pages and data write alike.
namespace CSharedUITags {

// Adds one choice to the control's list.
void AddChoice(XmlNode control, std::u16string_view caption, std::u16string_view tag);
// Adds one flag to the control's list. Without a tooltip, the flag has none.
void AddBitEnumerator(XmlNode control, std::u16string_view label, std::uint32_t bit, std::u16string_view tooltip,
                      FlagStatus status);

// The limits of the control's number, in the place of any before.
void AddNumericRangeValidator(XmlNode control, bool is_floating, std::u16string_view minimum,
                              std::u16string_view maximum);

// All choices or flags of a parameter, in the present language.
void AddChoices(XmlNode control, std::span<const CPossibleEnumValue> choices);
void AddFlags(XmlNode control, std::span<const CPossibleEnumValue> flags);

// The control in which a user enters a value of this type. Choices have one of their own in each kind of layout.
std::u16string_view GetEntryControl(DataType type);

}  // namespace CSharedUITags

}  // namespace dtm
