/*
 * Edits the stored data set through the window's views, while the DTM keeps the entries until they
 * are applied. An entry goes to the page of a running method or to the DTM as a parameter. Most
 * answers come back through AskDtm, where the outer function reads from the DTM and returns a
 * second one that touches the window. ShowChanges and RefreshButtons then combine what the DTM has
 * with what is being typed, and set the buttons. Apply and CanClose read the changes directly
 * instead, because they have to decide before they return.
 */
#include "ui/offline/OfflineEditModel.h"

namespace dtm {

namespace {

constexpr std::size_t kMostViews = 7;
constexpr auto kChanges = u"OfflineUIIcons";

}  // namespace

void COfflineEditModel::BuildUI() {
  RefreshTransferring();
  ShowAreas();
  // A view that is both invalid and modified gets the icon for invalid, so that the modification
  // does not hide the error.
  constexpr auto kBoth = static_cast<std::uint32_t>(DisplayState::kInvalidAndModified);
  controller_.GetNavigationArea().SetStateIcon(kBoth, Icon::kInvalid);
  ShowTree();
  // A single view needs no tree to be found.
  if (!controller_.GetNavigationArea().HasSeveralViews()) controller_.ShowNavigationArea(false);
  controller_.ShowFirstView();
  is_open_ = true;
}

// Runs again from OnState after a change of language, so it may do only what can be repeated.
// Whether the buttons are enabled is left to RefreshButtons.
void COfflineEditModel::ShowAreas() {
  const auto& texts = controller_.GetTexts();
  controller_.GetStatusArea().SetDataSource(HasDataSetLock() ? DataSource::kDataSet : DataSource::kDataSetLocked);
  auto& buttons = controller_.GetActionArea();
  buttons.SetButton(kActionOk, texts.GetTextByKey(u"BUTTON_LABEL_OK"));
  buttons.SetButton(kActionCancel, texts.GetTextByKey(u"BUTTON_LABEL_CANCEL"));
  buttons.SetButton(kActionApply, texts.GetTextByKey(u"BUTTON_LABEL_APPLY"));
  controller_.GetToolbarArea().SetButton(kActionPrint, Icon::kPrint, texts.GetTextByKey(u"TOOLBAR_PRINT_UI"));
  ShowDevice();
}

std::u16string COfflineEditModel::OnEntry(const Entry& entry) {
  // The page of a method comes before the check for editing. The empty string means that there is
  // nothing to tell the user, which also holds for a tag that names no parameter.
  if (method_.IsOnPage(entry)) return method_.SetValue(entry), std::u16string();
  const auto id = ToParameterId(entry.tag);
  if (!id) return {};
  if (!IsEditingAllowed()) return controller_.GetTexts().GetTextByKey(u"OFFLINEUI_CANNOT_APPLY_DATA");
  return dtm_.SetParameter(*id, entry.value);
}

void COfflineEditModel::AfterEntry(const Entry& entry) {
  if (method_.IsOnPage(entry)) return;
  // A refused entry stays in its field to be corrected, also while the user changes other values.
  if (const auto id = ToParameterId(entry.tag); id && entry.state == Entry::State::kSent) {
    // The field gets the value as the DTM holds it. The view is looked up in the second function,
    // since by then another one may show, or none.
    AskDtm([this, id](const CDtmAccess& dtm) {
      return [this, data = dtm.GetParameter(*id)] {
        if (auto* view = controller_.GetCurrentView()) view->Update(XmlDocument::FromText(data));
      };
    });
  }
  RefreshChanges();
}

void COfflineEditModel::OnAction(const UIAction& action) {
  switch (action.id) {
    case kActionOk:
      // OK closes only if Apply leaves no changes behind; otherwise the window stays and the user
      // can go on with them.
      if (!RefuseDuringMethod() && Apply()) dtm_.RequestClose();
      return;
    case kActionCancel:
      return dtm_.RequestClose();  // the closing control asks about the changes
    case kActionApply:
      if (!RefuseDuringMethod()) Apply();
      return;
    case kActionShowTree:
      return controller_.ShowNavigationArea(!controller_.IsNavigationAreaShown());
    case kActionPrint:
      // Ends the entry before the request, so that the DTM can have the typed value when it
      // prints.
      controller_.EndEntry();
      return dtm_.RequestPrint();
    default:
      // An action without a case of its own belongs to a method: it is a button of the open one,
      // or else the name of the one to start.
      if (method_.IsOpen()) return method_.Press(action.text);
      method_.Start(action.text);
      return controller_.EnableNavigation(!method_.IsOpen());
  }
}

bool COfflineEditModel::RefuseDuringMethod() const {
  if (!method_.IsOpen()) return false;
  const auto& texts = controller_.GetTexts();
  TellLater(texts.GetTextByKey(u"OFFLINEUI_MSGBOX_TITLE"), texts.GetTextByKey(u"OFFLINEUI_CANNOT_CLOSE_UI"));
  return true;
}

void COfflineEditModel::GoOn() {
  controller_.EnableNavigation(!method_.IsOpen());
  if (!method_.IsOpen()) Rebuild();
}

void COfflineEditModel::OnViewShown(std::uint32_t) {
  LimitViews(kMostViews);
  controller_.GetCurrentView()->RefreshEditState();
  RefreshView();
}

void COfflineEditModel::OnViewStateChanged() {
  RefreshButtons();
  method_.RefreshButtons();
}

void COfflineEditModel::OnNotification(NotificationCode code, std::u16string_view text) {
  switch (code) {
    case NotificationCode::kDtmInfo:
      return OnState(XmlDocument::FromText(text).Root());
    case NotificationCode::kMenuChanged:
      return RefreshChanges();
    case NotificationCode::kLayoutChanged:
      if (!method_.IsOpen()) ReloadView();
      return;
    case NotificationCode::kValueChanged:
      // Single changes during a transfer are passed over; the window is rebuilt once, when the
      // upload has ended.
      if (!is_transferring_) GoOn();
      return;
    case NotificationCode::kMethodPage:
      method_.ShowPage(XmlDocument::FromText(text));
      return controller_.EnableNavigation(false);
    case NotificationCode::kMethodEnded:
      // Must come before GoOn, which rebuilds only when no method is open.
      method_.Close();
      return GoOn();
    case NotificationCode::kUploadAccepted:
    case NotificationCode::kDownloadEnded:
      return RefreshTransferring();
    case NotificationCode::kDownloadAccepted:  // the download may have cost the user his entries
    case NotificationCode::kUploadEnded:
      RefreshTransferring();
      return GoOn();
    default:
      break;
  }
}

void COfflineEditModel::OnState(const XmlNode& info) {
  ShowState(info);
  RefreshButtons();
  if (info.Attribute(u"languageChanged") == u"1") {
    ShowAreas();
    GoOn();
  }
}

void COfflineEditModel::RefreshTransferring() {
  AskDtm([this](const CDtmAccess& dtm) {
    return [this, is_transferring = dtm.GetItem(u"IsTransferring") == u"1"] {
      is_transferring_ = is_transferring;
      RefreshButtons();
    };
  });
}

void COfflineEditModel::RefreshView() {
  const auto* view = controller_.GetCurrentView();
  if (!view) return;
  // Takes the id and the controls as values, not the view, which may be gone when the answer
  // comes. The id is compared then, so that data of one view does not land in another that the
  // user has opened meanwhile.
  AskDtm([this, id = view->GetId(), controls = view->GetListOfControls()](const CDtmAccess& dtm) {
    return [this, id, data = dtm.GetViewData(controls)] {
      auto* shown = controller_.GetCurrentView();
      if (shown && shown->GetId() == id) shown->Update(XmlDocument::FromText(data));
    };
  });
  RefreshChanges();
}

void COfflineEditModel::RefreshChanges() {
  AskDtm([this](const CDtmAccess& dtm) { return [this, changes = dtm.GetItem(kChanges)] { ShowChanges(changes); }; });
}

void COfflineEditModel::ShowChanges(std::u16string_view changes) {
  const auto states = XmlDocument::FromText(changes);
  controller_.GetNavigationArea().ShowStates(states);
  // 3: modified, 4: invalid, 7: both
  entered_.exist = bool(states.Select(u"//ApplicationView[@state='3' or @state='7']"));
  // State 7 counts in both queries. The states 3 and 4 in two views, or 7 in a single one, give
  // exist = true and are_valid = false, and neither OK nor Apply is enabled.
  entered_.are_valid = !states.Select(u"//ApplicationView[@state='4' or @state='7']");
  RefreshButtons();
}

COfflineEditModel::Changes COfflineEditModel::GetChanges() const {
  const auto* view = controller_.GetCurrentView();
  const bool is_typing = view && view->Has(DisplayState::kModified);
  // Invalid fields are looked for in the whole window, but typing only in the current view. If the
  // DTM has no changes and the user types a wrong value, the result is exist = true and are_valid
  // = false, so CanClose still asks.
  const bool is_valid = !controller_.Has(DisplayState::kInvalid);
  return {entered_.exist || is_typing || !is_valid, entered_.are_valid && is_valid};
}

void COfflineEditModel::RefreshButtons() {
  const auto changes = GetChanges();
  // The DTM is told from the first key on: a download does not send what is still being typed.
  if (std::exchange(told_, changes.exist) != changes.exist) dtm_.SetOfflineChanges(changes.exist);
  controller_.GetStatusArea().SetValueState(changes.are_valid ? controller_.GetState() : DisplayState::kInvalid);
  const bool can_apply = CanApply() && changes.exist && changes.are_valid;
  controller_.GetActionArea().EnableButton(kActionOk, can_apply);
  controller_.GetActionArea().EnableButton(kActionApply, can_apply);
  controller_.GetActionArea().EnableButton(kActionCancel, !is_transferring_);
  controller_.GetToolbarArea().EnableButton(kActionPrint, !is_transferring_);
}

bool COfflineEditModel::Apply() {
  // Has to come first, so that what is being typed counts in the check below and in what is
  // applied.
  controller_.EndEntry();
  if (!GetChanges().are_valid) return false;
  dtm_.ManageEditSession(EditAction::kApply);
  Rebuild();
  // Reads directly and not through RefreshChanges, because the return value needs entered_ to be
  // up to date now.
  ShowChanges(dtm_.GetItem(kChanges));
  return !entered_.exist;
}

bool COfflineEditModel::CanClose() {
  if (RefuseDuringMethod()) return false;
  if (IsEditingAllowed()) controller_.EndEntry();
  ShowChanges(dtm_.GetItem(kChanges));
  const auto changes = GetChanges();
  if (changes.exist && changes.are_valid && CanApply()) {
    const auto answer =
        Ask(u"OFFLINE_UI_CLOSE_WITH_VALID_MODIFICATIONS", MessageButtons::kYesNoCancel, MessageButton::kYes);
    // Skips the discarding below. If changes remain after applying, the window stays open.
    if (answer == MessageAnswer::kYes) return Apply();
    if (answer != MessageAnswer::kNo) return false;
  } else if (changes.exist) {
    const auto question =
        CanApply() ? u"OFFLINE_UI_CLOSE_WITH_INVALID_AND_VALID_MODIFICATIONS" : u"OFFLINEUI_CANNOT_APPLY_CLOSE_UI";
    const auto answer = Ask(question, MessageButtons::kOkCancel, MessageButton::kCancel);
    if (answer != MessageAnswer::kOk) return false;
  }
  // Reached without changes, after No to valid ones, or after OK to losing those that can't be
  // applied.
  dtm_.ManageEditSession(EditAction::kDiscard);
  return true;
}

MessageAnswer COfflineEditModel::Ask(std::u16string_view question, MessageButtons buttons,
                                     MessageButton default_button) const {
  const auto& texts = controller_.GetTexts();
  return dtm_.Ask(texts.GetTextByKey(u"OFFLINEUI_MSGBOX_TITLE"), texts.GetTextByKey(question), buttons, default_button);
}

}  // namespace dtm
