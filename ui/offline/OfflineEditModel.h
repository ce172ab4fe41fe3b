#pragma once

#include "ui/edit/EditModelBase.h"

namespace dtm {

// Changes the stored data set; no device is needed. What the user enters waits in the DTM until it is applied: with OK
// and Apply, or with the answer to the question that comes when the control is to close.
class COfflineEditModel : public CEditModelBase {
 public:
  COfflineEditModel(CUIController& controller, const CDtmAccess& dtm, bool has_data_set_lock)
      : CEditModelBase(controller, dtm, has_data_set_lock) {}

  void BuildUI() override;
  bool CanClose() override;

  std::u16string OnEntry(const Entry& entry) override;
  void AfterEntry(const Entry& entry) override;
  void OnAction(const UIAction& action) override;
  void OnViewShown(std::uint32_t view_id) override;
  void OnViewStateChanged() override;
  void OnNotification(NotificationCode code, std::u16string_view text) override;
  bool IsEditingAllowed() const override { return method_.IsOpen() || CEditModelBase::IsEditingAllowed(); }

 private:
  // The changes that wait to be applied.
  struct Changes {
    bool exist = false;
    bool are_valid = true;
  };

  // Entries wait for the end of a transfer.
  bool CanApply() const { return CEditModelBase::IsEditingAllowed() && !is_transferring_; }
  // Returns false when no method runs. Otherwise tells the user that the method is in his way.
  bool RefuseDuringMethod() const;
  // Shows the latest layout and values, unless a method runs, and lets the user go on.
  void GoOn();
  // Fills what stands around the views, in the DTM's language.
  void ShowAreas();
  void OnState(const XmlNode& info) override;
  // Asks the DTM whether a transfer runs: the window may open in the middle of one, and another may wait behind it.
  void RefreshTransferring();
  void RefreshView();
  // Asks the DTM for the changes that it has: what it told may be older than the last entry.
  void RefreshChanges();
  void ShowChanges(std::u16string_view changes);
  // Returns the changes, including what the user is typing.
  Changes GetChanges() const;
  void RefreshButtons();

  // Applies the changes, including what the user is typing. Returns false when they still wait; the user knows why.
  bool Apply();
  MessageAnswer Ask(std::u16string_view question, MessageButtons buttons, MessageButton default_button) const;

  Changes entered_;               // the changes that the DTM has
  std::optional<bool> told_;      // what the DTM was told: whether there are any changes
  bool is_transferring_ = false;  // the DTM replaces or reads the data set
};

}  // namespace dtm
