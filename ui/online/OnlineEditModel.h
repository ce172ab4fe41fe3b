#pragma once

#include <set>
#include <vector>

#include "platform/Clock.h"
#include "ui/edit/EditModelBase.h"
#include "ui/online/DeviceCheck.h"

namespace dtm {

// Shows and changes the values of the device. The view on the screen is read when it opens and after each change. Some
// values, such as readings and setpoints, are read again and again.
class COnlineEditModel : public CEditModelBase {
 public:
  COnlineEditModel(CUIController& controller, const CDtmAccess& dtm, bool has_data_set_lock)
      : CEditModelBase(controller, dtm, has_data_set_lock) {}
  ~COnlineEditModel() override;

  void BuildUI() override;
  bool CanClose() override;
  bool EndEntry() override;
  void PrepareToRelease() override;

  std::u16string OnEntry(const Entry& entry) override;
  void AfterEntry(const Entry& entry) override;
  void OnConfirmed(const Entry& entry) override;
  void OnAction(const UIAction& action) override;
  void OnViewMissing(std::uint32_t view_id) override;
  void OnViewShown(std::uint32_t view_id) override;
  void OnViewStateChanged() override;
  void OnNotification(NotificationCode code, std::u16string_view text) override;
  bool IsEditingAllowed() const override {
    return method_.IsOpen() || (is_online_ && CEditModelBase::IsEditingAllowed());
  }
  bool MayEverEdit() const override { return method_.IsOpen() || CEditModelBase::IsEditingAllowed(); }
  bool CanEndWork() const override { return method_.IsOpen() || (is_online_ && !IsObserver()); }

 private:
  // Fills the areas around the tree and the view, in the DTM's language.
  void ShowAreas();
  void ShowTreeButton();
  void OnState(const XmlNode& info) override;
  // Shows whether a transfer goes on or waits.
  void FollowTransfers();
  // Has the device checked, unless the DTM knows the device already.
  void CheckDevice();
  // Shows the latest values, and lets the user go on, unless the device is being checked or a method runs.
  void GoOn();

  // A view can't be changed until its values are read, when it opens or when the device comes back. An entry locks
  // nothing, and a list is never locked: each choice is a whole value.
  void LockUntilRead(const XmlNode& data);
  // Shows the view's values as the DTM has them, and has them read from the device.
  void RefreshView();
  // Returns the view's values whose state is at least as grave as this one.
  std::vector<std::uint32_t> GetDeviceValues(DisplayState least) const;

  // What the DTM is to tell next.
  struct Wanted {
    bool view = false;      // all values of the view on the screen
    bool readings = false;  // those that are read again and again
    std::set<std::uint32_t> values = {};
  };
  // Asks for what is wanted. While the DTM does not answer, more may be wanted: the next question brings all of it.
  void AskForValues();
  void ShowValues(const Wanted& told, const std::vector<std::u16string>& data);
  void FindRefreshing(const XmlNode& data);
  // Wants the readings again and again.
  void ReadAgainLater();
  // No reading may pass for the present one when the next does not come.
  void ExpectReadings();
  void ShowAsOld();
  void StopReading();

  CDeviceCheck check_{controller_};
  bool must_rebuild_ = false;
  bool must_reload_ = false;   // the view
  bool is_user_away_ = false;  // the control closes while the user is elsewhere
  std::uint32_t visited_view_ = 0;
  bool is_online_ = false;        // the device answers
  std::set<std::uint32_t> told_;  // values that came since the view was opened or the device came back
  Clock::milliseconds reading_interval_{5000};
  Wanted wanted_;
  bool is_asking_ = false;
  bool is_outdated_ = false;  // the answer that is on its way: the user has entered something or gone to another view
  std::vector<std::uint32_t> refreshing_;  // read again and again: in a view without such values, its first one
};

}  // namespace dtm
