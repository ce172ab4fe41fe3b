#pragma once

#include <cstdint>
#include <deque>
#include <optional>

#include "ui/UIController.h"
#include "ui/edit/DtmAccess.h"
#include "ui/edit/MethodDialog.h"

namespace dtm {

// The buttons around the views.
enum ActionId : std::uint32_t {
  kActionShowTree = 10,
  kActionPrint = 11,
  kActionRefresh = 12,
  kActionOk = 100,
  kActionCancel = 200,
  kActionApply = 300,
  kActionClose = 400,
};

// The parameter behind a control; none for a heading or a button.
std::optional<std::uint32_t> ToParameterId(std::u16string_view tag);

// What the edit models of both controls do alike.
class CEditModelBase : public IUIEditModel {
 public:
  // Fills the window. What is raised ends the control.
  virtual void BuildUI() = 0;
  // The control is about to end.
  virtual void PrepareToRelease() {}
  // False when the user wants to go on.
  virtual bool CanClose() { return true; }

  void OnViewMissing(std::uint32_t view_id) override;
  void ShowHelp(std::uint32_t view_id) override { dtm_.ShowHelp(view_id); }
  bool IsEditingAllowed() const override { return has_data_set_lock_ && !IsObserver(); }

 protected:
  // The controller outlives the model.
  CEditModelBase(CUIController& controller, const CDtmAccess& dtm, bool has_data_set_lock)
      : controller_(controller), dtm_(dtm), has_data_set_lock_(has_data_set_lock) {}

  // Shows what a DTMInfo element tells; what it leaves out stays.
  void ShowState(const XmlNode& info);
  // Names and pictures of device and maker.
  void ShowDevice();
  // Fills the tree.
  void ShowTree() { controller_.SetLayout(XmlDocument::FromText(dtm_.GetLayout())); }
  // Shows the value of a parameter, if it is in the view.
  void ShowParameter(std::uint32_t id);
  // There may be other views than before. Goes on with the current one, or else with the first.
  void Rebuild();
  // The current view may have other controls than before.
  void ReloadView();

  // Removes the views that were not used for long when there are as many as `limit`; the current one stays.
  void LimitViews(std::size_t limit);

  bool HasDataSetLock() const { return has_data_set_lock_; }
  bool IsObserver() const { return user_level_ == u"observer"; }

  CUIController& controller_;
  const CDtmAccess dtm_;
  CMethodDialog method_{controller_, dtm_};

 private:
  const bool has_data_set_lock_;
  std::u16string user_level_;
  std::deque<std::uint32_t> recent_views_;  // the newest first
};

}  // namespace dtm
