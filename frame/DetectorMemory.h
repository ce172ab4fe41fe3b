#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string_view>
#include <vector>

#include "foundation/data/BinaryBuffer.h"

namespace dtm {

// The simulated detector keeps its values byte by byte as they travel on the link, the most significant byte of a
// number first. Many values have a copy for each sensor, some have a copy for each setpoint.
namespace Wire {

enum class ResponseCode : std::uint8_t {
  kSuccess = 0,
  kInvalidSelection = 2,
  kTooLarge = 3,
  kTooSmall = 4,
  kTooFewDataBytes = 5,
  kInWriteProtection = 7,
  kInvalidDate = 9,
  kCounterMismatch = 9,
  kInvalidMode = 12,
  kStatusMismatch = 14,
  kBusy = 32,
  kNotImplemented = 64,
};

struct Range {
  double lowest;
  double highest;
};

// The values that a write may bring. Without ranges, every value is allowed.
struct Allowed {
  std::vector<Range> ranges;
  ResponseCode refusal = ResponseCode::kSuccess;  // kSuccess stands for kTooLarge or kTooSmall, as the value is
};
inline Allowed Between(double lowest, double highest) { return {{{lowest, highest}}}; }
inline Allowed OneOf(std::vector<Range> choices, ResponseCode refusal = ResponseCode::kInvalidSelection) {
  return {std::move(choices), refusal};
}

struct Item;

struct Field {
  // The value of a kSensor or kSetpointType field selects the copy of the fields that follow it in a telegram.
  enum class Type : std::uint8_t { kInteger, kFloat, kDate, kText, kSensor, kSetpointType };

  Type type;
  std::uint32_t offset;
  std::uint32_t size;
  std::uint32_t copies;
  Allowed allowed;

  Item operator[](std::uint32_t copy) const;

  // The response code of the device for a write of these bytes.
  ResponseCode Judge(std::span<const std::uint8_t> bytes) const;
};

// A field in a request or an answer. `copy` is the number of a copy, or kSelected for the copy of the sensor and
// setpoint that the telegram names.
struct Item {
  static constexpr std::uint32_t kSelected = UINT32_MAX;

  Item(const Field& its_field, std::uint32_t its_copy = kSelected) : field(&its_field), copy(its_copy) {}

  const Field* field;
  std::uint32_t copy;
};
using Layout = std::vector<Item>;

inline Item Field::operator[](std::uint32_t copy) const { return {*this, copy}; }

// Each of these functions defines the next field of the memory. The values are what a new device holds there, one for
// each copy.
Field Integers(std::uint32_t size, std::initializer_list<std::uint32_t> values, Allowed allowed = {});
Field Selectors(Field::Type type, std::initializer_list<std::uint32_t> values);
Field Floats(std::initializer_list<float> values, Allowed allowed = {});
Field Dates(std::initializer_list<std::uint32_t> values, ResponseCode refusal = ResponseCode::kInvalidSelection);
Field Ascii(std::string_view text, std::uint32_t length);
Field PackedAscii(std::string_view text, std::uint32_t length);  // four characters in three bytes
// Joins all copies of a field into one.
Field Block(Field field);

// A date as its three bytes.
constexpr std::uint32_t Date(std::uint32_t year, std::uint32_t month, std::uint32_t day) {
  return day << 16 | month << 8 | (year - 1900);
}

// The memory of one device, at first as it leaves the factory.
class DetectorMemory {
 public:
  DetectorMemory();

  std::uint32_t Get(Item item) const;
  float GetFloat(Item item) const;
  void Set(Item item, std::uint32_t value);
  void SetFloat(Item item, float value);
  void ResetToFactory(Item item);

  // Stores all values of the request, or none when a value is refused.
  ResponseCode Store(const Layout& request, std::span<const std::uint8_t> data);
  std::vector<std::uint8_t> Compose(const Layout& answer) const;
  std::span<const std::uint8_t> Bytes(Item item) const;

 private:
  CBinaryBuffer bytes_;
};

}  // namespace Wire

}  // namespace dtm
