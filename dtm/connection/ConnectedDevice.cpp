/*
 * Keeps the link to one expected device and decides when its loss is news for the user. Reach
 * connects and checks the identity, ReachAgain judges the link after a failed exchange, and both
 * end in GiveUp when the expected device does not answer. What they learn stays in failed_at_,
 * holds_since_ and other_device_, guarded by mutex_. SetIdentification must come before Reach,
 * ReachAgain and Watch, which use identification_ unchecked.
 */
#include "dtm/connection/ConnectedDevice.h"

#include <utility>

#include "DtmSpecific/MenuTable.h"
#include "foundation/LanguageSupport.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/Format.h"

namespace dtm {

CConnectedDevice::CConnectedDevice(std::shared_ptr<CFrame> frame, IDTMNotification& messages, IDTMStatus& status,
                                   IUIManager& ui_manager, std::function<bool()> is_needed)
    : frame_(std::move(frame)),
      messages_(messages),
      status_(status),
      ui_manager_(ui_manager),
      is_needed_(std::move(is_needed)) {
  access_.SetCommunicationProvider(&provider_);
}

void CConnectedDevice::Open(ConnectParameters parameters, bool dispatches_messages) {
  // Puts holds_since_ back to kLongAgo, so that the first failure on the new channel is news
  // without a minute's wait.
  Reset();
  access_.SetConnectParameters(std::move(parameters));
  provider_.Initialize(status_, *frame_);
  provider_.GetResponseBuffer().SetDispatchMessagesWhileWaiting(dispatches_messages);
}

void CConnectedDevice::Close(const std::function<void()>& end_requests) {
  try {
    end_requests();
    access_.Close();
  } catch (...) {
    LogCaught(HERE, status_.GetLogTag());
  }
  Release();
}

// The online control shows the check, unless the check only repeats one that failed.
bool CConnectedDevice::Reach() {
  if (!IsCommunicationSet(status_.GetState())) return false;
  if (IsExpected()) return true;
  if (IsLeftAlone()) return false;
  // Asked before the check, since SetReached and GiveUp change the answer. After a recorded
  // failure, another failed check shows nothing, but one that succeeds still shows its end with
  // "1".
  const bool is_repeated = HasFailed();
  const auto tell = [&](NotificationCode code, std::u16string_view text) {
    ui_manager_.NotifyControl(kOnlineControl, code, text);
  };
  if (!is_repeated) tell(NotificationCode::kIdentityCheckStarted, {});
  if (identification_->IsExpectedDeviceTypeConnected()) {
    SetReached();
    tell(NotificationCode::kIdentityCheckEnded, u"1");
    return true;
  }
  if (!is_repeated) tell(NotificationCode::kIdentityCheckEnded, u"2");
  GiveUp();
  return false;
}

bool CConnectedDevice::ReachAgain() {
  const bool was_lost = provider_.GetState() == CCommunicationProviderEx::State::kLost;
  const bool is_there = identification_->IsExpectedDeviceTypeConnected();
  if (!is_there) {
    GiveUp();
  } else if (was_lost && is_needed_() && SetLost()) {
    messages_.SignalError(Translate(u"LINK_WAS_LOST"));
  }
  return is_there;
}

void CConnectedDevice::TellOfRefusal(std::u16string_view label) {
  {
    // The lock ends before the message goes out: mutex_ is not recursive, and a call back into
    // this object would block.
    const std::lock_guard lock(mutex_);
    if (std::exchange(has_told_refusal_, true)) return;
  }
  messages_.SignalError(FormatText(Translate(u"DEVICE_REFUSES_VALUES"), label));
}

void CConnectedDevice::Watch() {
  if (!IsExpected()) {
    Reach();
  } else if (!identification_->IsStillConnected()) {
    ReachAgain();
  }
}

// Another device answers, or none: the next request begins with a new connection. The user may be away: nobody waits
// for him.
void CConnectedDevice::GiveUp() {
  // Must be read before access_.Close() below, which ends the connection itself.
  const bool is_ended_here = provider_.GetState() == CCommunicationProviderEx::State::kNotConnected;
  if (is_ended_here || CCancellableWork::GivesUp({})) return;  // that tells nothing of the device
  access_.Close();
  const auto reason = identification_->GetErrorText();
  if (!is_needed_() || !SetFailed(reason)) return;
  if (!identification_->HasFoundOther()) return messages_.SignalError(reason);
  user_dialog_.ShowMessage(MessageType::kStop, Translate(u"DTMCOREIMPL_DEVICE_IDENTITY_DLG_TITLE"), reason);
}

bool CConnectedDevice::SetFailed(std::u16string_view reason) {
  // SetLost locks mutex_ itself, so it must run before the lock here, and it needs holds_since_
  // before the reset. After that reset, further silence is no news, but another device with a new
  // text is.
  const bool is_lost = SetLost();
  const std::u16string other(identification_->HasFoundOther() ? reason : u"");
  const std::lock_guard lock(mutex_);
  failed_at_ = Clock::Elapsed();
  holds_since_.reset();
  const bool is_other = std::exchange(other_device_, other) != other && !other.empty();
  return is_lost || is_other;
}

bool CConnectedDevice::SetLost() {
  constexpr std::chrono::minutes kHeld(1);
  const std::lock_guard lock(mutex_);
  const auto now = Clock::Elapsed();
  // The minute starts anew at each call: with a start at 0:00 and losses at 0:40 and 1:50, the gap
  // of 40 s is no news, the gap of 70 s is.
  const auto before = std::exchange(holds_since_, now);
  const bool is_news = before && now - *before >= kHeld;
  if (is_news) has_told_refusal_ = false;
  return is_news;
}

void CConnectedDevice::SetReached() {
  const std::lock_guard lock(mutex_);
  failed_at_.reset();
  other_device_.clear();
  if (!holds_since_) holds_since_ = Clock::Elapsed();
}

bool CConnectedDevice::IsLeftAlone() const {
  constexpr std::chrono::seconds kPause(2);
  const std::lock_guard lock(mutex_);
  return failed_at_ && Clock::Elapsed() - *failed_at_ < kPause;
}

bool CConnectedDevice::HasFailed() const {
  const std::lock_guard lock(mutex_);
  return failed_at_.has_value();
}

void CConnectedDevice::Reset() {
  SetReached();
  const std::lock_guard lock(mutex_);
  // SetReached keeps a start that is already set, so it is overwritten here.
  holds_since_ = kLongAgo;
}

void CConnectedDevice::Forget() const {
  if (identification_) identification_->ForgetDevice();
}

bool CConnectedDevice::QueueRefresh(bool is_awaited) {
  const std::lock_guard lock(mutex_);
  // A caller who waits is not lost: QueueRefresh(false) and then QueueRefresh(true) queue one
  // refresh, and TakeRefresh returns true.
  is_awaited_ = is_awaited_ || is_awaited;
  return !std::exchange(is_refresh_queued_, true);
}

bool CConnectedDevice::TakeRefresh() {
  const std::lock_guard lock(mutex_);
  // Cleared when the refresh begins, so that a request made during it queues another.
  is_refresh_queued_ = false;
  return std::exchange(is_awaited_, false);
}

}  // namespace dtm
