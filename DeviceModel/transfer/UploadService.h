#pragma once

#include "DeviceModel/transfer/TransferService.h"

namespace dtm {

// Reads the device's parameters into both images. The images take all values at once at the end, so an upload that
// fails or is cancelled changes nothing, and nobody sees or stores half an upload. Settings that the device did not
// tell stay as they were for this same device, but for the switch of a sensor that was off: a sensor may have failed,
// or be gone. All else that it did not tell is missing in the offline image afterwards (CVirtualMemory::GetMissingIds).
class CUploadService final : public CTransferService {
 public:
  CUploadService(const CUpDownLoadEnvironment& environment, CStringObject& met_device);

  // Accepts the frame's request, which can be cancelled from now on.
  std::shared_ptr<CTransferRequest> PrepareUpload(std::u16string_view invoke_id) { return Accept(invoke_id); }
  // Edits that were not applied stay on top of the new values, except those whose unit has changed. Never raises.
  CTransferResult PerformUploadFromDevice(CTransferRequest& request) { return Run(request); }

 private:
  CTransferResult Transfer(CTransferRequest& request) override;
  std::u16string DescribeFailure(std::u16string_view reason) const override;
  // Returns whether all settings are the device's present ones.
  bool TakeOffline(CVirtualMemory& settings, std::set<ParameterId> missing) const;
  std::vector<ParameterId> ListStaying(const CVirtualMemory& known, const CVirtualMemory& told,
                                       const std::set<ParameterId>& missing) const;
  void TakeOnline(const CVirtualMemory& image, std::span<const ParameterId> confirmed) const;
};

}  // namespace dtm
