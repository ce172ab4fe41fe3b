#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/parameters/ParameterDefinition.h"
#include "DeviceModel/parameters/ValueWrapper.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

class CPrimitiveParameter;

// Told about every change of a parameter's value in the image with this ImageKey.
class IParameterObserver {
 public:
  virtual ~IParameterObserver() = default;
  // A user typed it.
  virtual void OnParameterChanging(ParameterId parameter, std::int32_t image_key) = 0;
  // The device or a stored data set gave it.
  virtual void OnParameterChanged(ParameterId parameter, std::int32_t image_key) = 0;
};

// Keeps attributes of other parameters in step with the value of one.
class CUpdaterBase {
 public:
  virtual ~CUpdaterBase() = default;
  virtual void OnBeginValueChange() = 0;  // after an edit, and when all updaters run
  virtual void OnEndValueChange() = 0;    // after a value from the device
};

// Decides whether a value may stand; gives the reason when not.
class IParameterValidator {
 public:
  virtual ~IParameterValidator() = default;
  virtual bool Validate(const CPrimitiveParameter& parameter, std::u16string& message) const = 0;
};

// What stands in an image under an id: a value, or a group of others.
class CParameterBase {
 public:
  CParameterBase(const CParameterBase&) = delete;
  CParameterBase& operator=(const CParameterBase&) = delete;
  virtual ~CParameterBase() = default;

  virtual ParameterId GetId() const = 0;
  virtual std::u16string_view GetName() const = 0;
  virtual std::u16string_view GetLabel() const = 0;  // language keys
  virtual std::u16string_view GetHelp() const = 0;

 protected:
  CParameterBase() = default;
};

// What a text means that a user typed for a parameter.
struct ParameterEntry {
  std::vector<std::uint8_t> value;        // as the image holds it; empty when the parameter can't take the text
  std::optional<std::u16string> problem;  // what the user should know
};

// Tells one device from all others. Devices of two types can have the same number.
struct DeviceId {
  std::uint16_t type = 0;    // with the manufacturer
  std::uint32_t number = 0;  // 0 is not known

  bool IsKnown() const { return number != 0; }
  auto operator<=>(const DeviceId&) const = default;
};

// What a user typed for the device, which does not have it yet.
struct DeviceEntry {
  std::vector<std::uint8_t> value;
  std::vector<std::uint8_t> unit;  // the one that was shown last, if the value has one
  DeviceId device_id = {};         // of the device that he saw, the only one that may get it
};

// The methods that run around an edit, a read and a write of a parameter; 0 is none.
struct ParameterActions {
  MethodId pre_edit = 0;
  std::vector<MethodId> post_edit;
  MethodId pre_read = 0;
  MethodId post_read = 0;
  MethodId pre_write = 0;
  MethodId post_write = 0;
};

// A device variable. Its value lives in the bytes of its image, which owns it; all else that many instances share lives
// in its definition. Not safe for use by several threads at once.
class CPrimitiveParameter : public CParameterBase {
 public:
  ParameterId GetId() const override { return definition_.id; }
  std::u16string_view GetName() const override { return definition_.name; }
  std::u16string_view GetLabel() const override { return Attributes().label; }
  std::u16string_view GetHelp() const override { return Attributes().help; }
  DataType GetDataType() const { return definition_.type; }
  std::uint32_t GetExtent() const { return definition_.extent; }
  const ParameterAttributes& Attributes() const { return own_attributes_ ? *own_attributes_ : definition_.attributes; }
  bool IsVisible() const { return is_visible_; }

  // Once a parameter is live, each of these sends event 110.
  void SetLabel(std::u16string_view key);
  void SetHelp(std::u16string_view key);
  void SetVisible(bool visible);
  void SetHandling(Handling handling);
  void SetDynamic(bool dynamic);
  void SetConstantUnit(std::u16string_view key);
  void SetUnitParameter(ParameterId parameter);
  void SetDisplayFormat(std::u16string_view format);
  void SetEditFormat(std::u16string_view format);
  void SetScalingFactor(double factor);
  void SetOffset(double offset);
  // The ranges and choices must outlive the parameter.
  void SetRanges(std::span<const CNumericRange> ranges);
  void SetPossibleValues(std::span<const CPossibleEnumValue> values);
  void SetLive() { is_live_ = true; }
  bool IsLive() const { return is_live_; }

  // Takes the value of a new data set.
  virtual void InitializeValue() = 0;
  // The value's bytes as the device or a stored data set gave them. Both images of an edit session take a new value,
  // also over an edit, and event 130 tells it when the parameter has updaters. Tells whether the value is new; raises
  // std::invalid_argument for too few bytes and for an index that selects nothing.
  bool SetRawValue(std::span<const std::uint8_t> value);
  std::span<const std::uint8_t> GetRawValue() const;
  std::uint32_t GetValueSize() const { return GetValueWrapper().GetSize(); }
  CValueWrapper GetValueWrapper() const { return CValueWrapper(image_, definition_, offset_); }
  // Texts, dates and times travel to the device as they stand; numbers the other way round.
  bool KeepsByteOrder() const { return GetForm(definition_.type).number_size == 0; }

  // Such bytes as the user sees and types them.
  virtual std::u16string Format(std::span<const std::uint8_t> value) const = 0;
  std::u16string GetEngineeringValue() const { return Format(GetValueWrapper().GetBytes()); }
  // The same in words: a choice or flags by their descriptions.
  virtual std::u16string Describe(std::span<const std::uint8_t> value) const { return Format(value); }
  std::u16string GetDisplayText() const {
    return IsUnsetText() ? std::u16string() : Describe(GetValueWrapper().GetBytes());
  }
  // The bytes that a view shows: an entry that waits for the device stands in the place of the value, and a text that
  // nobody has set is empty.
  std::span<const std::uint8_t> GetShownValue() const;
  // The same for a choice and for flags.
  std::uint32_t GetShownNumber() const { return static_cast<std::uint32_t>(ToNumber(definition_, GetShownValue())); }
  // What the user typed, without taking it into the image: so a value for the device is made.
  virtual ParameterEntry ReadEntry(std::u16string_view text) const = 0;
  // An entry that can't be taken leaves the old value and gives the reason. One beyond its limits is refused online;
  // offline it stands there until it is corrected, but no commit takes it.
  bool SetFromEngineeringValue(std::u16string_view text, std::u16string& message);
  // The last entry when it was refused, until there is another value.
  const std::u16string* GetRefusedEntry() const { return extras_ ? extras_->refused_entry.get() : nullptr; }
  // Whether that entry is a value, only beyond the limits.
  bool IsBeyondLimits() const { return extras_ && extras_->is_beyond_limits; }
  // Not one that waits for the device.
  void ForgetLastEntry();
  // Whether an edit waits for its commit.
  bool IsEdited() const {
    return (extras_ && extras_->is_entered && !is_up_to_date_) || !GetValueWrapper().IsUnmodified();
  }
  // Online, an entry waits until it is written or given up. Views show it as a change of the value, which stays the
  // device's own. One that can't be taken gives the reason, and changes nothing; so does one for a value that the
  // device has never told, as nobody can know its unit.
  bool EnterForDevice(std::u16string_view text, std::u16string& message);
  std::shared_ptr<const DeviceEntry> GetWaitingEntry() const { return extras_ ? extras_->waiting_entry : nullptr; }
  // Without effect when another entry has taken its place.
  void EndWaitingEntry(const DeviceEntry& entry);
  // Why the device did not do what it was asked last for this value; empty when it did. The reason why it told none
  // ends with an answer that brings one, the one why it took no entry with the next entry. A value without its unit has
  // the reason of that. Views show it at the value.
  enum class Refused : std::uint8_t { kReading, kEntry };
  void SetRefusal(Refused what, std::u16string reason);
  std::u16string_view GetRefusal() const;
  // The bytes of the unit that the user sees; empty without one, and while it is not known.
  std::vector<std::uint8_t> GetShownUnit() const;
  // A number says nothing without its unit. True for a value that has none.
  bool IsUnitKnown() const { return Attributes().unit_parameter == kNoParameter || !GetShownUnit().empty(); }
  // In the online image, empty while the unit is not known.
  std::u16string GetUnitText() const;

  void SetValidator(std::unique_ptr<IParameterValidator> validator) { Extras().validator = std::move(validator); }
  bool IsValueValid(std::u16string& message) const;
  // Why the device itself does not rely on the value or does not measure it, if it says so.
  std::optional<std::u16string> FindDoubt() const;
  // What everybody who sees the value must know: such a doubt, or that the device reports an alarm.
  std::optional<std::u16string> FindRemark() const;
  // Of a device that watches the value, among others: which one it means, it does not tell.
  bool HasAlarm() const;

  void AddUpdater(std::unique_ptr<CUpdaterBase> updater) { Extras().updaters.push_back(std::move(updater)); }
  void RunUpdaters(bool begin) const;
  bool HasUpdaters() const { return extras_ && !extras_->updaters.empty(); }
  void AddObserver(IParameterObserver& observer) { Extras().observers.push_back(&observer); }

  // Parameters whose values the device derives from this one.
  void AddDependent(CPrimitiveParameter& parameter) { Extras().dependents.push_back(&parameter); }
  std::span<CPrimitiveParameter* const> GetDependents() const;
  // The value of a fixed parameter is set elsewhere: a user can't edit it, and neither its age nor the edit of what it
  // depends on makes it out of date.
  void SetFixed() { is_fixed_ = true; }
  bool IsFixed() const { return is_fixed_; }
  // Whether a user may change the value.
  bool IsEditable() const {
    const auto handling = Attributes().handling;
    return !is_fixed_ && (handling == Handling::kWrite || handling == Handling::kBoth);
  }
  // In the online image, a value is up to date when it is the device's own: from the answer that brought it until an
  // edit, or until a later answer fails to come. In the offline image all are, but for the missing ones
  // (CVirtualMemory::GetMissingIds).
  void SetUpToDate(bool up_to_date) { is_up_to_date_ = up_to_date; }
  bool IsUpToDate() const { return is_up_to_date_; }
  // When the value last came from the device, in seconds since 1970.
  std::int64_t GetChangeTime() const { return change_time_; }
  void SetChangeTime(std::int64_t time) { change_time_ = time; }

  // Setting an edit action sends event 110 once the parameter is live.
  const ParameterActions& GetActions() const;
  void SetActions(ParameterActions actions);
  // Run the edit actions through the method layer. What they raise is logged, and the answer is false.
  bool ExecutePreEditAction(IOperations* operations) const;
  bool ExecutePostEditAction(IOperations* operations) const;

  // Called by the image after a typed change, and after one from the device or a stored data set. True when something
  // reacted, and event 130 is due.
  bool OnValueEdited();
  bool OnValueSet();

 protected:
  CPrimitiveParameter(CVirtualMemory& image, const ParameterDefinition& definition);

  const ParameterDefinition& Definition() const { return definition_; }

 private:
  // What few parameters have.
  struct RareParts {
    std::vector<std::unique_ptr<CUpdaterBase>> updaters;
    std::vector<IParameterObserver*> observers;
    std::vector<CPrimitiveParameter*> dependents;
    std::unique_ptr<IParameterValidator> validator;
    std::unique_ptr<std::u16string> refused_entry;
    bool is_beyond_limits = false;
    bool is_entered = false;  // in the place of a missing value
    std::shared_ptr<const DeviceEntry> waiting_entry;
    std::array<std::u16string, 2> refusals;  // by what was refused
  };
  RareParts& Extras();
  template <typename Value>
  void Change(Value ParameterAttributes::*attribute, Value value);
  bool IsUnsetText() const;
  void LogInvalidValue() const;
  const CPrimitiveParameter* FindUnit() const;
  void AnnounceAttribute() const;
  bool RunAction(MethodId method, IOperations* operations, const Place& place) const;

  const ParameterDefinition& definition_;
  CVirtualMemory& image_;
  std::unique_ptr<ParameterAttributes> own_attributes_;  // from the first change on
  std::unique_ptr<RareParts> extras_;
  std::unique_ptr<const ParameterActions> actions_;  // apart from what changes: they run without the image's lock
  std::int64_t change_time_ = 0;
  const std::uint32_t offset_;
  bool is_visible_;
  bool is_live_ = false;
  bool is_up_to_date_;
  bool is_fixed_ = false;
};

}  // namespace dtm
