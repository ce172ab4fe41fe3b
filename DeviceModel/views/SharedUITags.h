#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "DeviceModel/parameters/ParameterDefinition.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// Elements that layouts of views, layouts of pages and data of controls have in common.
namespace CSharedUITags {

// Adds one choice to the control's list.
void AddChoice(XmlNode control, std::u16string_view caption, std::u16string_view tag);
// Adds one flag to the control's list. An empty `tooltip` adds no tooltip.
void AddBitEnumerator(XmlNode control, std::u16string_view label, std::uint32_t bit, std::u16string_view tooltip,
                      FlagStatus status);

// Sets the limits of the control's number. Earlier limits are replaced.
void AddNumericRangeValidator(XmlNode control, bool is_floating, std::u16string_view minimum,
                              std::u16string_view maximum);

// Add all choices or flags of a parameter, in the present language.
void AddChoices(XmlNode control, std::span<const CPossibleEnumValue> choices);
void AddFlags(XmlNode control, std::span<const CPossibleEnumValue> flags);

// The name of the control in which a user enters a value of this type. Not for choices: their control depends on the
// kind of layout.
std::u16string_view GetEntryControl(DataType type);

}  // namespace CSharedUITags

}  // namespace dtm
