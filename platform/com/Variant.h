#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>

#include "platform/com/Com.h"

namespace dtm {

// The kinds of values that may cross a library boundary or stand in a stored data set.
enum class VarType : std::uint16_t {
  kEmpty = 0,
  kNull = 1,
  kI2 = 2,
  kI4 = 3,
  kR4 = 4,
  kR8 = 5,
  kCurrency = 6,
  kDate = 7,
  kText = 8,
  kDispatch = 9,
  kError = 10,
  kBool = 11,
  kUnknown = 13,
  kI1 = 16,
  kUI1 = 17,
  kUI2 = 18,
  kUI4 = 19,
  kI8 = 20,
  kUI8 = 21,
  kInt = 22,
  kUInt = 23,
};

// A value with its type.
struct Variant {
  VarType type = VarType::kEmpty;
  std::uint64_t bits = 0;              // the bytes of a number, least significant first
  std::optional<std::u16string> text;  // of kText; nullopt is the null text
  ComPtr<IUnknown> object;             // of kUnknown and kDispatch

  static Variant Of(std::int32_t value) { return {VarType::kI4, static_cast<std::uint32_t>(value), {}, {}}; }
  static Variant Of(std::same_as<bool> auto value) { return {VarType::kBool, value ? 0xFFFFu : 0u, {}, {}}; }
  static Variant Of(std::u16string value) { return {VarType::kText, 0, std::move(value), {}}; }

  bool operator==(const Variant&) const = default;
};

}  // namespace dtm
