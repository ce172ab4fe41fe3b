#pragma once

#include "DeviceModel/transfer/TransferService.h"

namespace dtm {

// Writes the settings of the offline image, as they stand when it begins, to the device: those that an upload brought
// or somebody entered, each in its unit. No offline value changes.
class CDownloadService final : public CTransferService {
 public:
  CDownloadService(const CUpDownLoadEnvironment& environment, CStringObject& met_device);

  // Accepts the frame's request: it can be cancelled from now on. Only applied edits are sent: when there are others,
  // or a control has some, asks the user whether they may be dropped, and gives no request when not.
  std::shared_ptr<CTransferRequest> PrepareDownload(std::u16string_view invoke_id, bool has_control_edits = false);
  // Asks its user first when the data set does not know the device with its present settings, or switches a sensor off.
  // Never raises.
  CTransferResult PerformDownloadToDevice(CTransferRequest& request) { return Run(request); }

 private:
  // One run.
  struct Download {
    CTransferImage settings;
    std::vector<ParameterId> accepted = {};
    std::vector<Refusal> refusals = {};
    bool has_begun = false;
    std::uint16_t changes = 0;  // that the device should have counted
    bool is_whole = true;       // no setting was passed over
    bool is_steady = true;      // nobody else went on changing settings
  };

  using Writes = std::vector<std::vector<ParameterId>>;  // each goes out at once

  CTransferResult Transfer(CTransferRequest& request) override;
  std::u16string DescribeFailure(std::u16string_view reason) const override;
  void TakeOfflineValues(CVirtualMemory& settings) const;
  // What the user must know before the device gets the settings; once for each state of it, and once for each sensor
  // that they switch off. What he has agreed to goes to no other device.
  std::u16string FindDoubt(CTransferRequest& request, const Download& download, const Writes& writes) const;
  // By their places in the description. One counts as on unless the device tells that it is off.
  std::set<std::size_t> ListSwitchedOff(const CVirtualMemory& settings, const Writes& writes) const;
  std::optional<CDeviceState> GetMetDevice(const CVirtualMemory& settings) const;
  bool MayDropEdits() const;
  Writes ListWrites(Download& download) const;
  std::vector<Refusal> ListUnfit(const CVirtualMemory& settings) const;
  void Write(const std::vector<ParameterId>& ids, Download& download);
  bool Confirm(const CTransferRequest& request, Download& download) const;
  void CheckHeld(Download& download, bool compares_values) const;
  void CheckDeviceAgain() const;
  void MarkAsLoaded(const CVirtualMemory& settings) const;

  std::u16string device_name_;
  bool has_part_ = false;  // the device may have some of the settings
};

}  // namespace dtm
