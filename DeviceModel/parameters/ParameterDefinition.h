#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <string_view>

namespace dtm {

using ParameterId = std::uint32_t;
constexpr ParameterId kNoParameter = 0xFFFFFFFF;

// The codes are part of stored data sets and of the descriptions for the user interface.
enum class DataType : std::uint8_t {
  kUInt8 = 10,
  kUInt16 = 11,
  kUInt24 = 12,
  kUInt32 = 13,
  kInt8 = 18,
  kInt16 = 19,
  kInt24 = 20,
  kInt32 = 21,
  kIndex8 = 40,  // selects an element of an index array
  kIndex16 = 41,
  kIndex24 = 42,
  kIndex32 = 43,
  kFloat = 50,
  kDouble = 51,
  kEnum8 = 60,
  kEnum16 = 61,
  kEnum24 = 62,
  kEnum32 = 63,
  kBitEnum8 = 70,
  kBitEnum16 = 71,
  kBitEnum24 = 72,
  kBitEnum32 = 73,
  kPackedAscii = 80,  // four characters in three bytes
  kAscii = 81,
  kBitString = 82,
  kOctetString = 83,
  kDate = 90,
  kTime = 91,
};

enum class ValueKind : std::uint8_t { kUnsigned, kSigned, kIndex, kFloating, kChoice, kFlags, kText, kDate, kTime };
struct ValueForm {
  ValueKind kind;
  std::uint32_t number_size = 0;  // in bytes; 0 for a value that is not stored as a number
};
// The form of all values of a type. Code that treats kinds of values differently asks here.
constexpr ValueForm GetForm(DataType type) {
  // clang-format off
  switch (type) {
    case DataType::kUInt8:       return {ValueKind::kUnsigned, 1};
    case DataType::kUInt16:      return {ValueKind::kUnsigned, 2};
    case DataType::kUInt24:      return {ValueKind::kUnsigned, 3};
    case DataType::kUInt32:      return {ValueKind::kUnsigned, 4};
    case DataType::kInt8:        return {ValueKind::kSigned, 1};
    case DataType::kInt16:       return {ValueKind::kSigned, 2};
    case DataType::kInt24:       return {ValueKind::kSigned, 3};
    case DataType::kInt32:       return {ValueKind::kSigned, 4};
    case DataType::kIndex8:      return {ValueKind::kIndex, 1};
    case DataType::kIndex16:     return {ValueKind::kIndex, 2};
    case DataType::kIndex24:     return {ValueKind::kIndex, 3};
    case DataType::kIndex32:     return {ValueKind::kIndex, 4};
    case DataType::kFloat:       return {ValueKind::kFloating, 4};
    case DataType::kDouble:      return {ValueKind::kFloating, 8};
    case DataType::kEnum8:       return {ValueKind::kChoice, 1};
    case DataType::kEnum16:      return {ValueKind::kChoice, 2};
    case DataType::kEnum24:      return {ValueKind::kChoice, 3};
    case DataType::kEnum32:      return {ValueKind::kChoice, 4};
    case DataType::kBitEnum8:    return {ValueKind::kFlags, 1};
    case DataType::kBitEnum16:   return {ValueKind::kFlags, 2};
    case DataType::kBitEnum24:   return {ValueKind::kFlags, 3};
    case DataType::kBitEnum32:   return {ValueKind::kFlags, 4};
    case DataType::kPackedAscii: return {ValueKind::kText};
    case DataType::kAscii:       return {ValueKind::kText};
    case DataType::kBitString:   return {ValueKind::kText};
    case DataType::kOctetString: return {ValueKind::kText};
    case DataType::kDate:        return {ValueKind::kDate};
    case DataType::kTime:        return {ValueKind::kTime};
  }
  // clang-format on
  return {};
}

enum class Handling : std::uint8_t { kRead = 0, kWrite = 1, kBoth = 2, kNone = 3 };
enum class TimeKind : std::uint8_t { kDateAndTime = 0, kTimeOfDay = 1, kDuration = 2 };

// What a flag says about the device while it is set.
enum class FlagStatus : std::uint8_t {
  kOk,
  kWarning,
  kError,
  kNormal,
  kMaintenanceRequired,
  kOutOfSpecification,
  kFunctionCheck,
  kFailure,
};

// A choice of an enumeration, or the mask of a flag in a bit enumeration. The texts are language keys.
struct CPossibleEnumValue {
  std::uint32_t value;
  std::u16string_view description;
  std::u16string_view help = {};
  FlagStatus status = FlagStatus::kOk;
};

// Limits of a value in the device's own numbers, before offset and scaling factor.
struct CNumericRange {
  double minimum;
  double maximum;
};
constexpr CNumericRange kUnlimited = {std::numeric_limits<double>::lowest(), std::numeric_limits<double>::max()};

// How a view shows choices and flags. Numbers and texts have only kUsual.
enum class DisplayStyle : std::uint8_t { kUsual, kRadioButtons, kReadOnlyText, kLamps, kLampsBelowCaption };

// The attributes of a parameter that can change while the device model lives. All texts except the formats are language
// keys.
struct ParameterAttributes {
  std::u16string_view label = {};
  std::u16string_view help = {};
  Handling handling = Handling::kBoth;
  bool is_dynamic = false;           // open views read the value again and again
  bool is_from_calibration = false;  // only a calibration changes this dynamic value
  DisplayStyle display_style = DisplayStyle::kUsual;
  std::u16string_view constant_unit = {};
  ParameterId unit_parameter = kNoParameter;  // an enumeration that gives the unit
  // An enumeration that the device sends together with the value. It tells how far the device trusts the value:
  // entirely when the choice is marked as kOk.
  ParameterId quality_parameter = kNoParameter;
  ParameterId switch_parameter = kNoParameter;  // at 0, the device does not measure the value
  ParameterId alert_parameter = kNoParameter;   // the extended device status, if the device watches the value
  std::u16string_view display_format = {};      // such as "%.2f"
  std::u16string_view edit_format = {};
  double scaling_factor = 1;  // what the user sees is (value + offset) * factor
  double offset = 0;
  double default_value = 0;  // 0 for none: an enumeration then begins with its first choice
  std::span<const CNumericRange> ranges = {};
  std::span<const CPossibleEnumValue> possible_values = {};
};

// Whether the device measures or counts the value. An old reading tells nothing, whereas an old setting is most likely
// still the device's.
constexpr bool IsReading(const ParameterAttributes& attributes) {
  return attributes.is_dynamic && attributes.handling == Handling::kRead && !attributes.is_from_calibration;
}

// One device variable. Definitions are constant and shared by all images and instances: they live as long as the
// program.
struct ParameterDefinition {
  ParameterId id;
  std::u16string_view name;
  DataType type;
  // Depends on the type: the number of characters of a text, of bits of a bit string, or of bytes of an octet string;
  // the TimeKind of a time; the id of the array that an index selects from.
  std::uint32_t extent = 0;
  ParameterAttributes attributes = {};
  bool is_visible = true;
};

// A member of a collection under its key, or an element of an index array under its index.
struct MemberDefinition {
  std::uint32_t key;
  ParameterId id;
  std::u16string_view label = {};
  std::u16string_view help = {};
  // When `id` names a collection: the key of the collection's member that is meant, or the parameter whose value is
  // that key. Without a selector, the member is the parameter or group `id` itself.
  std::uint32_t selector = kNoParameter;
  bool selector_is_parameter = false;
};

enum class GroupKind : std::uint8_t { kCollection = 4, kIndexArray = 5 };

// A collection or an index array of parameters. A group has no value of its own.
struct GroupDefinition {
  ParameterId id;
  std::u16string_view name;
  GroupKind kind;
  std::span<const MemberDefinition> members;
};

// A picture among the parameters. Its path is a language key.
struct PictureDefinition {
  ParameterId id;
  std::u16string_view name;
  std::u16string_view path;
};

// One step into a group of parameters: a key or index, or the parameter whose value is the key or index.
struct PathStep {
  std::uint32_t value;
  bool is_parameter = false;
};

}  // namespace dtm
