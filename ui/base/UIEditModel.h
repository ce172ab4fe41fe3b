#pragma once

#include "foundation/NotificationCode.h"
#include "ui/base/IUIController.h"

namespace dtm {

// Decides what becomes of the user's entries and actions, and what the window shows of the DTM. Errors that its
// operations raise are logged.
class IUIEditModel {
 public:
  virtual ~IUIEditModel() = default;

  // Returns the reason when the entry is refused, else an empty text. An error that is raised is a reason as well.
  virtual std::u16string OnEntry(const Entry& entry) = 0;
  // To be called after each entry, whether it was sent or refused.
  virtual void AfterEntry(const Entry& entry) = 0;
  // The user wants the very value that he saw.
  virtual void OnConfirmed(const Entry& /*entry*/) {}
  virtual void OnAction(const UIAction& action) = 0;
  // A view that does not exist is to be shown: the edit model may give its layout, now or later. Until then, the user
  // sees an empty place.
  virtual void OnViewMissing(std::uint32_t view_id) = 0;
  // The user sees this view now. Behind tabs, the view is the page that he sees.
  virtual void OnViewShown(std::uint32_t view_id) = 0;
  virtual void OnViewStateChanged() = 0;
  virtual void ShowHelp(std::uint32_t view_id) = 0;
  // The DTM tells something.
  virtual void OnNotification(NotificationCode code, std::u16string_view text) = 0;

  // Whether the user may go from one view to another.
  virtual bool MayLeaveView(std::uint32_t /*view_id*/, std::uint32_t /*next_id*/) { return true; }
  virtual bool IsEditingAllowed() const = 0;
  virtual bool MayEverEdit() const { return IsEditingAllowed(); }
  virtual bool CanEndWork() const { return IsEditingAllowed(); }
};

}  // namespace dtm
