#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/DeviceDescription.h"
#include "DeviceModel/communication/CommunicationOptimizer.h"
#include "DeviceModel/communication/HARTIdentificationService.h"
#include "foundation/ControlContract.h"
#include "platform/Clock.h"

namespace dtm {

// How a command ended.
struct CCommandResult : CDataExchangeStatus {
  std::vector<std::uint8_t> data;     // of the answer
  std::vector<RequestValue> brought;  // the parameters in the answer
  bool is_complete = false;           // the answer brought all that the command tells
  bool is_refused = false;            // by the device; a code without a refusal is a warning
  std::uint32_t restarts = 0;         // how many the device had told by then
  bool has_other_unit = false;        // nothing was written, as the value is in another unit than the device's
  std::u16string_view remark;         // what a response code other than 0 means, as a language key, if that is known

  // A damaged telegram and an answer without its data are not sound; a refusal is.
  bool IsSound() const { return answered && (code != 0 || is_complete); }
  bool IsAccepted() const { return answered && !is_refused && !has_other_unit; }
};

// What happens around a command.
struct CommandOptions {
  bool shows_messages = true;    // to the user: dialogs for response codes that report a problem, and errors
  bool tells_controls = true;    // each response code
  bool waits_while_busy = true;  // asks a busy device again for a while
  bool insists = true;           // asks again for a reading whose answer gets lost
};

// The device that a method is about, and what is known of its commands.
struct MethodDevice {
  DeviceId id;                  // not known until the device has answered
  std::uint32_t requests = 0;   // how many the device may have got, and did not refuse
  bool may_have_acted = false;  // the device may have got a command, and did not refuse it
};

// The only device that may get a write; any device may while the id is not known. With `is_asked`, the device tells
// right before the write who it is, and whether somebody has changed its settings. Otherwise the id that the device
// told when it was connected counts.
struct Addressee {
  DeviceId id = {};
  bool is_asked = false;
};

// Executes HART commands: sends what the parameters of an image say, and puts the answer into them. Unless the caller
// gives another image, that is the online image. The controls learn when the device is talked to (kDtmInfo), a damaged
// telegram (kCommunicationStatus), and each response code (kResponseCode).
//
// Before another thread can ask the device, the answer stands in the image, and values that the answer did not bring no
// longer count as current there, but for a unit that was to come without its values. Messages to the user come
// afterwards. Safe to use from any thread that holds no image.
class CHARTCommunicationService {
 public:
  // All arguments outlive the service. Without an identification there is no way to the device: commands raise
  // kErrorNotInitialized.
  CHARTCommunicationService(const CBaseLibraryInterfaces& interfaces, CCommonServices& services,
                            const CParameters& parameters, const DeviceDescription& device,
                            CHARTIdentificationService* identification);

  // A response code other than 0 is no error here, but the user learns of it.
  CCommandResult ExecuteCommand(const CCommandIdentifier& identifier, const CommandOptions& options = {}) {
    return ExecuteCommand(identifier, parameters_.GetImage(kOnlineImage), options);
  }
  CCommandResult ExecuteCommand(const CCommandIdentifier& identifier, const SharedImage& image,
                                const CommandOptions& options);
  // The same for a method of the device, which judges the answer itself. A method is about one device: when another
  // device answers now, nothing is sent, and an error is raised. `pause` waits before the next try, and returns whether
  // there shall be one; without `pause`, there is no next try. Before each try, and again when the device has told who
  // it is, `pause` is asked without a wait. A command that is not sent then counts as not answered.
  using Pause = std::function<bool(Clock::milliseconds)>;
  CCommandResult ExecuteForMethod(const CCommandIdentifier& identifier, const SharedImage& image, MethodDevice& device,
                                  const Pause& pause);
  // Whether there is a connection, so that a question to the device need not make one. Never raises.
  bool IsConnected() const;
  // Asks the device who it is. GetDeviceId then returns its id. Never raises.
  void Identify() {
    if (identification_) identification_->IsExpectedDeviceTypeConnected();
  }
  // Returns the id of the latest device that told it.
  DeviceId GetDeviceId() const { return identification_ ? identification_->GetDeviceId() : DeviceId(); }
  // How often the device told that it had restarted, whoever asked it.
  std::uint32_t CountRestarts() const { return identification_ ? identification_->CountRestarts() : 0; }
  // Writes the values of the identifier. All else that its command carries goes back as the device has it: these values
  // are read each time, over the connection that then carries the write, and no other thread gets the device in
  // between. When such a reading is refused, its result is returned, and nothing is written. Raises an error when a
  // value stays unknown. With a `unit`, nothing is written when the device has another unit. When the settings or the
  // connection change meanwhile, all this starts over; after some tries, the write counts as refused. Raises an error
  // when another device than the addressee answers.
  CCommandResult WriteValues(const CCommandIdentifier& identifier, const CommandOptions& options = {},
                             const std::optional<RequestValue>& unit = {}, const Addressee& device = {});
  // Sends a command once, and leaves its response code to the caller.
  CCommandResult SendCommand(const CCommandIdentifier& identifier);

  // The values that the command should have brought count as not read, since no answer came. Never raises.
  void InvalidateResponse(const CCommandIdentifier& identifier, const SharedImage& image) const;

  // Whether command 48 follows other commands, now and then, as long as the device has more to tell or has an alarm.
  // The online image takes the answer.
  void SetAdditionalStatus(bool enabled) { reads_additional_status_ = enabled; }

  // Returns the diagnosis that the controls know: they learn of a change when the last command has ended.
  Diagnosis GetDiagnosis() const { return told_diagnosis_; }

  const CCommandAssembler& GetAssembler() const { return assembler_; }
  CCommunicationOptimizer& GetOptimizer() { return optimizer_; }

 private:
  class Communicating;
  // The last command that was sent, and how it ended.
  struct Ending {
    CCommandIdentifier command;
    CCommandResult result;
  };

  template <typename Attempt>
  CCommandResult Execute(const CCommandIdentifier& identifier, const SharedImage& image, Attempt attempt,
                         const CommandOptions& options, const Pause& pause);
  // Each attempt owns the device.
  template <typename Attempt>
  Ending RepeatWhileBusy(Attempt attempt, const CommandOptions& options, const Pause& pause);
  // Writes nothing, and returns no ending, when the settings or the connection have changed since the values were read.
  std::optional<Ending> TryToWrite(const CCommandIdentifier& identifier, const std::optional<RequestValue>& unit,
                                   const Addressee& device);
  void CheckDevice(DeviceId device_id) const;
  bool ChangesSettings(const CCommandIdentifier& identifier) const;
  IHartAccess& GetAccess() const;
  // The device must be owned and connected.
  CCommandResult Exchange(const CCommandIdentifier& identifier, const SharedImage& image);
  CCommandResult Ask(const CCommandIdentifier& identifier, const SharedImage& image,
                     std::span<const std::uint8_t> request);
  void TakeAnswer(const CCommandIdentifier& identifier, CVirtualMemory& image, std::span<const std::uint8_t> request,
                  CCommandResult& result);
  void TakeOldAnswer(const CCommandIdentifier& identifier, CVirtualMemory& image, std::span<const std::uint8_t> request,
                     const std::vector<ParameterId>& awaited, CCommandResult& result);
  void ForgetWhatChanges(const CCommandIdentifier& identifier, const SharedImage& filled) const;
  void StoreDeviceStatus(const CDataExchangeStatus& status, const SharedImage& image);
  void AnalyseDataExchangeStatus(const Ending& ending, const CommandOptions& options);
  void ReadAdditionalStatus(const Ending& ending, const CommandOptions& options);
  void HandleResponseCode(const Ending& ending, bool shows_messages) const;
  void NotifyControls(NotificationCode notification, std::u16string_view text) const;
  void Trace(std::u16string_view message, std::int32_t number) const;
  void Trace(std::u16string_view message, std::span<const std::uint8_t> data) const;

  const CBaseLibraryInterfaces& interfaces_;
  CCommonServices& services_;
  const CParameters& parameters_;
  const DeviceDescription& device_;
  const CCommandStore& commands_;
  const CCommandSelector& selector_;
  CHARTIdentificationService* const identification_;
  CCommandAssembler assembler_;
  CCommunicationOptimizer optimizer_;
  std::mutex running_mutex_;  // held while the controls are told, so that they learn it in order
  int running_ = 0;           // commands that are being executed
  std::atomic<Diagnosis> diagnosis_ = Diagnosis::kNone;
  std::atomic<Diagnosis> told_diagnosis_ = Diagnosis::kNone;  // to the controls
  std::atomic<bool> reads_additional_status_ = true;
  static constexpr Clock::milliseconds kLongAgo = std::chrono::hours(-1);
  std::atomic<Clock::milliseconds> additional_status_read_at_ = kLongAgo;
};

}  // namespace dtm
