#pragma once

#include <atomic>
#include <chrono>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "DeviceModel/MethodDefinition.h"
#include "DeviceModel/communication/HARTCommunicationService.h"
#include "DeviceModel/methods/Message.h"
#include "DeviceModel/methods/MethodPage.h"
#include "platform/com/Waits.h"

namespace dtm {

// What methods work with. All of it outlives them.
struct CMethodEnvironment {
  const CBaseLibraryInterfaces& interfaces;
  const CCommonServices& services;
  const CParameters& parameters;
  const DeviceDescription& device;
  CHARTCommunicationService& commands;
};

// Something that a method has begun at a device: a number of the device's own.
struct BegunWork {
  DeviceId device_id;  // not known until the device has answered
  std::uint32_t number;
  mutable bool is_told = false;  // that another device answers in its place
  bool IsAt(DeviceId device) const { return !device_id.IsKnown() || device_id == device; }
  bool operator<(const BegunWork& other) const {
    return std::tie(device_id, number) < std::tie(other.device_id, other.number);
  }
};
// What methods have begun and not ended. It outlives them, and is for the thread that runs them.
using UnfinishedWork = std::set<BegunWork>;

// Ends a method early: the user wants it, or was told why. A body may catch it, but has to throw it again.
struct MethodEnd {};

// One run of a method, and the steps that its body is made of. They are for the method's thread, and each one raises
// MethodEnd when the method is cancelled, or the control that started it is gone.
class CMethodRun {
 public:
  static constexpr std::uint8_t kBusy = 32;  // response code

  // An abort method runs after another one that did not come to its end.
  enum class Role : std::uint8_t { kStarted, kAbortMethod };

  CMethodRun(const CMethodEnvironment& environment, const MethodDefinition& method, std::u16string_view caller,
             Role role, UnfinishedWork& unfinished_work);
  CMethodRun(const CMethodRun&) = delete;
  CMethodRun& operator=(const CMethodRun&) = delete;

  // Tells whether the body came to its normal end. The user learns of a failure. Before a method that a control
  // started, a page tells him what it is for.
  bool Execute();

  // A page with a text, until the user presses OK. Only the first kind offers him to cancel.
  void Acknowledge(std::u16string_view text);
  void PutMessage(std::u16string_view text);
  // Lets him choose one of the options, which stand in one text with ";" between them. Gives its position, which is
  // below `count`.
  std::uint32_t Select(std::u16string_view text, std::u16string_view options, std::uint32_t count);
  // Lets him enter a value, until it is one that the parameter can have. The page starts with the one that the device
  // has now, and anew when somebody else has changed that meanwhile. Gives its bytes, and changes no image.
  std::vector<std::uint8_t> Enter(std::u16string_view text, ParameterId parameter);
  // Shows the text and how much of the time is left.
  void Delay(std::chrono::seconds time, std::u16string_view text);

  // Sends a command, and again for a while when the device is busy. What the response code means for the method is left
  // to it. Raises an error when the answer is lost or damaged, when the device reports a malfunction, and when it is
  // not the one any more, or has restarted since the first command.
  CCommandResult Send(const CCommandIdentifier& command);
  // Whether the device would refuse the command again, as for no access or no such command.
  static bool IsRefusedForGood(const CCommandResult& result) { return result.is_refused && (result.code & 0x50) != 0; }
  // Whether the device may have got a command of this method.
  bool WasDeviceAsked() const { return device_.was_asked; }
  // From now on, a malfunction of the device does not end the method.
  void IgnoreDeviceStatus() { ignores_device_status_ = true; }
  // Reads a value that is not current.
  void EnsureRead(ParameterId parameter);
  // Sends a command again as long as the device was busy. Any other refusal ends the method.
  void RepeatWhileBusy(const CCommandIdentifier& command, std::uint8_t code);
  // Ends the method, and tells the user that the device did not do what it should, and why.
  [[noreturn]] void AbortRefused(std::int32_t command, std::uint8_t code);
  // What the device means with a response code.
  std::u16string Explain(std::int32_t command, std::uint8_t code) const;

  LockedImage GetImage() const { return image_.Lock(); }
  // The row of the methods' table says what the method is about.
  std::uint32_t GetSubject() const { return method_.subject; }

  // Keeps what may have to be ended at the device that the method is about.
  void SetUnfinished(std::uint32_t number);
  void SetFinished(std::uint32_t number);
  bool IsUnfinished(std::uint32_t number) const;
  // False when another device has answered since.
  bool IsDeviceThere() const { return !device_.id.IsKnown() || device_.id == environment_.commands.GetDeviceId(); }

  // An error message of the frame. It reaches the user also without a control.
  void TellUser(std::u16string_view text) const;
  // Runs when this method does not come to its normal end.
  void SetAbortMethod(MethodId method) { abort_method_ = method; }
  // What the user is told in that case if the device may have carried out a command that comes after this.
  void SetDoubt(std::u16string_view text);
  // From now on a cancel has no effect: what has begun must be finished. For methods that soon end by themselves.
  void RunToEnd() { runs_to_end_ = true; }

  // The rest may come from any thread.
  bool IsStartedBy(std::u16string_view control) const { return control == caller_; }
  void Cancel();
  // The same for a control that does not tell the page. It means its own method, and not the notice that follows one.
  void CancelFor(std::u16string_view control);
  // Answers the page that waits. The button "cancel" counts also when none does.
  void SetResponse(const MethodAnswer& answer);
  MethodId GetAbortMethod() const { return abort_method_; }
  // False when the user has still to read something at the end.
  bool CanCancel() const;

 private:
  // Gives the value of the answer; none when the time is over first.
  std::optional<std::u16string> Show(const CMethodPage& page, Clock::milliseconds time = Clock::kForever);
  void Present(const CMethodPage& page);
  // Takes the place of a page that was answered: that would still offer what the user has just decided.
  void ShowThatItGoesOn();
  void TellDoubt() const;
  void Read(ParameterId parameter);
  CMethodPage MakePage();
  bool HasControl() const;
  bool IsCancelled() const;

  const CMethodEnvironment& environment_;
  const MethodDefinition& method_;
  const std::u16string caller_;  // the control; empty when the action of a parameter started the method
  const Role role_;
  const SharedImage image_;
  UnfinishedWork& unfinished_work_;
  const std::uint32_t first_page_;
  MethodDevice device_;
  std::u16string doubt_;
  bool has_answered_page_ = false;         // and no later one shows
  std::optional<std::uint32_t> restarts_;  // of the device, at the latest answer
  std::atomic<MethodId> abort_method_ = 0;
  std::atomic<bool> is_cancelled_ = false;
  std::atomic<bool> runs_to_end_ = false;
  bool ignores_device_status_ = false;
  Event changed_{Event::Reset::kAutomatic};  // cancelled or answered
  std::mutex mutex_;                         // guards the next two
  std::uint32_t page_ = 0;                   // the number of the latest one
  std::optional<std::u16string> answer_;     // to it
};

// A value as the user reads it. One that the device did not give shows as such.
std::u16string ShowValue(const CVirtualMemory& image, ParameterId parameter);
// The same for a value that the parameter could have.
std::u16string ShowChoice(const CVirtualMemory& image, ParameterId parameter, std::uint32_t value);

}  // namespace dtm
