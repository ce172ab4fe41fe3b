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
#include "dtm/toframe/UserDialog.h"
#include "platform/Clock.h"

namespace dtm {

// The device at the other end of the frame's channel: the way there, and what is known of the device that answers. The
// DTM connects when a request needs the device, and again after an outage. Safe to use from any thread, but Open and
// Close may not run at the same time.
class CConnectedDevice {
 public:
  // `is_needed` tells whether a failure is news for the user.
  CConnectedDevice(std::shared_ptr<CFrame> frame, IDTMNotification& messages, IDTMStatus& status,
                   IUIManager& ui_manager, std::function<bool()> is_needed);

  // `identification` knows the expected device. It must live as long as this object is used.
  void SetIdentification(CHARTIdentificationService& identification) { identification_ = &identification; }

  // From now on, the frame's channel is the way to the device. Waits for answers may serve messages.
  void Open(ConnectParameters parameters, bool dispatches_messages);
  // From now on, nobody waits long for a channel that stays silent.
  void EndWaits() { provider_.EndWaitsAfter(CResponseBuffer::kLongSilence); }
  // Lets go of the channel in peace: `end_requests` waits for the end of what goes on. Never raises.
  void Close(const std::function<void()>& end_requests);
  // Lets go of the channel at once: every exchange fails.
  void Release() { provider_.Release(); }
  CHartAccessSynchron& GetAccess() { return access_; }

  // Connects when there is no connection, and makes sure that the expected device answers. When it does not, returns
  // false, tells the user once why, and leaves the device alone for a while.
  bool Reach();
  // To be called after an exchange that failed. Returns whether the expected device answers. If not, the connection is
  // closed: the next connection may lead to another device. The user learns once that the link is lost, and no more
  // until the link has held for a minute. When the work was cancelled, or the DTM itself has ended the connection,
  // that says nothing of the device: nothing changes then, and nobody is told.
  bool ReachAgain();
  // The device does not tell this value. The user learns that of the first such value only: many views may have some.
  void TellOfRefusal(std::u16string_view label);
  // Finds out whether the device is there, gone or back. To be called when nobody has asked the device for a while.
  void Watch();

  // Whether the expected device answers. This ends with the connection: on the next one, another device may answer.
  bool IsExpected() const { return provider_.IsConfirmed() && !HasFailed(); }
  // Whether the device was looked for and not found, and has not answered since.
  bool HasFailed() const;
  bool IsLeftAlone() const;
  // Ends the time in which a failed device is left alone, and makes the next failure news for the user.
  void Reset();
  // The connection is lost: nothing that the device told counts as current any more. Waits for nobody.
  void Forget() const;

  // A refresh of the online values is wanted, and perhaps awaited. Returns false when another refresh is queued
  // already: that one is enough, and is then awaited instead.
  bool QueueRefresh(bool is_awaited);
  // The queued refresh begins or is dropped. Returns whether anybody awaits it.
  bool TakeRefresh();

 private:
  // SetFailed and SetLost return whether that is news for the user.
  bool SetFailed(std::u16string_view reason);
  bool SetLost();
  void SetReached();
  void GiveUp();

  static constexpr Clock::milliseconds kLongAgo = std::chrono::hours(-1);

  const std::shared_ptr<CFrame> frame_;
  CUserDialog user_dialog_{frame_};
  IDTMNotification& messages_;
  IDTMStatus& status_;
  IUIManager& ui_manager_;
  const std::function<bool()> is_needed_;
  CHARTIdentificationService* identification_ = nullptr;
  CCommunicationProviderEx provider_;
  CHartAccessSynchron access_;

  mutable std::mutex mutex_;  // guards the rest
  std::optional<Clock::milliseconds> failed_at_;
  std::optional<Clock::milliseconds> holds_since_ = kLongAgo;  // when the link came; none while the device is gone
  std::u16string other_device_;                                // found in place of the expected one
  bool has_told_refusal_ = false;
  bool is_refresh_queued_ = false;
  bool is_awaited_ = false;
};

}  // namespace dtm
