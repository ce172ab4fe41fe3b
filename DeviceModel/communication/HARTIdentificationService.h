#pragma once

#include <span>
#include <string>
#include <string_view>

#include "DeviceModel/DeviceDescription.h"
#include "DeviceModel/communication/HARTCommunicationService.h"

namespace dtm {

// Checks that the connected device is the one that the model describes.
class CHARTIdentificationService {
 public:
  CHARTIdentificationService(IHartAccess& access, std::span<const DeviceIdentity> identities);

  // Connects when needed, and asks the device who it is. Never raises; GetErrorText tells the user why not.
  bool IsExpectedDeviceTypeConnected();
  const std::u16string& GetErrorText() const { return error_text_; }

 private:
  bool CheckCommand0Response(std::span<const std::uint8_t> data);

  IHartAccess& access_;
  const std::span<const DeviceIdentity> identities_;
  std::u16string error_text_;
};

}  // namespace dtm
