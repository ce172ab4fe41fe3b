#pragma once

#include "DeviceModel/parameters/Parameter.h"

namespace dtm {

// A text of fixed size in the device: packed ASCII, plain ASCII, a row of bits, or hexadecimal digits. A text that was
// never set comes from the device as all zeros (shown as question marks in packed ASCII) or as 0xFF. Blanks at the end
// are no part of a text: the device fills it up with them.
class CStringParameter : public CPrimitiveParameter {
 public:
  // Raises std::range_error for a packed text whose length is not a multiple of 4.
  CStringParameter(CVirtualMemory& image, const ParameterDefinition& definition);

  std::u16string Format(std::span<const std::uint8_t> value) const override;
  // Refuses a text that would read differently after it is stored.
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override {}
};

}  // namespace dtm
