#include "DeviceModel/parameters/EnumParameter.h"

#include <algorithm>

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
ParameterEntry ReadChoice(const ParameterDefinition& definition, std::u16string_view text) {
  if (text.empty()) return {{}, Translate(u"ENUMPARAMETER_EMPTY_STRING")};
  try {
    const std::uint32_t value = CConversions::ToULong(text, 10);
    const std::uint32_t bits = 8 * GetValueSize(definition);
    if (bits == 32 || value < 1u << bits) return {ToBytes(definition, value), {}};
  } catch (const std::exception&) {
  }
  return {{}, Translate(u"ENUMPARAMETER_INVALID_VALUE")};
}

std::uint32_t ToChoice(const ParameterDefinition& definition, std::span<const std::uint8_t> value) {
  return static_cast<std::uint32_t>(ToNumber(definition, value));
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

std::size_t CEnumParameter::GetIndex(std::uint32_t value) const {
  const auto* entry = Find(value);
  return entry ? static_cast<std::size_t>(entry - GetPossibleValues().data()) : 0;
}

std::u16string CEnumParameter::Format(std::span<const std::uint8_t> value) const {
  return CConversions::ToString(ToChoice(Definition(), value));
}

std::u16string CEnumParameter::Describe(std::span<const std::uint8_t> value) const {
  return Translate(GetEnumDescription(ToChoice(Definition(), value)));
}

ParameterEntry CEnumParameter::ReadEntry(std::u16string_view text) const {
  auto entry = ReadChoice(Definition(), text);
  if (entry.problem || GetEnumDescription(CConversions::ToULong(text, 10)) != kUnknownValue) return entry;
  return {{}, Translate(u"ENUMPARAMETER_VALUE_NOT_DEFINED")};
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

std::vector<CPossibleEnumValue> CBitEnumParameter::GetFlags(std::uint32_t value) const {
  std::vector flags(GetPossibleValues().begin(), GetPossibleValues().end());
  CPossibleEnumValue unnamed = {value, kUnknownValue};
  for (const auto& flag : flags) {
    unnamed.value &= ~flag.value;
    unnamed.status = std::max(unnamed.status, flag.status);
  }
  if (unnamed.value != 0) flags.push_back(unnamed);
  return flags;
}

std::u16string CBitEnumParameter::Format(std::span<const std::uint8_t> value) const {
  return CConversions::ToString(ToChoice(Definition(), value));
}

std::u16string CBitEnumParameter::Describe(std::span<const std::uint8_t> value) const {
  const auto bits = ToChoice(Definition(), value);
  std::u16string text;
  for (const auto& flag : GetFlags(bits)) {
    if ((flag.value & bits) == 0) continue;
    if (!text.empty()) text += u" | ";
    text += Translate(flag.description);
  }
  return text;
}

ParameterEntry CBitEnumParameter::ReadEntry(std::u16string_view text) const { return ReadChoice(Definition(), text); }

void CBitEnumParameter::InitializeValue() {
  GetValueWrapper().SetUInt32(static_cast<std::uint32_t>(Attributes().default_value));
}

}  // namespace dtm
