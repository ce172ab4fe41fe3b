#include "DeviceModel/views/SharedUITags.h"

#include "DeviceModel/views/ParameterDescriptionBuilder.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

constexpr std::u16string_view kStatusNames[] = {
    u"ok",     u"warning", u"error", u"normal", u"maintenance_required", u"out_of_specification", u"function_check",
    u"failure"};

XmlNode GetPart(XmlNode control, std::u16string_view name) {
  const auto part = control.Select(name);
  return part ? part : control.AddElement(name);
}

}  // namespace

namespace CSharedUITags {

void AddChoice(XmlNode control, std::u16string_view caption, std::u16string_view tag) {
  auto choice = GetPart(control, u"ChoiceCollection").AddElement(u"Choice");
  choice.SetAttribute(u"caption", caption);
  choice.SetAttribute(u"tag", tag);
}

void AddBitEnumerator(XmlNode control, std::u16string_view label, std::uint32_t bit, std::u16string_view tooltip,
                      FlagStatus status) {
  auto flag = GetPart(control, u"BitEnumeratorList").AddElement(u"BitEnumerator");
  flag.SetAttribute(u"label", label);
  flag.SetAttribute(u"value", CConversions::ToString(bit));
  if (!tooltip.empty()) flag.SetAttribute(u"tooltip", tooltip);
  flag.SetAttribute(u"status", kStatusNames[static_cast<std::size_t>(status)]);
}

void AddNumericRangeValidator(XmlNode control, bool is_floating, std::u16string_view minimum,
                              std::u16string_view maximum) {
  auto validator = GetPart(control, u"Validator");
  validator.SetAttribute(u"type", is_floating ? u"numericRange_double" : u"numericRange");
  validator.SetAttribute(u"min", minimum);
  validator.SetAttribute(u"max", maximum);
}

void AddChoices(XmlNode control, std::span<const CPossibleEnumValue> choices) {
  for (const auto& choice : choices) {
    AddChoice(control, Translate(choice.description), CConversions::ToString(choice.value));
  }
}

void AddFlags(XmlNode control, std::span<const CPossibleEnumValue> flags) {
  for (const auto& flag : flags) {
    AddBitEnumerator(control, Translate(flag.description), flag.value,
                     flag.help.empty() ? std::u16string() : Translate(flag.help), flag.status);
  }
}

std::u16string_view GetEntryControl(DataType type) {
  switch (GetDescriptionType(type)) {
    case DescriptionType::kNumber:
      return u"FdtNumericControl";
    case DescriptionType::kFlags:
      return u"FdtBitEnumeratedControl";
    default:
      if (type == DataType::kPackedAscii) return u"FdtPackedAsciiControl";
      return type == DataType::kDate ? u"FdtDatePickerControl" : u"FdtTextControl";
  }
}

}  // namespace CSharedUITags

}  // namespace dtm
