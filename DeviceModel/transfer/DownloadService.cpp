#include "DeviceModel/transfer/DownloadService.h"

#include <algorithm>
#include <utility>

#include "foundation/LanguageSupport.h"

namespace dtm {

namespace {

constexpr std::u16string_view kOtherUnit = u"TRANSFER_OTHER_UNIT";
constexpr std::u16string_view kOtherSensor = u"TRANSFER_OTHER_SENSOR";
constexpr std::u16string_view kOtherValue = u"TRANSFER_OTHER_VALUE";

}  // namespace

CDownloadService::CDownloadService(const CUpDownLoadEnvironment& environment)
    : CTransferService(environment, {.progress_text = u"DOWNLOAD_SERVICE_PROGRESS",
                                     .refused_text = u"DOWNLOAD_SERVICE_ERROR_WRITING_PARAM",
                                     .failed_text = u"DOWNLOAD_SERVICE_FAILED",
                                     .log_title = u"Error during download",
                                     .fills_data_set = false}) {}

std::shared_ptr<CTransferRequest> CDownloadService::PrepareDownload(std::u16string_view invoke_id) {
  const auto& parameters = environment_.parameters;
  if (parameters.GetVirtualMemory(kOfflineImage)->HasEditChanges()) {
    if (!MayDropEdits()) return nullptr;
    parameters.GetVirtualMemory(kOfflineImage)->CancelEdit();
  }
  return Accept(invoke_id);
}

bool CDownloadService::MayDropEdits() const {
  auto* dialog = environment_.interfaces.user_dialog;
  return dialog && dialog->ShowDialog(MessageType::kQuestion, Translate(u"DOWNLOAD_SERVICE_PROGRESS"),
                                      Translate(u"DOWNLOAD_SERVICE_UNAPPLIED_DATA"), MessageButtons::kOkCancel,
                                      MessageButton::kCancel) == MessageAnswer::kOk;
}

CTransferResult CDownloadService::Transfer(const CTransferRequest& request) {
  using enum CTransferResult::End;
  const auto& device = environment_.device;
  Download download{CTransferImage(environment_)};
  TakeOfflineValues(download.settings);
  const bool is_from_other = IsFromOtherDevice(download.settings);
  const auto unfit = is_from_other ? ListUnfit(download.settings) : std::vector<ParameterId>();
  const auto writes = ListWrites(download.settings, unfit, download.refusals);
  const bool is_complete = TakeSteps(request, device.download.size(), [&](std::size_t i) {
    const auto write = std::ranges::find(writes, device.download[i], [](const auto& ids) { return ids.front(); });
    if (write != writes.end()) Write(*write, download);
  });
  if (!is_complete || !Confirm(request, download)) {
    if (download.has_begun) TellFailure(Translate(u"TRANSFER_CANCELLED"));
    return {kCanceled, download.accepted};
  }
  if (download.refusals.empty()) MarkAsLoaded(download.settings);
  Complete(download.settings, download.refusals, is_from_other ? u"DOWNLOAD_SERVICE_OTHER_DEVICE" : u"");
  return {kSuccess, download.accepted};
}

void CDownloadService::TakeOfflineValues(CVirtualMemory& settings) const {
  const auto offline = environment_.parameters.GetVirtualMemory(kOfflineImage);
  settings.RestoreBytes(offline->SaveBytes(), offline->GetMissingIds());
}

bool CDownloadService::IsFromOtherDevice(const CVirtualMemory& settings) const {
  const auto& device = environment_.device;
  return !IsNew(device, settings) && settings.GetPrimitiveParameter(device.device_id).GetValueWrapper().GetUInt32() !=
                                         environment_.identification->GetDeviceId();
}

// Writes settings that go out together, and notes which of them the device has taken.
void CDownloadService::Write(const std::vector<ParameterId>& ids, Download& download) const {
  // Until the device has everything.
  if (!std::exchange(download.has_begun, true)) SetDataSetState(DataSetState::kValidModified);
  const auto result = environment_.communication.DownloadParameters(ids, download.settings);
  EndOn(result, kDeviceBusy, u"TRANSFER_DEVICE_BUSY");
  EndOn(result, kWriteProtected, u"TRANSFER_WRITE_PROTECTED");
  if (result.end == CParameterResult::End::kNotPossible) return;
  download.changes += result.IsDone();
  for (const auto id : ids) {
    // The device may answer that it took another value.
    const auto value = GetRequestValue(download.settings.GetPrimitiveParameter(id));
    if (result.IsDone() && std::ranges::find(result.brought, value) != result.brought.end()) {
      download.accepted.push_back(id);
    } else {
      download.refusals.push_back({id, result.end == CParameterResult::End::kOtherUnit ? kOtherUnit : u""});
    }
  }
}

// Makes sure that the device still holds what it has taken. False when the request was cancelled.
bool CDownloadService::Confirm(const CTransferRequest& request, Download& download) const {
  CheckHeld(download, false);
  CheckDeviceAgain();
  // Somebody else may have changed a setting that was written before. A device that does not count a write of what it
  // has already is asked in vain.
  const auto count_changes = [&] { return CountChanges(environment_.identification->GetChangeCounter()); };
  while (count_changes() != download.changes && !request.is_cancelled) {
    download.changes = count_changes();
    CheckHeld(download, true);
    CheckDeviceAgain();
  }
  return !request.is_cancelled;
}

// Somebody may have edited the data set meanwhile. Who does it from now on sets its state after this.
void CDownloadService::MarkAsLoaded(const CVirtualMemory& settings) const {
  const auto offline = environment_.parameters.GetVirtualMemory(kOfflineImage);
  const bool is_same =
      offline->SaveBytes() == settings.SaveBytes() && offline->GetMissingIds() == settings.GetMissingIds();
  if (is_same) SetDataSetState(DataSetState::kAllDataLoaded);
}

// The settings that go out together, as one command carries them, in the same unit.
std::vector<std::vector<ParameterId>> CDownloadService::ListWrites(const CVirtualMemory& settings,
                                                                   const std::vector<ParameterId>& unfit,
                                                                   std::vector<Refusal>& refusals) const {
  const auto& device = environment_.device;
  const bool is_new = IsNew(device, settings);
  // Without an upload, older data sets do not tell what was entered: only what differs from a new one.
  const bool is_marked = !is_new || !settings.GetMissingIds().empty();
  const auto changed = is_marked ? std::vector<ParameterId>() : settings.GetDifferingIds(CTransferImage(environment_));
  std::vector<std::vector<ParameterId>> writes;
  for (const auto id : device.download) {
    const auto& setting = settings.GetPrimitiveParameter(id);
    if (setting.Attributes().handling == Handling::kRead) continue;
    if (!is_marked && !std::ranges::binary_search(changed, id)) continue;
    if (!setting.IsUpToDate()) {
      if (!is_new) refusals.push_back({id, u"TRANSFER_NO_VALUE"});
      continue;
    }
    if (std::ranges::find(unfit, id) != unfit.end()) {
      refusals.push_back({id, kOtherSensor});
      continue;
    }
    const auto goes_with = [&](const std::vector<ParameterId>& ids) {
      const auto command = [&](ParameterId other) {
        return device.selector.GetCommandIdentifierForParameterWrite(other);
      };
      return command(ids.front()) == command(id) && GetUnit(settings, ids.front()) == GetUnit(settings, id);
    };
    const auto write = std::ranges::find_if(writes, goes_with);
    (write == writes.end() ? writes.emplace_back() : *write).push_back(id);
  }
  return writes;
}

// What was set for another type of sensor than the device has.
std::vector<ParameterId> CDownloadService::ListUnfit(const CVirtualMemory& settings) const {
  const auto online = environment_.parameters.GetImage(kOnlineImage);
  std::vector<ParameterId> unfit;
  for (const auto& [type, of_sensor] : environment_.device.sensors) {
    const auto result = environment_.communication.UploadParameter(type, online);
    const auto wanted = GetRequestValue(settings.GetPrimitiveParameter(type));
    if (std::ranges::find(result.brought, wanted) == result.brought.end()) {
      unfit.insert(unfit.end(), of_sensor.begin(), of_sensor.end());
    }
  }
  return unfit;
}

void CDownloadService::CheckDeviceAgain() const {
  auto& identification = *environment_.identification;
  CheckDevice(identification.IsExpectedDeviceTypeConnected() ? identification.GetDeviceId() : 0);
}

// Asks the device what it has by now of the accepted settings: their units, from which their values get their meaning,
// and the values, if told so.
void CDownloadService::CheckHeld(Download& download, bool compares_values) const {
  const auto online = environment_.parameters.GetImage(kOnlineImage);
  const auto& settings = download.settings;
  std::vector<RequestValue> held;
  const auto is_held = [&](const RequestValue& value) {
    if (std::ranges::find(held, value.parameter, &RequestValue::parameter) == held.end()) {
      const auto result = environment_.communication.UploadParameter(value.parameter, online);
      held.insert(held.end(), result.brought.begin(), result.brought.end());
    }
    return std::ranges::find(held, value) != held.end();
  };
  std::erase_if(download.accepted, [&](ParameterId id) {
    const auto unit = GetUnit(settings, id);
    const bool has_unit = !unit || is_held(*unit);
    if (has_unit && (!compares_values || is_held(GetRequestValue(settings.GetPrimitiveParameter(id))))) return false;
    download.refusals.push_back({id, has_unit ? kOtherValue : kOtherUnit});
    return true;
  });
}

}  // namespace dtm
