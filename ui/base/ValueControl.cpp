/*
 * Joins a field to its label, state icon, unit and note, and carries an entry from the first key
 * to its end. `Update` takes what is told about the value, while what the user types lives in an
 * `Entry` that the controller keeps under the view and the tag. `OnTyped` begins an entry,
 * `EndEntry` or Return sends it through `SetValue`, and `PutBack` drops it. `RefreshState` brings
 * lock, icon and note in line with both sources, so it follows changes to either. `SetField` must
 * run before the methods that use `field_`.
 */
#include "ui/base/ValueControl.h"

#include <QKeyEvent>
#include <QLabel>
#include <QToolTip>
#include <algorithm>

#include "gui/Look.h"
#include "gui/Text.h"
#include "platform/com/Apartment.h"
#include "ui/base/FieldLabel.h"
#include "ui/base/FieldNote.h"

namespace dtm {

namespace {

constexpr int kIconSize = 16;
constexpr int kGap = 10;
constexpr int kIconTop = 4;

}  // namespace

// What all fields do alike: Return ends an entry, and Escape gives it up, also where the frame has a shortcut on that
// key. A user who scrolls through a view changes no value that passes under the mouse.
class CValueControl::FieldEvents : public QObject {
 public:
  // The field is the parent and deletes this filter with itself.
  FieldEvents(QWidget* field, CValueControl& control) : QObject(field), control_(control) {}

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::Wheel) {
      // An ignored wheel event goes on to the parent, so the view can scroll, while returning true
      // keeps it from the field.
      event->ignore();
      return true;
    }
    // A frame that changes its style sheet gives all fields back the colours that they had at first.
    if (event->type() == QEvent::StyleChange) {
      // Queued, so that the colours are set after the field has handled the style change, which
      // still reaches it below.
      QMetaObject::invokeMethod(
          this, [this] { control_.RefreshEditState(); }, Qt::QueuedConnection);
    }
    const bool is_press = event->type() == QEvent::KeyPress;
    if (!is_press && event->type() != QEvent::ShortcutOverride) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    // Without an entry in the field, Return is left to the window.
    const bool ends = (key == Qt::Key_Return || key == Qt::Key_Enter) && control_.IsEdited();
    const bool gives_up = key == Qt::Key_Escape && control_.CanGiveUp();
    if (!ends && !gives_up) return false;
    event->accept();
    // Accepting the `ShortcutOverride` makes Qt deliver the key as a press instead of firing the
    // shortcut. Acting on the press alone keeps an entry from being sent twice.
    if (is_press) ends ? control_.Send() : control_.PutBack();
    return true;
  }

  CValueControl& control_;
};

CValueControl::CValueControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)),
      validator_(settings_.element),
      label_(MakeFieldLabel(settings_, GetWidget())),
      icon_(new QLabel(GetWidget())),
      unit_(MakeLabel(settings_.unit, GetWidget())) {
  icon_->setGeometry(settings_.label_width, settings_.top + kIconTop, kIconSize, kIconSize);
}

// A pause that is still running holds `this` and must not fire after the control is gone.
CValueControl::~CValueControl() { Apartment::Current()->Withdraw(this); }

// A size from the layout outranks the one passed in, except that a field that fits its text keeps
// its own width. A `unit_width` of 0 means that no unit shows. `FitSize` needs the geometry and
// the unit's minimum width, so both are set before it.
void CValueControl::SetField(QWidget* field, int width, int height, int unit_width) {
  if (settings_.width > 0 && !settings_.fits_text) width = settings_.width;
  if (settings_.height > 0) height = settings_.height;
  field_ = field;
  field->setParent(GetWidget());
  field->installEventFilter(new FieldEvents(field, *this));
  field->setGeometry(settings_.label_width + kIconSize + kGap, settings_.top, width, height);
  note_ = std::make_unique<CFieldNote>(field, view_.GetArea());
  unit_->setMinimumWidth(unit_width);
  FitSize();
  NameField(field, label_, unit_);
  RefreshEditState();
}

void CValueControl::FitSize() {
  FitLabel(label_);
  const auto field = field_->geometry();
  // "mg/m" is no unit.
  const int unit_width = unit_->minimumWidth() > 0 ? unit_->sizeHint().width() : 0;
  unit_->setGeometry(field.x() + field.width() + kGap, field.y(), unit_width, field.height());
  GetWidget()->resize(unit_->x() + unit_->width(), settings_.top + std::max(label_->height(), field.height()));
}

// The order matters: an entry is interrupted or settled before the new value shows, and the
// members that `Judge` reads are set before the state is refreshed at the end.
void CValueControl::Update(const XmlNode& data) {
  data_ = data;
  validator_ = CValidator(data);
  is_available_ = data.Attribute(u"available") != u"0";
  // Stays true once a value was there, which keeps the field open while the device is read again.
  was_available_ = was_available_ || (is_available_ && data.Attribute(u"value"));
  // While the value is missing, the last known device stays, for the same reason as the unit
  // below.
  if (is_available_ || device_.empty()) device_ = data.Attribute(u"device").value_or(u"");
  const bool is_visible = ReadFlag(data, u"visible", true);
  if (!is_visible) InterruptEntry();  // before the control loses the focus
  RefreshEntry(data.Attribute(u"modified") == u"1", is_visible && is_available_);
  is_refreshing_ = data.Attribute(u"refreshing") == u"1";
  is_reading_ = is_refreshing_ && data.Attribute(u"lasting") != u"1";
  error_ = data.Attribute(u"semanticError");
  if (!error_) error_ = data.Attribute(u"inconsistentFlag");
  is_enabled_ = ReadEnabled(data);
  if (const auto label = data.Attribute(u"label")) SetLabelText(label_, *label);
  // The last unit stays while the device tells it anew: an entry is meant in the unit that its user sees.
  const auto unit = data.Attribute(u"unit");
  if (unit && (is_available_ || !unit->empty())) unit_->setText(ToQt(*unit));
  if (const auto tooltip = data.Attribute(u"tooltip")) SetTip(label_, ToQt(*tooltip));
  GetWidget()->setVisible(is_visible);
  ShowValue(data);
  FitSize();
  NameField(field_, label_, unit_);
  // During an entry the state alone is refreshed, so that the told value does not overwrite what
  // the user types.
  IsEntering() ? RefreshState() : ShowToldAgain();
}

// The control's own range comes first; the controller is asked about a text that passes it. Until
// data arrives, the layout's element stands in.
std::u16string CValueControl::Validate(std::u16string_view value) const {
  auto error = validator_.FindError(value, GetController().GetTexts());
  return error.empty() ? GetController().Validate(data_ ? data_ : settings_.element, value) : error;
}

void CValueControl::ShowToldAgain() {
  const auto entry = FindEntry();
  if (entry && entry->IsInField()) entry->state = Entry::State::kGivenUp;
  ShowTold();
  RefreshState();
}

// A sent entry ends once the value is no longer told as modified. One that was given up ends when
// the flag rises from unmodified to modified, since another change has then replaced it.
void CValueControl::RefreshEntry(bool is_modified, bool shows_reason) {
  const bool is_another = is_modified && !is_modified_;
  is_modified_ = is_modified;
  const auto entry = FindEntry();
  if (!entry) return;
  // Only the view on the screen is updated. There a refusal shows, unless the value is missing too.
  if (shows_reason) entry->is_reason_known = true;
  const bool is_written = entry->state == Entry::State::kSent && !is_modified;
  if (is_written || (entry->state == Entry::State::kGivenUp && is_another)) ForgetEntry();
}

// Goes through `Update`, so a missing value follows the same path as one that is told to be
// unavailable.
void CValueControl::ShowAsOld() {
  if (!data_) data_ = XmlDocument::FromText(u"<ControlData value=''/>").Root();  // nobody has told a value yet
  data_.SetAttribute(u"available", u"0");
  for (const auto* told : {u"semanticError", u"remark"}) data_.RemoveAttribute(told);
  Update(data_);
}

void CValueControl::RefreshEditState() {
  // The user may finish an entry that he has begun, also while the device is read again.
  is_editable_ = IsEdited() || (settings_.is_enabled && is_enabled_ && (IsPresent() || was_available_) &&
                                !is_typed_too_early_ && GetController().IsEditingAllowed());
  SetEditable(is_editable_);
}

bool CValueControl::OpensSoon() const {
  return GetController().MayEverEdit() && settings_.is_enabled &&
         data_.Attribute(u"handling") != u"ParameterHandlingRead";
}

std::u16string_view CValueControl::GetLockReason() const {
  return OpensSoon() ? u"FIELD_LOCKED_NOW" : u"UISERVICE_READ_ONLY";
}

// `OnTyped` makes sure that there is an entry to hold the reason. `Lose` marks the reason as
// unknown, so the flag is set after it.
void CValueControl::OnPickedInVain() {
  OnTyped();
  const auto entry = FindEntry();
  Lose(*entry, GetLockReason());
  entry->is_reason_known = !OpensSoon();  // he can't make up for it, so nothing keeps him in the window
  ShowTold();
  RefreshState();
}

void CValueControl::OnTypedInVain() {
  const auto text = GetController().GetTexts().GetTextByKey(GetLockReason());
  QToolTip::showText(field_->mapToGlobal(field_->rect().bottomLeft()), ToQt(text), field_);
  // Set before `ShowToldAgain`, whose refresh of the edit state takes the pause into account.
  WaitForPause();
  ShowToldAgain();
}

void CValueControl::OnUserBack() {
  if (is_typed_too_early_) WaitForPause();
}

// Keeps the field locked until the user has paused, so that it does not open in the middle of his
// typing. A new call replaces the running pause: calls at 0 and 2 seconds open the field at 5
// seconds at the earliest.
void CValueControl::WaitForPause() {
  constexpr auto kPause = std::chrono::seconds(3);  // for a user who looks for each key
  is_typed_too_early_ = true;
  const auto go_on = [this] {
    const auto* window = field_->window();
    // The field still has the focus within a window that is not active, so the pause starts again.
    if (window->focusWidget() == field_ && !window->isActiveWindow()) return WaitForPause();  // he may go on typing
    is_typed_too_early_ = false;
    RefreshEditState();
  };
  Apartment::Current()->Withdraw(this);
  Apartment::Current()->Post(go_on, kPause, this);
}

// Carries the rectangle of field and unit up through the parents, translated into the coordinates
// of each, and fails where one of them cuts it off. The window itself is not checked, nor does the
// label count.
bool CValueControl::ShowsWhole() const {
  auto part = field_->geometry() | unit_->geometry();
  for (const auto* widget = GetWidget(); !widget->isWindow(); widget = widget->parentWidget()) {
    if (!widget->rect().contains(part)) return false;
    part.translate(widget->pos());
  }
  return true;
}

void CValueControl::SetFieldLook(QWidget* field) const { dtm::SetFieldLook(field, is_editable_, IsPresent()); }

// Controls with the same tag in a view share an entry. While it is still in a field, it belongs to
// the control that holds it, and the others find none.
std::shared_ptr<Entry> CValueControl::FindEntry() const {
  auto entry = GetController().GetEntries().Find(view_.GetId(), settings_.tag);
  const bool is_elsewhere = entry && entry->state <= Entry::State::kBegun && entry->control != this;
  return is_elsewhere ? nullptr : entry;
}

void CValueControl::ForgetEntry() { GetController().GetEntries().End(view_.GetId(), settings_.tag); }

bool CValueControl::IsEdited() const {
  const auto entry = FindEntry();
  return entry && entry->IsInField();
}

// Records the device, unit and lock that the user sees now, so later updates don't change what his
// entry was meant for.
void CValueControl::BeginEntry(std::u16string replaced) {
  GetController().GetEntries().Begin({.view_id = view_.GetId(),
                                      .tag = settings_.tag,
                                      .control = this,
                                      .label = GetLabelText(label_),
                                      .is_data_set_value = settings_.is_data_set_value,
                                      .is_locked = !is_editable_,
                                      .device = device_,
                                      .unit = FromQt(unit_->text()),
                                      .replaced = std::move(replaced)});
}

void CValueControl::OnTyped() {
  if (!FindEntry()) BeginEntry();
  // Fetched before the state goes back to `kBegun`, because `FindEntry` hides a begun entry of
  // another control. This also takes up again an entry that was sent or refused.
  const auto entry = FindEntry();
  entry->state = Entry::State::kBegun;
  entry->control = this;
  entry->typed = GetTyped();
  entry->reason.clear();
  RefreshState();
  view_.OnStateChanged();  // the window names this entry no more
}

bool CValueControl::IsChanged() const {
  const auto entry = FindEntry();
  return entry && GetContent() != entry->replaced;
}

// The entry must go first, since the refresh would otherwise still judge by it.
void CValueControl::PutBack() {
  ForgetEntry();
  ShowTold();
  RefreshState();
}

void CValueControl::Confirm() {
  if (!FindEntry()) BeginEntry();
  const auto entry = FindEntry();
  entry->value = GetValue();
  GetController().Confirm(*entry);
  PutBack();
}

bool CValueControl::CanGiveUp() const {
  const auto entry = FindEntry();
  return entry && (entry->IsInField() || !entry->reason.empty());
}

// A changed text is sent. If the user typed 7 over 5 and then 5 again, the value is confirmed
// instead, and a field that he merely entered is put back. An open list postpones these last two.
void CValueControl::EndEntry() {
  const auto entry = FindEntry();
  if (!entry || entry->state > Entry::State::kBegun) return;
  const bool has_typed = entry->state == Entry::State::kBegun;
  if (has_typed && IsChanged()) return Send();
  if (!HasOpenList()) has_typed ? Confirm() : PutBack();
}

void CValueControl::InterruptEntry() {
  const auto entry = FindEntry();
  if (entry && entry->state == Entry::State::kBegun) Lose(*entry, u"ONLINEUI_ENTRY_INTERRUPTED");
}

// The reason counts as unknown until `RefreshEntry` finds that it could be seen on the screen.
void CValueControl::Lose(Entry& entry, std::u16string_view reason) const {
  entry.state = Entry::State::kGivenUp;
  entry.reason = GetController().GetTexts().GetTextByKey(reason);
  entry.is_reason_known = false;
}

// `EndEntry` may bring a new refusal, which is kept. A reason that the user already knows goes
// away with its entry.
void CValueControl::OnViewLeft() {
  EndEntry();
  const auto entry = FindEntry();
  // When an entry was refused because the user left, he reads the reason when he comes back.
  if (entry && entry->is_reason_known && CanGiveUp()) PutBack();
}

// Returns whether the controller has marked the entry as sent. The value is stored before
// `FindError` runs, and the reason before `Send`, which gets the entry with its verdict.
bool CValueControl::SetValue(std::u16string value, std::u16string typed) {
  if (!FindEntry()) BeginEntry();
  const auto entry = FindEntry();
  // The last complaint was about the value that this one replaces.
  error_.reset();
  entry->is_locked = entry->is_locked && !is_editable_;  // the device may have come back
  entry->state = Entry::State::kBegun;
  entry->control = this;
  entry->typed = std::move(typed);
  entry->value = std::move(value);
  entry->reason = FindError();
  GetController().Send(*entry);
  RefreshState();
  return entry->state == Entry::State::kSent;
}

// A field that the user merely entered counts too if its text is in error and it has the focus,
// even when its window is not the active one.
bool CValueControl::IsEntering() const {
  if (HasOpenList()) return true;
  const auto entry = FindEntry();
  if (!entry || !entry->IsInField()) return false;
  const bool is_user_here = field_->isVisible() && field_->window()->focusWidget() == field_;
  return entry->state == Entry::State::kBegun || (is_user_here && !FindError().empty());
}

// The first match wins: a missing value outranks an invalid one, then come modified, data set and
// refreshing. Told errors are passed over during an entry, because they concern the old value.
// Reasons for a refusal show even where the settings ask for no explanation.
CValueControl::Shown CValueControl::Judge() const {
  const auto explain = [this](DisplayState state, UIText text) {
    return Shown{state, settings_.explains_state ? GetController().GetTexts().GetText(text) : std::u16string()};
  };
  const auto entry = FindEntry();
  const bool is_lost = entry && !entry->reason.empty();
  if (!is_available_ && is_lost) return {DisplayState::kNotAvailable, entry->Explain()};
  if (!is_available_ && error_ && !IsEdited()) return {DisplayState::kNotAvailable, *error_};
  if (!is_available_) return explain(DisplayState::kNotAvailable, UIText::kValueNotAvailable);
  if (auto error = FindError(); !error.empty()) return {DisplayState::kInvalid, std::move(error)};
  if (is_lost) return {DisplayState::kInvalid, entry->Explain()};
  if (error_ && !IsEdited()) return {DisplayState::kInvalid, *error_};
  if (is_modified_ || IsEdited()) return explain(DisplayState::kModified, UIText::kValueModified);
  if (settings_.is_data_set_value) return explain(DisplayState::kDataSetValue, UIText::kDataSetValue);
  if (is_refreshing_) return explain(DisplayState::kRefreshing, UIText::kValueRefreshing);
  return {DisplayState::kNormal, {}};
}

// While the user is still entering, the note keeps the told remark; the reason for a refusal
// replaces it afterwards.
void CValueControl::ShowReason(const Shown& shown) {
  const auto entry = FindEntry();
  const bool is_entering = entry && entry->state <= Entry::State::kBegun;
  const bool is_refused = (entry && !entry->reason.empty()) || (is_editable_ && shown.state == DisplayState::kInvalid);
  const auto remark = data_ ? data_.Attribute(u"remark") : std::nullopt;
  note_->Show(is_refused && !is_entering ? shown.tooltip : remark.value_or(u""));
}

void CValueControl::RefreshState() {
  // Comes first, because `ShowReason` reads `is_editable_`.
  RefreshEditState();
  const auto shown = Judge();
  icon_->setPixmap(GetIcon(GetStateIcon(shown.state)));
  SetTip(icon_, ToQt(shown.tooltip));
  ShowReason(shown);
  // `std::exchange` stores the new state and gives back the old one, so the view hears of real
  // changes alone.
  if (std::exchange(state_, shown.state) != shown.state) view_.OnStateChanged();
}

}  // namespace dtm
