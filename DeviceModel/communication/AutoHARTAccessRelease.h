#pragma once

#include <utility>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

// Exclusive use of the device for one request, as long as the object lives. Raises when the device is not free in time,
// and kErrorBusy on a thread that is inside another request to it: a call that is served meanwhile would come between
// what the outer request reads and what it writes.
class CAutoHARTAccessRelease {
 public:
  CAutoHARTAccessRelease(IHartAccess& access, std::uint32_t timeout_ms) : access_(access) {
    for (const auto* request = latest_; request; request = request->earlier_) {
      if (&request->access_ == &access) throw CBaseException(HERE, kErrorBusy);
    }
    if (!access.ObtainOwnership(timeout_ms)) throw CBaseException(HERE, u"Timeout on Device Access object occured.");
    earlier_ = std::exchange(latest_, this);
  }
  CAutoHARTAccessRelease(const CAutoHARTAccessRelease&) = delete;
  CAutoHARTAccessRelease& operator=(const CAutoHARTAccessRelease&) = delete;
  ~CAutoHARTAccessRelease() {
    latest_ = earlier_;
    access_.ReleaseOwnership();
  }

 private:
  static inline constinit thread_local const CAutoHARTAccessRelease* latest_ = nullptr;  // of this thread

  IHartAccess& access_;
  const CAutoHARTAccessRelease* earlier_ = nullptr;
};

}  // namespace dtm
