/*
 * Moves single values between the online image and the device: readings, writes of what a user has
 * entered, and confirmations of a value by reading it back. The Queue functions decide whether a
 * request makes sense and return false if none was queued. An entry waits in the image until its
 * write request ends it, in Execute or at the latest in the destructor. A failed write or
 * confirmation is told as a message and marked on the value, and the controls learn of changes
 * through the image.
 */
#include "dtm/requests/ParameterRequests.h"

#include <algorithm>

#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/OnlineValues.h"
#include "dtm/requests/RefreshRequest.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// `at_front` means ahead of the readings, not ahead of everything that waits.
bool Push(CDTMCoreImpl& core, std::unique_ptr<CRequest> request, bool at_front) {
  auto& requests = core.GetRequests();
  return at_front ? requests.PushBeforeReadings(std::move(request)) : requests.PushBack(std::move(request));
}

// Matches by type first, then by key unless `all` is set. The returned function holds only a view
// of the key, so it must be used while the key's text exists.
template <typename Request>
std::function<bool(const CRequest&)> IsFrom(std::u16string_view key, bool all) {
  return [key, all](const CRequest& request) {
    const auto* found = dynamic_cast<const Request*>(&request);
    return found && (all || found->GetKey() == key);
  };
}

}  // namespace

// True only when a reading was queued. False also covers a parameter that the image lacks, a
// missing connection, and a value that needs no reading.
bool QueueRead(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter, bool at_front) {
  auto& model = core.GetDeviceModel();
  const bool is_connected = core.GetHartAccess().IsConnected();
  const bool can_connect = IsCommunicationSet(core.GetStatus().GetState()) && !core.GetConnectedDevice().IsLeftAlone();
  {
    // The block ends the hold on the image before anything is queued.
    const auto image = model.GetParameters().GetVirtualMemory(kOnlineImage);
    if (!image->FindValue(parameter)) return false;
    // Without a connection the value can't be confirmed, so it must not go on counting as current.
    if (!is_connected) image->Invalidate(parameter);
  }
  // Connecting is left to the refresh, as a reading itself gives up when there is no connection.
  // That is why the next line ends without queueing one.
  if (can_connect && !model.GetConsistencyService().IsConsistent()) CRefreshRequest::Push(core, false);
  if (!is_connected) return false;
  auto reading = model.GetCommandService().GetOptimizer().NeedsRead(parameter);
  return reading && Push(core, std::make_unique<CReadRequest>(core, key, parameter, std::move(reading)), at_front);
}

// The entry must already wait in the image: the request picks it up in its constructor and has
// nothing to do if there is none.
bool QueueWrite(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter, bool at_front) {
  auto& model = core.GetDeviceModel();
  if (model.GetParameters().GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(parameter).IsFixed()) return false;
  // A reading that was asked for before the write does not count as one after it.
  model.GetCommandService().GetOptimizer().InvalidateCommandParameters(parameter);
  return Push(core, std::make_unique<CWriteRequest>(core, key, parameter), at_front);
}

// Refused while an entry waits, since that will change the value anyway, and for a text that can't
// be read as a value of this parameter.
bool QueueConfirmation(CDTMCoreImpl& core, ParameterId parameter, std::u16string_view value, const SeenValue& seen) {
  const auto is_possible = [&] {
    const auto image = core.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
    const auto& known = image->GetPrimitiveParameter(parameter);
    return !known.GetWaitingEntry() && !known.ReadEntry(value).value.empty();
  };
  return is_possible() && Push(core, std::make_unique<CConfirmRequest>(core, parameter, value, seen), true);
}

// Drops only what waits: a control that turns to other values is no reason to give up a slow channel.
void DropReads(CDTMCoreImpl& core, std::u16string_view key, bool all) {
  core.GetRequests().RemoveIf(IsFrom<CReadRequest>(key, all));
}

// Goes through Cancel and not RemoveIf, so it is not limited to writes that still wait. An
// unserved write refuses its entry when it is destroyed.
void DropWrites(CDTMCoreImpl& core, std::u16string_view key, bool all) {
  core.GetRequests().Cancel(IsFrom<CWriteRequest>(key, all));
}

// Ends the entries without a message. Write requests that are still queued then find their entry
// gone, write nothing and refuse nothing.
void DropEntries(CDTMCoreImpl& core) {
  const auto image = core.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
  for (const auto id : image->GetRegisteredIds()) {
    auto* value = image->FindValue(id);
    const auto entry = value ? value->GetWaitingEntry() : nullptr;
    if (!entry) continue;
    value->EndWaitingEntry(*entry);
    image->Fire(NotificationCode::kValueRead, id);
  }
}

// The message is shown in any case, but the value is marked only when no entry waits for it.
// Callers that hold an entry must therefore end it first, or the mark is lost.
void CParameterRequest::TellRefusal(const std::u16string& text, std::u16string_view remark) const {
  core_.GetMessages().SignalError(remark.empty() ? text : text + u" " + std::u16string(remark));
  const auto image = core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
  auto& value = image->GetPrimitiveParameter(parameter_);
  if (value.GetWaitingEntry()) return;  // he has typed something else since
  value.SetRefusal(CPrimitiveParameter::Refused::kEntry,
                   remark.empty() ? text : CStringUtilities::PutReasonFirst(remark, text));
  image->Fire(NotificationCode::kValueRead, parameter_);
}

void CReadRequest::Execute(CDTMCoreImpl& core) {
  // ReachDevice would connect, so the connection is checked first: a reading whose connection has
  // closed since it was queued just ends.
  if (!core.GetHartAccess().IsConnected() || !ReachDevice(core)) return;
  auto& model = core.GetDeviceModel();
  if (!model.GetIdentificationService()->FollowChanges() && !core.GetConnectedDevice().ReachAgain()) return;
  auto& consistency = model.GetConsistencyService();
  // Locked anew for each question below, so the image is not held while the device answers.
  const auto image = model.GetParameters().GetImage(kOnlineImage);
  // A value that shows stays while the device is busy for a moment. Any other value is asked for again later, and
  // holds up no reading.
  const bool may_wait = consistency.IsConsistent() && image.Lock()->GetPrimitiveParameter(parameter_).IsUpToDate();
  // Taken before the reading, which can change it. The first refusal finds no earlier one and
  // stays quiet; if the next reading is refused too, the user is told.
  const bool was_refused = !image.Lock()->GetPrimitiveParameter(parameter_).GetRefusal().empty();
  const auto tell = [&] {
    if (!was_refused) return;  // a single answer may be damaged
    const auto label = Translate(image.Lock()->GetPrimitiveParameter(parameter_).GetLabel());
    core.GetConnectedDevice().TellOfRefusal(label);
  };
  try {
    const auto result = model.GetCommunicationService().ReadParameter(
        parameter_, {.shows_messages = false, .waits_while_busy = may_wait, .insists = false});
    using enum CParameterResult::End;
    // Busy does not count as a refusal. It makes the online values fail only where the reading was
    // allowed to wait.
    const bool is_busy = result.end == kRefused && result.code == kDeviceBusy;
    if (may_wait && is_busy) consistency.Fail(Translate(u"TRANSFER_DEVICE_BUSY"));
    if ((result.end == kRefused && !is_busy) || result.end == kNoData) tell();
  } catch (...) {
    // Invalid data counts like a refusal, so a single case stays quiet here as well.
    if (Caught(HERE).GetCode() == kErrorInvalidData) tell();
    core.GetConnectedDevice().ReachAgain();
    throw;
  }
}

// Without a waiting entry the request counts as served from the start, which keeps Execute and the
// destructor from touching a null entry.
CWriteRequest::CWriteRequest(CDTMCoreImpl& core, std::u16string_view key, ParameterId parameter)
    : CParameterRequest(core, key, parameter) {
  const auto image = core.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
  entry_ = image->GetPrimitiveParameter(parameter).GetWaitingEntry();
  is_served_ = !entry_;
}

// Reached with an unserved entry when the request was dropped or the online values could not be
// prepared. If the entry has been replaced meanwhile, EndEntry returns false and nothing is told.
CWriteRequest::~CWriteRequest() {
  if (!is_served_ && EndEntry(false)) Refuse(u"ERROR_WRITING_ENTRY", obstacle_);
}

void CWriteRequest::Execute(CDTMCoreImpl& core) {
  if (is_served_) return;
  if (!PrepareOnlineValues(core)) {
    // Becomes the remark of the refusal in the destructor. It is left empty when the device is not
    // the expected one.
    if (core.GetConnectedDevice().IsExpected()) obstacle_ = Translate(u"ONLINE_CONSISTENCY_INCOMPLETE") + u".";
    return;
  }
  // Set only now, so that a failed preparation still reaches the refusal in the destructor. From
  // here each path deals with the entry itself.
  is_served_ = true;
  // The entry was replaced or dropped while the request waited, so its value must not reach the
  // device.
  if (!IsWaiting()) return;
  try {
    const auto result = core.GetDeviceModel().GetCommunicationService().WriteParameter(parameter_, *entry_, true);
    // Has to come before Tell, because TellRefusal does not mark a value whose entry still waits.
    EndEntry(result.IsWritten());
    if (result.IsWritten()) core.GetStatus().SetDataSetState(DataSetState::kValidModified);
    Tell(result);
    const bool is_busy = result.end == CParameterResult::End::kRefused && result.code == kDeviceBusy;
    if (is_busy && core.IsClosing()) core.GetRequests().Clear();  // a frame can't wait minutes for the other requests
  } catch (...) {
    // Not written as far as is known, so the value is invalidated and has to be read again.
    EndEntry(false);
    Refuse(u"ERROR_WRITING_NOT_CONFIRMED", Caught(HERE).GetErrorText());  // the value may have arrived
    core.GetConnectedDevice().ReachAgain();
    throw;
  }
}

void CWriteRequest::Tell(const CParameterResult& result) const {
  using enum CParameterResult::End;
  const auto remark = result.remark.empty() ? std::u16string() : Translate(result.remark);
  switch (result.end) {
    case kDone:
      // A device can accept a write and still keep another value. That counts as a refusal, while
      // a mere remark is only shown and leaves the value unmarked.
      if (HasOtherValue(result)) return Refuse(u"WRITING_PARAM_OTHER_VALUE", remark);
      if (!remark.empty()) core_.GetMessages().SignalError(Explain(u"WRITING_PARAM_REMARK") + u" " + remark);
      break;
    case kNotPossible:
    case kRefused:
      return Refuse(u"ERROR_WRITING_ENTRY", remark);
    case kOtherUnit:
      return Refuse(u"ERROR_WRITING_OTHER_UNIT");
    case kUnitChanged:
      return Refuse(u"WRITING_PARAM_UNIT_CHANGED");
    case kNoData:
      return Refuse(u"ERROR_WRITING_NOT_CONFIRMED");
  }
}

// False when the result brought no value for this parameter, as there is nothing to compare.
// Differences that LooksAlike lets pass are not reported.
bool CWriteRequest::HasOtherValue(const CParameterResult& result) const {
  const auto taken = std::ranges::find(result.brought, parameter_, &RequestValue::parameter);
  const auto image = core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
  const auto& value = image->GetPrimitiveParameter(parameter_);
  return taken != result.brought.end() && !value.LooksAlike(taken->value, entry_->value);
}

// Compares the entry itself and not its value, so a later entry with an equal value is still a
// different one.
bool CWriteRequest::IsWaiting() const {
  const auto image = core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
  return image->GetPrimitiveParameter(parameter_).GetWaitingEntry() == entry_;
}

bool CWriteRequest::EndEntry(bool is_written) const {
  // Taken before IsWaiting asks, so that the check and the ending fall under one hold of the
  // image.
  const auto image = core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
  if (!IsWaiting()) return false;
  image->GetPrimitiveParameter(parameter_).EndWaitingEntry(*entry_);
  // A written value is announced as read, while any other is invalidated.
  is_written ? image->Fire(NotificationCode::kValueRead, parameter_) : image->Invalidate(parameter_);
  return true;
}

std::u16string CWriteRequest::Explain(std::u16string_view key) const {
  const auto image = core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
  const auto& value = image->GetPrimitiveParameter(parameter_);
  return FormatText(Translate(key), Translate(value.GetLabel()), value.Describe(entry_->value));
}

void CWriteRequest::Refuse(std::u16string_view key, std::u16string_view remark) const {
  TellRefusal(Explain(key), remark);
}

// Covers a request that was dropped, could not prepare the values, failed to read or threw: in
// each case is_read_ is still false.
CConfirmRequest::~CConfirmRequest() {
  if (is_read_) return;
  // Fetches the label in a lambda, so the hold on the image ends before TellRefusal takes it
  // again.
  const auto get_label = [this] {
    const auto image = core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
    return Translate(image->GetPrimitiveParameter(parameter_).GetLabel());
  };
  TellRefusal(FormatText(Translate(u"ERROR_WRITING_NOT_CONFIRMED"), get_label()));
}

void CConfirmRequest::Execute(CDTMCoreImpl& core) try {
  auto& model = core.GetDeviceModel();
  // If the reading throws, is_read_ keeps its false, so the handler below needs no refusal of its
  // own: the destructor tells it.
  is_read_ = PrepareOnlineValues(core) &&
             model.GetCommunicationService().ReadParameter(parameter_, {.shows_messages = false}).IsDone();
  if (!is_read_) return;
  // Compares the value read with the one given, in view of the unit and device noted with it. An
  // empty text means they agree, and the request ends quietly.
  const auto difference = model.GetUIService().FindDifference(parameter_, value_, {unit_, device_});
  if (!difference.empty()) TellRefusal(difference);
} catch (...) {
  core.GetConnectedDevice().ReachAgain();
  throw;
}

}  // namespace dtm
