#include "ui/base/ValueControl.h"

#include <QKeyEvent>
#include <QLabel>
#include <algorithm>

#include "gui/Look.h"
#include "gui/Text.h"
#include "platform/com/Apartment.h"
#include "ui/base/FieldLabel.h"

namespace dtm {

namespace {

constexpr int kIconSize = 16;
constexpr int kGap = 10;
constexpr int kIconTop = 4;

}  // namespace

// What all fields do alike: Return ends an entry, and Escape gives it up. Who scrolls through a view changes no value
// that passes under the mouse.
class CValueControl::FieldEvents : public QObject {
 public:
  FieldEvents(QWidget* field, CValueControl& control) : QObject(field), control_(control) {}

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::Wheel) {
      event->ignore();
      return true;
    }
    if (event->type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key == Qt::Key_Escape) return control_.GiveUp();
    const bool is_end = (key == Qt::Key_Return || key == Qt::Key_Enter) && control_.IsEdited();
    if (is_end) control_.Send();
    return is_end;
  }

  CValueControl& control_;
};

CValueControl::CValueControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)),
      label_(MakeFieldLabel(settings_, GetWidget())),
      icon_(new QLabel(GetWidget())),
      unit_(new QLabel(ToQt(settings_.unit), GetWidget())) {
  icon_->setGeometry(settings_.label_width, settings_.top + kIconTop, kIconSize, kIconSize);
}

CValueControl::~CValueControl() { Apartment::Current()->Withdraw(this); }

void CValueControl::SetField(QWidget* field, int width, int height, int unit_width) {
  if (settings_.width > 0) width = settings_.width;
  if (settings_.height > 0) height = settings_.height;
  field_ = field;
  field->setParent(GetWidget());
  field->installEventFilter(new FieldEvents(field, *this));
  field->setGeometry(settings_.label_width + kIconSize + kGap, settings_.top, width, height);
  unit_->setMinimumWidth(unit_width);
  FitSize();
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

void CValueControl::Update(const XmlNode& data) {
  data_ = data;
  is_available_ = data.Attribute(u"available") != u"0";
  was_available_ = was_available_ || (is_available_ && data.Attribute(u"value"));
  is_modified_ = data.Attribute(u"modified") == u"1";
  is_refreshing_ = data.Attribute(u"refreshing") == u"1";
  error_ = data.Attribute(u"semanticError");
  if (!error_) error_ = data.Attribute(u"inconsistentFlag");
  // The view on the screen is the one that is updated. There a refusal shows, unless the value is missing too.
  if (is_available_) OnRefusalSeen();
  if (is_modified_) refusal_.clear();  // an entry stands
  is_enabled_ = ReadEnabled(data);
  if (const auto label = data.Attribute(u"label")) label_->setText(ToQt(*label));
  if (const auto unit = data.Attribute(u"unit")) unit_->setText(ToQt(*unit));
  if (const auto tooltip = data.Attribute(u"tooltip")) label_->setToolTip(ToQt(*tooltip));
  GetWidget()->setVisible(ReadFlag(data, u"visible", true));
  ShowValue(data);
  FitSize();
  RefreshState();
}

void CValueControl::ShowAsOld() {
  if (!data_) return;
  data_.SetAttribute(u"available", u"0");
  Update(data_);
}

void CValueControl::RefreshEditState() {
  // Who began an entry may finish it, also while the device is read again.
  is_editable_ = IsEdited() || (settings_.is_enabled && is_enabled_ && IsKnown() && !is_typed_too_early_ &&
                                GetController().IsEditingAllowed());
  SetEditable(is_editable_);
}

void CValueControl::WaitForPause() {
  constexpr auto kPause = std::chrono::seconds(3);  // for who looks for each key
  is_typed_too_early_ = true;
  const auto go_on = [this] {
    is_typed_too_early_ = false;
    RefreshEditState();
  };
  Apartment::Current()->Withdraw(this);
  Apartment::Current()->Post(go_on, kPause, this);
}

bool CValueControl::GiveUp() {
  if (!IsEdited() && refusal_.empty()) return false;
  ShowTold();
  OnTyped();
  return true;
}

void CValueControl::OnViewLeft() {
  EndEntry();
  // What was refused because he left is for him to read when he comes back.
  if (!is_refusal_seen_) return;
  refusal_.clear();
  RefreshState();
}

void CValueControl::SetFieldLook(QWidget* field) const { dtm::SetFieldLook(field, is_editable_, IsPresent()); }

void CValueControl::BeginEntry() { seen_ = {GetController().GetDevice(), FromQt(unit_->text())}; }

bool CValueControl::SetValue(std::u16string value, std::u16string_view typed) {
  error_.reset();
  refusal_ = FindError();
  auto answer = GetController().SetValue(
      {view_.GetId(), settings_.tag, std::move(value), refusal_.empty(), settings_.is_data_set_value, seen_});
  if (!answer.empty()) refusal_ = std::move(answer);
  is_refusal_seen_ = false;
  if (!refusal_.empty() && !typed.empty()) refusal_ = u"\"" + std::u16string(typed) + u"\": " + refusal_;
  is_refused_ = !refusal_.empty();
  if (!is_refused_) seen_.reset();  // who presses Return twice still means what he saw at first
  RefreshState();
  return !is_refused_;
}

bool CValueControl::IsEntering() const {
  const bool is_user_here = field_->isVisible() && field_->window()->focusWidget() == field_;
  return IsEdited() && (!is_refused_ || (is_user_here && !FindError().empty()));
}

void CValueControl::OnRefusalSeen() {
  is_refusal_seen_ = true;
  if (!refusal_.empty()) GetController().OnRefusalSeen(settings_.tag);
}

void CValueControl::OnTyped() {
  is_refused_ = false;
  OnRefusalSeen();
  refusal_.clear();
  RefreshState();
}

CValueControl::Shown CValueControl::Judge() const {
  const auto explain = [this](DisplayState state, UIText text) {
    return Shown{state, settings_.explains_state ? GetController().GetTexts().GetText(text) : std::u16string()};
  };
  if (!is_available_ && !refusal_.empty()) return {DisplayState::kNotAvailable, refusal_};
  if (!is_available_) return explain(DisplayState::kNotAvailable, UIText::kValueNotAvailable);
  if (auto error = FindError(); !error.empty()) return {DisplayState::kInvalid, std::move(error)};
  if (!refusal_.empty()) return {DisplayState::kInvalid, refusal_};
  if (error_ && !IsEdited()) return {DisplayState::kInvalid, *error_};
  if (is_modified_ || IsEdited()) return explain(DisplayState::kModified, UIText::kValueModified);
  if (settings_.is_data_set_value) return explain(DisplayState::kDataSetValue, UIText::kDataSetValue);
  if (is_refreshing_) return explain(DisplayState::kRefreshing, UIText::kValueRefreshing);
  return {DisplayState::kNormal, {}};
}

void CValueControl::RefreshState() {
  RefreshEditState();
  const auto shown = Judge();
  icon_->setPixmap(GetIcon(GetStateIcon(shown.state)));
  icon_->setToolTip(ToQt(shown.tooltip));
  if (std::exchange(state_, shown.state) != shown.state) view_.OnStateChanged();
}

}  // namespace dtm
