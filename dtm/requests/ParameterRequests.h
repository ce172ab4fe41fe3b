#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "DeviceModel/communication/CommunicationService.h"
#include "DeviceModel/views/UIServiceBase.h"
#include "dtm/requests/ControlRequest.h"

namespace dtm {

// Reads or writes one parameter of the online image at the device, for the control that the key names.
class CParameterRequest : public CControlRequest {
 public:
  const std::u16string& GetKey() const { return key_; }

 protected:
  CParameterRequest(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter)
      : core_(core), key_(key), parameter_(parameter) {}

  // Tells the user that the device does not have what he entered, with a remark that tells why, if anybody knows. Both
  // stay beside the value as well.
  void TellRefusal(const std::u16string& text, std::u16string_view remark = {}) const;

  CDTMCoreImpl& core_;
  const std::u16string key_;
  const ParameterId parameter_;
};

// Without a connection it reads nothing: a refresh connects again. As controls read again and again, a single failure
// brings the user no message. He is told when the device stays busy, or refuses the value again.
class CReadRequest : public CParameterRequest {
 public:
  using Reading = std::shared_ptr<const CCommunicationOptimizer::Reading>;

  CReadRequest(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter, Reading reading)
      : CParameterRequest(core, key, parameter), reading_(std::move(reading)) {}

  void Execute(CDTMCoreImpl& core) override;

 private:
  const Reading reading_;
};

// Writes what a user typed, to the device that he saw, unless he has typed something else since. The entry ends with
// the request. When it was not written, the value no longer counts as read, and the user is told the reason, once.
class CWriteRequest : public CParameterRequest {
 public:
  // Takes the entry that waits at the parameter. Without an entry, there is nothing to write.
  CWriteRequest(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter);
  ~CWriteRequest() override;

  void Execute(CDTMCoreImpl& core) override;
  bool KeepsItsPlace() const override { return true; }
  bool IsPromised() const override { return true; }

 private:
  // Whether no other entry has replaced this one.
  bool IsWaiting() const;
  // Ends the entry. Without effect, and false, when another entry has replaced it.
  bool EndEntry(bool is_written) const;
  void Tell(const CParameterResult& result) const;
  // Whether the device answers that it took another value than the entered one.
  bool HasOtherValue(const CParameterResult& result) const;
  // The text of the language key names the value.
  std::u16string Explain(std::u16string_view key) const;
  void Refuse(std::u16string_view key, std::u16string_view remark = {}) const;

  std::shared_ptr<const DeviceEntry> entry_;
  bool is_served_ = false;
  std::u16string obstacle_;  // the reason why a device that answers does not have the entry
};

// Reads a value that its user has entered just as he saw it, and tells him when the device has another one by now. He
// is told too when the device does not answer. Nothing is written: he may also have taken a change back.
class CConfirmRequest : public CParameterRequest {
 public:
  CConfirmRequest(CDTMCoreImpl& core, ParameterId parameter, std::u16string_view value, const SeenValue& seen)
      : CParameterRequest(core, {}, parameter), value_(value), unit_(seen.unit), device_(seen.device) {}
  ~CConfirmRequest() override;

  void Execute(CDTMCoreImpl& core) override;
  // A later entry may not come first.
  bool KeepsItsPlace() const override { return true; }
  bool IsPromised() const override { return true; }

 private:
  const std::u16string value_;
  const std::u16string unit_;
  const std::u16string device_;
  bool is_read_ = false;
};

// QueueRead and QueueWrite queue a request. They return false when there is none: the queue does not run, the value
// can't be read or written, or it is on its way already. QueueRead lets the DTM connect by itself, now and then, and
// read what decides which values show.
bool QueueRead(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter, bool at_front);
bool QueueWrite(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter, bool at_front);
// Queues a CConfirmRequest. Returns false when the text is no value, and when an entry is on its way: its user will
// learn what becomes of that.
bool QueueConfirmation(CDTMCoreImpl& core, ParameterId parameter, std::u16string_view value, const SeenValue& seen);
// DropReads and DropWrites drop the waiting requests with this key, or all. DropWrites also cancels a write that has
// begun.
void DropReads(CDTMCoreImpl& core, std::u16string_view key, bool all);
void DropWrites(CDTMCoreImpl& core, std::u16string_view key, bool all);
// Gives up what a user typed for the device, as he wishes. A write that has begun goes on.
void DropEntries(CDTMCoreImpl& core);

}  // namespace dtm
