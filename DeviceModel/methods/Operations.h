#pragma once

#include <map>

#include "DeviceModel/methods/MethodRun.h"

namespace dtm {

// Runs the device's methods, one at a time, and brings them what the user does. Safe to use from any thread.
class COperations : public IOperations {
 public:
  explicit COperations(const CMethodEnvironment& environment) : environment_(environment) {}

  // The control gets the method's pages, and learns in any case when the method has ended. True for one that came to
  // its normal end; false also for one that did not begin, because another one runs.
  bool StartMethod(MethodId method, std::u16string_view control) override {
    return StartMethod(method, control, CountCancels(control));
  }
  // The same for a start that was asked for earlier: a cancel since then counts for it.
  bool StartMethod(MethodId method, std::u16string_view control, std::uint32_t cancels_before);
  std::uint32_t CountCancels(std::u16string_view control) const;
  // Raises error 512 for a method that does not exist.
  MethodId GetMethodId(std::u16string_view name) const;
  // For the end of the connection. The first one lets no method start any more and cancels the running one, for whose
  // end it does not wait. While the user has still to read something at the end of a method, it is false and changes
  // nothing.
  bool EndMethods();
  void AllowMethods();
  // For a user who leaves: tells him what stands at the device in a state that he must know, whoever has begun it, and
  // what methods have left at other devices. Nobody connects for that, unless a method has begun something. For the
  // thread that runs the methods. Does not wait for a silent channel.
  void TellUnfinishedWork();
  // For whoever goes on with the device: its user learns when it is over what he was warned of. For the same thread.
  void FollowUnfinishedWork() { RunUnseen(environment_.device.follow); }
  // For whoever has just talked to the device: when it is another one than before, its user learns once which one, and
  // what methods have left unfinished at the earlier one. All controls show what they have left at this one. For the
  // same thread.
  void TellOfOtherDevice();

  // Ends what the control has started; without a name, whatever runs. The notice that may follow stays until the user
  // has answered its page.
  void CancelMethod(std::u16string_view control);
  // False when no method runs. Then the answer is logged.
  bool SetMethodResponse(std::u16string_view page);
  bool IsMethodRunning() const;
  // Of what methods have left unfinished at the device: it shows in all controls. Empty when there is none.
  std::u16string GetWarning() const;
  // Whether one runs that this control has not started.
  bool IsMethodOfOtherRunning(std::u16string_view control) const;

 private:
  // A run that answers and cancels reach, as long as the object lives.
  class Running;

  const MethodDefinition& FindMethod(MethodId id) const;
  bool Run(MethodId method, std::u16string_view control, std::uint32_t cancels_before);
  // Runs what no control has started. False when another device has answered meanwhile.
  bool RunUnseen(void (*body)(CMethodRun&));
  // Empty for the device that the user knows.
  std::u16string IntroduceDevice();
  std::u16string ReadTag() const;
  void ShowWarning();

  const CMethodEnvironment environment_;
  DeviceWork work_;
  DeviceId known_device_;     // which answered last, as far as the user knows
  mutable std::mutex mutex_;  // guards the rest, and keeps the run alive while it is used
  CMethodRun* run_ = nullptr;
  std::map<std::u16string, std::uint32_t, std::less<>> cancels_;  // by control
  bool are_allowed_ = true;
  std::u16string warning_;
};

}  // namespace dtm
