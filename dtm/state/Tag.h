#pragma once

#include <algorithm>

#include "foundation/data/StringObject.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

// The DTM's tag, as the data set holds it.
class CTag : public CStringObject {
 public:
  // Raises an error for a tag that a HART device can't keep. Small letters are allowed: the device keeps large ones.
  static void Check(std::u16string_view tag) {
    const auto fits = [](char16_t letter) {
      return (letter >= u' ' && letter <= u'_') || (letter >= u'a' && letter <= u'z');
    };
    if (!std::ranges::all_of(tag, fits)) {
      throw CBaseException(HERE, u"The tag should only contain Packed ASCII characters.");
    }
  }

  void SetValue(std::u16string_view value) override {
    Check(value);
    CStringObject::SetValue(value);
  }
};

}  // namespace dtm
