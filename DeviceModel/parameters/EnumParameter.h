#pragma once

#include "DeviceModel/parameters/Parameter.h"

namespace dtm {

// The description and the help of a value that is not among the possible values.
constexpr std::u16string_view kUnknownValue = u"UNKNOWN_VALUE";

// A value that is one of a list of choices. The user interface shows the descriptions of the choices, and sends back
// the number of the chosen value.
class CEnumParameter : public CPrimitiveParameter {
 public:
  CEnumParameter(CVirtualMemory& image, const ParameterDefinition& definition)
      : CPrimitiveParameter(image, definition) {}

  std::span<const CPossibleEnumValue> GetPossibleValues() const { return Attributes().possible_values; }
  bool IsPossibleValue(std::uint32_t value) const { return Find(value) != nullptr; }
  // Language keys.
  std::u16string_view GetEnumDescription(std::uint32_t value) const;
  std::u16string_view GetEnumHelp(std::uint32_t value) const;
  std::u16string_view GetCurrentDescription() const { return GetEnumDescription(GetValueWrapper().GetUInt32()); }
  std::u16string_view GetCurrentHelp() const { return GetEnumHelp(GetValueWrapper().GetUInt32()); }
  // The position of a value in the list of choices; 0 also for a value that is not in the list.
  std::size_t GetIndex(std::uint32_t value) const;

  std::u16string Format(std::span<const std::uint8_t> value) const override;
  std::u16string Describe(std::span<const std::uint8_t> value) const override;
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override;

 private:
  const CPossibleEnumValue* Find(std::uint32_t value) const;
};

// A value that is a set of flags. Any combination may be set, also of flags that are not among the possible values.
class CBitEnumParameter : public CPrimitiveParameter {
 public:
  CBitEnumParameter(CVirtualMemory& image, const ParameterDefinition& definition)
      : CPrimitiveParameter(image, definition) {}

  // Each value is the mask of a flag.
  std::span<const CPossibleEnumValue> GetPossibleValues() const { return Attributes().possible_values; }
  std::u16string_view GetBitDescription(std::uint32_t mask) const;
  std::u16string_view GetBitHelp(std::uint32_t mask) const;
  // The flags to show for a value: all possible flags, and one more for the bits of the value that belong to none of
  // them. A fault without a name is still a fault: this additional flag is as grave as the gravest possible flag.
  std::vector<CPossibleEnumValue> GetFlags(std::uint32_t value) const;

  std::u16string Format(std::span<const std::uint8_t> value) const override;
  std::u16string Describe(std::span<const std::uint8_t> value) const override;
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override;
};

}  // namespace dtm
