#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "DeviceModel/communication/CommunicationService.h"
#include "dtm/requests/ControlRequest.h"

namespace dtm {

// The reading or writing of one parameter of the device, for the control that the key names. Both are for the online
// image.
class CParameterRequest : public CControlRequest {
 public:
  const std::u16string& GetKey() const { return key_; }

 protected:
  CParameterRequest(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter)
      : core_(core), key_(key), parameter_(parameter) {}

  CDTMCoreImpl& core_;
  const std::u16string key_;
  const ParameterId parameter_;
};

// Without a connection it reads nothing: a refresh connects again. The user gets no messages, as controls read again
// and again, but one when the device stays busy.
class CReadRequest : public CParameterRequest {
 public:
  using Reading = std::shared_ptr<const CCommunicationOptimizer::Reading>;

  CReadRequest(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter, Reading reading)
      : CParameterRequest(core, key, parameter), reading_(std::move(reading)) {}

  void Execute(CDTMCoreImpl& core) override;

 private:
  const Reading reading_;
};

// Writes what a user typed to the device that he saw, unless he has typed something else since. The entry ends with the
// request: a value that was not written no longer counts as read, and the user is told why, once.
class CWriteRequest : public CParameterRequest {
 public:
  // Takes the entry that waits. Without one, there is nothing to write.
  CWriteRequest(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter);
  ~CWriteRequest() override;

  void Execute(CDTMCoreImpl& core) override;
  bool ChangesValues() const override { return true; }
  bool IsPromised() const override { return true; }

 private:
  // Whether no other entry has taken the place of this one.
  bool IsWaiting() const;
  // Without effect, and false, otherwise.
  bool EndEntry(bool is_written) const;
  void Tell(const CParameterResult& result) const;
  // Whether the device answers that it took another value than the entered one.
  bool HasOtherValue(const CParameterResult& result) const;
  // The key's text names the value, and may go on with a remark.
  std::u16string Explain(std::u16string_view key, std::u16string_view remark) const;
  void TellUser(std::u16string text) const;
  // The same for an entry that the device does not have. The reason stays beside the value as well.
  void Refuse(std::u16string_view key, std::u16string_view remark = {}) const;

  std::shared_ptr<const DeviceEntry> entry_;
  bool is_served_ = false;
  std::u16string obstacle_;  // at a device that answers
};

// Both queue a request, and answer false when there is none: the queue does not run, the value can't be read or is on
// its way already. A reading lets the DTM connect by itself, now and then, and read what decides which values show.
bool QueueRead(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter, bool at_front);
bool QueueWrite(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter, bool at_front);
// Drop what waits with this key, or all.
void DropReads(CDTMCoreImpl& core, std::u16string_view key, bool all);
void DropWrites(CDTMCoreImpl& core, std::u16string_view key, bool all);
// Gives up what a user typed for the device, as he wishes. What is just being written stays so.
void DropEntries(CDTMCoreImpl& core);

}  // namespace dtm
