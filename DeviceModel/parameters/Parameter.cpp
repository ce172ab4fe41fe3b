/*
 * Manages what surrounds a value whose bytes lie in an image: attributes, refused and waiting
 * entries, unit, doubts and the reactions to a change. Bytes from the device or a data set come in
 * through SetRawValue, which ends in OnValueSet when there is news. Typed text passes through
 * ReadEntry, and then goes into the image by SetFromEngineeringValue or into a waiting entry by
 * EnterForDevice. Attributes are shared with the definition until the first change, and the rarely
 * used parts are created when first needed.
 */
#include "DeviceModel/parameters/Parameter.h"

#include <algorithm>
#include <stdexcept>

#include "DeviceModel/CommonServices.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/Logger.h"
#include "platform/Format.h"
#include "platform/com/Library.h"

namespace dtm {

std::u16string ToString(DeviceId id) { return FormatText(u"%u.%u", id.type, id.number); }

// In the online image a parameter begins out of date, because no answer has brought its value yet.
CPrimitiveParameter::CPrimitiveParameter(CVirtualMemory& image, const ParameterDefinition& definition)
    : definition_(definition),
      image_(image),
      offset_(image.Allocate(dtm::GetValueSize(definition))),
      is_visible_(definition.is_visible),
      is_up_to_date_(!image.IsOnline()) {}

// For callers that store something. Readers test extras_ for null instead, so that asking creates
// nothing.
CPrimitiveParameter::RareParts& CPrimitiveParameter::Extras() {
  if (!extras_) extras_ = std::make_unique<RareParts>();
  return *extras_;
}

// Silent before SetLive, so setters can prepare a parameter without sending a notification for
// each step.
void CPrimitiveParameter::AnnounceAttribute() const {
  if (is_live_) image_.Fire(NotificationCode::kAttributeChanged, GetId());
}

// The first change copies all attributes, so other parameters with the same definition keep
// theirs. A reference taken from Attributes() before that copy goes on showing the definition's
// values.
template <typename Value>
void CPrimitiveParameter::Change(Value ParameterAttributes::*attribute, Value value) {
  if (!own_attributes_) own_attributes_ = std::make_unique<ParameterAttributes>(definition_.attributes);
  own_attributes_.get()->*attribute = value;
  AnnounceAttribute();
}

void CPrimitiveParameter::SetLabel(std::u16string_view key) { Change(&ParameterAttributes::label, KeepText(key)); }
void CPrimitiveParameter::SetHelp(std::u16string_view key) { Change(&ParameterAttributes::help, KeepText(key)); }
void CPrimitiveParameter::SetHandling(Handling handling) { Change(&ParameterAttributes::handling, handling); }
void CPrimitiveParameter::SetDynamic(bool dynamic) { Change(&ParameterAttributes::is_dynamic, dynamic); }
void CPrimitiveParameter::SetConstantUnit(std::u16string_view key) {
  Change(&ParameterAttributes::constant_unit, KeepText(key));
}
void CPrimitiveParameter::SetUnitParameter(ParameterId parameter) {
  Change(&ParameterAttributes::unit_parameter, parameter);
}
void CPrimitiveParameter::SetDisplayFormat(std::u16string_view format) {
  Change(&ParameterAttributes::display_format, KeepText(format));
}
void CPrimitiveParameter::SetEditFormat(std::u16string_view format) {
  Change(&ParameterAttributes::edit_format, KeepText(format));
}
void CPrimitiveParameter::SetScalingFactor(double factor) { Change(&ParameterAttributes::scaling_factor, factor); }
void CPrimitiveParameter::SetOffset(double offset) { Change(&ParameterAttributes::offset, offset); }
void CPrimitiveParameter::SetRanges(std::span<const CNumericRange> ranges) {
  Change(&ParameterAttributes::ranges, ranges);
}
void CPrimitiveParameter::SetPossibleValues(std::span<const CPossibleEnumValue> values) {
  Change(&ParameterAttributes::possible_values, values);
}
// Visibility is kept outside the attributes, so this makes no copy of them.
void CPrimitiveParameter::SetVisible(bool visible) {
  is_visible_ = visible;
  AnnounceAttribute();
}

// The flag keeps an edit elsewhere from making the value out of date; the handling makes
// IsEditable false.
void CPrimitiveParameter::SetFixed() {
  is_fixed_ = true;
  SetHandling(Handling::kRead);
}

std::span<const std::uint8_t> CPrimitiveParameter::GetRawValue() const { return GetValueWrapper().GetRawBytes(); }

bool CPrimitiveParameter::SetRawValue(std::span<const std::uint8_t> value) {
  const auto old = GetRawValue();
  // Both tests come before the first change, so a call that raises leaves the parameter as it was.
  // Surplus bytes are accepted, and the comparison below ignores them.
  if (value.size() < old.size()) throw std::invalid_argument("Not enough bytes for the parameter");
  if (!GetValueWrapper().IsPossibleIndex(value)) throw std::invalid_argument("The index selects nothing");
  ForgetLastEntry();
  SetRefusal(Refused::kReading, {});
  const bool was_up_to_date = std::exchange(is_up_to_date_, true);
  // Equal bytes are no news only while no edit is pending; otherwise the write below must still
  // happen.
  if (std::equal(old.begin(), old.end(), value.begin()) && GetValueWrapper().IsUnmodified()) {
    // The same bytes confirm a value that was out of date, so updaters and observers hear of it,
    // though no kValueChanged is sent.
    if (!was_up_to_date) OnValueSet();
    return false;
  }
  GetValueWrapper().WriteRaw(value);
  if (OnValueSet()) image_.Fire(NotificationCode::kValueChanged, GetId());
  return true;
}

bool CPrimitiveParameter::SetFromEngineeringValue(std::u16string_view text, std::u16string& message) {
  const auto entry = ReadEntry(text);
  const bool is_taken = !entry.value.empty() && !(entry.problem && image_.IsOnline());
  if (is_taken) {
    ForgetLastEntry();
    GetValueWrapper().WriteBytes(entry.value);
  }
  if (!entry.problem) return true;
  message = *entry.problem;
  auto& extras = Extras();
  extras.refused_entry = std::make_unique<std::u16string>(text);
  // Example for the offline image with a maximum of 100: "150" is stored and marked. A following
  // "abc" is refused but leaves 150 in place, so the mark must stay. A following "50" clears it
  // through ForgetLastEntry.
  extras.is_beyond_limits = extras.is_beyond_limits || is_taken;  // an entry that is no value leaves the edited value
  return false;
}

void CPrimitiveParameter::ForgetLastEntry() {
  if (!extras_) return;
  extras_->refused_entry.reset();
  extras_->is_beyond_limits = extras_->is_entered = false;
}

bool CPrimitiveParameter::EnterForDevice(std::u16string_view text, std::u16string& message) {
  // A value that can only be written is exempt, since waiting for a reading would block its entry
  // for good.
  if (!WasTold() && Attributes().handling != Handling::kWrite) {
    message = Translate(u"PARAMETER_NOT_READ_YET");
    return false;
  }
  auto entry = ReadEntry(text);
  if (entry.problem) {
    message = *entry.problem;
    return false;
  }
  SetRefusal(Refused::kEntry, {});
  if (IsSelection()) {
    GetValueWrapper().WriteBytes(entry.value);
    return true;
  }
  DeviceEntry waiting{.value = std::move(entry.value), .device_id = image_.GetDeviceId()};
  // A number typed under one unit means something else under another, so the unit's bytes are
  // copied now and not looked up later.
  if (const auto* unit = FindUnit()) {
    const auto value = unit->GetRawValue();
    waiting.unit.assign(value.begin(), value.end());
  }
  // A new object is made for each entry. Whoever still holds the former one keeps it unchanged,
  // and EndWaitingEntry can tell the two apart.
  Extras().waiting_entry = std::make_shared<DeviceEntry>(std::move(waiting));
  return true;
}

// The result points into the waiting entry or the image, so it must not be kept across a new entry
// or EndWaitingEntry.
std::span<const std::uint8_t> CPrimitiveParameter::GetShownValue() const {
  if (extras_ && extras_->waiting_entry) return extras_->waiting_entry->value;
  return IsUnsetText() ? std::span<const std::uint8_t>() : GetValueWrapper().GetBytes();
}

// The bytes in place of a missing text would read as a text.
bool CPrimitiveParameter::IsUnsetText() const {
  const bool is_text = GetDataType() == DataType::kPackedAscii || GetDataType() == DataType::kAscii;
  return is_text && image_.IsMissing(GetId()) && !IsEdited();
}

void CPrimitiveParameter::EndWaitingEntry(const DeviceEntry& entry) {
  // Compares addresses, not contents: an equal value typed again meanwhile is a new entry and
  // stays.
  if (GetWaitingEntry().get() == &entry) extras_->waiting_entry.reset();
}

void CPrimitiveParameter::SetRefusal(Refused what, std::u16string reason) {
  // Clearing a reason on a parameter without extras does nothing, and so does not create them.
  if (extras_ || !reason.empty()) Extras().refusals[static_cast<std::size_t>(what)] = std::move(reason);
}

std::u16string_view CPrimitiveParameter::GetRefusal() const {
  // Its own reasons come first, the one for a reading before the one for an entry; the unit's
  // reason counts only when there is neither.
  if (extras_) {
    for (const auto& reason : extras_->refusals) {
      if (!reason.empty()) return reason;
    }
  }
  const auto* unit = IsUnitKnown() ? nullptr : FindUnit();
  return unit ? unit->GetRefusal() : std::u16string_view();
}

const CPrimitiveParameter* CPrimitiveParameter::FindUnit() const {
  return image_.FindValue(Attributes().unit_parameter);
}

// An empty result also makes IsUnitKnown false, so a unit that is out of date counts as unknown
// even though its old bytes are still there.
std::vector<std::uint8_t> CPrimitiveParameter::GetShownUnit() const {
  const auto* unit = FindUnit();
  if (!unit || !unit->IsUpToDate()) return {};
  const auto value = unit->GetRawValue();
  return {value.begin(), value.end()};
}

std::u16string CPrimitiveParameter::GetUnitText() const {
  const auto* unit = Attributes().constant_unit.empty() ? FindUnit() : nullptr;
  const bool is_missing = unit && image_.IsOnline() && !unit->is_up_to_date_;
  return is_missing ? std::u16string() : GetLastUnitText();
}

std::u16string CPrimitiveParameter::GetLastUnitText() const {
  constexpr std::uint32_t kNotUsed = 250;  // the unit of a sensor that is not there
  if (!Attributes().constant_unit.empty()) return Translate(Attributes().constant_unit);
  const auto* unit = FindUnit();
  const auto* choice = dynamic_cast<const CEnumParameter*>(unit);
  // A unit that is not a choice shows its own display text, and a missing unit parameter gives an
  // empty text.
  if (!choice) return unit ? unit->GetDisplayText() : std::u16string();
  const auto code = choice->GetValueWrapper().GetUInt32();
  if (code == kNotUsed) return {};
  // The user may not take this for an unknown value.
  const bool has_name = choice->GetCurrentDescription() != kUnknownValue;
  // A code without a description shows its number, so that two unknown units can be told apart.
  return has_name ? choice->GetDisplayText() : FormatText(u"%s %u", Translate(u"UNKNOWN_UNIT"), code);
}

bool CPrimitiveParameter::IsValueValid(std::u16string& message) const {
  return !extras_ || !extras_->validator || extras_->validator->Validate(*this, message);
}

void CPrimitiveParameter::LogInvalidValue() const {
  std::u16string message;
  if (!IsValueValid(message)) GetLogger().LogDirect(message);
}

std::optional<std::u16string> CPrimitiveParameter::FindDoubt() const {
  const auto* power = image_.FindValue(Attributes().switch_parameter);
  // Here and for the quality below, only an up-to-date value counts: an old one raises no doubt.
  if (power && power->IsUpToDate() && power->GetValueWrapper().GetUInt32() == 0) {
    return FormatText(Translate(u"DEVICE_VALUE_SWITCHED_OFF"), Translate(power->GetLabel()));
  }
  const auto* quality = dynamic_cast<const CEnumParameter*>(image_.FindParameter(Attributes().quality_parameter));
  if (!quality || !quality->IsUpToDate()) return std::nullopt;
  const auto is_good = [told = quality->GetValueWrapper().GetUInt32()](const CPossibleEnumValue& choice) {
    return choice.value == told && choice.status == FlagStatus::kOk;
  };
  // A quality value that is not among the choices matches none of them, and so raises a doubt as
  // well.
  if (std::ranges::any_of(quality->GetPossibleValues(), is_good)) return std::nullopt;
  return FormatText(Translate(u"DEVICE_DOUBTS_VALUE"), quality->GetDisplayText());
}

std::optional<std::u16string> CPrimitiveParameter::FindRemark() const {
  // A doubt hides the alarm, since only one remark is returned.
  if (auto doubt = FindDoubt()) return doubt;
  return image_.HasAlarm(Attributes().alert_parameter) ? std::optional(Translate(u"DEVICE_REPORTS_ALARM"))
                                                       : std::nullopt;
}

void CPrimitiveParameter::RunUpdaters(bool begin) const {
  if (!extras_) return;
  for (const auto& updater : extras_->updaters) begin ? updater->OnBeginValueChange() : updater->OnEndValueChange();
}

std::span<CPrimitiveParameter* const> CPrimitiveParameter::GetDependents() const {
  return extras_ ? extras_->dependents : std::span<CPrimitiveParameter* const>();
}

bool CPrimitiveParameter::OnValueEdited() {
  // Has to come first, because it clears the is_entered mark that may be set below.
  ForgetLastEntry();
  if (image_.IsOnline()) {
    is_up_to_date_ = false;  // no longer what the device said
  } else if (!is_up_to_date_) {
    // Typing 0 over bytes that are already 0 need not show as a modification; with this mark
    // IsEdited is true all the same.
    Extras().is_entered = true;
  }
  RunUpdaters(true);
  bool reacted = HasUpdaters();
  // Goes one level deep: the dependents of a dependent are not touched.
  for (auto* dependent : GetDependents()) {
    if (dependent->is_fixed_) continue;
    dependent->is_up_to_date_ = false;
    reacted = true;
  }
  LogInvalidValue();
  if (extras_) {
    // Observers come after the updaters and the dependents, so they find both already adjusted.
    // They don't count as a reaction in the result.
    for (auto* observer : extras_->observers) observer->OnParameterChanging(GetId(), image_.GetKey());
  }
  return reacted;
}

bool CPrimitiveParameter::OnValueSet() {
  RunUpdaters(false);
  LogInvalidValue();
  if (extras_) {
    for (auto* observer : extras_->observers) observer->OnParameterChanged(GetId(), image_.GetKey());
  }
  return HasUpdaters();
}

// A value that was never told counts as older than any limit, so callers need no separate test.
Clock::milliseconds CPrimitiveParameter::GetAge() const {
  return told_at_ ? Clock::ElapsedWithSleep() - *told_at_ : Clock::kForever;
}

void CPrimitiveParameter::SetTold(bool is_told) {
  told_at_.reset();
  if (is_told) told_at_ = Clock::ElapsedWithSleep();
}

// Gives a shared empty set when none was set, so callers need no null test. The reference ends
// with the next SetActions.
const ParameterActions& CPrimitiveParameter::GetActions() const {
  static const LibraryObject<const ParameterActions> kNoActions;
  return actions_ ? *actions_ : *kNoActions;
}

void CPrimitiveParameter::SetActions(ParameterActions actions) {
  // Compared before the move below empties `actions` and the old set is replaced.
  const bool edits_differ = actions.pre_edit != GetActions().pre_edit || actions.post_edit != GetActions().post_edit;
  actions_ = std::make_unique<const ParameterActions>(std::move(actions));
  if (edits_differ) AnnounceAttribute();
}

bool CPrimitiveParameter::RunAction(MethodId method, IOperations* operations, const Place& place) const try {
  // Nothing to run counts as success, so an edit without actions is not reported as failed.
  if (method == 0 || !operations) return true;
  const auto& listeners = image_.GetListeners();
  return operations->StartMethod(method, listeners.empty() ? std::u16string_view() : listeners.front());
} catch (...) {
  LogCaught(place);
  return false;
}

bool CPrimitiveParameter::ExecutePreEditAction(IOperations* operations) const {
  return RunAction(GetActions().pre_edit, operations, HERE);
}

bool CPrimitiveParameter::ExecutePostEditAction(IOperations* operations) const {
  bool succeeded = true;
  // RunAction stands left of && so that the later methods still run after one has failed; the
  // other order would skip them.
  for (const auto method : GetActions().post_edit) succeeded = RunAction(method, operations, HERE) && succeeded;
  return succeeded;
}

}  // namespace dtm
