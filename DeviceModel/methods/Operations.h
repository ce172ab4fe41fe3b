#pragma once

#include <map>

#include "DeviceModel/methods/MethodRun.h"

namespace dtm {

// Runs the device's methods, one at a time, and brings them what the user does. Safe to use from any thread.
class COperations : public IOperations {
 public:
  explicit COperations(const CMethodEnvironment& environment) : environment_(environment) {
    environment_.show_warning = [this] { ShowWarning(); };
  }

  // Runs the method to its end. The control gets the method's pages, and is always told when the method has ended.
  // Returns whether the method came to its normal end: false also when another method runs, and this one did not begin.
  bool StartMethod(MethodId method, std::u16string_view control) override {
    return StartMethod(method, control, CountCancels(control));
  }
  // The same for a start that has waited. `cancels_before` is what CountCancels returned when the start was asked for:
  // a cancel since then ends the method.
  bool StartMethod(MethodId method, std::u16string_view control, std::uint32_t cancels_before);
  std::uint32_t CountCancels(std::u16string_view control) const;
  // Raises kErrorWithText for a method that does not exist.
  MethodId GetMethodId(std::u16string_view name) const;
  // Before the connection ends: cancels the running method without waiting for its end, and lets no method start until
  // AllowMethods. Returns false and changes nothing while the user has still to read something at the end of a method.
  bool EndMethods();
  void AllowMethods();

  // The next three are for the thread that runs the methods, and after its end for the one that closes the connection.
  //
  // Tells a user who leaves which sensors do not watch for gas, here and at the devices that answered earlier. Makes a
  // connection only for a calibration that a method has begun. Does not wait for a silent channel.
  void TellUnfinishedWork();
  // Before a reading, and while a page of a method waits: asks the device now and then whether its sensors watch for
  // gas.
  void FollowSensors() { RunUnseen(environment_.device.follow); }
  // After an exchange with the device: the warning below all views follows what the device has told. When another
  // device answers than before, warns the user once: which device that is, and which calibrations were left at the
  // earlier one.
  void UpdateWarnings();

  // Cancels the method that the control has started; with an empty name, any method. The page of an abort method that
  // follows stays until the user has answered it.
  void CancelMethod(std::u16string_view control);
  // Brings the running method the user's answer to its page. When no method runs, logs the answer and returns false.
  bool SetMethodResponse(std::u16string_view page);
  bool IsMethodRunning() const;
  // The warning that shows below the views of all controls, a line for each reason. Empty when there is none.
  std::u16string GetWarning() const { return GetWarning(true); }
  // The same without the sensors that are only switched off.
  std::u16string GetCalibrationWarning() const { return GetWarning(false); }
  // Whether a method runs that another control has started.
  bool IsMethodOfOtherRunning(std::u16string_view control) const;

 private:
  // While this object lives, answers and cancels reach the run.
  class Running;

  const MethodDefinition& FindMethod(MethodId id) const;
  bool Run(MethodId method, std::u16string_view control, std::uint32_t cancels_before);
  std::u16string GetWarning(bool of_switches) const;
  // Runs a body that shows no pages. Returns false when another device has answered meanwhile.
  bool RunUnseen(void (*body)(CMethodRun&));
  // The text that tells of another device than before. Empty when the user knows the device.
  std::u16string IntroduceDevice();
  std::u16string ReadTag() const;
  void ShowWarning();

  CMethodEnvironment environment_;
  NotesByDevice notes_;
  DeviceId known_device_;     // the device that answered last, as far as the user knows
  mutable std::mutex mutex_;  // guards the members below, and keeps the run alive while it is used
  CMethodRun* run_ = nullptr;
  std::map<std::u16string, std::uint32_t, std::less<>> cancels_;  // by control
  bool are_allowed_ = true;
  DeviceNotes shown_;  // of the device that answers: the warnings in them
};

}  // namespace dtm
