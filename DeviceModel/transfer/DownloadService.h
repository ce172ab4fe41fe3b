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
  // One run.
  struct Download {
    CTransferImage settings;
    std::vector<ParameterId> accepted = {};
    std::vector<Refusal> refusals = {};
    int changes = 0;  // that the device should have counted
    bool has_begun = false;
  };

  CTransferResult Transfer(const CTransferRequest& request) override;
  void TakeOfflineValues(CVirtualMemory& settings) const;
  bool IsFromOtherDevice(const CVirtualMemory& settings) const;
  bool MayDropEdits() const;
  std::vector<std::vector<ParameterId>> ListWrites(const CVirtualMemory& settings,
                                                   const std::vector<ParameterId>& unfit,
                                                   std::vector<Refusal>& refusals) const;
  std::vector<ParameterId> ListUnfit(const CVirtualMemory& settings) const;
  void Write(const std::vector<ParameterId>& ids, Download& download) const;
  bool Confirm(const CTransferRequest& request, Download& download) const;
  void CheckHeld(Download& download, bool compares_values) const;
  void CheckDeviceAgain() const;
  void MarkAsLoaded(const CVirtualMemory& settings) const;
};

}  // namespace dtm
