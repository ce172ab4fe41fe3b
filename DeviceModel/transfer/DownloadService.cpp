#include "DeviceModel/transfer/DownloadService.h"

#include <algorithm>

#include "foundation/LanguageSupport.h"

namespace dtm {

CDownloadService::CDownloadService(const CUpDownLoadEnvironment& environment)
    : CTransferService(environment, {.progress_text = u"DOWNLOAD_SERVICE_PROGRESS",
                                     .refused_text = u"DOWNLOAD_SERVICE_ERROR_WRITING_PARAM",
                                     .failed_text = u"DOWNLOAD_SERVICE_FAILED",
                                     .log_title = u"Error during download",
                                     .fills_data_set = false}) {}

bool CDownloadService::PrepareDownload(std::u16string_view invoke_id) {
  const auto& parameters = environment_.parameters;
  if (parameters.GetVirtualMemory(kOfflineImage)->HasEditChanges()) {
    if (!MayDropEdits()) return false;
    parameters.GetVirtualMemory(kOfflineImage)->CancelEdit();
  }
  Accept(invoke_id);
  return true;
}

bool CDownloadService::MayDropEdits() const {
  auto* dialog = environment_.interfaces.user_dialog;
  return dialog && dialog->ShowDialog(MessageType::kQuestion, Translate(u"DOWNLOAD_SERVICE_PROGRESS"),
                                      Translate(u"DOWNLOAD_SERVICE_UNAPPLIED_DATA"), MessageButtons::kOkCancel,
                                      MessageButton::kCancel) == MessageAnswer::kOk;
}

CTransferResult CDownloadService::Transfer(std::u16string_view invoke_id) {
  using enum CTransferResult::End;
  const auto& [interfaces, services, parameters, device, communication, assembler, identification] = environment_;
  CTransferImage settings(environment_);
  settings.RestoreBytes(parameters.GetVirtualMemory(kOfflineImage)->SaveBytes());
  const bool is_filled = IsFilled(settings);
  const auto entered = settings.GetDifferingIds(CTransferImage(environment_));

  std::vector<ParameterId> accepted;
  std::vector<ParameterId> refused;
  const bool is_complete = TakeSteps(invoke_id, device.download.size(), [&](std::size_t i) {
    const auto id = device.download[i];
    const auto value = settings.GetPrimitiveParameter(id).GetRawValue();
    if (!is_filled && !std::ranges::binary_search(entered, id)) return;
    const auto result = is_filled
                            ? communication.DownloadParameter(id, settings)
                            : communication.WriteParameter(id, {value.begin(), value.end()}, true, Dialogs::kHoldBack);
    EndOn(result, kDeviceBusy, u"TRANSFER_DEVICE_BUSY");
    EndOn(result, kWriteProtected, u"TRANSFER_WRITE_PROTECTED");
    if (result.end == CParameterResult::End::kNotPossible) return;
    // The device may answer that it took another value.
    const auto online = parameters.GetVirtualMemory(kOnlineImage);
    const bool is_taken = result.IsDone() && std::ranges::equal(online->GetPrimitiveParameter(id).GetRawValue(), value);
    (is_taken ? accepted : refused).push_back(id);
  });
  if (!is_complete) return {kCanceled, accepted};
  Complete(settings, refused);
  return {kSuccess, accepted};
}

// One that no upload has filled holds zeros where nobody has entered anything: they are no settings for a detector.
bool CDownloadService::IsFilled(const CVirtualMemory& settings) const {
  const auto* device_id =
      dynamic_cast<const CPrimitiveParameter*>(settings.FindParameter(environment_.device.device_id));
  return !device_id || std::ranges::any_of(device_id->GetRawValue(), [](std::uint8_t byte) { return byte != 0; });
}

}  // namespace dtm
