#pragma once

#include "DeviceModel/methods/MethodRun.h"

namespace dtm {

// Runs the device's methods, one at a time, and brings them what the user does. Safe to use from any thread.
class COperations : public IOperations {
 public:
  explicit COperations(const CMethodEnvironment& environment) : environment_(environment) {}

  // The control gets the method's pages, and learns in any case when the method has ended. True for one that came to
  // its normal end; false also for one that did not begin, because another one runs.
  bool StartMethod(MethodId method, std::u16string_view control) override;
  // A method can't be cancelled while it has to put something right at its end.
  bool EndMethods() override;
  void AllowMethods() override;

  // Each of these is false when no method runs.
  bool CancelMethod();
  bool SetMethodResponse(std::u16string_view page);
  bool IsMethodRunning() const;

 private:
  // A run that answers and cancels reach, as long as the object lives.
  class Running;

  const MethodDefinition& FindMethod(MethodId id) const;
  bool Run(MethodId method, std::u16string_view control);

  const CMethodEnvironment environment_;
  mutable std::mutex mutex_;  // guards the next two, and keeps the run alive while it is used
  CMethodRun* run_ = nullptr;
  bool are_allowed_ = true;
};

}  // namespace dtm
