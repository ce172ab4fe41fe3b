#pragma once

#include <cstdint>
#include <string>

#include "foundation/text/Conversions.h"

namespace dtm {

// A sum that shows whether data are damaged: any change of a single number gives another sum. Stored data sets hold
// such sums.
class CChecksum {
 public:
  template <typename Numbers>
  CChecksum& Add(const Numbers& numbers) {
    for (const std::uint32_t number : numbers) sum_ = (sum_ ^ number) * 16777619;
    return *this;
  }
  std::u16string GetText() const { return CConversions::ToString(sum_); }

 private:
  std::uint32_t sum_ = 2166136261;
};

}  // namespace dtm
