/*
 * Keeps the parameters sorted by id and their values in one or two byte buffers: the committed one
 * and, during an edit session, a working copy with the same offsets. Values from the device enter
 * through WriteRaw, typed edits arrive at NotifyValueEdited after their bytes are written, and a
 * commit copies single values from the working copy to the committed bytes. Beside the bytes, each
 * value has a flag that says whether it is up to date; in the offline image a cleared flag means
 * that the value is missing. Changes of bytes or flags are passed to the listeners through Fire.
 */
#include "DeviceModel/parameters/VirtualMemory.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// Finds the first entry whose id is not below the wanted one, which is also the place to insert
// it. The list must be sorted by id.
template <typename Parameters>
auto LowerBound(Parameters& parameters, ParameterId id) {
  return std::lower_bound(parameters.begin(), parameters.end(), id,
                          [](const auto& entry, ParameterId wanted) { return entry.first < wanted; });
}

}  // namespace

CVirtualMemory::CVirtualMemory(const CCommonServices& services, std::u16string_view name, bool is_online)
    : services_(services), name_(name), is_online_(is_online) {}

CVirtualMemory::~CVirtualMemory() = default;

CParameterBase& CVirtualMemory::AddParameter(std::unique_ptr<CParameterBase> parameter) {
  const auto id = parameter->GetId();
  // Taken before the move, after which the pointer is empty.
  auto& added = *parameter;
  const auto place = LowerBound(parameters_, id);
  if (place != parameters_.end() && place->first == id) {
    services_.logger.Log(kLogError, u"Access violation!", FormatText(Translate(u"PARAMETER_ID_DUPLICATE"), id));
    // Destroys the former parameter, so pointers to it must not be used any more.
    place->second = std::move(parameter);
  } else {
    parameters_.emplace(place, id, std::move(parameter));
  }
  registered_.push_back(id);
  return added;
}

CParameterBase* CVirtualMemory::FindParameter(ParameterId id) const {
  const auto place = LowerBound(parameters_, id);
  return place != parameters_.end() && place->first == id ? place->second.get() : nullptr;
}

CPrimitiveParameter* CVirtualMemory::FindValue(ParameterId id) const {
  // The cast of a null pointer is null, which covers the unknown id as well.
  return dynamic_cast<CPrimitiveParameter*>(FindParameter(id));
}

CParameterBase* CVirtualMemory::GetParameter(ParameterId id) const {
  auto* parameter = FindParameter(id);
  if (!parameter) {
    services_.logger.Log(kLogError, u"Access violation!", FormatText(Translate(u"PARAMETER_ID_NOT_FOUND"), id));
  }
  return parameter;
}

CPrimitiveParameter& CVirtualMemory::GetPrimitiveParameter(ParameterId id) const {
  auto* parameter = GetParameter(id);
  if (!parameter) throw std::runtime_error("Parameter is unknown");
  auto* value = dynamic_cast<CPrimitiveParameter*>(parameter);
  if (value) return *value;
  // An unknown id was already logged by GetParameter; this entry is for an id that exists but is
  // no value.
  services_.logger.Log(kLogError, u"Type violation!", FormatText(Translate(u"PARAMETER_ID_NOT_FOUND"), id));
  throw std::runtime_error("Parameter is not of type primitive");
}

// Visits the values in ascending order of id and skips the groups. The function must not add
// parameters, as that would move the list under the loop. Const methods can still change values
// here, because the constness of the image does not reach through the pointers.
template <typename Function>
void CVirtualMemory::ForEachValue(Function function) const {
  for (const auto& [id, parameter] : parameters_) {
    if (auto* value = dynamic_cast<CPrimitiveParameter*>(parameter.get())) function(*value);
  }
}

template <typename Condition>
std::vector<ParameterId> CVirtualMemory::FindIds(Condition condition) const {
  std::vector<ParameterId> ids;
  ForEachValue([&](const CPrimitiveParameter& value) {
    if (condition(value)) ids.push_back(value.GetId());
  });
  return ids;
}

std::vector<ParameterId> CVirtualMemory::GetReadableIds() const {
  return FindIds([](const CPrimitiveParameter& value) {
    const auto handling = value.Attributes().handling;
    return handling == Handling::kRead || handling == Handling::kBoth;
  });
}

std::vector<ParameterId> CVirtualMemory::GetUpdaterParameterIds() const {
  return FindIds([](const CPrimitiveParameter& value) { return value.HasUpdaters(); });
}

std::vector<ParameterId> CVirtualMemory::GetValuesIn(ParameterId unit) const {
  return FindIds([unit](const CPrimitiveParameter& value) { return value.Attributes().unit_parameter == unit; });
}

std::uint32_t CVirtualMemory::Allocate(std::uint32_t size) {
  // Both buffers must grow together, or an offset valid in one would lie outside the other.
  if (working_) working_->Allocate(size);
  return committed_.Allocate(size);
}

void CVirtualMemory::WriteRaw(ParameterId id, std::span<const std::uint8_t> value) {
  auto& parameter = GetPrimitiveParameter(id);
  const bool has_changed = parameter.SetRawValue(value);
  parameter.SetTold(true);

  // Told even when the bytes stay the same, as the value may have become current by this reading.
  Fire(NotificationCode::kValueRead, id);
  if (!has_changed) return;
  // Numbers read in the old unit no longer fit the new one and have to be read again.
  ForgetValuesIn(id);
  for (const auto* dependent : parameter.GetDependents()) Fire(NotificationCode::kValueRead, dependent->GetId());
}

void CVirtualMemory::Invalidate(ParameterId id, std::u16string_view reason) {
  auto* parameter = FindValue(id);
  if (!parameter) return;
  if (!reason.empty()) parameter->SetRefusal(CPrimitiveParameter::Refused::kReading, std::u16string(reason));
  // Must be asked before Forget clears the flag. A unit that fails repeatedly thus drops its
  // values once, and values read in the meantime stay current.
  const bool was_up_to_date = parameter->IsUpToDate();
  Forget(*parameter);
  if (was_up_to_date) ForgetValuesIn(id);
}

void CVirtualMemory::InvalidateAll() {
  ForEachValue([this](CPrimitiveParameter& value) {
    if (value.IsUpToDate()) Forget(value);
  });
}

void CVirtualMemory::InvalidateSettings() {
  // All units are collected before anything is dropped, because a unit can have a higher or a
  // lower id than the values that use it.
  std::set<ParameterId> units;
  ForEachValue([&](const CPrimitiveParameter& value) { units.insert(value.Attributes().unit_parameter); });
  ForEachValue([&](CPrimitiveParameter& value) {
    const bool is_setting = !IsReading(value.Attributes()) && !units.contains(value.GetId());
    if (is_setting && value.IsUpToDate()) Forget(value);
  });
}

void CVirtualMemory::Forget(CPrimitiveParameter& value) {
  // The flag is cleared before the event, so a listener that looks at the value finds it no longer
  // current.
  value.SetUpToDate(false);
  Fire(NotificationCode::kValueRead, value.GetId());
}

void CVirtualMemory::SetDeviceId(DeviceId id) {
  // Setting the same device again changes nothing and keeps the values current.
  if (std::exchange(device_id_, id) == id) return;
  ForEachValue([](CPrimitiveParameter& value) {
    value.SetTold(false);
    // Refusals came from the former device and say nothing about the new one. They are removed
    // before InvalidateAll fires its events.
    for (const auto what : {CPrimitiveParameter::Refused::kReading, CPrimitiveParameter::Refused::kEntry}) {
      value.SetRefusal(what, {});
    }
  });
  InvalidateAll();
}

bool CVirtualMemory::HasAlarm(ParameterId extended_status) const {
  constexpr std::uint8_t kVariableAlert = 2;
  const auto* flags = FindValue(extended_status);
  // Asks whether the present device ever told the flags, not whether they are up to date. Flags of
  // 3 contain bit 2 and mean an alarm, flags of 5 do not. The parameter must be one unsigned byte,
  // or GetUInt8 throws.
  return flags && flags->WasTold() && (flags->GetValueWrapper().GetUInt8() & kVariableAlert) != 0;
}

void CVirtualMemory::ForgetValuesIn(ParameterId unit) {
  // Offline, a cleared flag would turn the values into missing ones, so a change of unit leaves
  // them alone there.
  if (!is_online_) return;
  ForEachValue([&](CPrimitiveParameter& value) {
    if (value.IsUpToDate() && value.Attributes().unit_parameter == unit) Forget(value);
  });
}

void CVirtualMemory::NotifyValueEdited(ParameterId id) {
  auto* parameter = FindValue(id);
  if (!parameter) return;
  if (parameter->IsLive()) ForgetValuesIn(id);
  if (parameter->OnValueEdited()) Fire(NotificationCode::kValueChanged, id);
}

bool CVirtualMemory::CommitEdit() {
  bool has_changed = false;
  ForEachValue([&](CPrimitiveParameter& value) {
    // The limits are checked first, so a value beyond them stays edited in the session.
    // CommitValue makes no such check.
    if (!value.IsBeyondLimits() && Commit(value)) has_changed = true;
  });
  return has_changed;
}

void CVirtualMemory::CommitValue(ParameterId id) { Commit(GetPrimitiveParameter(id)); }

bool CVirtualMemory::Commit(CPrimitiveParameter& value) {
  if (!value.IsEdited()) return false;
  value.GetValueWrapper().Commit();
  // Offline, the commit is what ends the missing state. Online, the flag is left as it was.
  if (!is_online_) value.SetUpToDate(true);
  // An assignment, not a comparison: it marks the image as modified and returns true.
  return is_modified_ = true;
}

void CVirtualMemory::BeginEdit() {
  // Replaces a working copy that is already there, which is how CancelEdit drops the edits.
  working_ = committed_;
  ForgetLastEntries();
}

bool CVirtualMemory::CancelEdit() {
  if (!working_) {
    ForgetLastEntries();
    return false;
  }
  BeginEdit();
  RunUpdaters(true);
  return true;
}

std::vector<ParameterId> CVirtualMemory::GetEditedIds() const {
  return FindIds([](const CPrimitiveParameter& value) { return value.IsEdited(); });
}

std::vector<ParameterId> CVirtualMemory::GetDifferingIds(const CVirtualMemory& other) const {
  return FindIds([&](const CPrimitiveParameter& value) {
    // The other image must have all values of this one, or GetPrimitiveParameter throws.
    return !std::ranges::equal(value.GetRawValue(), other.GetPrimitiveParameter(value.GetId()).GetRawValue());
  });
}

std::vector<std::uint8_t> CVirtualMemory::SaveBytes() const {
  const auto bytes = committed_.GetBytes();
  return {bytes.begin(), bytes.end()};
}

std::vector<ParameterId> CVirtualMemory::GetMissingIds() const {
  return FindIds([](const CPrimitiveParameter& value) { return !value.IsUpToDate(); });
}

bool CVirtualMemory::IsMissing(ParameterId id) const {
  const auto* value = is_online_ ? nullptr : FindValue(id);
  return value && !value->IsUpToDate();
}

bool CVirtualMemory::RestoreBytes(std::span<const std::uint8_t> bytes, const std::vector<ParameterId>& missing) {
  if (bytes.size() > committed_.GetSize()) return false;
  const bool is_edited = working_.has_value();
  // Edits that are about to be dropped also change what observers see, so their ids are collected
  // before the working copy is replaced.
  auto changed = GetEditedIds();
  // The working copy serves as a draft here, even without an edit session. Fewer bytes than the
  // image has leave the rest at the committed values.
  working_ = committed_;
  working_->Write(0, bytes);
  // Must run while the draft is open, so that the repaired indexes are compared and committed with
  // the rest.
  ForEachValue([](const CPrimitiveParameter& value) { value.GetValueWrapper().RepairIndex(); });
  std::ranges::copy(GetEditedIds(), std::back_inserter(changed));
  // Has to come before the next line, after which the two buffers no longer differ.
  is_modified_ = is_modified_ || HasEditChanges();
  committed_ = *working_;
  if (!is_edited) working_.reset();

  ForgetLastEntries();
  if (is_online_) {
    // Stored bytes were not told by the device, so online none of them counts as current.
    InvalidateAll();
  } else {
    ForEachValue([](CPrimitiveParameter& value) { value.SetUpToDate(true); });
  }
  // Comes after the loop that marks all values as present, which would otherwise undo it.
  for (const auto id : missing) Invalidate(id);
  ForEachValue([&](CPrimitiveParameter& value) {
    // With 10 stored bytes, a value of 4 bytes at offset 8 would end at 12, so it counts as
    // missing.
    if (!value.GetValueWrapper().IsWithin(bytes.size())) Forget(value);
  });
  // Observers are told last, when bytes and flags are final.
  for (const auto id : changed) {
    if (GetPrimitiveParameter(id).OnValueSet()) Fire(NotificationCode::kValueChanged, id);
    Fire(NotificationCode::kValueRead, id);
  }
  return true;
}

void CVirtualMemory::TakeValues(const CVirtualMemory& source, std::span<const ParameterId> ids) {
  const auto before = committed_;
  // Throws if either image lacks one of the ids; the values before it are then already taken.
  for (const auto id : ids) WriteRaw(id, source.GetPrimitiveParameter(id).GetRawValue());
  // Online, a changed unit makes WriteRaw drop values in that unit that this loop has just taken.
  // The second pass marks them current again.
  for (const auto id : ids) GetPrimitiveParameter(id).SetUpToDate(true);  // a unit may have come after its value
  if (committed_ != before) is_modified_ = true;
}

void CVirtualMemory::ForgetLastEntries() {
  ForEachValue([](CPrimitiveParameter& value) { value.ForgetLastEntry(); });
}

void CVirtualMemory::RunUpdaters(bool begin) const {
  ForEachValue([begin](const CPrimitiveParameter& value) { value.RunUpdaters(begin); });
}

void CVirtualMemory::Fire(NotificationCode event, ParameterId id) const {
  if (!sink_) return;
  for (const auto& listener : listeners_) sink_->NotifyControl(listener, event, CConversions::ToString(id));
}

}  // namespace dtm
