#pragma once

#include "DeviceModel/parameters/VirtualMemory.h"

namespace dtm {

// Creates parameters with their initial values in an image. Enters their names into the name lookup when there are
// services. The definitions must outlive the image.
class CParameterFactory {
 public:
  CParameterFactory(CVirtualMemory& image, CCommonServices* services) : image_(image), services_(services) {}

  CPrimitiveParameter& Create(const ParameterDefinition& definition);
  void Create(const GroupDefinition& definition);
  void Create(const PictureDefinition& definition);

 private:
  void RegisterName(ParameterId id, std::u16string_view name);

  CVirtualMemory& image_;
  CCommonServices* services_;
};

// The parameters that every HART device has: polling address, tag and device status. They come first in an image.
constexpr ParameterId kDeviceStatus = 0;
constexpr std::uint8_t kMalfunction = 0x80;          // two bits of the device status
constexpr std::uint8_t kMoreStatusAvailable = 0x10;  // the extended status tells something
constexpr ParameterId kPollingAddress = 1;
constexpr ParameterId kTag = 2;
void DefineStandardHartParameters(CVirtualMemory& image, CCommonServices* services);

}  // namespace dtm
