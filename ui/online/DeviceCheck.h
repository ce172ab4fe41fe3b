#pragma once

#include "ui/UIController.h"

namespace dtm {

// Before the user works with a device, the DTM asks the device who it is, and reads what decides which values show.
// This class shows in the status area how far the DTM is, and what else holds up the readings.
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
  // Whether a method that another window has started holds up the readings.
  void SetHeldUp(bool is_held_up);
  // Takes what the DTM tells of a check, also of one that nobody asked for.
  void OnNotification(NotificationCode code, std::u16string_view text);
  // Whether the device does not answer any more.
  void SetLost(bool is_lost);
  bool IsRunning() const { return is_awaited_ || !step_.empty(); }

 private:
  // Shows why the user has to wait, or else how the last check has ended.
  void ShowText();
  void SetResult(std::u16string_view key);

  CUIController& window_;
  bool is_awaited_ = false;
  bool is_lost_ = false;
  bool is_transferring_ = false;
  bool is_held_up_ = false;
  // The keys of texts.
  std::u16string_view step_;    // what the DTM does just now; empty while no check runs
  std::u16string_view result_;  // of the last check; empty when it is no news any more
};

}  // namespace dtm
