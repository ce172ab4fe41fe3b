#pragma once

#include "ui/UIController.h"

namespace dtm {

// Before the user works with a device, the DTM asks it who it is and reads what decides which values show. This shows
// in the status area how far it is.
class CDeviceCheck {
 public:
  // The window outlives the check.
  explicit CDeviceCheck(CUIController& window) : window_(window) {}
  CDeviceCheck(const CDeviceCheck&) = delete;
  CDeviceCheck& operator=(const CDeviceCheck&) = delete;
  ~CDeviceCheck();

  // The DTM was asked for a check, and will tell its end.
  void Await();
  // Takes what the DTM tells of a check, also of one that nobody asked for.
  void OnNotification(NotificationCode code, std::u16string_view text);
  // The connection has ended. The text stays until a check succeeds.
  void OnDeviceLost() {
    is_reached_ = false;
    ShowText(u"ONLINE_CONSISTENCY_FAILURE");
  }
  // Whether the expected device answers. A connection does not tell: there is one for each try to find it again.
  bool HasReachedDevice() const { return is_reached_; }
  bool IsRunning() const { return is_awaited_ || is_running_; }

 private:
  void ShowText(std::u16string_view key);
  // A good end is soon no news any more.
  void ClearTextLater();

  CUIController& window_;
  bool is_awaited_ = false;
  bool is_running_ = false;
  bool is_reached_ = true;
};

}  // namespace dtm
