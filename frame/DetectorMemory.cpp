/*
 * Turns field definitions into bytes and moves telegrams into and out of the memory of a device.
 * The defining functions append to one factory buffer, and a device starts with a copy of it, so
 * an offset holds in both. Store and Compose walk a layout with a Reader, which remembers the last
 * selectors it passed to find the copies for later items. Access to a single item uses a fresh
 * Reader, so an item without an index means copy 0 there.
 */
#include "frame/DetectorMemory.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <utility>

namespace dtm {

namespace Wire {

namespace {

// The memory of a new device. It grows while the fields are defined.
CBinaryBuffer& FactoryMemory() {
  // Built on the first call, so a field that is defined during start-up in another source file
  // finds it ready, whatever the order of initialization.
  static CBinaryBuffer memory(ByteOrder::kBigEndian);
  return memory;
}

Field Define(Field::Type type, std::uint32_t size, std::initializer_list<std::uint32_t> values, Allowed allowed) {
  const std::uint32_t offset = FactoryMemory().GetSize();
  for (const std::uint32_t value : values) FactoryMemory().WriteUInt(value, FactoryMemory().GetSize(), size);
  return {type, offset, size, static_cast<std::uint32_t>(values.size()), std::move(allowed)};
}

Field DefineText(std::span<const std::uint8_t> text) {
  const std::uint32_t offset = FactoryMemory().GetSize();
  FactoryMemory().Write(offset, text);
  return {Field::Type::kText, offset, static_cast<std::uint32_t>(text.size()), 1, {}};
}

std::uint32_t ToInteger(std::span<const std::uint8_t> bytes) {
  std::uint32_t value = 0;
  for (const std::uint8_t byte : bytes) value = value << 8 | byte;
  return value;
}

bool IsDate(std::uint32_t value) {
  using namespace std::chrono;
  // The low byte counts the years from 1900 and so reaches 2155. 30 February 2026 is 0x1E027E:
  // every part looks possible, but ok() rejects the whole.
  return year_month_day(year(1900 + static_cast<int>(value & 0xFF)), month(value >> 8 & 0xFF), day(value >> 16)).ok();
}

std::uint32_t SizeOf(const Layout& layout) {
  std::uint32_t size = 0;
  for (const Item& item : layout) size += item.field->size;
  return size;
}

// Follows a telegram, and finds the copy of a field that each item of the telegram means.
class Reader {
 public:
  std::uint32_t OffsetOf(const Item& item) const {
    const Field& field = *item.field;
    // An explicit index wins. Otherwise the number of copies decides: four are setpoints, two are
    // sensors, and with any other number copy 0 is meant. Sensor 1 with setpoint type 1 gives copy
    // 3.
    std::uint32_t copy = item.copy;
    if (copy == Item::kSelected)
      copy = field.copies == 4 ? 2 * sensor_ + setpoint_type_ : field.copies == 2 ? sensor_ : 0;
    return field.offset + copy * field.size;
  }

  void Pass(const Item& item, std::span<const std::uint8_t> bytes) {
    if (item.field->type == Field::Type::kSensor) sensor_ = bytes[0];
    if (item.field->type == Field::Type::kSetpointType) setpoint_type_ = bytes[0];
  }

 private:
  std::uint32_t sensor_ = 0;
  std::uint32_t setpoint_type_ = 0;
};

}  // namespace

Field Integers(std::uint32_t size, std::initializer_list<std::uint32_t> values, Allowed allowed) {
  return Define(Field::Type::kInteger, size, values, std::move(allowed));
}

Field Selectors(Field::Type type, std::initializer_list<std::uint32_t> values) {
  return Define(type, 1, values, OneOf({{0, 1}}));
}

Field Floats(std::initializer_list<float> values, Allowed allowed) {
  // Starts with zero copies; the loop then appends the bits of each float and counts it.
  Field field = Define(Field::Type::kFloat, 4, {}, std::move(allowed));
  for (const float value : values) {
    FactoryMemory().WriteUInt(std::bit_cast<std::uint32_t>(value), FactoryMemory().GetSize(), 4);
    ++field.copies;
  }
  return field;
}

Field Dates(std::initializer_list<std::uint32_t> values, ResponseCode refusal) {
  return Define(Field::Type::kDate, 3, values, {{}, refusal});
}

Field Ascii(std::string_view text, std::uint32_t length) {
  std::vector<std::uint8_t> bytes(text.begin(), text.end());
  bytes.resize(length, ' ');
  return DefineText(bytes);
}

Field PackedAscii(std::string_view text, std::uint32_t length) {
  std::vector<std::uint8_t> bytes;
  std::uint32_t bits = 0;
  for (std::uint32_t i = 0; i < length; ++i) {
    const char character = i < text.size() ? text[i] : ' ';
    // Keeps the low six bits of the character. "GD-4" gives 07, 04, 2D and 34, joined to 0x1C4B74
    // and written as 1C 4B 74. Bits of earlier groups move above bit 23 and are not written.
    bits = bits << 6 | (static_cast<std::uint32_t>(character) & 0x3F);
    if (i % 4 != 3) continue;
    for (const int shift : {16, 8, 0}) bytes.push_back(static_cast<std::uint8_t>(bits >> shift));
  }
  return DefineText(bytes);
}

Field Block(Field field) {
  field.type = Field::Type::kText;
  // Takes the old count as the factor and leaves 1 in its place. The bytes themselves stay where
  // they are.
  field.size *= std::exchange(field.copies, 1);
  return field;
}

ResponseCode Field::Judge(std::span<const std::uint8_t> bytes) const {
  const std::uint32_t bits = ToInteger(bytes);
  if (type == Type::kDate) return IsDate(bits) ? ResponseCode::kSuccess : allowed.refusal;

  const double value = type == Type::kFloat ? std::bit_cast<float>(bits) : static_cast<double>(bits);
  const auto holds = [value](const Range& range) { return range.lowest <= value && value <= range.highest; };
  if (allowed.ranges.empty() || std::ranges::any_of(allowed.ranges, holds)) return ResponseCode::kSuccess;
  if (allowed.refusal != ResponseCode::kSuccess) return allowed.refusal;
  // Only bounds without a refusal of their own get here. NaN lies in no range and is not below the
  // lowest value either, so it is answered with kTooLarge.
  return value < allowed.ranges.front().lowest ? ResponseCode::kTooSmall : ResponseCode::kTooLarge;
}

DetectorMemory::DetectorMemory() : bytes_(FactoryMemory()) {}

std::span<const std::uint8_t> DetectorMemory::Bytes(Item item) const {
  return bytes_.GetBytes().subspan(Reader().OffsetOf(item), item.field->size);
}

std::uint32_t DetectorMemory::Get(Item item) const { return ToInteger(Bytes(item)); }

float DetectorMemory::GetFloat(Item item) const { return std::bit_cast<float>(Get(item)); }

// Does not ask Judge, so the allowed ranges bind only what comes through Store.
void DetectorMemory::Set(Item item, std::uint32_t value) {
  bytes_.WriteUInt(value, Reader().OffsetOf(item), item.field->size);
}

void DetectorMemory::SetFloat(Item item, float value) { Set(item, std::bit_cast<std::uint32_t>(value)); }

void DetectorMemory::ResetToFactory(Item item) {
  const std::uint32_t offset = Reader().OffsetOf(item);
  bytes_.Write(offset, FactoryMemory().GetBytes().subspan(offset, item.field->size));
}

ResponseCode DetectorMemory::Store(const Layout& request, std::span<const std::uint8_t> data) {
  // Only missing bytes are refused; bytes after the last item are ignored.
  if (data.size() < SizeOf(request)) return ResponseCode::kTooFewDataBytes;

  // The values go into a copy first, because a later item may still be refused after earlier ones
  // were written.
  CBinaryBuffer changed = bytes_;
  Reader reader;
  for (const Item& item : request) {
    const auto bytes = data.first(item.field->size);
    data = data.subspan(bytes.size());
    if (const ResponseCode code = item.field->Judge(bytes); code != ResponseCode::kSuccess) return code;
    changed.Write(reader.OffsetOf(item), bytes);
    reader.Pass(item, bytes);
  }
  bytes_ = std::move(changed);
  return ResponseCode::kSuccess;
}

std::vector<std::uint8_t> DetectorMemory::Compose(const Layout& answer) const {
  std::vector<std::uint8_t> data;
  Reader reader;
  for (const Item& item : answer) {
    // Selectors are read from the memory, so a request has to be stored before its answer is
    // composed, or the answer speaks of the sensor selected earlier.
    const auto bytes = bytes_.GetBytes().subspan(reader.OffsetOf(item), item.field->size);
    data.insert(data.end(), bytes.begin(), bytes.end());
    reader.Pass(item, bytes);
  }
  return data;
}

}  // namespace Wire

}  // namespace dtm
