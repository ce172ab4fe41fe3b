/*
 * Builds the window from its areas, keeps the views by their ids on a stack of widgets, and passes
 * what the user does to the edit model. These calls run through Handle, which counts nested events
 * and catches what they throw. Work that must not run within an event goes into one queue, which
 * Continue empties step by step from the event loop. Removed views and replaced models wait in the
 * same queue, so that a handler which is still running finds them alive. The stage shows the view
 * in front if there is one, otherwise the current one.
 */
#include "ui/UIController.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QScrollArea>
#include <QSplitter>
#include <QStackedWidget>
#include <QTreeWidget>
#include <algorithm>

#include "foundation/errors/BaseException.h"
#include "gui/Look.h"
#include "platform/com/Apartment.h"
#include "platform/com/Unknown.h"

namespace dtm {

namespace {

// The tree leaves room for a field with its unit: a value that does not show whole shows no digits.
constexpr int kWidthOfValue = 240;
constexpr int kEmptyPlace = 0;  // where a view will stand whose layout has not come

// Whether the key closes dialogs.
bool IsClosingKey(const QEvent& key) {
  // The cast holds for key events only, so a caller checks the type first, as Window::event does.
  const int code = static_cast<const QKeyEvent&>(key).key();
  return code == Qt::Key_Return || code == Qt::Key_Enter || code == Qt::Key_Escape;
}

// Runs the work from the event loop, where no handler of a widget is left, also none that waits for the DTM's answer.
void RunLater(const std::function<void()>& work, const void* owner = nullptr, Clock::milliseconds pause = {}) {
  constexpr Clock::milliseconds kPause{100};
  // The lambda copies the work, since the caller's reference is gone when it runs. While a call is
  // going on, the work is posted again every 100 ms under the same owner.
  const auto run = [=] { Apartment::IsCalling() ? RunLater(work, owner, kPause) : work(); };
  Apartment::Current()->Post(run, pause, owner);
}

}  // namespace

// The code of a widget must stay loaded until the frame lets it end.
class CUIController::Seat : public QWidget {
 public:
  Seat(QWidget* parent, std::function<void()> closed) : QWidget(parent), on_closed(std::move(closed)) {
    ++living_objects;
  }
  ~Seat() override {
    // The function is moved out before it runs: it ends the controller, whose destructor clears
    // on_closed and would otherwise destroy the function in the middle of its call. The child
    // window still exists here, as QWidget deletes children only after this body.
    if (on_closed) std::exchange(on_closed, nullptr)();
    --living_objects;
  }

  QSize sizeHint() const override { return {664, 520}; }

  // The controller clears this when it ends first, so a seat that outlives it calls nothing.
  std::function<void()> on_closed;

 private:
  void resizeEvent(QResizeEvent*) override {
    // The seat has no layout, so it passes its size on by hand. Only the direct child may get it;
    // a recursive search would resize every field as well.
    for (auto* window : findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) window->resize(size());
  }
};

class CUIController::Window : public QWidget {
 public:
  Window(QWidget* seat, CUIController& controller) : QWidget(seat), controller_(controller) {
    ++living_objects;
    SetLook(this);
    setAutoFillBackground(true);
  }
  ~Window() override { --living_objects; }

 private:
  void resizeEvent(QResizeEvent*) override { controller_.PlaceAreas(); }
  // A key that no widget has taken comes here. A dialog of the frame would close with it, and a method run on unseen. A
  // shortcut of the frame could do the same: it gets no such key from a method, nor one that is still held down or
  // pressed again after it ended something here.
  bool event(QEvent* event) override {
    if (event->type() != QEvent::ShortcutOverride || !IsClosingKey(*event)) return QWidget::event(event);
    const bool is_held = static_cast<QKeyEvent*>(event)->isAutoRepeat();
    // Qt delivers an accepted ShortcutOverride as a normal key press and fires no shortcut. With
    // no view in front, a first, short Escape is not accepted and stays free for the frame.
    event->setAccepted(controller_.front_view_ != 0 || is_held || controller_.guard_.IsRepetition());
    return true;
  }
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_F1) return controller_.ShowHelp();
    // A key event starts out accepted, so a closing key goes no further even when it presses no
    // button. QWidget ignores other keys, which then pass to the parent.
    IsClosingKey(*event) ? controller_.OnClosingKey(*event) : QWidget::keyPressEvent(event);
  }
  // Qt passes Tab and Shift+Tab up from child to parent, so this override replaces Qt's own order
  // with that of GetAreas.
  bool focusNextPrevChild(bool is_next) override { return controller_.focus_.MoveOn(is_next, controller_.GetAreas()); }

  CUIController& controller_;
};

// The header's order of members matters here: the seat must exist before the window, the window
// before its areas, and the splitter before the tree and the stage that stand in it.
CUIController::CUIController(QWidget* parent, std::function<void()> on_closed)
    : seat_(new Seat(parent, std::move(on_closed))),
      window_(std::make_unique<Window>(seat_, *this)),
      identification_(window_.get()),
      toolbar_(window_.get(), *this),
      splitter_(std::make_unique<QSplitter>(window_.get())),
      navigation_(splitter_.get(), *this),
      stage_(new QStackedWidget(splitter_.get())),
      actions_(window_.get(), *this),
      status_(window_.get(), texts_) {
  // A collapsible child could be dragged to zero width in spite of its minimum width.
  splitter_->setChildrenCollapsible(false);
  stage_->setMinimumWidth(kWidthOfValue);
  // Views are appended behind this page, so its index stays 0 whatever comes and goes.
  stage_->insertWidget(kEmptyPlace, new QWidget);
  SetTreeShare(0.25);
  PlaceAreas();
}

CUIController::~CUIController() {
  SetEditModel(nullptr);
  // Must follow SetEditModel, which may have Continue post a step. Such a step captures this
  // object and must not run after its end.
  Apartment::Current()->Withdraw(this);
  window_->hide();  // while it is whole: what ends with the focus would look for the next widget
  if (seat_) seat_->on_closed = nullptr;
}

// When nothing is going on, the early return destroys the controller with the parameter. Otherwise
// the object owns itself through itself_ until the outermost Handle lets it go.
void CUIController::End(std::unique_ptr<CUIController> controller) {
  controller->LeaveDtm();
  if (!controller->IsHandlingEvent() && !Apartment::IsCalling()) return;
  auto& window = *controller;
  // The frame may delete the seat at any time now, and a seat deletes its children.
  window.window_->setParent(nullptr);
  std::exchange(window.seat_, nullptr)->on_closed = nullptr;
  window.itself_ = std::move(controller);
  // If only a call is going on, depth_ goes from 0 to 1 and back, and Handle posts the end. Within
  // an event it goes back to 1 or more, and the outer Handle does that later.
  window.Handle([] {});  // ends the window when this was the last event
}

QWidget* CUIController::GetWidget() const { return seat_; }

// An empty step in the queue holds the earlier model until the running events have returned. A
// null model disables the whole window.
void CUIController::SetEditModel(std::shared_ptr<IUIEditModel> model) {
  const auto earlier = std::exchange(model_, std::move(model));
  window_->setEnabled(model_ != nullptr);
  // The earlier edit model may be what the event has called.
  if (earlier && IsHandlingEvent()) AfterEvents([earlier] {});
}

void CUIController::LeaveDtm() {
  if (model_) {
    // Comes first, so that nothing the pages do while they change their look reaches the model.
    SetEditModel(nullptr);
    Handle([&] {
      for (auto* page : GetPages()) page->ShowAsOld();
    });
    status_.SetConnection({});
    status_.SetCommunicating(false);
    status_.SetLastingText({});
    status_.SetText({});
    status_.ShowProgress(false);
  }
  // Stands outside the check because texts can be set without a model.
  SetTexts({});
}

void CUIController::PlaceAreas() {
  // Unlike isVisible, isHidden stays false while merely the parent is not shown yet, so the areas
  // get their heights before the window appears.
  const auto want = [](const QWidget* area, int area_height) { return area->isHidden() ? 0 : area_height; };
  const AreaHeights wanted{.identification = want(identification_.GetWidget(), CIdentificationArea::kHeight),
                           .toolbar = want(toolbar_.GetWidget(), CToolbarArea::kHeight),
                           .actions = want(actions_.GetWidget(), CActionArea::kHeight),
                           .status = want(status_.GetWidget(), CStatusArea::kHeight)};
  const auto heights = FitAreas(window_->height(), wanted);
  int y = 0;
  // y runs on from call to call, so the areas must be placed from top to bottom.
  const auto place = [&](QWidget* area, int area_height) {
    area->setGeometry(0, y, window_->width(), area_height);
    y += area_height;
  };
  place(identification_.GetWidget(), heights.identification);
  place(toolbar_.GetWidget(), heights.toolbar);
  place(splitter_.get(), heights.views);
  place(actions_.GetWidget(), heights.actions);
  place(status_.GetWidget(), heights.status);
}

// The stage's present page is read at each call, so a list must not be kept across a change of
// view.
std::vector<QWidget*> CUIController::GetAreas() const {
  return {navigation_.GetWidget(), stage_->currentWidget(), actions_.GetWidget(), toolbar_.GetWidget(),
          identification_.GetWidget()};
}

void CUIController::OnFocusMoved(const QWidget* place) {
  for (auto* page : GetPages()) page->OnFocusMoved(place);
}

void CUIController::OnClosingKey(const QKeyEvent& key) {
  // The pointer turns null when its button is deleted. A key held down, or repeated after it ended
  // something, must not press the next button unseen.
  if (front_button_ && !key.isAutoRepeat() && !guard_.IsRepetition()) front_button_->click();
}

void CUIController::ShowFirstView() {
  navigation_.SelectRoot();
  focus_.Enter(GetAreas());
}

void CUIController::ShowNavigationArea(bool is_shown) {
  is_tree_chosen_ = true;
  navigation_.GetWidget()->setVisible(is_shown);
}

bool CUIController::IsNavigationAreaShown() const { return !navigation_.GetWidget()->isHidden(); }

void CUIController::ShowArea(QWidget* area, bool is_shown) {
  area->setVisible(is_shown);
  PlaceAreas();
}

void CUIController::SetTreeShare(double share) {
  constexpr int kWhole = 1000;
  // A share of 0.25 gives 250 to the tree and 750 to the view. QSplitter scales these to its real
  // width, so they also work before the window has one.
  const int tree = static_cast<int>(share * kWhole);
  splitter_->setSizes({tree, kWhole - tree});
}

void CUIController::EnableNavigation(bool is_enabled) {
  navigation_.GetWidget()->setEnabled(is_enabled);
  // The tree must be enabled before it can take the focus. It gets it only if the focus rests on
  // the window itself; a user who is in a field stays there.
  if (is_enabled && window_->focusWidget() == window_.get()) focus_.LeadTo(navigation_.GetWidget());
  toolbar_.GetWidget()->setEnabled(is_enabled);
}

void CUIController::SetLayout(const XmlNode& layout) {
  const auto navigation = layout.Select(u"//NavigationArea");
  navigation_.SetEntries(navigation);
  // An absent attribute does not bring a hidden tree back.
  if (navigation.Attribute(u"hide") == u"1" && !is_tree_chosen_) navigation_.GetWidget()->hide();
  for (const auto& element : layout.SelectAll(u"//ApplicationArea/GenericView | //ApplicationArea/TabbedContainer"))
    SetView(element);
}

void CUIController::SetView(const XmlNode& element) {
  const auto view_id = ReadId(element, u"viewId");
  const auto earlier = views_.find(view_id);
  if (earlier != views_.end() && earlier->second->IsMadeFrom(element)) return;

  // Read before RemoveView, which takes the element out of the map and makes the iterator invalid.
  // The new view then opens at the same place as the old one.
  const auto place = earlier != views_.end() ? earlier->second->GetPlace() : CViewPages::Place();
  RemoveView(view_id);
  auto view = std::make_unique<CViewPages>(element, stage_, *this);
  stage_->addWidget(view->GetWidget());
  view->GoTo(place);
  views_[view_id] = std::move(view);
  RefreshStage();
}

// If view 7 is current but has no layout yet, the empty page shows. SetView ends with this call,
// so the view appears as soon as it is made.
void CUIController::RefreshStage() {
  const auto shown = views_.find(GetShownViewId());
  stage_->setCurrentWidget(shown != views_.end() ? shown->second->GetWidget() : stage_->widget(kEmptyPlace));
}

CApplicationView* CUIController::FindView(std::uint32_t view_id) const {
  const auto view = views_.find(view_id);
  return view == views_.end() ? nullptr : view->second->GetCurrentPage();
}

void CUIController::RemoveView(std::uint32_t view_id) {
  // Out of the map first: whatever the steps below set off no longer finds this view.
  auto removed = views_.extract(view_id);
  if (!removed) return;
  // Otherwise Qt would take the focus to a field of the next view, which would scroll there.
  if (removed.mapped()->GetWidget()->isAncestorOf(focus_.GetPlace())) focus_.LeadTo(window_.get());
  stage_->removeWidget(removed.mapped()->GetWidget());
  removed.mapped()->GetWidget()->hide();
  for (const auto& page : removed.mapped()->GetPages()) {
    // Only a view that front_view_ still names ends its entries here. Remove it before
    // ShowInFront(0), or it is treated like any other view.
    view_id == front_view_ ? entries_.EndAll(page->GetId()) : page->InterruptEntry();
  }
  // The event may have come from one of the view's controls.
  AfterEvents([view = std::shared_ptr(std::move(removed.mapped()))] {});
}

void CUIController::RemoveOtherViews(std::uint32_t view_id) {
  // The ids are collected first because RemoveView changes the map. With views 3, 4 and 9, of
  // which 4 is to stay and 9 is in front, only 3 goes.
  std::vector<std::uint32_t> others;
  for (const auto& [id, view] : views_) {
    if (id != view_id && id != front_view_) others.push_back(id);
  }
  for (const auto id : others) RemoveView(id);
}

void CUIController::ShowInFront(std::uint32_t view_id, QPushButton* button) {
  front_button_ = button;
  // Compared before front_view_ changes: showing the same view again, perhaps with another button,
  // does not restart the guard.
  if (front_view_ != view_id) guard_.Begin();
  front_view_ = view_id;
  RefreshStage();
  OnViewStateChanged();
}

void CUIController::RefreshEditState() {
  for (auto* page : GetPages()) page->RefreshEditState();
}

std::u16string CUIController::EndEntry() {
  for (auto* page : GetPages()) page->EndEntry();
  const auto lost = entries_.FindLost();
  if (!lost) return {};
  auto description = DescribeLost();
  const auto page = lost->view_id;
  entries_.SetKnown(page);
  // The entry names a page, which may be a tab and then is no key of views_. If page 12 is a tab
  // of view 5, GoToPage opens the tab and view 5 is selected; if no view has it, 12 itself is
  // selected.
  const auto view = std::ranges::find_if(views_, [page](const auto& entry) { return entry.second->GoToPage(page); });
  navigation_.SelectView(view != views_.end() ? view->first : page);  // selecting brings the view back if it is gone
  return description;
}

DisplayState CUIController::GetState() const {
  const auto* shown = FindView(GetShownViewId());
  const auto state = shown ? shown->GetState() : DisplayState::kNormal;
  // std::max needs the values of DisplayState to rise with their gravity.
  return front_view_ == 0 && entries_.FindLost() ? std::max(state, DisplayState::kInvalid) : state;
}

bool CUIController::Has(DisplayState state) const {
  return std::ranges::any_of(GetPages(), [state](const auto* page) { return page->Has(state); });
}

// RemoveView defers the end of its pages, so these pointers outlast the running event, but must
// not be kept beyond it.
std::vector<CApplicationView*> CUIController::GetPages() const {
  std::vector<CApplicationView*> pages;
  for (const auto& [id, view] : views_) {
    for (const auto& page : view->GetPages()) pages.push_back(page.get());
  }
  return pages;
}

QWidget* CUIController::MakeDialog(std::uint32_t number, QWidget* parent) {
  const auto dialog = dialogs_.find(number);
  return dialog == dialogs_.end() ? nullptr : dialog->second(parent);
}

ControlPointer CUIController::MakeControl(IControlView& view, const XmlNode& element) {
  const auto kind = kinds_.find(std::u16string(element.Name()));
  return kind == kinds_.end() ? ControlPointer() : kind->second(view, element);
}

std::u16string CUIController::Validate(const XmlNode& control, std::u16string_view value) const {
  if (rules_.empty()) return {};
  const auto rule = rules_.find(control.Select(u"./Validator").Attribute(u"type").value_or(u""));
  // An empty string means that the value may stand, so a type without a registered rule refuses
  // nothing.
  return rule == rules_.end() ? std::u16string() : rule->second(control, value);
}

bool CUIController::ShowView(std::uint32_t view_id) {
  bool may_leave = true;
  Handle([&] {
    // Without a present view there is nothing to leave, and the model is not asked.
    const bool is_change = GetCurrentView() && view_id != current_view_;
    may_leave = !is_change || !model_ || model_->MayLeaveView(current_view_, view_id);
    if (!may_leave) return;
    // The model may supply the layout during this call. If it does not, the change goes on and the
    // stage shows the empty page.
    if (!views_.contains(view_id) && model_) model_->OnViewMissing(view_id);
    // Looked up anew, since the calls to the model may have removed or replaced the view.
    if (auto* left = GetCurrentView(); left && view_id != current_view_) left->OnLeft();
    current_view_ = view_id;
    RefreshStage();
    if (const auto* shown = GetCurrentView(); shown && model_) model_->OnViewShown(shown->GetId());
  });
  return may_leave;
}

void CUIController::ShowHelp() {
  Handle([&] {
    if (model_) model_->ShowHelp(current_view_);
  });
}

void CUIController::ShowNews(const XmlNode& info) {
  if (const auto state = info.Attribute(u"state")) {
    status_.SetConnection(info.Attribute(u"isDeviceLost") == u"1" ? std::u16string_view() : *state);
  }
  if (const auto diagnosis = info.Attribute(u"diagnosis")) {
    constexpr auto kNone = static_cast<std::uint32_t>(Diagnosis::kNone);
    // A number above kNone becomes kNone, so the cast yields nothing beyond it.
    status_.SetDiagnosis(static_cast<Diagnosis>(std::min(kNone, ReadId(info, u"diagnosis"))));
  }
  const auto alarm = info.Attribute(u"alarm");
  const auto warning = info.Attribute(u"warning");
  if (!alarm && !warning) return;
  // An attribute that is present but empty clears the text; an absent one keeps it.
  alarm_ = alarm.value_or(alarm_);
  warning_ = warning.value_or(warning_);
  actions_.SetWarning(alarm_.empty() || warning_.empty() ? alarm_ + warning_ : alarm_ + u"\n" + warning_);
}

void CUIController::Notify(NotificationCode code, std::u16string_view text) {
  // The present event may be a question that waits for the user's answer.
  if (code == NotificationCode::kDtmInfo && model_) {
    // Handle catches what this throws, so the model is still notified below.
    Handle([&] { ShowNews(XmlDocument::FromText(text).Root()); });
  }
  // The text is copied because the caller's view of it may end before the step runs, and the model
  // is checked then, as it may be gone.
  AfterEvents([this, code, told = std::u16string(text)] {
    if (model_) model_->OnNotification(code, told);
  });
}

// Nothing thrown by the work gets out, so depth_ always comes down again and no exception passes
// through Qt's event loop.
void CUIController::Handle(const std::function<void()>& work) {
  ++depth_;
  try {
    work();
  } catch (...) {
    LogCaught(HERE);
  }
  --depth_;
  // The posted work is empty: the object ends with the last copy of the lambda. No owner is given,
  // as the destructor withdraws what is posted under this object.
  if (depth_ == 0 && itself_) return RunLater([ended = std::shared_ptr(std::move(itself_))] {});
  Continue();
}

void CUIController::AfterEvents(std::function<void()> work) {
  waiting_.push_back(std::move(work));
  Continue();
}

// The window repaints between the steps.
void CUIController::Continue() {
  // The exchange stands last, so the flag is set only when a step is really posted. At most one is
  // under way.
  if (depth_ > 0 || waiting_.empty() || std::exchange(is_continuing_, true)) return;
  const auto go_on = [this] {
    is_continuing_ = false;
    // An event may have begun since the step was posted. The work stays in the queue, and the end
    // of that event calls Continue again.
    if (depth_ > 0) return;
    // Taken out before it runs, because the work may add to the queue or let further steps run.
    // When it ends, Handle posts the next one.
    const auto work = std::move(waiting_.front());
    waiting_.pop_front();
    Handle(work);
  };
  RunLater(go_on, this);
}

void CUIController::Send(Entry& entry) {
  Handle([&] {
    // An entry that already has a reason was refused before it got here, and the model is not
    // asked.
    if (!model_ || !entry.reason.empty()) return;
    try {
      entry.reason = model_->OnEntry(entry);
    } catch (const ComError& error) {
      entry.reason = error.Description().empty() ? error.Message() : error.Description();
    } catch (...) {
      entry.reason = Caught(HERE).GetErrorText();
    }
  });
  entry.state = entry.reason.empty() ? Entry::State::kSent : Entry::State::kRefused;
  entry.is_reason_known = false;
  // Runs after the state is set, so the model sees the outcome, also of a refused entry.
  Handle([&] {
    if (model_) model_->AfterEntry(entry);
  });
  OnViewStateChanged();  // a wrong entry looks the same before and after
}

void CUIController::Confirm(const Entry& entry) {
  Handle([&] {
    if (model_) model_->OnConfirmed(entry);
  });
}

void CUIController::DoAction(const UIAction& action) {
  Handle([&] {
    if (model_) model_->OnAction(action);
  });
}

std::u16string CUIController::DescribeLost() const {
  const auto lost = entries_.GetLost();
  if (lost.empty()) return {};
  if (lost.size() == 1) return lost.front()->ExplainAnywhere();
  auto text = texts_.GetTextByKey(u"ENTRIES_REFUSED");
  // Two entries labelled Gain and Range add "Gain", "Range" to the text.
  for (const auto& entry : lost) text += (entry == lost.front() ? u" \"" : u", \"") + entry->label + u"\"";
  return text;
}

void CUIController::OnViewStateChanged() {
  // While a view is in front, the user can't go to the refused entries, so the warning is cleared
  // until the next change.
  status_.SetWarning(front_view_ == 0 ? DescribeLost() : std::u16string());
  Handle([&] {
    if (model_) model_->OnViewStateChanged();
  });
}

}  // namespace dtm
