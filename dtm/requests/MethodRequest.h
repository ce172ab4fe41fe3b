#pragma once

#include <string>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "dtm/Request.h"

namespace dtm {

// Runs a method of the device for a control, which learns when the method has ended, also when the request is dropped.
// A cancel that comes after the request was made, but before it begins, ends the method as well. The control is given
// by its own id: a later control of the same name has nothing to do with the method.
class CMethodRequest : public CRequest {
 public:
  // Raises kErrorWithText when the method does not exist, and kErrorInterfaceNotRegistered when the control does not.
  CMethodRequest(CDTMCoreImpl& core, std::u16string_view control, std::u16string_view method);
  ~CMethodRequest() override;

  void Execute(CDTMCoreImpl& core) override;
  bool WaitsForUser() const override { return true; }

  // Ends the method that runs for the control, and drops its requests that wait. Without a control, ends and drops all.
  static void CancelAll(CDTMCoreImpl& core, std::u16string_view control);

 private:
  CDTMCoreImpl& core_;
  const std::u16string control_;
  const MethodId method_;
  const std::uint32_t cancels_before_;
  bool has_begun_ = false;
};

// Tells a user who has closed his control what methods have left unfinished at the device.
class CLeaveRequest : public CRequest {
 public:
  // Replaces the one that still waits: who closes several controls is told once.
  static void Queue(CDTMCoreImpl& core);

  void Execute(CDTMCoreImpl& core) override;
};

}  // namespace dtm
