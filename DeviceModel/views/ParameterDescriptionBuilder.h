#pragma once

#include <chrono>
#include <filesystem>
#include <optional>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// The kind of value that a control has to show. The numbers are a contract with the user interface.
enum class DescriptionType : std::int32_t {
  kNumber = 0,
  kText = 1,
  kChoice = 2,
  kFlags = 3,
  kOther = 4,  // also an index array
  kGroup = 5,
  kDateOrTime = 6,
};
DescriptionType GetDescriptionType(DataType type);

// Whether a value can be relied on.
struct ValueState {
  bool is_available = true;             // false when the device did not tell the value lately
  bool is_modified = false;             // edited, but not committed or not yet written to the device
  std::optional<std::u16string> error;  // why the value may not stand, or why there is no value
};

// Describes the parameters of one image to the user interface. The caller holds the image's lock.
class CParameterDescriptionBuilder {
 public:
  // A value from the device that is older than `max_value_age` counts as not available. The paths of pictures start at
  // `library_folder`.
  CParameterDescriptionBuilder(const CVirtualMemory& image, std::chrono::seconds max_value_age,
                               std::filesystem::path library_folder = {})
      : image_(image), max_value_age_(max_value_age), library_folder_(std::move(library_folder)) {}

  // Adds a `ControlData` element to `parent`. The element is empty for an unknown parameter. An error is logged, and
  // the value then counts as not available.
  void AddControlData(XmlNode parent, ParameterId id, bool is_enabled = true) const;
  DescriptionType GetDescriptionType(ParameterId id) const;

  ValueState GetValueState(const CPrimitiveParameter& parameter) const;
  // Writes all data of a value except its availability.
  void FillControlData(XmlNode data, const CPrimitiveParameter& parameter) const;

 private:
  bool IsOutdated(const CPrimitiveParameter& parameter) const;
  void FillByType(XmlNode data, const CPrimitiveParameter& parameter) const;

  const CVirtualMemory& image_;
  const std::chrono::seconds max_value_age_;
  const std::filesystem::path library_folder_;
};

}  // namespace dtm
