#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/communication/CommunicationService.h"
#include "DeviceModel/methods/Operations.h"
#include "foundation/data/StringObject.h"

namespace dtm {

// Whether an image holds a data set that no upload has filled.
bool IsNew(const DeviceDescription& device, const CVirtualMemory& image);

// The id of the device whose values the image holds.
DeviceId ReadDeviceId(const DeviceDescription& device, const CVirtualMemory& image);

// A device with its settings as they were at one moment.
struct CDeviceState {
  DeviceId device_id = {};
  std::uint16_t changes = 0;  // of its settings, as the device counts them

  // Write returns the state as a text for the data set. Read returns nothing for any other text.
  std::u16string Write() const;
  static std::optional<CDeviceState> Read(std::u16string_view text);

  bool operator==(const CDeviceState&) const = default;
};

// The settings that an image holds.
struct CSettingsContent {
  explicit CSettingsContent(const CVirtualMemory& image) : bytes(image.SaveBytes()), missing(image.GetMissingIds()) {}

  bool operator==(const CSettingsContent&) const = default;

  std::vector<std::uint8_t> bytes;
  std::vector<ParameterId> missing;
};

// How a transfer between the device and the offline image ended.
struct CTransferResult {
  enum class End : std::uint8_t {
    kSuccess,
    kFailed,
    kCanceled,
    // Nothing was written yet. The caller asks the user the question, and runs the request again when the user agrees.
    kAsks,
  };

  End end = End::kFailed;
  std::u16string question = {};
};

// The parts of the DTM with which transfers work. All of them outlive the transfers.
struct CUpDownLoadEnvironment {
  const CBaseLibraryInterfaces& interfaces;
  const CCommonServices& services;
  const CParameters& parameters;
  const DeviceDescription& device;
  CCommunicationService& communication;
  COperations& methods;
  const CCommandAssembler& assembler;
  CHARTIdentificationService* identification;  // null without a way to the device
};

// The frame's request for a transfer. The code that queues and runs the request owns it. The request can be cancelled
// as long as it lives.
struct CTransferRequest {
  const std::u16string invoke_id;
  std::atomic<bool> is_cancelled = false;
  // The frame's own question, if it has one. It stands at the beginning of each question to the user, and makes sure
  // that the user is asked before anything is written. Without it, the user is asked only when there is something that
  // he must know.
  std::u16string question = {};
  // What the last question to the user was about: the device, the settings for it, the sensors that they switch off,
  // and the warning of sensors that are in calibration.
  std::optional<CDeviceState> asked_about = {};
  std::optional<CSettingsContent> asked_to_write = {};
  std::set<std::size_t> asked_to_switch_off = {};
  std::u16string asked_in_calibration = {};
};

struct CTransferImage : CWorkingImage {
  explicit CTransferImage(const CUpDownLoadEnvironment& environment)
      : CWorkingImage(environment.device.parameters, environment.services, u"TransferParameters", false) {}
};

// The common part of uploads and downloads. The frame asks for a transfer on its own thread; the transfer runs on the
// DTM's worker thread, and reports its progress there. A value that the device refuses does not stop the transfer; the
// user learns of all such values at the end, in one message. A failure that keeps the device from going on ends the
// transfer at once.
class CTransferService {
 public:
  CTransferService(const CTransferService&) = delete;
  CTransferService& operator=(const CTransferService&) = delete;

  // Cancels the request with this id: it ends before the next value is transferred, or before it begins. Returns false
  // when no such request lives.
  bool Cancel(std::u16string_view invoke_id);
  // Whether any request lives.
  bool IsBusy();

 protected:
  struct Kind {
    std::u16string_view progress_text;  // a language key
    std::u16string_view refused_text;   // a language key; the text has a place for the names of the values
    std::u16string_view log_title;
    bool fills_data_set;
  };

  // `met_device` tells which device the data set met last. It is stored with the offline image.
  CTransferService(const CUpDownLoadEnvironment& environment, CStringObject& met_device, const Kind& kind)
      : environment_(environment), met_device_(met_device), kind_(kind) {}
  ~CTransferService() = default;

  // A value that was not transferred. The reason is a language key, or empty when the device did not take or tell the
  // value.
  struct Refusal {
    ParameterId parameter;
    std::u16string_view reason = {};
  };

  std::shared_ptr<CTransferRequest> Accept(std::u16string_view invoke_id);
  // Never raises.
  CTransferResult Run(CTransferRequest& request);

  // Raises an error when something keeps the device from going on.
  virtual CTransferResult Transfer(CTransferRequest& request) = 0;
  // The message to the user when the transfer ends early.
  virtual std::u16string DescribeFailure(std::u16string_view reason) const = 0;
  // Calls `step` with the numbers from 0 to `count` - 1, over one connection. Returns false when the request was
  // cancelled. Raises an error when the connection ends. The progress comes to `percent` meanwhile.
  bool TakeSteps(const CTransferRequest& request, std::size_t count, const std::function<void(std::size_t)>& step,
                 std::size_t percent = 99);
  // Reads the parameter into the image.
  CParameterResult Ask(ParameterId id, const SharedImage& image) const;
  // Raises an error for another device than the one with which the transfer began.
  void CheckDevice(DeviceId device_id) const;
  // The device as it was when the transfer began.
  CDeviceState GetDevice() const { return device_; }
  // Reads a name of the device, such as its tag, for messages to the user.
  std::u16string ReadName(ParameterId id) const;
  // Notes in the data set which device it has met, and how often the settings of this device have been changed: as
  // often as when the transfer began, and `changes` times more.
  void NoteDevice(std::uint16_t changes) const;
  void NoteDevice(const CDeviceState& state) const { met_device_.Update(state.Write()); }
  // The device that a data set with these values met last, if any.
  std::optional<CDeviceState> GetMetDevice(const CVirtualMemory& settings) const;
  // How often somebody has changed a setting of the device since the transfer began.
  std::uint16_t CountChanges(std::uint32_t change_counter) const {
    return static_cast<std::uint16_t>(change_counter - device_.changes);
  }
  // The message to the user about refused values, with their reasons. Empty when there are none.
  std::u16string DescribeRefusals(const CVirtualMemory& image, const std::vector<Refusal>& refusals) const;
  // Ends a transfer that has done its work except for the refused values. The user learns of these values and of the
  // remark, which is a language key.
  void Complete(const CVirtualMemory& image, const std::vector<Refusal>& refusals, std::u16string_view remark = {});
  // Tells the user that the transfer ends early, for this reason.
  void TellFailure(std::u16string_view reason) const;
  // The state tells whether the data set has the device's values.
  void SetDataSetState(DataSetState state) const;
  void ReportProgress(std::size_t percent) const;

  const CUpDownLoadEnvironment environment_;

 private:
  void Publish(CTransferResult::End end) const;

  CStringObject& met_device_;
  const Kind kind_;
  CDeviceState device_;
  std::mutex mutex_;  // guards `requests_`
  std::vector<std::weak_ptr<CTransferRequest>> requests_;
};

// Raises an error with this text, a language key, when the device refused with this response code.
void EndOn(const CParameterResult& result, std::uint8_t response_code, std::u16string_view text);
constexpr std::uint8_t kWriteProtected = 7;

}  // namespace dtm
