#pragma once

#include "DeviceModel/parameters/Parameter.h"

namespace dtm {

// A range as the user sees it.
struct RangeText {
  std::u16string minimum;
  std::u16string maximum;
};

// A number. What the user sees is (value + offset) * factor, shown with the display format.
class CNumericParameter : public CPrimitiveParameter {
 public:
  CNumericParameter(CVirtualMemory& image, const ParameterDefinition& definition)
      : CPrimitiveParameter(image, definition) {}

  // "-/-" for NaN, ">>>" for plus infinity and "<<<" for minus infinity.
  std::u16string Format(std::span<const std::uint8_t> value) const override;
  // Refuses a number that the type can't hold, and an index that selects nothing. A number that fits the type but lies
  // outside all ranges gives both a value and a problem.
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override;

  // Whether the last entry was taken and the value may stand; `message` gets the reason when not.
  bool CheckValue(std::u16string& message) const;
  // True for a parameter without ranges. Each bound is widened by 0.00001.
  bool IsInRanges(double raw) const;
  // Whether the only range is all that the type can hold.
  bool HasOnlyTypeRange() const;
  // The limits as the user sees them: the bounds of the first range, or the limits of the type where no bound is set.
  // Empty for an index without ranges.
  std::u16string GetMinText() const;
  std::u16string GetMaxText() const;
  // Every range with a limit, as the user sees it; none for an index.
  std::vector<RangeText> GetRangeTexts() const;

  // The array that an index parameter selects from.
  ParameterId GetIndexedArrayId() const { return GetExtent(); }

 private:
  bool IsFloating() const { return GetForm(GetDataType()).kind == ValueKind::kFloating; }
  bool IsIndex() const { return GetForm(GetDataType()).kind == ValueKind::kIndex; }
  bool FitsType(double raw) const;
  std::u16string FormatNumber(double value) const;
  // The limit of the type when there is no range, or when the range is open at this bound.
  std::u16string FormatLimit(const CNumericRange* range, double CNumericRange::*bound) const;
  const CNumericRange* FirstRange() const { return Attributes().ranges.empty() ? nullptr : &Attributes().ranges[0]; }
  std::u16string GetOutOfRangeText() const;
};

}  // namespace dtm
