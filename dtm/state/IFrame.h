#pragma once

#include <string_view>

#include "DeviceModel/BaseLibraryInterfaces.h"

namespace dtm {

// The frame, as the DTM's state needs it. Any thread may call, and no operation raises. Threads that nobody waits for
// share it: it may outlive the DTM, and then does nothing.
class IFrame : public IDTMNotification {
 public:
  // The lock keeps others from the DTM's data set. False when the frame refuses.
  virtual bool LockDataSet() = 0;
  virtual bool UnlockDataSet() = 0;
  // Whether the frame saves the data set, during the call or later.
  virtual bool SignalSaveRequest() = 0;
  virtual void SignalParameterChanged() = 0;

  // The frame closes the control during the call or later, or not at all.
  virtual void CloseActiveXRequest(std::u16string_view invoke_id) = 0;
  virtual void SingalApplicationClosed(std::u16string_view invoke_id) = 0;
  // The frame asks for the functions again.
  virtual void SignalFunctionChanged() = 0;
  // The frame opens the control of this function during the call or later; false when it refuses.
  virtual bool OpenActiveXRequest(std::u16string_view function_call) = 0;
  // Of a function without a control.
  virtual void SignalFunctionFinished(std::u16string_view invoke_id, bool succeeded) = 0;

  virtual FdtVersion GetFdtVersion() const = 0;
  virtual void SignalOnlineStateChanged(bool is_online) = 0;
  // The same for a frame of FDT 1.2.1, as a document.
  virtual void SignalStateTransition(std::u16string_view transition) = 0;
};

}  // namespace dtm
