#pragma once

#include <atomic>
#include <chrono>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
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

// What methods know of one part of a device, such as a sensor.
struct WorkState {
  bool is_begun = false;      // by a method, and not ended
  bool is_unseen = false;     // the method may have ended before that work did
  bool is_left_told = false;  // that another device answers in the place of its own
  // A command has ended this state, but until then the device may still tell it.
  std::uint32_t old_state = 0;
  Clock::milliseconds old_until = {};
  std::optional<std::uint32_t> told_state;  // in which its user knows it to be left
  // What everybody must know of it, such as that it may not do its work. Shows below all views until it is over. The
  // device is asked at this time.
  std::u16string warning;
  Clock::milliseconds next_look = {};
  bool is_relied_on = false;  // it was switched on, as far as its user knows
};
// By the device and its own number for the part. For the thread that runs the methods, which it outlives.
using DeviceWork = std::map<std::pair<DeviceId, std::uint32_t>, WorkState>;

// Ends a method early: the user wants it, or was told why. A body may catch it, but has to throw it again.
struct MethodEnd {};

// One run of a method, and the steps that its body is made of. They are for the method's thread, and each one raises
// MethodEnd when the method is cancelled, or the control that started it is gone.
class CMethodRun {
 public:
  // An abort method runs after another one that did not come to its end.
  enum class Role : std::uint8_t { kStarted, kAbortMethod };

  CMethodRun(const CMethodEnvironment& environment, const MethodDefinition& method, std::u16string_view caller,
             Role role, DeviceWork& work);
  CMethodRun(const CMethodRun&) = delete;
  CMethodRun& operator=(const CMethodRun&) = delete;

  // Tells whether the body came to its normal end. The user learns of a failure. It does not begin when a text of the
  // method names a value that there is not: those texts have keys that begin with the method's name.
  bool Execute();

  // A text for a page, with the values that it names.
  std::u16string GetText(std::u16string_view key) const;
  void SetValue(std::u16string_view name, std::u16string_view text) { values_[name] = text; }
  void SetValue(std::u16string_view name, std::uint32_t number);

  // Tells what the method is for, until the user lets it begin. A method that has no such page of its own adds what he
  // must know.
  void ShowStartPage(std::u16string_view text = {});
  // A page with a text, until the user presses OK. Only the first kind offers him to cancel.
  void Acknowledge(std::u16string_view text);
  void PutMessage(std::u16string_view text);
  // The last page tells what the method has done, which nobody can cancel any more.
  void Conclude(std::u16string_view text);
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
  // How many commands of this method the device may have got.
  std::uint32_t CountRequests() const { return device_.requests; }
  // Asks the device how often its settings were changed: those that others have changed are read again.
  void NoticeChanges() { environment_.commands.Identify(); }
  // From now on, a malfunction of the device does not end the method.
  void IgnoreDeviceStatus() { ignores_device_status_ = true; }
  // Reads a value that is not current.
  void EnsureRead(ParameterId parameter);
  // The same for a command that the device must carry out: a refusal ends the method.
  void Demand(const CCommandIdentifier& command);
  // Sends a command again as long as the device was busy. Any other refusal ends the method.
  void RepeatWhileBusy(const CCommandIdentifier& command, CCommandResult result);
  // Ends the method, and tells the user that the device did not do what it should, and why.
  [[noreturn]] void AbortRefused(std::int32_t command, std::uint8_t code);
  // What the device means with a response code.
  std::u16string Explain(std::int32_t command, std::uint8_t code) const;

  // The online image, or the method's copy of it.
  LockedImage GetImage() const { return image_.Lock(); }
  // The row of the methods' table says what the method is about.
  std::uint32_t GetSubject() const { return method_.subject; }

  // Of a part of the device that the method is about.
  WorkState& GetWork(std::uint32_t number);
  // Whether there is a connection, so that nobody need make one to ask the device something.
  bool IsConnected() const { return environment_.commands.IsConnected(); }
  // False when another device has answered since.
  bool IsDeviceThere() const { return !device_.id.IsKnown() || device_.id == environment_.commands.GetDeviceId(); }

  // An error message of the frame. It reaches the user also without a control.
  void TellUser(std::u16string_view text) const { environment_.interfaces.SignalError(text); }
  // Runs when this method does not come to its normal end, after those that were added before. False when there are
  // 20 already.
  bool AddAbortMethod(MethodId method);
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
  std::vector<MethodId> GetAbortMethods() const;
  // False when the user has still to read something at the end.
  bool CanCancel() const;

 private:
  // Gives the value of the answer; none when the time is over first.
  std::optional<std::u16string> Show(const CMethodPage& page, Clock::milliseconds time = Clock::kForever);
  void Present(const CMethodPage& page);
  // Takes the place of a page that was answered: that would still offer what the user has just decided.
  void ShowThatItGoesOn();
  void CheckTexts() const;
  void TellDoubt() const;
  void Read(ParameterId parameter);
  CMethodPage MakePage();
  bool HasControl() const;
  bool IsCancelled() const;

  const CMethodEnvironment& environment_;
  const MethodDefinition& method_;
  const std::u16string caller_;  // the control; empty when the action of a parameter started the method
  const Role role_;
  const std::unique_ptr<CWorkingImage> own_image_;
  const SharedImage image_;
  DeviceWork& work_;
  MessageValues values_;
  const std::uint32_t first_page_;
  MethodDevice device_;
  std::u16string doubt_;
  bool has_answered_page_ = false;         // and no later one shows
  std::optional<std::uint32_t> restarts_;  // of the device, at the latest answer
  std::atomic<bool> is_cancelled_ = false;
  std::atomic<bool> runs_to_end_ = false;
  bool ignores_device_status_ = false;
  Event changed_{Event::Reset::kAutomatic};  // cancelled or answered
  mutable std::mutex mutex_;                 // guards the rest
  std::vector<MethodId> abort_methods_;
  std::uint32_t page_ = 0;                // the number of the latest one
  std::optional<std::u16string> answer_;  // to it
};

// A value as the user reads it. One that the device did not give shows as such.
std::u16string ShowValue(const CVirtualMemory& image, ParameterId parameter);
// The same for a value that the parameter could have.
std::u16string ShowChoice(const CVirtualMemory& image, ParameterId parameter, std::uint32_t value);

}  // namespace dtm
