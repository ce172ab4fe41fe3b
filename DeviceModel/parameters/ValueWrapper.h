#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

class CVirtualMemory;

// How many bytes a parameter takes in its image.
std::uint32_t GetValueSize(const ParameterDefinition& definition);
// The bytes of a number that the parameter can hold.
std::vector<std::uint8_t> ToBytes(const ParameterDefinition& definition, double number);
// The number that the bytes of a parameter hold.
double ToNumber(const ParameterDefinition& definition, std::span<const std::uint8_t> bytes);

// Reads and writes the value of one parameter in the bytes of its image. Typed access works on the edited value, raw
// access on the committed value. An operation that the value's type does not have raises std::exception.
class CValueWrapper {
 public:
  CValueWrapper(CVirtualMemory& image, const ParameterDefinition& definition, std::uint32_t offset)
      : image_(image), definition_(definition), offset_(offset) {}

  std::uint32_t GetSize() const { return dtm::GetValueSize(definition_); }
  // Whether the first `size` bytes of the image hold the whole value.
  bool IsWithin(std::size_t size) const { return offset_ + GetSize() <= size; }

  std::int8_t GetInt8() const;
  std::int16_t GetInt16() const;
  std::int32_t GetInt32() const;
  std::uint8_t GetUInt8() const;
  std::uint16_t GetUInt16() const;
  std::uint32_t GetUInt32() const;
  float GetFloat() const;
  double GetDouble() const;

  // Write the value and tell the image, unless the value stays the same. A negative number for an unsigned value is
  // ignored, as is a number that an 8- or 16-bit signed value can't hold. Any other number that does not fit raises
  // std::range_error, as does an index that selects nothing.
  void SetInt8(std::int8_t value);
  void SetInt16(std::int16_t value);
  void SetInt32(std::int32_t value);
  void SetUInt8(std::uint8_t value);
  void SetUInt16(std::uint16_t value);
  void SetUInt32(std::uint32_t value);
  void SetFloat(float value);
  void SetDouble(double value);

  // Whether the bytes of an index select an element of its array. An index that selects nothing would lead astray all
  // code that follows it. True for every value that is no index, and while the image has no such array.
  bool IsPossibleIndex(std::span<const std::uint8_t> bytes) const;
  // Replaces an index that selects nothing by 0.
  void RepairIndex();

  // The bytes of the edited value. WriteBytes tells the image, unless the value stays the same. Writing a missing value
  // always counts as a change, whatever bytes stood in its place.
  std::span<const std::uint8_t> GetBytes() const;
  void WriteBytes(std::span<const std::uint8_t> bytes);

  std::span<const std::uint8_t> GetRawBytes() const;
  // Writes both the edited and the committed value, and tells nobody.
  void WriteRaw(std::span<const std::uint8_t> bytes);
  bool IsUnmodified() const;
  void Commit();
  void Revert();

 private:
  template <typename Number>
  Number Get(std::uint8_t access) const;
  template <typename Number>
  void Set(Number value, std::uint8_t access);

  CVirtualMemory& image_;
  const ParameterDefinition& definition_;
  std::uint32_t offset_;
};

}  // namespace dtm
