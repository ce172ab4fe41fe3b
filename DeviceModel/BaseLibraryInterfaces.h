#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/DtmState.h"
#include "foundation/NotificationCode.h"
#include "foundation/documents/FdtEnumerations.h"
#include "platform/Clock.h"

namespace dtm {

// Interfaces through which the device model calls the rooms above it. These rooms implement the interfaces, and the
// implementations outlive the model. Only IOperations is implemented by a part of the model itself.

using MethodId = std::uint32_t;

// Response codes.
constexpr std::uint8_t kAccessRestricted = 16;
constexpr std::uint8_t kDeviceBusy = 32;
constexpr std::uint8_t kDelayedResponseBegins = 33;
constexpr std::uint8_t kDelayedResponseRuns = 34;
constexpr std::uint8_t kNoSuchCommand = 64;

// How often, and after which pause, a busy device or channel is asked again.
constexpr int kBusyRetries = 11;
constexpr Clock::milliseconds kBusyPause(200);

// How one exchange with the device ended.
struct CDataExchangeStatus {
  std::uint8_t device_status = 0;
  bool answered = true;   // if true, `code` is the device's response code, otherwise the communication status
  std::uint8_t code = 0;  // 0 is success

  // Whether this is the device's first answer since it started.
  bool TellsRestart() const { return answered && (device_status & 0x20) != 0; }
  // Whether the device will do what it was asked for when it is asked again, after a while.
  bool IsBusy() const {
    return answered && (code == kDeviceBusy || code == kDelayedResponseBegins || code == kDelayedResponseRuns);
  }
};

// The way to the device. While there is no communication channel, whoever connects, disconnects or exchanges data gets
// kErrorNotInitialized.
class IHartAccess {
 public:
  virtual ~IHartAccess() = default;

  // Gives the calling thread exclusive use of the device; false when the time is over. A thread that owns the device
  // may call this again. Each successful call needs a ReleaseOwnership.
  virtual bool ObtainOwnership(std::uint32_t timeout_ms) = 0;
  // Takes back one successful ObtainOwnership. Without effect on a thread that does not own the device.
  virtual void ReleaseOwnership() = 0;

  virtual bool IsConnected() = 0;
  // The number of the latest connection. Every connection has a number of its own, no matter which code opened it.
  virtual std::uint32_t GetConnectionNumber() = 0;
  // Connects with the parameters that were set last. Raises an error when there is no connection then.
  virtual void ConnectWithStoredParameters() = 0;
  // Ends the connection if there is one, also when the channel refuses that. Never raises.
  virtual void Close() = 0;
  // To be called when the expected device has answered over this connection. Only then is the DTM online.
  virtual void ConfirmDevice() = 0;
  // Sends the data of a command, and returns the data of the answer. Raises kErrorNoResponse when no answer comes,
  // kErrorCommunication when the channel reports an error, and kErrorInvalidData when the answer belongs to another
  // command.
  virtual std::vector<std::uint8_t> DataExchange(std::uint8_t command, CDataExchangeStatus& status,
                                                 std::span<const std::uint8_t> data) = 0;
};

// Brings notifications to the user-interface controls. The notifications are queued; no call waits for a control. The
// parameter `control` is the name of a control, or its id where a later control of the same name must not be meant.
class IUIManager {
 public:
  virtual ~IUIManager() = default;

  // A control that is not registered misses the notification.
  virtual void NotifyControl(std::u16string_view control, NotificationCode code, std::u16string_view text) = 0;
  virtual void NotifyAllControls(NotificationCode code, std::u16string_view text) = 0;
  // Whether this control is registered; for an empty text, whether any control is. Returns false while the DTM ends.
  virtual bool HasControl(std::u16string_view control) const = 0;
};

// Asks the user something through the frame.
class IUserDialog {
 public:
  virtual ~IUserDialog() = default;

  virtual MessageAnswer ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text,
                                   MessageButtons buttons, MessageButton default_button) = 0;
  // Shows a message with only the button OK, and does not wait for the user. Never raises.
  virtual void ShowMessage(MessageType type, std::u16string_view title, std::u16string_view text) = 0;
  // Whether the frame can show questions to the user.
  virtual bool IsThere() const = 0;
};

// Events to the frame. No operation raises.
class IDTMNotification {
 public:
  virtual ~IDTMNotification() = default;

  virtual void SignalError(std::u16string_view text) = 0;
  virtual void SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) = 0;
};

class IDTMStatus {
 public:
  virtual ~IDTMStatus() = default;

  virtual DtmState GetState() const = 0;
  // `details` is a document for the frame, or empty. Raises kErrorInvalidStateTransition for a state that can't be
  // reached from the present one. Called under a lock: the implementation may not wait for another thread.
  virtual void SetState(DtmState state, std::u16string_view details) = 0;
  // Raises kErrorStateRejected when the state does not allow the operation.
  virtual void VerifyCondition(DtmCondition condition) const = 0;
  virtual std::u16string GetLogTag() const = 0;
  virtual void SetIsModifiedInDevice(bool modified) = 0;
};

// The data set that the frame stores for the DTM.
class IDataSet {
 public:
  virtual ~IDataSet() = default;

  virtual void SetDataSetState(DataSetState state) = 0;
  virtual void SetModified() = 0;
  // Has the frame asked to save what has changed. Does not wait for the frame.
  virtual void Publish() = 0;
};

// The layer that runs the device's methods.
class IOperations {
 public:
  virtual ~IOperations() = default;

  // Runs the method on the calling thread. Returns true when the method came to its normal end. `control` is the
  // control that asked for the method; empty when the action of a parameter starts it.
  virtual bool StartMethod(MethodId method, std::u16string_view control) = 0;
};

// The interfaces with which a device model is started. The model does without an interface that is null.
struct CBaseLibraryInterfaces {
  IDTMNotification* notification = nullptr;
  IUIManager* ui_manager = nullptr;
  IUserDialog* user_dialog = nullptr;
  IDTMStatus* status = nullptr;
  IHartAccess* hart_access = nullptr;
  std::filesystem::path library_folder;
  std::u16string device_picture = {};  // path of the picture that a view without fields shows
  IDataSet* data_set = nullptr;
  // Asks the device whether it is still there, and whether it reports an alarm, unless it has answered a moment ago.
  // For work that otherwise asks the device nothing for a long time, such as a page that waits for the user. Returns
  // the time after which to call again. Never raises.
  std::function<Clock::milliseconds()> watch_device = {};

  void SignalError(std::u16string_view text) const {
    if (notification) notification->SignalError(text);
  }
};

}  // namespace dtm
