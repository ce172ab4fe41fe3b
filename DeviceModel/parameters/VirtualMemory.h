#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "DeviceModel/CommonServices.h"
#include "DeviceModel/parameters/Parameter.h"
#include "foundation/data/BinaryBuffer.h"

namespace dtm {

// One set of all device parameters with the bytes of their values. The bytes stand in the order in which the parameters
// were created: stored data sets rely on this order. During an edit session, the edited values stand beside the
// committed ones. Not safe for use by several threads at once: CParameters hands out an image together with its lock.
class CVirtualMemory {
 public:
  // The services must outlive the image.
  CVirtualMemory(const CCommonServices& services, std::u16string_view name, bool is_online);
  CVirtualMemory(const CVirtualMemory&) = delete;
  CVirtualMemory& operator=(const CVirtualMemory&) = delete;
  ~CVirtualMemory();

  const std::u16string& GetName() const { return name_; }
  bool IsOnline() const { return is_online_; }
  std::int32_t GetKey() const { return key_; }
  void SetKey(std::int32_t key) { key_ = key; }

  // A second parameter with the same id is logged and replaces the first one.
  CParameterBase& AddParameter(std::unique_ptr<CParameterBase> parameter);
  // Null for an unknown id, which GetParameter also logs.
  CParameterBase* GetParameter(ParameterId id) const;
  CParameterBase* FindParameter(ParameterId id) const;
  // Null for an unknown id, and for an id that is no value.
  CPrimitiveParameter* FindValue(ParameterId id) const;
  // Raises std::runtime_error for an unknown id, and for an id that is no value.
  CPrimitiveParameter& GetPrimitiveParameter(ParameterId id) const;
  // All ids, in the order in which the parameters were added.
  const std::vector<ParameterId>& GetRegisteredIds() const { return registered_; }
  // The ids of all readable values, in ascending order.
  std::vector<ParameterId> GetReadableIds() const;
  std::vector<ParameterId> GetUpdaterParameterIds() const;
  // The values whose unit the parameter is. Empty for a parameter that is no unit.
  std::vector<ParameterId> GetValuesIn(ParameterId unit) const;

  // With `working`, the edited bytes, which are the committed bytes outside an edit session; else the committed bytes.
  const CBinaryBuffer& GetBuffer(bool working) const { return working && working_ ? *working_ : committed_; }
  CBinaryBuffer& GetBuffer(bool working) { return working && working_ ? *working_ : committed_; }
  // Makes room for the value of a new parameter, and returns the offset of the value.
  std::uint32_t Allocate(std::uint32_t size);

  // Takes a value from the device. When the value is a unit and has changed, the values in this unit no longer count as
  // current in the online image. Raises what GetPrimitiveParameter and SetRawValue raise.
  void WriteRaw(ParameterId id, std::span<const std::uint8_t> value);
  // Called when the device did not tell a value that it was asked for. The value no longer counts as current, nor do
  // the values whose unit it is. A `reason` is kept as the value's refusal. Without effect for an unknown id.
  void Invalidate(ParameterId id, std::u16string_view reason = {});
  // No value counts as current any longer.
  void InvalidateAll();
  // Settings no longer count as current: the values that change only when somebody changes them. Units stay current, as
  // the device tells a unit anew with each value.
  void InvalidateSettings();
  // Sets the device that gives the values of the online image from now on. After a change of the device, no value
  // counts as current, as the new device has told nothing yet.
  void SetDeviceId(DeviceId id);
  DeviceId GetDeviceId() const { return device_id_; }
  // Whether the present device has reported an alarm, and not yet its end. The device does not tell which of its values
  // the alarm means.
  bool HasAlarm(ParameterId extended_status) const;
  // Must be called after each typed change of a value.
  void NotifyValueEdited(ParameterId id);

  // An edit session begins with the committed values, and goes on after a commit or a cancel.
  void BeginEdit();
  // Returns whether there was something to commit. Values beyond their limits are left out.
  bool CommitEdit();
  // Commits the edit of one value alone.
  void CommitValue(ParameterId id);
  // Drops all edits and runs the updaters. Without an edit session, drops only the refused entries and returns false.
  bool CancelEdit();
  bool HasEditChanges() const { return !GetEditedIds().empty(); }
  std::vector<ParameterId> GetEditedIds() const;
  std::vector<ParameterId> GetDifferingIds(const CVirtualMemory& other) const;
  // Whether a commit, RestoreBytes or TakeValues has changed values since the last ResetModified.
  bool IsModified() const { return is_modified_; }
  void ResetModified() { is_modified_ = false; }
  // The committed values, as stored data sets hold them.
  std::vector<std::uint8_t> SaveBytes() const;
  // Replaces all values by stored bytes, and drops all edits. The observers of each value that changes are told. An
  // index that selects nothing becomes 0. Missing afterwards are the values in `missing`, and those for which an
  // earlier version stored no bytes. Returns false and changes nothing when there are too many bytes.
  bool RestoreBytes(std::span<const std::uint8_t> bytes, const std::vector<ParameterId>& missing = {});
  // In the offline image: the settings that nobody has entered yet, and the values that the device did not tell during
  // an upload. The bytes of a missing value mean nothing.
  std::vector<ParameterId> GetMissingIds() const;
  bool IsMissing(ParameterId id) const;
  // Takes the values of `ids` from another image, which got them from the device.
  void TakeValues(const CVirtualMemory& source, std::span<const ParameterId> ids);

  void RunUpdaters(bool begin) const;

  void SetEventSink(IUIManager* sink) { sink_ = sink; }
  // Adds a control that gets the events; `name` is the name with which the control registers.
  void AddListener(std::u16string name) { listeners_.push_back(std::move(name)); }
  const std::vector<std::u16string>& GetListeners() const { return listeners_; }
  void Fire(NotificationCode event, ParameterId id) const;

 private:
  template <typename Function>
  void ForEachValue(Function function) const;
  template <typename Condition>
  std::vector<ParameterId> FindIds(Condition condition) const;
  bool Commit(CPrimitiveParameter& value);
  void ForgetLastEntries();
  void Forget(CPrimitiveParameter& value);
  void ForgetValuesIn(ParameterId unit);

  const CCommonServices& services_;
  const std::u16string name_;
  const bool is_online_;
  std::int32_t key_ = 0;
  DeviceId device_id_;
  std::vector<std::pair<ParameterId, std::unique_ptr<CParameterBase>>> parameters_;  // by id
  std::vector<ParameterId> registered_;
  CBinaryBuffer committed_;
  std::optional<CBinaryBuffer> working_;
  bool is_modified_ = false;
  IUIManager* sink_ = nullptr;
  std::vector<std::u16string> listeners_;
};

}  // namespace dtm
