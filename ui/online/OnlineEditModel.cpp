/*
 * Keeps the view on the screen in step with the device, and brings the user's entries to it.
 * Whatever calls for new values marks it in wanted_ and ends in AskForValues, which has one
 * question on its way at a time; the answer comes back to ShowValues, which asks again if more was
 * wanted meanwhile. An answer shows what the DTM has and also starts reads from the device, whose
 * results arrive as notifications and go round the same way. Two timers run beside this: one wants
 * new readings, the other marks them as old when they stay away. A running check or an open method
 * holds rebuilding back until GoOn finds both ended.
 */
#include "ui/online/OnlineEditModel.h"

#include <algorithm>

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"
#include "platform/com/Apartment.h"

namespace dtm {

namespace {

constexpr std::size_t kMostViews = 20;
// Whatever the settings say. A reading must be renewed before it is too old to show.
constexpr Clock::milliseconds kShortestInterval(10);
// Half the age at which ExpectReadings gives up, so that another round is due before the values of
// the last one are shown as old.
constexpr Clock::milliseconds kLongestInterval = kOldestReading / 2;

}  // namespace

COnlineEditModel::~COnlineEditModel() { StopReading(); }

// Each timer has an address as its key: this for ReadAgainLater, &wanted_ for ExpectReadings. Both
// timers hold this model's pointer, so they must be withdrawn before it goes.
void COnlineEditModel::StopReading() {
  for (const void* timer : {static_cast<const void*>(this), static_cast<const void*>(&wanted_)}) {
    Apartment::Current()->Withdraw(timer);
  }
}

void COnlineEditModel::BuildUI() {
  // ToParameterId serves here as a plain parser of numbers. If the item is no number, the 5000 ms
  // of the member stay; an interval of 1 becomes 10 ms.
  if (const auto interval = ToParameterId(dtm_.GetItem(u"CyclicTimeInterval"))) {
    reading_interval_ = std::clamp(Clock::milliseconds(*interval), kShortestInterval, kLongestInterval);
  }
  ShowTree();
  ShowAreas();
  CheckDevice();  // before a view asks for its values
  FollowTransfers();
  controller_.ShowFirstView();
  controller_.EnableNavigation(!check_.IsRunning());
  ReadAgainLater();
  is_open_ = true;
}

void COnlineEditModel::FollowTransfers() {
  // The lambda asks the DTM and returns a second one, which brings the answer to check_.
  AskDtm([this](const CDtmAccess& dtm) {
    return [this, goes_on = dtm.GetItem(u"IsTransferring") == u"1"] { check_.OnTransfer(goes_on); };
  });
}

void COnlineEditModel::CheckDevice() {
  // Both items must be exactly "0" to spare the check; a missing or unknown answer leads to one.
  const bool is_known = dtm_.GetItem(u"IsIdentityCheckNeeded") == u"0";
  if (is_known && dtm_.GetItem(u"IsConsistencyUploadNeeded") == u"0") return;
  // Comes before the request, so that the check is already awaited when the first notification
  // about it arrives.
  check_.Await();
  if (!dtm_.ManageEditSession(EditAction::kCheckDevice)) {
    OnNotification(NotificationCode::kConsistencyEnded, u"error");  // too much waits for the device
  }
}

// Some reasons to stay are not for the user alone: a sensor that is being calibrated does not watch for gas.
bool COnlineEditModel::CanClose() {
  // An open method is asked first: while it must stay, the user's entry is not ended.
  if (method_.CanClose()) return EndEntry();
  const auto& texts = controller_.GetTexts();
  TellLater(texts.GetTextByKey(u"ONLINEUI_MSGBOX_TITLE"), texts.GetTextByKey(u"ONLINEUI_CANNOT_CLOSE_UI"));
  return false;
}

bool COnlineEditModel::EndEntry() {
  // Holds during this one call, in which OnEntry may be handed what the user had begun to type. It
  // must be false again afterwards, or later entries would be refused as interrupted.
  is_user_away_ = !controller_.GetFocus().IsHere();
  const auto lost = controller_.EndEntry();
  is_user_away_ = false;
  if (lost.empty()) return true;
  const auto& texts = controller_.GetTexts();
  TellLater(texts.GetTextByKey(u"ONLINEUI_MSGBOX_TITLE"), texts.GetTextByKey(u"ONLINEUI_ENTRY_REFUSED") + u"\n" + lost);
  return false;
}

void COnlineEditModel::PrepareToRelease() {
  // The timers stop first, or one of them could ask for new reads after the others were cancelled.
  StopReading();
  dtm_.CancelReads();
  dtm_.ManageEditSession(EditAction::kEnd, u"CancelConsistencyUpload");
}

// Runs when the window is built and again when the DTM's language changes, so each step must bear
// being repeated.
void COnlineEditModel::ShowAreas() {
  const auto& texts = controller_.GetTexts();
  controller_.GetStatusArea().SetDataSource(HasDataSetLock() ? DataSource::kDevice : DataSource::kDeviceLocked);
  controller_.GetStatusArea().SetDirectMode(true);
  controller_.GetActionArea().SetButton(kActionClose, texts.GetTextByKey(u"BUTTON_LABEL_CLOSE"));
  ShowTreeButton();
  controller_.GetToolbarArea().SetButton(kActionPrint, Icon::kPrint, texts.GetTextByKey(u"TOOLBAR_PRINT_UI"));
  ShowDevice();
}

void COnlineEditModel::ShowTreeButton() {
  const auto text = controller_.GetTexts().GetTextByKey(u"TOOLBAR_SHOW_NAV_TREE");
  controller_.GetToolbarArea().SetSwitch(kActionShowTree, Icon::kTree, text, controller_.IsNavigationAreaShown());
}

// Returns the reason for a refusal, or an empty text when the entry was taken or has no parameter
// behind it. A method's page comes first, because its fields are not checked against the device's
// rules.
std::u16string COnlineEditModel::OnEntry(const Entry& entry) {
  if (method_.IsOnPage(entry)) return method_.SetValue(entry), std::u16string();
  const auto id = ToParameterId(entry.tag);
  if (!id) return {};
  // While the device is gone, an entry that was begun may still be sent.
  const bool may_change = !entry.is_locked && CEditModelBase::IsEditingAllowed();
  // The test names the base class on purpose: the override also wants is_online_, and would refuse
  // the entry that was begun before the link broke.
  if (!may_change) return controller_.GetTexts().GetTextByKey(u"UISERVICE_READ_ONLY");
  // The user may have typed the 3 of 35 when something interrupted him.
  if (is_user_away_) return controller_.GetTexts().GetTextByKey(u"ONLINEUI_ENTRY_INTERRUPTED");
  // Goes to the data set as an ApplyData element with the id and the new text, and causes no write
  // to the device.
  if (entry.is_data_set_value) {
    XmlDocument document;
    auto change = document.AddElement(u"ApplyData");
    change.SetAttribute(u"parameterId", CConversions::ToString(*id));
    change.SetAttribute(u"newValue", entry.value);
    dtm_.ManageEditSession(EditAction::kApplyToDataSet, document.Xml());
    return {};
  }
  if (auto refusal = dtm_.EnterForDevice(*id, entry); !refusal.empty()) {
    controller_.Handle([this] { RefreshView(); });  // the reason for the refusal may be another unit
    return refusal;
  }
  // WriteToDevice is given the id alone, so the value must have been entered with EnterForDevice
  // before.
  return dtm_.WriteToDevice(*id) ? std::u16string() : controller_.GetTexts().GetTextByKey(u"ENTRY_WITHOUT_CONNECTION");
}

void COnlineEditModel::AfterEntry(const Entry& entry) {
  if (entry.state != Entry::State::kSent || method_.IsOnPage(entry) || !ToParameterId(entry.tag)) return;
  if (!entry.is_data_set_value) {
    // The tag is copied, since the posted call may run when the entry is gone.
    dtm_.Post([tag = entry.tag](const CDtmAccess& dtm) { dtm.ManageEditSession(EditAction::kAfterEdit, tag); });
  }
  // An answer on its way was asked for before this entry and could put the former value back.
  // ShowValues drops it, and RefreshView has already left the wish for a new one in wanted_. If no
  // answer is on its way, AskForValues clears the mark at once.
  is_outdated_ = true;
  RefreshView();
}

void COnlineEditModel::OnConfirmed(const Entry& entry) {
  const auto id = ToParameterId(entry.tag);
  if (id && !method_.IsOnPage(entry) && !entry.is_data_set_value) dtm_.ConfirmForDevice(*id, entry);
}

void COnlineEditModel::OnAction(const UIAction& action) {
  switch (action.id) {
    case kActionClose:
      return dtm_.RequestClose();
    case kActionShowTree:
      controller_.ShowNavigationArea(!controller_.IsNavigationAreaShown());
      return ShowTreeButton();  // the view may have another button for the tree
    case kActionPrint:
      // The button takes no focus from the field, so the typed text would otherwise be missing
      // from the print.
      controller_.EndEntry();
      return dtm_.RequestPrint();
    default:
      // While a method is open, the buttons without a case of their own belong to it. Otherwise
      // their text names the method to start, except for the refresh button, which goes straight
      // to GoOn.
      if (method_.IsOpen()) return method_.Press(action.text);
      if (action.id != kActionRefresh) method_.Start(action.text);
      return GoOn();
  }
}

void COnlineEditModel::OnViewStateChanged() {
  controller_.GetStatusArea().SetValueState(controller_.GetState());
  method_.RefreshButtons();
}

void COnlineEditModel::OnViewMissing(std::uint32_t view_id) {
  visited_view_ = 0;  // the user has left the last one, also when he comes back before this one has a layout
  CEditModelBase::OnViewMissing(view_id);
}

// Is called for a new visit and also when the same view gets its layout again. Only a visit
// forgets what was told and announces the edit.
void COnlineEditModel::OnViewShown(std::uint32_t view_id) {
  LimitViews(kMostViews);
  ShowTreeButton();  // a new layout may hide the tree
  dtm_.CancelReads();
  // Going from view 5 to view 7 is a visit; when 7 is shown once more after a reload, the former
  // id is 7 too and it is none.
  const bool is_visit = std::exchange(visited_view_, view_id) != view_id;
  auto* view = controller_.GetCurrentView();
  if (is_visit) {
    told_.clear();
    view->ShowAsOld();  // until the DTM tells its values anew
  }
  // The answer on its way may belong to the view that was left.
  is_outdated_ = true;
  view->RefreshEditState();
  RefreshView();
  // Once for each visit: the actions before an edit may themselves change what the view shows.
  if (!is_visit) return;
  dtm_.Post([controls = view->GetListOfControls()](const CDtmAccess& dtm) {
    dtm.ManageEditSession(EditAction::kBeforeEdits, controls);
  });
}

void COnlineEditModel::OnNotification(NotificationCode code, std::u16string_view text) {
  switch (code) {
    case NotificationCode::kDtmInfo:
      return OnState(XmlDocument::FromText(text).Root());
    case NotificationCode::kValueRead:
    case NotificationCode::kAttributeChanged:
      // The text is the parameter's id in decimal digits. The set joins repeated notices for one
      // value into one question while an answer is awaited.
      wanted_.values.insert(CConversions::ToULong(text, 10));
      return AskForValues();
    case NotificationCode::kLayoutChanged:
      // The wish is kept in a flag, because a check or a method may hold it back; the GoOn after
      // their end carries it out.
      must_reload_ = true;
      return GoOn();
    case NotificationCode::kValueChanged:
      must_rebuild_ = true;
      return GoOn();
    case NotificationCode::kMethodPage:
    case NotificationCode::kEditActionRunning:
      method_.ShowPage(XmlDocument::FromText(text));
      return GoOn();
    case NotificationCode::kMethodEnded:
    case NotificationCode::kEditActionEnded:
      method_.Close();
      return GoOn();
    case NotificationCode::kIdentityCheckStarted:
    case NotificationCode::kIdentityCheckEnded:
    case NotificationCode::kConsistencyStarted:
    case NotificationCode::kConsistencyProgress:
    case NotificationCode::kConsistencyEnded:
      // check_ must hear of it first: the edit state and GoOn both depend on whether it still
      // runs.
      check_.OnNotification(code, text);
      controller_.RefreshEditState();
      return GoOn();
    case NotificationCode::kDownloadAccepted:
    case NotificationCode::kUploadAccepted:
      return FollowTransfers();
    case NotificationCode::kDownloadEnded:
    case NotificationCode::kUploadEnded:
      FollowTransfers();  // the next one may wait already
      return RefreshView();
    default:
      break;
  }
}

// Takes each attribute by itself. One that is absent leaves what was known before as it is.
void COnlineEditModel::OnState(const XmlNode& info) {
  ShowState(info);
  if (const auto state = info.Attribute(u"state")) {
    const bool was_online = std::exchange(is_online_, state == u"Online");
    // Coming back counts like opening the view: its fields are locked again until the device has
    // told their values.
    if (is_online_ && !was_online) told_.clear();
    const bool is_lost = info.Attribute(u"isDeviceLost") == u"1";
    // A first report that is not online is no loss, unless the DTM says so itself: the link may
    // just not be up yet.
    if (was_online || is_online_ || is_lost) check_.SetLost(!is_online_);
    controller_.RefreshEditState();
    RefreshView();
  }
  if (const auto is_running = info.Attribute(u"isMethodRunning")) {
    // A method with a page in this window is no hindrance from outside, so it does not hold the
    // check up.
    check_.SetHeldUp(is_running == u"1" && !method_.IsOpen());
  }
  if (info.Attribute(u"languageChanged") == u"1") {
    ShowAreas();
    must_rebuild_ = true;
    GoOn();
  }
}

void COnlineEditModel::GoOn() {
  const bool is_free = !method_.IsOpen() && !check_.IsRunning();
  controller_.EnableNavigation(is_free);
  if (!is_free) return;
  // Both flags are taken, and rebuilding wins. A reload that was wanted as well is then dropped.
  const bool must_reload = std::exchange(must_reload_, false);
  if (std::exchange(must_rebuild_, false)) return Rebuild();
  must_reload ? ReloadView() : RefreshView();
}

// Changes the answer before the view gets it. A value that is in the view but not in told_ gets
// enabled='0'. The answer for a whole view adds nothing to told_, so its fields open one by one as
// kValueRead brings them.
void COnlineEditModel::LockUntilRead(const XmlNode& data) {
  const auto ids = GetDeviceValues(DisplayState::kNormal);
  for (auto element : data.SelectAll(u"//ControlData[@handling='ParameterHandlingBoth' and not(ChoiceCollection)]")) {
    const auto id = ReadId(element, u"parameterID");
    if (!told_.contains(id) && std::ranges::count(ids, id) > 0) element.SetAttribute(u"enabled", u"0");
  }
}

void COnlineEditModel::RefreshView() {
  wanted_.view = true;
  AskForValues();
}

std::vector<std::uint32_t> COnlineEditModel::GetDeviceValues(DisplayState least) const {
  std::vector<std::uint32_t> ids;
  const auto* view = controller_.GetCurrentView();
  if (!view) return ids;
  for (const auto& control : view->GetControls()) {
    const auto id = ToParameterId(control->GetSettings().tag);
    if (id && !control->GetSettings().is_data_set_value && control->GetState() >= least) ids.push_back(*id);
  }
  return ids;
}

void COnlineEditModel::AskForValues() {
  const auto* view = controller_.GetCurrentView();
  // Nothing is lost by returning here: wanted_ keeps the wishes until ShowValues or the next shown
  // view asks again.
  if (!view || is_asking_) return;
  auto wanted = std::exchange(wanted_, {});
  // The values to repeat are found in the answer for a whole view, so without them that answer
  // must come first.
  if (wanted.readings && refreshing_.empty()) wanted.view = true;
  std::vector<std::uint32_t> read;
  if (wanted.view) {
    read = GetDeviceValues(DisplayState::kNormal);
  } else if (wanted.readings) {
    wanted.values.insert(refreshing_.begin(), refreshing_.end());
    // Values that the device did not tell are asked for again, until it tells them.
    read = GetDeviceValues(is_online_ ? DisplayState::kNotAvailable : DisplayState::kNormal);
    // The repeated values go to the front, before those that are merely tried again.
    read.insert(read.begin(), refreshing_.begin(), refreshing_.end());
  }
  is_asking_ = true;
  is_outdated_ = false;
  const auto ask = [=, this, controls = view->GetListOfControls()](const CDtmAccess& dtm) -> Answer {
    std::vector<std::u16string> data;
    try {
      // The view's data hold the single values too, so these need no question of their own.
      if (wanted.view) {
        data.push_back(dtm.GetViewData(controls));
      } else {
        for (const auto id : wanted.values) data.push_back(dtm.GetParameter(id));
      }
      for (const auto id : read) dtm.ReadFromDevice(id);
    } catch (...) {
      LogCaught(HERE);
      // The question has failed, but is_asking_ must fall, or no later one would be sent. The next
      // tick of ReadAgainLater tries again.
      return [this] {
        is_asking_ = false;
        ShowAsOld();
      };
    }
    return [this, wanted, data] { ShowValues(wanted, data); };
  };
  AskDtm(ask, true);
}

void COnlineEditModel::ShowValues(const Wanted& told, const std::vector<std::u16string>& data) {
  is_asking_ = false;
  auto* view = controller_.GetCurrentView();
  if (view && !is_outdated_) {
    for (const auto& text : data) {
      const auto document = XmlDocument::FromText(text);
      if (told.view) {
        FindRefreshing(document);
      } else if (document.Root().Attribute(u"available") != u"0") {
        told_.insert(ReadId(document.Root(), u"parameterID"));
      }
      LockUntilRead(document);
      view->Update(document);
    }
    // Answers for single values do not put the deadline off, since they say nothing about the
    // readings.
    if (told.view || told.readings) ExpectReadings();
  }
  // Makes up for a dropped answer too: the two places that set is_outdated_ call RefreshView right
  // after it.
  if (wanted_.view || wanted_.readings || !wanted_.values.empty()) AskForValues();
}

void COnlineEditModel::FindRefreshing(const XmlNode& data) {
  refreshing_.clear();
  for (const auto& id : data.SelectAll(u"//*[@refreshing='1']/@parameterID")) {
    if (const auto parameter = ToParameterId(id.Text())) refreshing_.push_back(*parameter);
  }
  // In a view where nothing moves, the reading of one value tells when the device is gone.
  if (const auto ids = GetDeviceValues(DisplayState::kNormal); refreshing_.empty() && !ids.empty()) {
    refreshing_.push_back(ids.front());
  }
}

void COnlineEditModel::ReadAgainLater() {
  const auto read_again = [this] {
    // The next tick is set before anything is asked, so that the chain goes on if the asking
    // fails.
    ReadAgainLater();
    wanted_.readings = true;
    controller_.Handle([this] { AskForValues(); });
  };
  Apartment::Current()->Post(read_again, reading_interval_, this);
}

void COnlineEditModel::ExpectReadings() {
  // There is one deadline at a time; each new answer replaces the former one.
  Apartment::Current()->Withdraw(&wanted_);
  const auto give_up = [this] { controller_.Handle([this] { ShowAsOld(); }); };
  Apartment::Current()->Post(give_up, kOldestReading, &wanted_);
}

void COnlineEditModel::ShowAsOld() {
  // Asks for nothing by itself, but makes the next question bring the whole view and not the
  // readings alone.
  wanted_.view = true;
  if (auto* view = controller_.GetCurrentView()) view->ShowAsOld();
}

}  // namespace dtm
