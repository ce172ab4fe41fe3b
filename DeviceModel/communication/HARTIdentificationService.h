#pragma once

#include <optional>
#include <span>
#include <string>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/DeviceDescription.h"
#include "DeviceModel/parameters/Parameters.h"

namespace dtm {

// Checks that the connected device is one of those that the model describes. Whenever it connects, what the online
// image holds no longer counts as current: another device may answer.
class CHARTIdentificationService {
 public:
  CHARTIdentificationService(IHartAccess& access, const CParameters& parameters,
                             std::span<const DeviceIdentity> identities);

  // Connects when needed, and asks the device who it is. Never raises; GetErrorText tells the user why not.
  bool IsExpectedDeviceTypeConnected();
  const std::u16string& GetErrorText() const { return error_text_; }

  // Before an exchange, which calls it while it owns the device: a device to which the exchange connects by itself is
  // asked who it is. For another one than expected this raises, and closes the connection again.
  void EnsureConnection();

 private:
  void Connect();
  // The reason why the connected device is not the expected one.
  std::optional<std::u16string> FindMismatch();

  IHartAccess& access_;
  const CParameters& parameters_;
  const std::span<const DeviceIdentity> identities_;
  bool must_check_ = false;  // who answers is not known; guarded by the ownership of the device
  std::u16string error_text_;
};

}  // namespace dtm
