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

// One set of all device parameters with the bytes of their values, in the order in which the parameters were created:
// stored data sets rely on it. During an edit session the edited values stand beside the committed ones. Not safe for
// use by several threads at once: CParameters hands it out with its lock.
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

  // A second parameter of an id is logged and takes the place of the first.
  CParameterBase& AddParameter(std::unique_ptr<CParameterBase> parameter);
  // Null when there is none; the first form logs it.
  CParameterBase* GetParameter(ParameterId id) const;
  CParameterBase* FindParameter(ParameterId id) const;
  // Null also for a group.
  CPrimitiveParameter* FindValue(ParameterId id) const;
  // Raises std::runtime_error for an unknown id and for a group.
  CPrimitiveParameter& GetPrimitiveParameter(ParameterId id) const;
  // In the order in which they were added.
  const std::vector<ParameterId>& GetRegisteredIds() const { return registered_; }
  // Readable values in ascending order.
  std::vector<ParameterId> GetReadableIds() const;
  std::vector<ParameterId> GetUpdaterParameterIds() const;

  // The edited bytes, which are the committed ones while nothing is edited, or the committed bytes.
  const CBinaryBuffer& GetBuffer(bool working) const { return working && working_ ? *working_ : committed_; }
  CBinaryBuffer& GetBuffer(bool working) { return working && working_ ? *working_ : committed_; }
  // Makes room for a new parameter's value.
  std::uint32_t Allocate(std::uint32_t size);

  // A value from the device. In the online image, values that are shown in a unit no longer count as current when that
  // is another one now. Raises what GetPrimitiveParameter and SetRawValue raise.
  void WriteRaw(ParameterId id, std::span<const std::uint8_t> value);
  // The device did not tell the value when it should: it no longer counts as current, nor do the values that are shown
  // in this unit. The reason, if there is one, stands at the value. Without effect for an unknown id.
  void Invalidate(ParameterId id, std::u16string_view reason = {});
  // The same for all values that count as current.
  void InvalidateAll();
  // The same for what changes only when somebody changes it. Units are told anew with each value in them.
  void InvalidateSettings();
  // The device that gives the values of the online image from now on. Another one has told nothing yet.
  void SetDeviceId(DeviceId id);
  DeviceId GetDeviceId() const { return device_id_; }
  // A typed change was made.
  void NotifyValueEdited(ParameterId id);

  // An edit session begins with the committed values and goes on after a commit or a cancel, which answer false without
  // one.
  void BeginEdit();
  // True when there was something to commit. An entry beyond its limits is left out.
  bool CommitEdit();
  // Commits the edit of one value alone.
  void CommitValue(ParameterId id);
  // Drops all edits and runs the updaters; without an edit session, drops the refused entries alone.
  bool CancelEdit();
  bool HasEditChanges() const { return !GetEditedIds().empty(); }
  std::vector<ParameterId> GetEditedIds() const;
  std::vector<ParameterId> GetDifferingIds(const CVirtualMemory& other) const;
  // Whether other values were committed, restored or taken since the last reset.
  bool IsModified() const { return is_modified_; }
  void ResetModified() { is_modified_ = false; }
  // The committed values, as stored data sets hold them.
  std::vector<std::uint8_t> SaveBytes() const;
  // Takes stored bytes in the place of all values, and drops edits. Whoever observes a value that changes learns of it.
  // An index that selects nothing becomes 0. An earlier version stored fewer values: the others are missing. False for
  // too many bytes, and nothing changes.
  bool RestoreBytes(std::span<const std::uint8_t> bytes, const std::vector<ParameterId>& missing = {});
  // Of the offline image: settings that nobody has entered yet, and what the device did not tell when it was uploaded.
  // The values that stand there mean nothing.
  std::vector<ParameterId> GetMissingIds() const;
  bool IsMissing(ParameterId id) const;
  // Takes values that the device gave to another image.
  void TakeValues(const CVirtualMemory& source, std::span<const ParameterId> ids);

  void RunUpdaters(bool begin) const;

  void SetEventSink(IUIManager* sink) { sink_ = sink; }
  // A control that gets the events, under the name with which it registers.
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
