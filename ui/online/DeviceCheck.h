#pragma once

#include "ui/UIController.h"

namespace dtm {

// Before the user works with a device, the DTM asks the device who it is, and reads what decides which values show.
// This class shows in the status area how far the DTM is, and that a transfer goes on: it holds up the readings.
class CDeviceCheck {
 public:
  // The window outlives the check.
  explicit CDeviceCheck(CUIController& window) : window_(window) {}
  CDeviceCheck(const CDeviceCheck&) = delete;
  CDeviceCheck& operator=(const CDeviceCheck&) = delete;
  ~CDeviceCheck();

  // The DTM was asked for a check, and will tell its end.
  void Await();
  // Whether a transfer goes on or waits, after the news that one began or ended.
  void OnTransfer(bool goes_on);
  // Takes what the DTM tells of a check, also of one that nobody asked for.
  void OnNotification(NotificationCode code, std::u16string_view text);
  // OnDeviceLost tells that the device does not answer any more, OnDeviceReached that it answers again.
  void OnDeviceLost();
  void OnDeviceReached();
  bool IsRunning() const { return is_awaited_ || is_running_; }

 private:
  void ShowText(std::u16string_view key);
  // Removes the text of a good end after a while: it is soon no news any more. A transfer shows again.
  void ClearTextLater();

  CUIController& window_;
  bool is_awaited_ = false;
  bool is_running_ = false;
  bool is_lost_ = false;
  std::u16string_view transfer_;  // the key of its text; empty while there is none
};

}  // namespace dtm
