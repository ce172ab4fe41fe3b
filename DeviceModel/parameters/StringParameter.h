#pragma once

#include "DeviceModel/parameters/Parameter.h"

namespace dtm {

// A text of fixed size in the device: packed ASCII, plain ASCII, a row of bits, or hexadecimal digits. A device sends
// texts that it never got as all zeros (shown as question marks in packed ASCII) or as 0xFF.
class CStringParameter : public CPrimitiveParameter {
 public:
  // Raises std::range_error for a packed text whose length is not a multiple of 4.
  CStringParameter(CVirtualMemory& image, const ParameterDefinition& definition);

  std::u16string Format(std::span<const std::uint8_t> value) const override;
  // A text that would read otherwise afterwards is refused.
  ParameterEntry ReadEntry(std::u16string_view text) const override;
  void InitializeValue() override {}
};

}  // namespace dtm
