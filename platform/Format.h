#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

namespace dtm {

// A value for a placeholder: a whole number, a floating number or a text.
class FormatArgument {
 public:
  template <std::integral Number>
  FormatArgument(Number value)
      : value_(Integer{static_cast<std::uint64_t>(static_cast<std::int64_t>(value)), sizeof(Number) > 4}) {}
  FormatArgument(double value) : value_(value) {}
  FormatArgument(std::u16string_view value) : value_(value) {}
  FormatArgument(const std::u16string& value) : value_(std::u16string_view(value)) {}
  FormatArgument(const char16_t* value) : value_(std::u16string_view(value)) {}

 private:
  friend class Formatter;
  struct Integer {
    std::uint64_t bits;
    bool is_wide;
  };
  std::variant<Integer, double, std::u16string_view> value_;
};

std::u16string FormatArguments(std::u16string_view pattern, const FormatArgument* arguments, std::size_t count);

// Fills the placeholders of a pattern, which may come from a text file: %s %c %d %i %u %x %X %e %E %f %g %G with flags,
// width and precision, %ld and %lu as %d and %u, and %% for a percent sign. The result does not depend on the locale. A
// placeholder without a value, or with a value of another kind, stays in the text unchanged.
template <typename... Values>
std::u16string FormatText(std::u16string_view pattern, const Values&... values) {
  const FormatArgument arguments[] = {FormatArgument(values)..., FormatArgument(0)};
  return FormatArguments(pattern, arguments, sizeof...(values));
}

}  // namespace dtm
