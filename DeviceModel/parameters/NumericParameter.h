#pragma once

#include "DeviceModel/parameters/Parameter.h"

namespace dtm {

// A number. What the user sees is (value + offset) * factor, shown with the display format.
class CNumericParameter : public CPrimitiveParameter {
 public:
  CNumericParameter(CVirtualMemory& image, const ParameterDefinition& definition)
      : CPrimitiveParameter(image, definition) {}

  // "-/-" for what is not a number, ">>>" and "<<<" for the infinite ones.
  std::u16string GetEngineeringValue() const override;
  // A number that the type can't hold is refused. One that it can hold but that lies outside all ranges is stored, and
  // reported with false and the message.
  bool SetFromEngineeringValue(std::u16string_view text, std::u16string& message) override;
  void InitializeValue() override;

  // Whether the last entry was a number and the value may stand; the message says why not.
  bool CheckValue(std::u16string& message) const;
  // True without ranges. Each bound is widened by 0.00001.
  bool IsInRanges(double raw) const;
  // Whether the only range is all that the type can hold.
  bool HasOnlyTypeRange() const;
  // The limits as the user sees them: those of the first range, else those of the type; empty for an index.
  std::u16string GetMinText() const;
  std::u16string GetMaxText() const;

  // The array that an index parameter selects from.
  ParameterId GetIndexedArrayId() const { return GetExtent(); }
  // The text that was no number, until a number is entered.
  std::u16string_view GetRejectedText() const { return rejected_text_ ? std::u16string_view(*rejected_text_) : u""; }

 private:
  bool IsFloating() const { return GetDataType() >= DataType::kFloat; }
  bool IsIndex() const { return GetDataType() >= DataType::kIndex8 && !IsFloating(); }
  bool FitsType(double raw) const;
  std::u16string FormatValue(double value) const;
  std::u16string FormatLimit(double CNumericRange::*bound) const;
  std::u16string GetOutOfRangeText() const;

  std::unique_ptr<std::u16string> rejected_text_;
};

}  // namespace dtm
