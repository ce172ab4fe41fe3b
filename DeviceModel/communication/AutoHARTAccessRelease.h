#pragma once

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

// Exclusive use of the device, as long as the object lives. Raises when the device is not free in time.
class CAutoHARTAccessRelease {
 public:
  CAutoHARTAccessRelease(IHartAccess& access, std::uint32_t timeout_ms) : access_(access) {
    if (!access.ObtainOwnership(timeout_ms)) throw CBaseException(HERE, u"Timeout on Device Access object occured.");
  }
  CAutoHARTAccessRelease(const CAutoHARTAccessRelease&) = delete;
  CAutoHARTAccessRelease& operator=(const CAutoHARTAccessRelease&) = delete;
  ~CAutoHARTAccessRelease() { access_.ReleaseOwnership(); }

 private:
  IHartAccess& access_;
};

}  // namespace dtm
