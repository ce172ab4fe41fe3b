/*
 * Reduces the news of checks, transfers and methods to one text in the status area. The setters
 * keep a flag each, notifications move the current step, and ShowText then picks the reason that
 * comes first. A success is shown for five seconds and then forgotten through a posted call.
 */
#include "ui/online/DeviceCheck.h"

#include "foundation/text/Conversions.h"
#include "platform/com/Apartment.h"

namespace dtm {

// The posted call uses this object, so it must not run after its end.
CDeviceCheck::~CDeviceCheck() { Apartment::Current()->Withdraw(this); }

void CDeviceCheck::Await() {
  is_awaited_ = true;
  ShowText();
}

void CDeviceCheck::OnTransfer(bool goes_on) {
  is_transferring_ = goes_on;
  ShowText();
}

void CDeviceCheck::SetHeldUp(bool is_held_up) {
  is_held_up_ = is_held_up;
  ShowText();
}

void CDeviceCheck::SetLost(bool is_lost) {
  is_lost_ = is_lost;
  ShowText();
}

void CDeviceCheck::OnNotification(NotificationCode code, std::u16string_view text) {
  auto& status = window_.GetStatusArea();
  switch (code) {
    case NotificationCode::kIdentityCheckStarted:
      step_ = u"ONLINE_CHECKING_IDENTITY_START";
      status.SetProgress(0);
      break;
    case NotificationCode::kIdentityCheckEnded:
      step_ = {};
      // Every text but "1" counts as a lost device.
      is_lost_ = text != u"1";
      break;
    case NotificationCode::kConsistencyStarted:
      step_ = u"ONLINE_CONSISTENCY_LOADING";
      break;
    case NotificationCode::kConsistencyProgress:
      status.SetProgress(CConversions::ToLong(text, 10));
      break;
    case NotificationCode::kConsistencyEnded:
      // Stays set when the identity check ends, so that the progress does not vanish before the
      // consistency check begins.
      is_awaited_ = false;
      step_ = {};
      SetResult(text == u"success" ? u"ONLINE_CONSISTENCY_SUCCESS"
                : text == u"error" ? u"ONLINE_CONSISTENCY_INCOMPLETE"
                                   : u"");
      break;
    default:
      return;
  }
  status.ShowProgress(IsRunning());
  ShowText();
}

void CDeviceCheck::SetResult(std::u16string_view key) {
  result_ = key;
  // A call left from an earlier success would wipe out the new result too soon.
  Apartment::Current()->Withdraw(this);
  if (key != u"ONLINE_CONSISTENCY_SUCCESS") return;
  const auto forget = [this] {
    result_ = {};
    ShowText();
  };
  Apartment::Current()->Post(forget, std::chrono::seconds(5), this);
}

void CDeviceCheck::ShowText() {
  // The first reason that holds wins: a lost device hides a transfer, but a running step hides
  // both.
  const auto key = !step_.empty()     ? step_
                   : is_lost_         ? u"ONLINE_CONSISTENCY_FAILURE"
                   : is_held_up_      ? u"ONLINE_METHOD_RUNNING"
                   : is_transferring_ ? u"ONLINE_TRANSFER_RUNNING"
                   : is_awaited_      ? u"ONLINE_CONSISTENCY_LOADING"
                                      : result_;
  window_.GetStatusArea().SetText(key.empty() ? std::u16string() : window_.GetTexts().GetTextByKey(key));
}

}  // namespace dtm
