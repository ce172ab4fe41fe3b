#pragma once

#include <map>

#include "DeviceModel/transfer/TransferService.h"

namespace dtm {

// Writes settings of the offline image to the device: those that an upload brought or somebody entered, each in its
// unit. Takes the values as they stand when the download begins. No offline value changes. One download is enough: what
// the device takes only beside other settings goes out again after these. What somebody else changes meanwhile stays.
class CDownloadService final : public CTransferService {
 public:
  CDownloadService(const CUpDownLoadEnvironment& environment, CStringObject& met_device);

  // Accepts the frame's request, which can be cancelled from now on. Only applied edits are sent. When the offline
  // image or a control has other edits, asks the user whether they may be dropped, and returns null when the user
  // refuses.
  std::shared_ptr<CTransferRequest> PrepareDownload(std::u16string_view invoke_id, bool has_control_edits = false);
  // Ends with a question (kAsks) when the data set does not know the device with its present settings, when the
  // download would switch a sensor off, or when a sensor may be in calibration. When the frame can't show questions,
  // the user gets a message instead, and the download goes on. Never raises.
  CTransferResult PerformDownloadToDevice(CTransferRequest& request) { return Run(request); }
  // Whether a device has got all settings of the present data set, or all that were entered in a new one.
  bool HasDelivered() const;
  // Whether the data set holds more than initial values: an upload has filled it, or somebody has entered something.
  bool HasValues() const;

 private:
  using Reasons = std::map<ParameterId, std::u16string_view>;

  // The state of one download.
  struct Download {
    std::uint16_t CountOwnChanges() const { return static_cast<std::uint16_t>(changes + doubts); }

    CTransferImage settings;
    std::u16string device_tag = {};         // as it was when the download began
    std::vector<Refusal> left_out = {};     // settings that do not go out
    std::vector<ParameterId> to_send = {};  // all others
    Reasons lacking = {};                   // those of them that the device refused, or has otherwise
    bool has_begun = false;
    std::uint16_t changes = 0;  // the number of changes that the device should have counted
    std::uint16_t doubts = 0;   // how many more it seems to have counted, for writes whose answer got lost
    bool is_whole = true;       // no setting was passed over
    bool is_steady = true;      // nobody else went on changing settings
  };

  using Writes = std::vector<std::vector<ParameterId>>;  // the settings of each inner list go out in one command

  CTransferResult Transfer(CTransferRequest& request) override;
  std::u16string DescribeFailure(std::u16string_view reason) const override;
  void TakeOfflineValues(CVirtualMemory& settings) const;
  // What the user must know before the device gets the settings; empty when there is nothing new. The user is asked
  // once for each state of the device, for each sensor that the settings switch off, and for each step of a calibration
  // that a sensor waits in. Raises an error when another device answers than the one that the user was asked about.
  std::u16string FindDoubt(CTransferRequest& request, const Download& download, const Writes& writes) const;
  // `met` is the device that the data set met last.
  std::u16string DescribeDoubt(const CTransferRequest& request, const Download& download,
                               const CDeviceState& met) const;
  // The sensors that the download would switch off, by their positions in the description. A sensor counts as on unless
  // the device tells that it is off.
  std::set<std::size_t> ListSwitchedOff(const CVirtualMemory& settings, const Writes& writes) const;
  bool MayDropEdits() const;
  Writes ListWrites(Download& download) const;
  std::vector<Refusal> ListUnfit(const CVirtualMemory& settings) const;
  void Write(const std::vector<ParameterId>& ids, Download& download, const CTransferRequest& request);
  void SortOut(const std::vector<ParameterId>& ids, const CParameterResult& refusal, Download& download,
               const CTransferRequest& request);
  bool Settle(Download& download, const CTransferRequest& request);
  void WriteLacking(Download& download, const CTransferRequest& request);
  void ReadBack(Download& download, const CTransferRequest& request);
  CParameterResult AskPatiently(ParameterId id, const SharedImage& image, const CTransferRequest& request);
  static std::vector<Refusal> ListRefusals(const Download& download);
  Reasons FindLacking(const std::vector<ParameterId>& ids, const CVirtualMemory& settings,
                      const CTransferRequest& request);
  std::uint16_t CountChanges() const;
  void CheckDeviceAgain() const;
  void NoteDelivery(const Download& download);

  std::u16string device_name_;
  bool has_part_ = false;      // the device may have some of the settings
  bool has_sent_all_ = false;  // what is left is to confirm them
  double progress_left_ = 0;   // until they are confirmed, in percent
  std::u16string refused_;     // what the user must know of the settings, also when the device can't confirm them
  std::optional<CSettingsContent> delivered_;  // guarded by the lock of the images
};

}  // namespace dtm
