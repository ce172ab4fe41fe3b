/*
 * Holds what transfers have in common: a list of requests that another thread can cancel, and the
 * frame around the actual work. Accept registers a request, and Run checks the connected device,
 * notes its state in device_, calls the derived Transfer and turns an exception into a message.
 * Within Transfer, TakeSteps keeps the steps on one connection, and Complete reports what was
 * refused. CheckDevice, NoteDevice(changes) and CountChanges build on device_, so they are
 * meaningful only after Run has set it.
 */
#include "DeviceModel/transfer/TransferService.h"

#include <algorithm>
#include <sstream>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/LanguageSupport.h"
#include "platform/Clock.h"
#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

bool IsNew(const DeviceDescription& device, const CVirtualMemory& image) {
  // The check for kNoParameter comes first, so that the id is not read from a device description
  // that names no such parameter.
  return !image.IsOnline() && device.device_id != kNoParameter && !ReadDeviceId(device, image).IsKnown();
}

DeviceId ReadDeviceId(const DeviceDescription& device, const CVirtualMemory& image) {
  const auto get = [&](ParameterId id) { return image.GetPrimitiveParameter(id).GetValueWrapper().GetUInt32(); };
  return {static_cast<std::uint16_t>(get(device.device_type)), get(device.device_id)};
}

std::u16string CDeviceState::Write() const {
  return FormatText(u"%u %u %u", device_id.type, device_id.number, changes);
}

std::optional<CDeviceState> CDeviceState::Read(std::u16string_view text) {
  std::istringstream numbers(ToUtf8(text));
  numbers.imbue(std::locale::classic());  // a frame may use another one
  CDeviceState state;
  // A missing number, or a change count above 65535, sets the stream's fail bit, and the caller
  // gets nothing.
  numbers >> state.device_id.type >> state.device_id.number >> state.changes;
  return numbers ? std::optional(state) : std::nullopt;
}

std::shared_ptr<CTransferRequest> CTransferService::Accept(std::u16string_view invoke_id) {
  const std::lock_guard lock(mutex_);
  // Ended requests are dropped here, which keeps the list from growing with each transfer.
  std::erase_if(requests_, [](const auto& request) { return request.expired(); });
  const auto request = std::make_shared<CTransferRequest>(std::u16string(invoke_id));
  // The list keeps only a weak pointer, so the request lives just as long as its owner holds it.
  requests_.push_back(request);
  return request;
}

bool CTransferService::Cancel(std::u16string_view invoke_id) {
  const std::lock_guard lock(mutex_);
  bool is_there = false;
  for (const auto& accepted : requests_) {
    const auto request = accepted.lock();
    if (!request || request->invoke_id != invoke_id) continue;
    // The loop goes on after a match, so all living requests with this id are cancelled.
    request->is_cancelled = is_there = true;
  }
  return is_there;
}

bool CTransferService::IsBusy() {
  const std::lock_guard lock(mutex_);
  return !std::ranges::all_of(requests_, [](const auto& request) { return request.expired(); });
}

CTransferResult CTransferService::Run(CTransferRequest& request) {
  constexpr Clock::milliseconds kPauseBeforeFirstExchange(20);
  CTransferResult result;
  auto* identification = environment_.identification;
  ReportProgress(0);
  if (identification && identification->IsExpectedDeviceTypeConnected()) {
    try {
      // Must precede Transfer, which compares the device's later id and change counter with this
      // state.
      device_ = {identification->GetDeviceId(), identification->GetChangeCounter()};
      Clock::Sleep(kPauseBeforeFirstExchange);
      result = Transfer(request);
    } catch (...) {
      // The exception skipped the assignment, so the result keeps its default end, kFailed.
      LogCaught(HERE);
      TellFailure(Caught(HERE).GetErrorText());
    }
    // A question is no end yet: the request may run again, and the data set is published then.
    if (result.end != CTransferResult::End::kAsks) Publish(result.end);
  } else {
    ReportProgress(100);
    environment_.interfaces.SignalError(
        FormatText(Translate(u"ERROR_CONNECTED_DEVICE"),
                   identification ? identification->GetErrorText() : Translate(u"CANNOT_CONNECT_TO_DEVICE")));
  }
  return result;
}

bool CTransferService::TakeSteps(const CTransferRequest& request, std::size_t count,
                                 const std::function<void(std::size_t)>& step, std::size_t percent) {
  // A new connection may lead to another device, so all steps go over the same connection.
  auto& access = *environment_.interfaces.hart_access;
  const auto connection = access.GetConnectionNumber();
  const auto check_connection = [&] {
    if (!access.IsConnected() || access.GetConnectionNumber() != connection) {
      throw CBaseException(HERE, kErrorConnectionAborted);
    }
  };
  if (count == 0) ReportProgress(50);
  // The flag is looked at between steps only; a step that has begun is completed.
  for (std::size_t i = 0; i < count && !request.is_cancelled; ++i) {
    check_connection();
    step(i);
    // With 4 steps and 99 percent, this reports 0, 24, 49 and 74; the 99 follows after the loop.
    ReportProgress(percent * i / count);
  }
  // The last step has no successor to check its connection, so it is checked here, also after a
  // cancellation.
  check_connection();
  ReportProgress(percent);
  return !request.is_cancelled;
}

CParameterResult CTransferService::Ask(ParameterId id, const SharedImage& image) const {
  return environment_.communication.UploadParameter(id, image);
}

void CTransferService::CheckDevice(DeviceId device_id) const {
  if (device_id != device_.device_id) throw CBaseException(HERE, Translate(u"TRANSFER_OTHER_DEVICE"));
}

std::u16string CTransferService::ReadName(ParameterId id) const {
  // A temporary image takes the answer, so the data set is not touched.
  CTransferImage image(environment_);
  const bool is_read = Ask(id, environment_.parameters.Share(image)).IsDone();
  CheckDevice(environment_.identification->GetDeviceId());  // another one may have answered after a lost telegram
  return is_read ? image.GetPrimitiveParameter(id).GetEngineeringValue() : Translate(u"METHOD_NOT_READ");
}

void CTransferService::NoteDevice(std::uint16_t changes) const {
  auto known = device_;
  // The sum wraps at 16 bits: 65535 and 2 more give 1. CountChanges subtracts in the same way, so
  // differences stay right across the wrap.
  known.changes = static_cast<std::uint16_t>(known.changes + changes);
  NoteDevice(known);
}

// Earlier versions of the DTM did not note the device. In their data sets, the uploaded values tell it.
std::optional<CDeviceState> CTransferService::GetMetDevice(const CVirtualMemory& settings) const {
  const auto& device = environment_.device;
  if (const auto noted = CDeviceState::Read(met_device_.GetValue())) return noted;
  if (IsNew(device, settings)) return std::nullopt;
  const auto changes = settings.GetPrimitiveParameter(device.change_counter).GetValueWrapper().GetUInt32();
  return CDeviceState{ReadDeviceId(device, settings), static_cast<std::uint16_t>(changes)};
}

std::u16string CTransferService::DescribeRefusals(const CVirtualMemory& image,
                                                  const std::vector<Refusal>& refusals) const {
  if (refusals.empty()) return {};
  std::u16string names;
  for (const auto& [id, reason] : refusals) {
    // Two refused values, the second with a reason, give "First; Second (reason)".
    names += (names.empty() ? u"" : u"; ") + Translate(image.GetPrimitiveParameter(id).GetLabel());
    if (!reason.empty()) names += u" (" + Translate(reason) + u")";
  }
  return FormatText(Translate(kind_.refused_text), names);
}

void CTransferService::Complete(const CVirtualMemory& image, const std::vector<Refusal>& refusals,
                                std::u16string_view remark) {
  // Ends the progress display before a message can appear.
  ReportProgress(100);
  auto text = remark.empty() ? std::u16string() : Translate(remark);
  const auto refused = DescribeRefusals(image, refusals);
  // Only the refused values are logged; the remark goes to the user alone.
  if (!refused.empty()) environment_.services.logger.Log(kLogError, kind_.log_title, refused);
  if (!refused.empty() && !text.empty()) text += u" ";
  text += refused;
  if (!text.empty()) environment_.interfaces.SignalError(text);
}

void CTransferService::TellFailure(std::u16string_view reason) const {
  environment_.services.logger.Log(kLogError, kind_.log_title, reason);
  environment_.interfaces.SignalError(DescribeFailure(reason));
}

void CTransferService::SetDataSetState(DataSetState state) const {
  if (environment_.interfaces.data_set) environment_.interfaces.data_set->SetDataSetState(state);
  const bool agrees = state == DataSetState::kAllDataLoaded;
  // Other states leave the mark for changes in the device as it is.
  if (agrees && environment_.interfaces.status) environment_.interfaces.status->SetIsModifiedInDevice(false);
}

// The frame is asked to save also after a failed upload, which leaves the data set as it was: a frame that waits for
// the save may then go on.
void CTransferService::Publish(CTransferResult::End end) const try {
  auto* data_set = environment_.interfaces.data_set;
  if (!data_set) return;
  // A cancelled upload is not saved. A transfer that does not fill the data set publishes it after
  // any end, but does not mark it as modified.
  if (kind_.fills_data_set) {
    if (end == CTransferResult::End::kCanceled) return;
    data_set->SetModified();
  }
  data_set->Publish();
} catch (...) {
  // Run calls this outside its own try block and must not raise, so the error ends here.
  LogCaught(HERE);
}

void CTransferService::ReportProgress(std::size_t percent) const {
  auto* frame = environment_.interfaces.notification;
  const auto text = Translate(kind_.progress_text);
  // The display is hidden at exactly 100, which is why TakeSteps stops at 99 by default and leaves
  // the 100 to the end of the transfer.
  if (frame) frame->SignalProgress(text, static_cast<std::uint16_t>(percent), percent != 100);
}

void EndOn(const CParameterResult& result, std::uint8_t response_code, std::u16string_view text) {
  // Refusals with another code pass, so that the caller can go on with the next value.
  if (result.end == CParameterResult::End::kRefused && result.code == response_code) {
    throw CBaseException(HERE, Translate(text));
  }
}

}  // namespace dtm
