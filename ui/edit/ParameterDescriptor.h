#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "platform/xml/XmlDocument.h"
#include "ui/base/Choice.h"

namespace dtm {

// A parameter as the DTM describes it, for an edit model that works with its value. Texts that the DTM does not tell
// are empty.
struct ParameterDescriptor {
  struct Number {
    std::u16string min;
    std::u16string max;
  };
  struct Text {
    bool is_packed = false;
    int length = -1;  // of the longest allowed text; -1 for any length
  };
  // The numbers of a date or time, in the order of the value: year, month, day, hour and so on. Empty for a value that
  // is no date or time.
  using Moment = std::vector<std::int64_t>;
  struct Element {
    std::u16string index;
    std::u16string value;
    std::u16string description;
  };
  struct Array {
    std::u16string element_type;
    std::u16string value_type;
    std::vector<Element> elements;
  };
  using Details = std::variant<std::monostate, Number, Text, std::vector<Choice>, std::vector<Flag>, Moment, Array>;

  // The caption of the choice that the value stands for; empty when the value is no choice.
  std::u16string GetValueText() const;

  std::u16string label;
  std::u16string tooltip;
  std::u16string value;
  std::u16string unit;
  std::u16string name;
  std::u16string type;  // such as "EUInt8"
  Details details;      // the details that only this type has
};

// Reads a ControlData element.
ParameterDescriptor ReadParameterDescriptor(const XmlNode& data);

}  // namespace dtm
