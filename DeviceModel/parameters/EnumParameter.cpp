#include "DeviceModel/parameters/EnumParameter.h"

#include <algorithm>
#include <optional>

#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

const CPossibleEnumValue* FindValue(std::span<const CPossibleEnumValue> values, std::uint32_t value) {
  const auto found =
      std::find_if(values.begin(), values.end(), [value](const auto& entry) { return entry.value == value; });
  return found == values.end() ? nullptr : &*found;
}

// The number that the user interface sent, if the parameter can hold it.
std::optional<std::uint32_t> ReadValue(const CPrimitiveParameter& parameter, std::u16string_view text,
                                       std::u16string& message) {
  if (text.empty()) {
    message = Translate(u"ENUMPARAMETER_EMPTY_STRING");
    return std::nullopt;
  }
  try {
    const std::uint32_t value = CConversions::ToULong(text, 10);
    const std::uint32_t bits = 8 * parameter.GetValueSize();
    if (bits == 32 || value < 1u << bits) return value;
  } catch (const std::exception&) {
  }
  message = Translate(u"ENUMPARAMETER_INVALID_VALUE");
  return std::nullopt;
}

}  // namespace

const CPossibleEnumValue* CEnumParameter::Find(std::uint32_t value) const {
  return FindValue(GetPossibleValues(), value);
}

std::u16string_view CEnumParameter::GetEnumDescription(std::uint32_t value) const {
  const auto* entry = Find(value);
  return entry ? entry->description : kUnknownValue;
}

std::u16string_view CEnumParameter::GetEnumHelp(std::uint32_t value) const {
  const auto* entry = Find(value);
  return entry ? entry->help : kUnknownValue;
}

std::size_t CEnumParameter::GetCurrentIndex() const {
  const auto* entry = Find(GetValueWrapper().GetUInt32());
  return entry ? static_cast<std::size_t>(entry - GetPossibleValues().data()) : 0;
}

bool CEnumParameter::SetFromEngineeringValue(std::u16string_view text, std::u16string& message) {
  const auto value = ReadValue(*this, text, message);
  if (!value) return false;
  if (GetEnumDescription(*value) == kUnknownValue) {
    message = Translate(u"ENUMPARAMETER_VALUE_NOT_DEFINED");
    return false;
  }
  GetValueWrapper().SetUInt32(*value);
  return true;
}

void CEnumParameter::InitializeValue() {
  const double initial = Attributes().default_value;
  if (initial != 0 || GetPossibleValues().empty()) {
    GetValueWrapper().SetUInt32(static_cast<std::uint32_t>(initial));
  } else {
    GetValueWrapper().SetUInt32(GetPossibleValues().front().value);
  }
}

std::u16string_view CBitEnumParameter::GetBitDescription(std::uint32_t mask) const {
  const auto* entry = FindValue(GetPossibleValues(), mask);
  return entry ? entry->description : kUnknownValue;
}

std::u16string_view CBitEnumParameter::GetBitHelp(std::uint32_t mask) const {
  const auto* entry = FindValue(GetPossibleValues(), mask);
  return entry ? entry->help : kUnknownValue;
}

bool CBitEnumParameter::SetFromEngineeringValue(std::u16string_view text, std::u16string& message) {
  const auto value = ReadValue(*this, text, message);
  if (value) GetValueWrapper().SetUInt32(*value);
  return value.has_value();
}

void CBitEnumParameter::InitializeValue() {
  GetValueWrapper().SetUInt32(static_cast<std::uint32_t>(Attributes().default_value));
}

}  // namespace dtm
