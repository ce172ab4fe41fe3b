#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "DeviceModel/communication/HARTIdentificationService.h"
#include "HART/HartAccessSynchron.h"
#include "dtm/toframe/Frame.h"
#include "platform/Clock.h"

namespace dtm {

// The device at the other end of the frame's channel: the way there, and what is known of who answers. The DTM connects
// when a request needs the device, and again after an outage. Safe to use from any thread, but not to open while it
// closes.
class CConnectedDevice {
 public:
  // A device that failed is left alone for the interval. `is_needed` tells whether a failure is news for the user.
  CConnectedDevice(std::shared_ptr<CFrame> frame, IDTMStatus& status, IUIManager& ui_manager,
                   Clock::milliseconds interval, std::function<bool()> is_needed);

  // For what knows the expected device. It outlives the use of this object.
  void SetIdentification(CHARTIdentificationService& identification) { identification_ = &identification; }

  // From now on, the frame's channel is the way to the device. A wait for an answer may serve messages.
  void Open(ConnectParameters parameters, bool dispatches_messages);
  // Lets go of the way in peace: `end_requests` waits for the end of what goes on, but not for a channel that stays
  // silent. The frame shows the progress. Never raises.
  void Close(const std::function<void()>& end_requests);
  // The same at once: every exchange fails.
  void Release() { provider_.Release(); }
  CHartAccessSynchron& GetAccess() { return access_; }

  // Connects when there is no connection, and makes sure that the expected device answers. False when it does not: the
  // user learns once why, and for a while the device is left alone.
  bool Reach();
  // After an exchange that failed. The connection to a device that is gone is closed: the next one may lead to another.
  // The user learns once that the link is lost, and no more until it has held for a minute.
  bool ReachAgain();
  // The device does not tell this value. The user learns it of the first one: half of the views may have such values.
  void TellOfRefusal(std::u16string_view label);
  // For whoever has not asked the device for a while: finds out whether it is there, gone or back.
  void Watch();

  // Whether it is the expected one. This ends with the connection: on the next one, another device may answer.
  bool IsExpected() const { return provider_.IsConfirmed() && !HasFailed(); }
  bool IsLeftAlone() const;
  // Whoever needs the device next need not wait, and a failure is news.
  void Reset();
  // The connection is lost: nothing that the device told counts as current any more. Waits for nobody.
  void Forget() const;

  // One refresh of the online values is enough: false while another is queued, for which the caller then waits as well.
  bool QueueRefresh(bool is_awaited);
  // It begins, or is dropped. Tells whether anybody waits for it.
  bool TakeRefresh();

 private:
  // Both tell whether that is news.
  bool SetFailed(std::u16string_view reason);
  bool SetLost();
  void SetReached();
  bool HasFailed() const;
  void GiveUp();

  static constexpr Clock::milliseconds kLongAgo = std::chrono::hours(-1);

  const std::shared_ptr<CFrame> frame_;
  IDTMStatus& status_;
  IUIManager& ui_manager_;
  const Clock::milliseconds interval_;
  const std::function<bool()> is_needed_;
  CHARTIdentificationService* identification_ = nullptr;
  CCommunicationProviderEx provider_;
  CHartAccessSynchron access_;

  mutable std::mutex mutex_;  // guards the rest
  std::optional<Clock::milliseconds> failed_at_;
  std::optional<Clock::milliseconds> holds_since_ = kLongAgo;  // the link; none while the device is gone
  std::u16string other_device_;                                // that was found in the place of the expected one
  bool has_told_refusal_ = false;
  bool is_refresh_queued_ = false;
  bool is_awaited_ = false;
};

}  // namespace dtm
