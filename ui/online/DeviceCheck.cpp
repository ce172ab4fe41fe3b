#include "ui/online/DeviceCheck.h"

#include <utility>

#include "foundation/text/Conversions.h"
#include "platform/com/Apartment.h"

namespace dtm {

CDeviceCheck::~CDeviceCheck() { Apartment::Current()->Withdraw(this); }

void CDeviceCheck::Await() {
  is_awaited_ = true;
  ShowText(u"ONLINE_CONSISTENCY_LOADING");
}

void CDeviceCheck::OnDeviceLost() {
  is_lost_ = true;
  ShowText(u"ONLINE_CONSISTENCY_FAILURE");
}

void CDeviceCheck::OnDeviceReached() {
  if (std::exchange(is_lost_, false)) ShowText(transfer_);
}

void CDeviceCheck::OnTransfer(bool goes_on) {
  transfer_ = goes_on ? u"ONLINE_TRANSFER_RUNNING" : u"";
  ShowText(is_lost_ ? u"ONLINE_CONSISTENCY_FAILURE" : transfer_);
}

void CDeviceCheck::OnNotification(NotificationCode code, std::u16string_view text) {
  auto& status = window_.GetStatusArea();
  switch (code) {
    case NotificationCode::kIdentityCheckStarted:
      is_running_ = true;
      status.SetProgress(0);
      ShowText(u"ONLINE_CHECKING_IDENTITY_START");
      break;
    case NotificationCode::kIdentityCheckEnded:
      is_running_ = false;
      if (text != u"1") OnDeviceLost();
      break;
    case NotificationCode::kConsistencyStarted:
      is_running_ = true;
      ShowText(u"ONLINE_CONSISTENCY_LOADING");
      break;
    case NotificationCode::kConsistencyProgress:
      status.SetProgress(CConversions::ToLong(text, 10));
      break;
    case NotificationCode::kConsistencyEnded:
      is_awaited_ = is_running_ = false;
      if (text == u"success") {
        ShowText(u"ONLINE_CONSISTENCY_SUCCESS");
        ClearTextLater();
      } else if (is_lost_) {
        ShowText(u"ONLINE_CONSISTENCY_FAILURE");
      } else if (text == u"error") {
        ShowText(u"ONLINE_CONSISTENCY_INCOMPLETE");
      } else {
        ClearTextLater();
      }
      break;
    default:
      return;
  }
  status.ShowProgress(IsRunning());
}

void CDeviceCheck::ShowText(std::u16string_view key) {
  Apartment::Current()->Withdraw(this);
  window_.GetStatusArea().SetText(key.empty() ? std::u16string() : window_.GetTexts().GetTextByKey(key));
}

void CDeviceCheck::ClearTextLater() {
  Apartment::Current()->Post([this] { ShowText(transfer_); }, std::chrono::seconds(5), this);
}

}  // namespace dtm
