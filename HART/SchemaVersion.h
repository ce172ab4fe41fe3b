#pragma once

#include <compare>
#include <cstdint>
#include <string_view>

namespace dtm {

// The version of an FDT schema.
struct SchemaVersion {
  std::int32_t major = 0;
  std::int32_t minor = 0;
  std::int32_t release = 0;
  std::int32_t build = 0;

  auto operator<=>(const SchemaVersion&) const = default;

  // Reads the short form of the schemas: "1.21" is 1.2.1, and numbers without a digit stay as they are. A text that
  // can't be read is logged.
  void Parse(std::u16string_view text);
};

}  // namespace dtm
