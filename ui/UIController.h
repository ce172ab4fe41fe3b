#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>

#include "ui/areas/ActionArea.h"
#include "ui/areas/IdentificationArea.h"
#include "ui/areas/NavigationArea.h"
#include "ui/areas/StatusArea.h"
#include "ui/areas/ToolbarArea.h"
#include "ui/base/ButtonGuard.h"
#include "ui/base/Focus.h"
#include "ui/base/UIEditModel.h"
#include "ui/views/ViewPages.h"

class QPushButton;
class QSplitter;
class QStackedWidget;

namespace dtm {

// The window of a control: its areas, and one view at a time. The edit model decides what happens in it.
//
// A handler may wait, for the DTM or for a dialog, and the thread serves other events meanwhile. So notifications that
// come during an event wait until the outermost event has ended, in their order. A removed view ends only then, and
// when the thread waits for no answer: a widget may ask the DTM for a text outside of any event.
class CUIController : public IUIController {
 public:
  // Fills a new widget inside the parent, which owns the widget. `on_closed` runs when the widget ends before this
  // object, and must then call `End`.
  CUIController(QWidget* parent, std::function<void()> on_closed);
  ~CUIController() override;
  // Ends the window at once, or when nothing waits in it any more: a frame may close a window that waits for an answer.
  // Nothing that the user or the DTM does reaches the edit model any more.
  static void End(std::unique_ptr<CUIController> controller);

  QWidget* GetWidget() const;

  void SetTexts(ComPtr<ILanguageTexts> texts) { texts_.SetTexts(std::move(texts)); }
  void SetEditModel(std::shared_ptr<IUIEditModel> model);
  bool HasEditModel(const IUIEditModel& model) const { return model_.get() == &model; }
  // The user gets no answers any more, and no value that the window still shows passes for the present one.
  void LeaveDtm();

  CIdentificationArea& GetIdentificationArea() { return identification_; }
  CToolbarArea& GetToolbarArea() { return toolbar_; }
  CNavigationArea& GetNavigationArea() { return navigation_; }
  CActionArea& GetActionArea() { return actions_; }
  CStatusArea& GetStatusArea() { return status_; }
  CFocus& GetFocus() { return focus_; }
  // Shows or hides the tree. After this call, no layout hides it.
  void ShowNavigationArea(bool is_shown);
  bool IsNavigationAreaShown() const;
  // Shows or hides one of the other areas. A hidden area gives its room to the views.
  void ShowArea(QWidget* area, bool is_shown);
  // Sets the tree's share of the width that it has together with the view, until the user moves the line between them.
  void SetTreeShare(double share);
  // Shows the first view. The user begins in the tree, or without a tree, in the first field.
  void ShowFirstView();
  // Enables or disables tree and toolbar. While they are disabled, the user stays where he is.
  void EnableNavigation(bool is_enabled);

  // Fills the tree and makes the views that a UILayoutDescription names, in place of earlier ones. A view that would be
  // made the same stays as it is, with the focus and what the user began to type.
  void SetLayout(const XmlNode& layout);
  // Returns null when there is no such view. Of a view with tabs, returns the page that is shown.
  CApplicationView* FindView(std::uint32_t view_id) const;
  CApplicationView* GetCurrentView() const { return FindView(current_view_); }
  std::uint32_t GetCurrentViewId() const { return current_view_; }
  void RemoveView(std::uint32_t view_id);
  // Lets a layout place a dialog of this number in its views. The parent owns each dialog that `make` returns.
  void RegisterDialog(std::uint32_t number, std::function<QWidget*(QWidget* parent)> make) {
    dialogs_[number] = std::move(make);
  }
  // Adds a rule for each `Validator` of this type, in a layout or in ControlData. The rule returns the reason why a
  // value may not stand, for the user.
  using Rule = std::function<std::u16string(const XmlNode& control, std::u16string_view value)>;
  void RegisterRule(std::u16string type, Rule rule) { rules_[std::move(type)] = std::move(rule); }
  // Adds a kind of control: `make` gets each element of this name in a layout's view, unless the element is of a usual
  // kind.
  using MakeKind = std::function<ControlPointer(IControlView& view, const XmlNode& element)>;
  void RegisterKind(std::u16string element, MakeKind make) { kinds_[std::move(element)] = std::move(make); }
  // Keeps this view, and also the view in front.
  void RemoveOtherViews(std::uint32_t view_id);
  // Lets this view hide the current one, which goes on behind it; 0 shows the current one again. With a button, Return
  // and Escape press it.
  void ShowInFront(std::uint32_t view_id, QPushButton* button = nullptr);
  void RefreshEditState();
  // What the user has typed so far counts as entered. Returns which entries were refused, or lost with their fields, if
  // the user has not seen that yet: he is led to the view of the first one, and the caller tells him.
  std::u16string EndEntry();
  // Returns the gravest state of what the user sees. A refused entry in another view counts as well, as long as the
  // user does not know of the refusal, unless he can't go there now.
  DisplayState GetState() const;
  // Whether a value of any view has this state.
  bool Has(DisplayState state) const;

  // Shows the connection, the diagnosis, the alarm and the warnings that a DTMInfo element tells. What the element
  // leaves out stays as it is.
  void ShowNews(const XmlNode& info);
  // Shows at once what ShowNews shows, and tells the edit model soon, when no event goes on: the DTM brings no other
  // news before this returns.
  void Notify(NotificationCode code, std::u16string_view text);
  // Runs the work as an event.
  void Handle(const std::function<void()>& work);
  bool IsHandlingEvent() const { return depth_ > 0; }
  // Runs the work as an event of its own, soon, when no other event goes on.
  void AfterEvents(std::function<void()> work);

  CEntries& GetEntries() override { return entries_; }
  void Send(Entry& entry) override;
  void Confirm(const Entry& entry) override;
  void DoAction(const UIAction& action) override;
  bool ShowView(std::uint32_t view_id) override;
  QWidget* MakeDialog(std::uint32_t number, QWidget* parent) override;
  ControlPointer MakeControl(IControlView& view, const XmlNode& element) override;
  std::u16string Validate(const XmlNode& control, std::u16string_view value) const override;
  void ShowHelp() override;
  bool IsEditingAllowed() const override { return model_ && model_->IsEditingAllowed(); }
  bool MayEverEdit() const override { return model_ && model_->MayEverEdit(); }
  bool CanEndWork() const override { return model_ && model_->CanEndWork(); }
  const CTextProvider& GetTexts() const override { return texts_; }
  void OnViewStateChanged() override;

 private:
  class Seat;    // the widget that the frame gets
  class Window;  // stands in the seat, with the areas

  void PlaceAreas();
  // Returns the areas in the order of the Tab key.
  std::vector<QWidget*> GetAreas() const;
  void OnFocusMoved(const QWidget* place);
  void OnClosingKey(const QKeyEvent& key);
  void SetView(const XmlNode& element);
  std::uint32_t GetShownViewId() const { return front_view_ != 0 ? front_view_ : current_view_; }
  void RefreshStage();
  // Returns the pages of all views, also those behind tabs.
  std::vector<CApplicationView*> GetPages() const;
  // Tells the user of all entries that came to nothing: of a single one with its reason.
  std::u16string DescribeLost() const;
  void Continue();

  CTextProvider texts_;
  Seat* seat_;
  const std::unique_ptr<QWidget> window_;
  CIdentificationArea identification_;
  CToolbarArea toolbar_;
  const std::unique_ptr<QSplitter> splitter_;
  CNavigationArea navigation_;
  QStackedWidget* const stage_;  // where the current view stands
  CActionArea actions_;
  CStatusArea status_;

  std::shared_ptr<IUIEditModel> model_;
  std::map<std::uint32_t, std::unique_ptr<CViewPages>> views_;
  std::map<std::uint32_t, std::function<QWidget*(QWidget* parent)>> dialogs_;
  std::map<std::u16string, Rule> rules_;
  std::map<std::u16string, MakeKind> kinds_;
  std::u16string alarm_;
  std::u16string warning_;
  std::uint32_t current_view_ = 0;
  std::uint32_t front_view_ = 0;
  QPointer<QPushButton> front_button_;
  bool is_tree_chosen_ = false;

  CEntries entries_;
  int depth_ = 0;  // of the events that are handled
  std::deque<std::function<void()>> waiting_;
  bool is_continuing_ = false;
  std::unique_ptr<CUIController> itself_;  // this object, once it was ended during an event
  CButtonGuard guard_{window_.get()};
  CFocus focus_{window_.get(), [this](const QWidget* place) { OnFocusMoved(place); }};
};

}  // namespace dtm
