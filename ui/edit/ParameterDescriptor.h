#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "platform/xml/XmlDocument.h"
#include "ui/base/Choice.h"

namespace dtm {

// What the DTM tells of a parameter, for an edit model that works with its value. Texts that are not told are empty.
struct ParameterDescriptor {
  struct Number {
    std::u16string min;
    std::u16string max;
  };
  struct Text {
    bool is_packed = false;
    int length = -1;  // the longest one; -1 is any
  };
  // In the order of the value: year, month, day, hour and so on. None for a value that is no date or time.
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

  // The caption of the choice that the value stands for; empty when there is none.
  std::u16string GetValueText() const;

  std::u16string label;
  std::u16string tooltip;
  std::u16string value;
  std::u16string unit;
  std::u16string name;
  std::u16string type;  // such as "EUInt8"
  Details details;      // what this type adds
};

// Reads a ControlData element.
ParameterDescriptor ReadParameterDescriptor(const XmlNode& data);

}  // namespace dtm
