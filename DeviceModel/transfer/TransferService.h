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
#include "foundation/data/StringObject.h"

namespace dtm {

// Whether an image holds a data set that no upload has filled.
bool IsNew(const DeviceDescription& device, const CVirtualMemory& image);

// Of the device whose values an image holds.
DeviceId ReadDeviceId(const DeviceDescription& device, const CVirtualMemory& image);

// A device with its settings as they were at one moment.
struct CDeviceState {
  DeviceId device_id = {};
  std::uint16_t changes = 0;  // of its settings, as it counts them

  // As a text for the data set. None for any other.
  std::u16string Write() const;
  static std::optional<CDeviceState> Read(std::u16string_view text);

  bool operator==(const CDeviceState&) const = default;
};

// How a transfer between the device and the offline image ended.
struct CTransferResult {
  enum class End : std::uint8_t {
    kSuccess,
    kFailed,
    kCanceled,
    kAsks,  // nothing was written yet: its user is asked the question, and when he agrees, the request runs again
  };

  End end = End::kFailed;
  // What the device sent or accepted. Only these values are its own, and current in the online image.
  std::vector<ParameterId> confirmed = {};
  std::u16string question = {};
};

// What transfers work with. All of it outlives them.
struct CUpDownLoadEnvironment {
  const CBaseLibraryInterfaces& interfaces;
  const CCommonServices& services;
  const CParameters& parameters;
  const DeviceDescription& device;
  CCommunicationService& communication;
  const CCommandAssembler& assembler;
  CHARTIdentificationService* identification;  // none without a way to the device
};

// The frame's request for a transfer. Whoever keeps it queued and runs it owns it: it can be cancelled as long as it
// lives.
struct CTransferRequest {
  const std::u16string invoke_id;
  std::atomic<bool> is_cancelled = false;
  std::u16string question = {};  // the frame's own, with which each one begins; without it, only news need one
  std::optional<CDeviceState> asked_about = {};    // by its last question
  std::set<std::size_t> asked_to_switch_off = {};  // these sensors
};

struct CTransferImage : CWorkingImage {
  explicit CTransferImage(const CUpDownLoadEnvironment& environment)
      : CWorkingImage(environment.device.parameters, environment.services, u"TransferParameters", false) {}
};

// What uploads and downloads have in common. The frame asks for a transfer on its own thread; the transfer runs on the
// DTM's worker thread, and reports its progress there. A value that the device refuses stops nothing; the user learns
// of all such values at the end, in one message. What keeps the device from going on ends the transfer at once.
class CTransferService {
 public:
  CTransferService(const CTransferService&) = delete;
  CTransferService& operator=(const CTransferService&) = delete;

  // Ends the living request of this id before the next value is transferred, or before it begins. False when there is
  // none.
  bool Cancel(std::u16string_view invoke_id);
  // Whether a request lives.
  bool IsBusy();

 protected:
  struct Kind {
    std::u16string_view progress_text;  // language keys
    std::u16string_view refused_text;   // names the values
    std::u16string_view log_title;
    bool fills_data_set;
  };

  // The text is stored with the offline image.
  CTransferService(const CUpDownLoadEnvironment& environment, CStringObject& met_device, const Kind& kind)
      : environment_(environment), met_device_(met_device), kind_(kind) {}
  ~CTransferService() = default;

  // A value that was not transferred, and why, as a language key; without one, the device did not want to.
  struct Refusal {
    ParameterId parameter;
    std::u16string_view reason = {};
  };

  std::shared_ptr<CTransferRequest> Accept(std::u16string_view invoke_id);
  // Never raises.
  CTransferResult Run(CTransferRequest& request);

  // Raises what keeps the device from going on.
  virtual CTransferResult Transfer(CTransferRequest& request) = 0;
  // What the user learns of a transfer that ended before.
  virtual std::u16string DescribeFailure(std::u16string_view reason) const = 0;
  // Takes the steps one after another, over one connection; false when the request was cancelled.
  bool TakeSteps(const CTransferRequest& request, std::size_t count, const std::function<void(std::size_t)>& step);
  // Reads into the image, also again when an answer is damaged.
  CParameterResult Ask(ParameterId id, const SharedImage& image) const;
  // Raises for another device than the one with which the transfer began.
  void CheckDevice(DeviceId device_id) const;
  // As the transfer that runs found it.
  CDeviceState GetDevice() const { return device_; }
  // With its tag, which is read, and its id.
  std::u16string DescribeDevice() const;
  // The data set knows the device with the changes that it had when the transfer began, and as many more.
  void NoteDevice(std::uint16_t changes) const;
  // That the data set met last, if any.
  std::optional<CDeviceState> GetNotedDevice() const { return CDeviceState::Read(met_device_.GetValue()); }
  // How often somebody has changed a setting of the device since the transfer began.
  std::uint16_t CountChanges(std::uint32_t change_counter) const {
    return static_cast<std::uint16_t>(change_counter - device_.changes);
  }
  // The transfer has done its work but for these values. The user learns of them, and of a remark, a language key.
  void Complete(const CVirtualMemory& image, const std::vector<Refusal>& refusals, std::u16string_view remark = {});
  // The transfer ends before, for this reason.
  void TellFailure(std::u16string_view reason) const;
  // Whether the data set has the device's values.
  void SetDataSetState(DataSetState state) const;
  void ReportProgress(std::uint16_t percent) const;

  const CUpDownLoadEnvironment environment_;

 private:
  void Publish(CTransferResult::End end) const;

  CStringObject& met_device_;
  const Kind kind_;
  CDeviceState device_;
  std::mutex mutex_;  // guards the next one
  std::vector<std::weak_ptr<CTransferRequest>> requests_;
};

// Raises when the answer is this response code. The text is a language key.
void EndOn(const CParameterResult& result, std::uint8_t response_code, std::u16string_view text);
constexpr std::uint8_t kWriteProtected = 7;

}  // namespace dtm
