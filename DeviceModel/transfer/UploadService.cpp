#include "DeviceModel/transfer/UploadService.h"

#include <algorithm>

namespace dtm {

CUploadService::CUploadService(const CUpDownLoadEnvironment& environment)
    : CTransferService(environment, {.progress_text = u"UPLOAD_SERVICE_PROGRESS",
                                     .refused_text = u"UPLOAD_SERVICE_ERROR_READING_PARAM",
                                     .failed_text = u"UPLOAD_SERVICE_FAILED",
                                     .log_title = u"Error during upload",
                                     .fills_data_set = true}) {}

CTransferResult CUploadService::Transfer(std::u16string_view invoke_id) {
  using enum CTransferResult::End;
  const auto& [interfaces, services, parameters, device, communication, assembler, identification] = environment_;
  CTransferImage image(environment_);
  std::set<ParameterId> received;
  std::set<ParameterId> missed;
  {
    const CParameters::Selection selection(parameters, image);
    const auto reads = ListReads(device.selector, assembler, device.upload);
    const bool is_complete = TakeSteps(invoke_id, reads.size(), [&](std::size_t i) {
      const auto shown = FindShown(reads[i], image);
      if (!shown) return;
      const auto result = communication.UploadParameter(*shown);
      EndOn(result, kDeviceBusy, u"TRANSFER_DEVICE_BUSY");
      if (result.end == CParameterResult::End::kNotPossible) return;
      auto& ids = result.IsDone() ? received : missed;
      const auto& own = result.IsDone() ? result.brought : reads[i].delivered;
      ids.insert(own.begin(), own.end());
    });
    if (!is_complete) {
      ReportProgress(100);
      return {kCanceled};
    }
  }
  const std::vector<ParameterId> confirmed(received.begin(), received.end());
  {
    const auto offline = parameters.GetVirtualMemory(kOfflineImage);
    offline->CancelEdit();
    offline->TakeValues(image, confirmed);
  }
  std::vector<ParameterId> refused;
  std::ranges::copy_if(device.upload, std::back_inserter(refused), [&](ParameterId id) {
    return missed.contains(id) && !received.contains(id) && image.GetPrimitiveParameter(id).IsVisible();
  });
  Complete(image, refused);
  return {kSuccess, confirmed};
}

}  // namespace dtm
