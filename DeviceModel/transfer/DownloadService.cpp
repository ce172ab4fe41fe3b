#include "DeviceModel/transfer/DownloadService.h"

#include <algorithm>

#include "foundation/LanguageSupport.h"

namespace dtm {

namespace {

constexpr std::u16string_view kOtherUnit = u"TRANSFER_OTHER_UNIT";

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
  const auto& [interfaces, services, parameters, device, communication, assembler, identification] = environment_;
  CTransferImage settings(environment_);
  {
    const auto offline = parameters.GetVirtualMemory(kOfflineImage);
    settings.RestoreBytes(offline->SaveBytes(), offline->GetMissingIds());
  }
  std::vector<Refusal> refusals;
  const auto writes = ListWrites(settings, refusals);
  std::vector<ParameterId> accepted;
  const bool is_complete = TakeSteps(request, device.download.size(), [&](std::size_t i) {
    const auto write = std::ranges::find(writes, device.download[i], [](const auto& ids) { return ids.front(); });
    if (write == writes.end()) return;
    const auto result = communication.DownloadParameters(*write, settings);
    EndOn(result, kDeviceBusy, u"TRANSFER_DEVICE_BUSY");
    EndOn(result, kWriteProtected, u"TRANSFER_WRITE_PROTECTED");
    if (result.end == CParameterResult::End::kNotPossible) return;
    for (const auto id : *write) {
      // The device may answer that it took another value.
      const auto value = GetRequestValue(settings.GetPrimitiveParameter(id));
      if (result.IsDone() && std::ranges::find(result.brought, value) != result.brought.end()) {
        accepted.push_back(id);
      } else {
        refusals.push_back({id, result.end == CParameterResult::End::kOtherUnit ? kOtherUnit : u""});
      }
    }
  });
  if (!is_complete) return {kCanceled, accepted};
  CheckUnits(settings, accepted, refusals);
  CheckDevice(identification->IsExpectedDeviceTypeConnected() ? identification->GetDeviceId() : 0);
  if (request.is_cancelled) return {kCanceled, accepted};
  Complete(settings, refusals);
  return {kSuccess, accepted};
}

// The settings that go out together, as one command carries them, in the same unit.
std::vector<std::vector<ParameterId>> CDownloadService::ListWrites(const CVirtualMemory& settings,
                                                                   std::vector<Refusal>& refusals) const {
  const auto& device = environment_.device;
  // Where nobody has entered anything, a data set that no upload has filled holds zeros: they are no settings.
  const bool is_filled = GetDeviceId(settings) != 0;
  const auto entered = settings.GetDifferingIds(CTransferImage(environment_));
  std::vector<std::vector<ParameterId>> writes;
  for (const auto id : device.download) {
    const auto& setting = settings.GetPrimitiveParameter(id);
    if (setting.Attributes().handling == Handling::kRead) continue;
    if (!is_filled && !std::ranges::binary_search(entered, id)) continue;
    if (!setting.IsUpToDate()) {
      refusals.push_back({id, u"TRANSFER_NO_VALUE"});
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

// Who changes a unit at the device while a value is on its way makes another value of it.
void CDownloadService::CheckUnits(const CVirtualMemory& settings, std::vector<ParameterId>& accepted,
                                  std::vector<Refusal>& refusals) const {
  std::vector<RequestValue> units;
  std::erase_if(accepted, [&](ParameterId id) {
    const auto unit = GetUnit(settings, id);
    if (!unit) return false;
    if (std::ranges::find(units, unit->parameter, &RequestValue::parameter) == units.end()) {
      const auto result = environment_.communication.UploadParameter(unit->parameter);
      units.insert(units.end(), result.brought.begin(), result.brought.end());
    }
    if (std::ranges::find(units, *unit) != units.end()) return false;
    refusals.push_back({id, kOtherUnit});
    return true;
  });
}

}  // namespace dtm
