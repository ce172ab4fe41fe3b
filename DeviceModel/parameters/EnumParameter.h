#pragma once

#include "DeviceModel/parameters/Parameter.h"

namespace dtm {

// What the lookups give for a value without an entry.
constexpr std::u16string_view kUnknownValue = u"UNKNOWN_VALUE";

// A value that is one of a list of choices. The user interface shows their descriptions and sends back the number of
// one.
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
  // The position of a value; 0 also when it has no entry.
  std::size_t GetIndex(std::uint32_t value) const;

  std::u16string Format(std::span<const std::uint8_t> value) const override;
  std::u16string Describe(std::span<const std::uint8_t> value) const override;
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override;

 private:
  const CPossibleEnumValue* Find(std::uint32_t value) const;
};

// A value that is a set of flags. Any combination may be set, also of flags without an entry.
class CBitEnumParameter : public CPrimitiveParameter {
 public:
  CBitEnumParameter(CVirtualMemory& image, const ParameterDefinition& definition)
      : CPrimitiveParameter(image, definition) {}

  // Each value is the mask of a flag.
  std::span<const CPossibleEnumValue> GetPossibleValues() const { return Attributes().possible_values; }
  std::u16string_view GetBitDescription(std::uint32_t mask) const;
  std::u16string_view GetBitHelp(std::uint32_t mask) const;
  // The flags to show for a value: a fault without an entry is still a fault. What is set without one is a flag of its
  // own, as grave as the gravest of the others.
  std::vector<CPossibleEnumValue> GetFlags(std::uint32_t value) const;

  std::u16string Format(std::span<const std::uint8_t> value) const override;
  std::u16string Describe(std::span<const std::uint8_t> value) const override;
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override;
};

}  // namespace dtm
