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

// The id of the parameter behind the control with this tag; none for a heading or a button.
std::optional<std::uint32_t> ToParameterId(std::u16string_view tag);

// The common part of the edit models of the online and the offline control.
//
// What the window asks for by itself, and views that the user goes to, come with AskDtm. Only what he enters and how he
// closes the window needs an answer at once.
class CEditModelBase : public IUIEditModel, public std::enable_shared_from_this<CEditModelBase> {
 public:
  // Fills the window. An error that this raises ends the control.
  virtual void BuildUI() = 0;
  // Called when the control is about to end.
  virtual void PrepareToRelease() {}
  // Whether the control may close. Returns false when the user wants to go on.
  virtual bool CanClose() { return true; }
  // What the user is typing for the device counts as entered. Returns false when it came to nothing; the user knows
  // why.
  virtual bool EndEntry() { return true; }

  void OnViewMissing(std::uint32_t view_id) override { ReloadView(view_id); }
  void ShowHelp(std::uint32_t view_id) override { dtm_.ShowHelp(view_id); }
  bool IsEditingAllowed() const override { return has_data_set_lock_ && !IsObserver(); }

 protected:
  // The controller outlives the model.
  CEditModelBase(CUIController& controller, const CDtmAccess& dtm, bool has_data_set_lock)
      : controller_(controller), dtm_(dtm), has_data_set_lock_(has_data_set_lock) {}

  // Asks the DTM without waiting for it (see CDtmAccess::Post). The question runs on the DTM's thread, and returns the
  // answer: what to do here, unless the window has left the DTM meanwhile. An answer is an event of its own, or with
  // `interrupts` comes also during another one, which may wait for the user.
  using Answer = std::function<void()>;
  using Question = std::function<Answer(const CDtmAccess& dtm)>;
  void AskDtm(Question question, bool interrupts = false);

  // Shows the state that a DTMInfo element tells, but for what CUIController::ShowNews shows. What the element leaves
  // out stays as it is. When somebody else has the data set, a user who may edit reads how he gets it.
  void ShowState(const XmlNode& info);
  // Shows a message after the present event, so that the window goes on behind the message.
  void TellLater(std::u16string_view title, std::u16string_view text) const;
  // Names and pictures of device and maker, and the DTM's state.
  void ShowDevice();
  // Shows the state that a DTMInfo element tells.
  virtual void OnState(const XmlNode& info) = 0;
  // Fills the tree.
  void ShowTree() { controller_.SetLayout(XmlDocument::FromText(dtm_.GetLayout())); }
  // To be called when there may be other views than before. Goes on with the current view, or with the first view when
  // the current one is gone.
  void Rebuild();
  // To be called when the current view may have other controls than before.
  void ReloadView() { ReloadView(controller_.GetCurrentViewId()); }

  // When there are as many views as `limit`, removes those that were not used for long. The current view stays.
  void LimitViews(std::size_t limit);

  bool HasDataSetLock() const { return has_data_set_lock_; }
  bool IsObserver() const { return user_level_ == u"observer"; }

  CUIController& controller_;
  const CDtmAccess dtm_;
  CMethodDialog method_{controller_, dtm_};
  bool is_open_ = false;  // set by BuildUI at its end: until then, the frame waits for the whole window

 private:
  void ReloadView(std::uint32_t view_id);

  const bool has_data_set_lock_;
  std::u16string user_level_;
  std::deque<std::uint32_t> recent_views_;  // the view that was used last comes first
};

}  // namespace dtm
