#pragma once

#include "DeviceModel/parameters/Parameter.h"

namespace dtm {

// A day from 1900-01-01 to 2155-12-31, as "2026-12-22".
class CDateParameter : public CPrimitiveParameter {
 public:
  CDateParameter(CVirtualMemory& image, const ParameterDefinition& definition)
      : CPrimitiveParameter(image, definition) {}

  std::u16string Format(std::span<const std::uint8_t> value) const override;
  // `- - -` for bytes that are no day: nobody has ever set the date in the device.
  std::u16string Describe(std::span<const std::uint8_t> value) const override;
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override;
};

// Milliseconds and days. The kind of time decides what they mean: "2026-12-22 20:15:00.000" from 1984 to June 2163,
// "20:15:00.000", or "3Days-20:15:00.000".
class CTimeParameter : public CPrimitiveParameter {
 public:
  CTimeParameter(CVirtualMemory& image, const ParameterDefinition& definition)
      : CPrimitiveParameter(image, definition) {}

  TimeKind GetTimeKind() const { return static_cast<TimeKind>(GetExtent()); }

  std::u16string Format(std::span<const std::uint8_t> value) const override;
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override {}
};

}  // namespace dtm
