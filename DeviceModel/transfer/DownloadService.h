#pragma once

#include "DeviceModel/transfer/TransferService.h"

namespace dtm {

// Writes the settings of the offline image, as they stand when it begins, to the device. As long as no upload has
// filled that image, only the values that somebody entered are written. No offline value changes.
class CDownloadService final : public CTransferService {
 public:
  explicit CDownloadService(const CUpDownLoadEnvironment& environment);

  // Accepts the frame's request: it can be cancelled from now on. Only applied edits are sent: when there are others,
  // asks the user whether they may be dropped, and answers false when not.
  bool PrepareDownload(std::u16string_view invoke_id);
  // Never raises.
  CTransferResult PerformDownloadToDevice(std::u16string_view invoke_id) { return Run(invoke_id); }

 private:
  CTransferResult Transfer(std::u16string_view invoke_id) override;
  bool MayDropEdits() const;
  bool IsFilled(const CVirtualMemory& settings) const;
};

}  // namespace dtm
