#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "platform/Clock.h"

namespace dtm {

// What the DTM found out about the device on its channel. Safe to use from any thread.
class CConnectedDevice {
 public:
  // The access outlives this object. A device that failed is left alone for the interval.
  CConnectedDevice(IHartAccess& access, Clock::milliseconds interval) : access_(access), interval_(interval) {}

  // Whether it is the expected one. This ends with the connection: on the next one, another device may answer.
  bool IsExpected() const;
  void SetExpected();

  // It did not answer, or is another one. Tells whether that is news for the user.
  bool SetFailed(std::u16string_view reason);
  bool IsLeftAlone() const;
  bool HasFailed() const;
  // Whoever needs the device next asks again who it is, and a failure is news.
  void Reset();

  // One refresh of the online values is enough: false while another is queued or running, for which the caller then
  // waits as well.
  bool BeginRefresh(bool is_awaited);
  // Tells whether anybody waits for it.
  bool EndRefresh();

 private:
  IHartAccess& access_;
  const Clock::milliseconds interval_;
  mutable std::mutex mutex_;               // guards the rest
  std::optional<std::uint32_t> expected_;  // the number of the connection
  std::optional<Clock::milliseconds> failed_at_;
  std::u16string reason_;
  bool is_refreshing_ = false;
  bool is_awaited_ = false;
};

}  // namespace dtm
