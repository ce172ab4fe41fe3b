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
#include "platform/Clock.h"

namespace dtm {

class CPrimitiveParameter;

// Told about every change of a parameter's value. `image_key` is the ImageKey of the parameter's image.
class IParameterObserver {
 public:
  virtual ~IParameterObserver() = default;
  // A user typed the new value.
  virtual void OnParameterChanging(ParameterId parameter, std::int32_t image_key) = 0;
  // The device or a stored data set gave the new value.
  virtual void OnParameterChanged(ParameterId parameter, std::int32_t image_key) = 0;
};

// Keeps attributes of other parameters in step with the value of the parameter that owns the updater.
class CUpdaterBase {
 public:
  virtual ~CUpdaterBase() = default;
  virtual void OnBeginValueChange() = 0;  // after an edit, and when all updaters run
  virtual void OnEndValueChange() = 0;    // after a value from the device
};

// Decides whether the value of a parameter may stand; `message` gets the reason when not.
class IParameterValidator {
 public:
  virtual ~IParameterValidator() = default;
  virtual bool Validate(const CPrimitiveParameter& parameter, std::u16string& message) const = 0;
};

// What an image holds under an id: a value, a group of parameters, or a picture.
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

// The result of reading a text that a user typed for a parameter.
struct ParameterEntry {
  std::vector<std::uint8_t> value;        // in the image's form; empty when the text gives no value
  std::optional<std::u16string> problem;  // what the user should know
};

// Identifies one device among all others. Devices of two types can have the same number.
struct DeviceId {
  std::uint16_t type = 0;    // manufacturer and device type
  std::uint32_t number = 0;  // 0 when it is not known

  bool IsKnown() const { return number != 0; }
  auto operator<=>(const DeviceId&) const = default;
};

// The name of a device in the documents for views; "0.0" while the device is not known.
std::u16string ToString(DeviceId id);

// A value that a user typed for the device, and that has not been written to the device yet.
struct DeviceEntry {
  std::vector<std::uint8_t> value;
  std::vector<std::uint8_t> unit;  // the unit that the user saw last, if the value has a unit
  DeviceId device_id = {};         // the device that the user saw: no other may get the entry
};

// The methods that run before and after an edit, a read and a write of a parameter; 0 for no method.
struct ParameterActions {
  MethodId pre_edit = 0;
  std::vector<MethodId> post_edit;
  MethodId pre_read = 0;
  MethodId post_read = 0;
  MethodId pre_write = 0;
  MethodId post_write = 0;
};

// A device variable. The parameter belongs to its image, and its value lives in the bytes of the image. All else that
// many instances share lives in the definition. Not safe for use by several threads at once.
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

  // Each of these setters sends kAttributeChanged once the parameter is live.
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

  // Sets the value that a new data set begins with.
  virtual void InitializeValue() = 0;
  // Takes the value's bytes as the device or a stored data set gave them. A new value replaces the committed value and
  // also an edit. Sends kValueChanged for a new value when the parameter has updaters. Returns whether the value is
  // new. Raises std::invalid_argument for too few bytes and for an index that selects nothing.
  bool SetRawValue(std::span<const std::uint8_t> value);
  std::span<const std::uint8_t> GetRawValue() const;
  std::uint32_t GetValueSize() const { return GetValueWrapper().GetSize(); }
  CValueWrapper GetValueWrapper() const { return CValueWrapper(image_, definition_, offset_); }
  // Texts, dates and times travel to the device in the byte order of the image; numbers in the reverse order.
  bool KeepsByteOrder() const { return GetForm(definition_.type).number_size == 0; }

  // The text for a value's bytes, as the user sees and types it.
  virtual std::u16string Format(std::span<const std::uint8_t> value) const = 0;
  std::u16string GetEngineeringValue() const { return Format(GetValueWrapper().GetBytes()); }
  // Whether a user sees no difference: a device may store a number with another last bit than it was sent.
  bool LooksAlike(std::span<const std::uint8_t> value, std::span<const std::uint8_t> other) const {
    return Format(value) == Format(other);
  }
  // The text for a value's bytes in words: choices and flags by their descriptions.
  virtual std::u16string Describe(std::span<const std::uint8_t> value) const { return Format(value); }
  std::u16string GetDisplayText() const {
    return IsUnsetText() ? std::u16string() : Describe(GetValueWrapper().GetBytes());
  }
  // The bytes that a view shows. An entry that waits for the device is shown in place of the value; a text that nobody
  // has set is empty.
  std::span<const std::uint8_t> GetShownValue() const;
  // The shown value of a choice or of flags, as a number.
  std::uint32_t GetShownNumber() const { return static_cast<std::uint32_t>(ToNumber(definition_, GetShownValue())); }
  // Turns what the user typed into a value, and leaves the image as it is. Entries for the device are made this way.
  virtual ParameterEntry ReadEntry(std::u16string_view text) const = 0;
  // Takes what the user typed into the image. A text that gives no value leaves the old value. A value beyond its
  // limits is refused in the online image; in the offline image it stands until it is corrected, but no commit takes
  // it. Returns false in all these cases, and `message` gets the reason.
  bool SetFromEngineeringValue(std::u16string_view text, std::u16string& message);
  // The text of the last entry when the entry was refused; null as soon as there is another value.
  const std::u16string* GetRefusedEntry() const { return extras_ ? extras_->refused_entry.get() : nullptr; }
  // Whether the edited value is beyond its limits, so that no commit takes it.
  bool IsBeyondLimits() const { return extras_ && extras_->is_beyond_limits; }
  // Forgets the refused entry. An entry that waits for the device stays.
  void ForgetLastEntry();
  // Whether an edit waits for its commit.
  bool IsEdited() const {
    return (extras_ && extras_->is_entered && !is_up_to_date_) || !GetValueWrapper().IsUnmodified();
  }
  // In the online image, an entry waits until it is written to the device or given up. Views show the waiting entry,
  // but the value itself stays as the device told it. Returns false, changes nothing and gives the reason in `message`
  // when the text can't be taken, and when the device has never told a readable value: nobody can know its unit then.
  // A selection takes the entry at once.
  bool EnterForDevice(std::u16string_view text, std::u16string& message);
  std::shared_ptr<const DeviceEntry> GetWaitingEntry() const { return extras_ ? extras_->waiting_entry : nullptr; }
  // Without effect when another entry has replaced `entry`.
  void EndWaitingEntry(const DeviceEntry& entry);
  // Why the device did not tell the value (kReading) or did not take the last entry (kEntry); empty when it did. The
  // next answer with a value clears the reason for a reading, the next entry or download the reason for an entry, and
  // another device clears both. A value whose unit is not known has the unit's reason. Views show the reason at the
  // value.
  enum class Refused : std::uint8_t { kReading, kEntry };
  void SetRefusal(Refused what, std::u16string reason);
  std::u16string_view GetRefusal() const;
  // The bytes of the unit that the user sees. Empty when no parameter gives the unit, and while the unit is not known.
  std::vector<std::uint8_t> GetShownUnit() const;
  // A number says nothing without its unit. True for a value that no parameter gives a unit.
  bool IsUnitKnown() const { return Attributes().unit_parameter == kNoParameter || !GetShownUnit().empty(); }
  // The unit as the user reads it. In the online image, empty while the unit is not known.
  std::u16string GetUnitText() const;
  // The same, but the last unit while it is read again.
  std::u16string GetLastUnitText() const;

  void SetValidator(std::unique_ptr<IParameterValidator> validator) { Extras().validator = std::move(validator); }
  bool IsValueValid(std::u16string& message) const;
  // Why the device itself does not rely on the value or does not measure it, if it says so.
  std::optional<std::u16string> FindDoubt() const;
  // What everybody who sees the value must know: the reason from FindDoubt, or that the device reports an alarm.
  std::optional<std::u16string> FindRemark() const;

  void AddUpdater(std::unique_ptr<CUpdaterBase> updater) { Extras().updaters.push_back(std::move(updater)); }
  void RunUpdaters(bool begin) const;
  bool HasUpdaters() const { return extras_ && !extras_->updaters.empty(); }
  void AddObserver(IParameterObserver& observer) { Extras().observers.push_back(&observer); }

  // Parameters whose values the device derives from this one.
  void AddDependent(CPrimitiveParameter& parameter) { Extras().dependents.push_back(&parameter); }
  std::span<CPrimitiveParameter* const> GetDependents() const;
  // Whether the value only selects what the device tells, such as the number of a record. No command writes it: it goes
  // along with each reading.
  bool IsSelection() const { return Attributes().handling == Handling::kWrite && !GetDependents().empty(); }
  // The value of a fixed parameter is set elsewhere: it can only be read, and never becomes out of date, neither by its
  // age nor by an edit of a value that it depends on.
  void SetFixed();
  bool IsFixed() const { return is_fixed_; }
  // Whether a user may change the value.
  bool IsEditable() const {
    const auto handling = Attributes().handling;
    return handling == Handling::kWrite || handling == Handling::kBoth;
  }
  // In the online image, a value is up to date while it is the device's own: from the answer that brought the value
  // until an edit, or until a later answer fails to come. In the offline image, all values are up to date except the
  // missing ones (CVirtualMemory::GetMissingIds).
  void SetUpToDate(bool up_to_date) { is_up_to_date_ = up_to_date; }
  bool IsUpToDate() const { return is_up_to_date_; }
  // Whether the present device has told the value.
  bool WasTold() const { return told_at_.has_value(); }
  // The time since it did so last.
  Clock::milliseconds GetAge() const;
  // The device tells the value now, or the value is not from the present device.
  void SetTold(bool is_told);

  // A change of an edit action sends kAttributeChanged once the parameter is live.
  const ParameterActions& GetActions() const;
  void SetActions(ParameterActions actions);
  // Run the edit actions through the method layer. An error that an action raises is logged, and false is returned.
  bool ExecutePreEditAction(IOperations* operations) const;
  bool ExecutePostEditAction(IOperations* operations) const;

  // OnValueEdited follows each typed change of the value, OnValueSet each change that the device or a stored data set
  // brings. Both return true when something reacted, so that kValueChanged is due.
  bool OnValueEdited();
  bool OnValueSet();

 protected:
  CPrimitiveParameter(CVirtualMemory& image, const ParameterDefinition& definition);

  const ParameterDefinition& Definition() const { return definition_; }

 private:
  // Parts that only few parameters have.
  struct RareParts {
    std::vector<std::unique_ptr<CUpdaterBase>> updaters;
    std::vector<IParameterObserver*> observers;
    std::vector<CPrimitiveParameter*> dependents;
    std::unique_ptr<IParameterValidator> validator;
    std::unique_ptr<std::u16string> refused_entry;
    bool is_beyond_limits = false;
    bool is_entered = false;  // a user has entered a value where none was known
    std::shared_ptr<const DeviceEntry> waiting_entry;
    std::array<std::u16string, 2> refusals;  // indexed by Refused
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
  std::unique_ptr<ParameterAttributes> own_attributes_;  // null until an attribute changes
  std::unique_ptr<RareParts> extras_;
  std::unique_ptr<const ParameterActions> actions_;  // not in RareParts: actions run without the image's lock
  std::optional<Clock::milliseconds> told_at_;
  const std::uint32_t offset_;
  bool is_visible_;
  bool is_live_ = false;
  bool is_up_to_date_;
  bool is_fixed_ = false;
};

}  // namespace dtm
