#pragma once

#include <atomic>
#include <chrono>
#include <functional>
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
#include "DeviceModel/methods/DeviceNotes.h"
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
  std::function<void()> show_warning = {};  // as the notes have it now, below the views of all controls
};

// Ends a method early: the user wants it, or was told why. A body may catch it, but has to throw it again.
struct MethodEnd {};

// One run of a method, and the steps that a method's body is made of. The steps are for the method's thread. Each step
// raises MethodEnd when the method is cancelled, or when the control that started the method is gone.
class CMethodRun {
 public:
  // An abort method runs after another method that did not come to its normal end.
  enum class Role : std::uint8_t { kStarted, kAbortMethod };

  CMethodRun(const CMethodEnvironment& environment, const MethodDefinition& method, std::u16string_view caller,
             Role role, NotesByDevice& notes);
  CMethodRun(const CMethodRun&) = delete;
  CMethodRun& operator=(const CMethodRun&) = delete;

  // Runs the body, and returns whether it came to its normal end. Tells the user of a failure. First checks the texts
  // whose keys begin with the method's name: when a text names an unknown value, the body does not begin, unless the
  // method only ends work.
  bool Execute();

  // A text for a page, with the values that it names.
  std::u16string GetText(std::u16string_view key) const;
  void SetValue(std::u16string_view name, std::u16string_view text) { values_[name] = text; }
  void SetValue(std::u16string_view name, std::uint32_t number);

  // Tells what the method is for, until the user lets it begin. The text comes first.
  void ShowStartPage(std::u16string_view text = {});
  // Acknowledge and PutMessage show a page with a text until the user presses OK. Only Acknowledge lets him cancel.
  void Acknowledge(std::u16string_view text);
  void PutMessage(std::u16string_view text);
  // Shows the last page: it tells what the method has done, and offers no cancel. The user may close the
  // window on this page, and on no other.
  void Conclude(std::u16string_view text);
  // Lets the user choose one of the options, which stand in one text with ";" between them. Returns the position of the
  // option, which is below `count`.
  std::uint32_t Select(std::u16string_view text, std::u16string_view options, std::uint32_t count);
  // Lets the user enter a value that the parameter can have. The page starts with the device's present value, and
  // starts again when somebody else has changed that meanwhile. Returns the bytes of the entered value, and changes no
  // image.
  std::vector<std::uint8_t> Enter(std::u16string_view text, ParameterId parameter);
  // Shows the text and how much of the time is left.
  void Delay(std::chrono::seconds time, std::u16string_view text);

  // Sends a command, and repeats it for a while when the device is busy. A question that changes nothing is also
  // repeated when its answer is lost or damaged. Leaves the response code to the method. Raises an error when there is
  // no sound answer, when the device has restarted since the first command, and when another device answers.
  CCommandResult Send(const CCommandIdentifier& command);
  // Whether the device would refuse the command again, as for no access or no such command.
  static bool IsRefusedForGood(const CCommandResult& result) { return result.is_refused && (result.code & 0x50) != 0; }
  // How many commands of this method the device may have got, and did not refuse.
  std::uint32_t CountRequests() const { return device_.requests; }
  // Asks the device how often its settings were changed. When others have changed any, no setting counts as current any
  // more.
  void NoticeChanges() { environment_.commands.Identify(); }
  // From now on, each command is sent once, whether the device is busy or the answer gets lost.
  void SendOnlyOnce() { sends_only_once_ = true; }
  // Reads a value that is not current.
  void EnsureRead(ParameterId parameter);
  // Sends a command that the device must carry out: a refusal ends the method.
  void Demand(const CCommandIdentifier& command);
  // Sends a command again as long as the device was busy. Any other refusal ends the method.
  void RepeatWhileBusy(const CCommandIdentifier& command, CCommandResult result);
  // Ends the method, and tells the user that the device did not do what it should, and why.
  [[noreturn]] void AbortRefused(std::int32_t command, std::uint8_t code);
  // What the device means with a response code.
  std::u16string Explain(std::int32_t command, std::uint8_t code) const;

  // The online image, or the method's copy of it.
  LockedImage GetImage() const { return image_.Lock(); }
  // What the method is about, as its row in the table of methods says.
  std::uint32_t GetSubject() const { return method_.subject; }

  // What this and earlier methods remember of the device.
  DeviceNotes& GetNotes();
  // Whether there is a connection, so that a question to the device need not make one.
  bool IsConnected() const { return environment_.commands.IsConnected(); }
  // False when another device has answered since the method's first command.
  bool IsDeviceThere() const { return !device_.id.IsKnown() || device_.id == environment_.commands.GetDeviceId(); }

  // Shows what the notes have to warn of below all views. Each page does so too.
  void ShowWarning() const { environment_.show_warning(); }
  // Shows an error message through the frame. It reaches the user also when no control is open.
  void TellUser(std::u16string_view text) const { environment_.interfaces.SignalError(text); }
  // The added methods run, in their order, when this method does not come to its normal end. Returns false when there
  // are 20 already.
  bool AddAbortMethod(MethodId method);
  // The text is told when this method does not come to its normal end, and the device may have carried out a command
  // that was sent after this call.
  void SetDoubt(std::u16string_view text);
  // From now on, a cancel stops no command. For methods that must finish what they have begun, and soon end by
  // themselves.
  void RunToEnd() { runs_to_end_ = true; }

  // Any thread may call the following operations.
  bool IsStartedBy(std::u16string_view control) const { return control == caller_; }
  void Cancel();
  // Cancels the method if the control has started it; an empty name means any control. Has no effect on an abort
  // method.
  void CancelFor(std::u16string_view control);
  // Answers the page that waits. The button "cancel" also counts when no page waits.
  void SetResponse(const MethodAnswer& answer);
  std::vector<MethodId> GetAbortMethods() const;
  // False when abort methods will follow: the user has to read their pages.
  bool CanCancel() const;

 private:
  // Shows the page until the user answers it, and returns the value of the answer. Empty when the time is over first.
  std::optional<std::u16string> Show(const CMethodPage& page, Clock::milliseconds time = Clock::kForever);
  void Present(const CMethodPage& page);
  // Shows that the method works on. An answered page would still offer what the user has just decided.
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
  NotesByDevice& notes_;
  MessageValues values_;
  const std::uint32_t first_page_;
  MethodDevice device_;
  std::u16string doubt_;
  bool has_answered_page_ = false;         // and no later page shows
  std::optional<std::uint32_t> restarts_;  // of the device, at the latest answer
  std::atomic<bool> is_cancelled_ = false;
  std::atomic<bool> runs_to_end_ = false;
  bool sends_only_once_ = false;
  Event changed_{Event::Reset::kAutomatic};  // cancelled or answered
  mutable std::mutex mutex_;                 // guards all below
  std::vector<MethodId> abort_methods_;
  std::uint32_t page_ = 0;                // the number of the latest page
  std::optional<std::u16string> answer_;  // to the latest page
};

// A value as the user reads it, or a text that says that the device did not tell the value.
std::u16string ShowValue(const CVirtualMemory& image, ParameterId parameter);
// The key of the text for a value that the parameter could have.
std::u16string_view GetChoice(const CVirtualMemory& image, ParameterId parameter, std::uint32_t value);

}  // namespace dtm
