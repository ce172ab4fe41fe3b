#pragma once

#include "DeviceModel/transfer/TransferService.h"

namespace dtm {

// Writes the settings of the offline image, as they stand when it begins, to the device: those that an upload brought
// or somebody entered, each in its unit. No offline value changes.
class CDownloadService final : public CTransferService {
 public:
  explicit CDownloadService(const CUpDownLoadEnvironment& environment);

  // Accepts the frame's request: it can be cancelled from now on. Only applied edits are sent: when there are others,
  // asks the user whether they may be dropped, and gives no request when not.
  std::shared_ptr<CTransferRequest> PrepareDownload(std::u16string_view invoke_id);
  // Never raises.
  CTransferResult PerformDownloadToDevice(const CTransferRequest& request) { return Run(request); }

 private:
  CTransferResult Transfer(const CTransferRequest& request) override;
  bool MayDropEdits() const;
  std::vector<std::vector<ParameterId>> ListWrites(const CVirtualMemory& settings,
                                                   const std::vector<ParameterId>& unfit,
                                                   std::vector<Refusal>& refusals) const;
  std::vector<ParameterId> ListUnfit(const CVirtualMemory& settings) const;
  void CheckDeviceAgain() const;
  void CheckHeld(const CVirtualMemory& settings, bool compares_values, std::vector<ParameterId>& accepted,
                 std::vector<Refusal>& refusals) const;
};

}  // namespace dtm
