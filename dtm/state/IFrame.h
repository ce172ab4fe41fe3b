#pragma once

#include <functional>
#include <string_view>

#include "DeviceModel/BaseLibraryInterfaces.h"

namespace dtm {

// The frame, as the DTM's state needs it. Any thread may call, and no operation raises. Threads that nobody waits for
// share this object: it may outlive the DTM, and then brings the frame at most what was queued.
class IFrame : public IDTMNotification {
 public:
  // The lock keeps others from the DTM's data set. Lock and unlock return false when the frame refuses.
  virtual bool LockDataSet() = 0;
  virtual bool UnlockDataSet() = 0;
  // Whether the frame saves the data set, during the call or later.
  virtual bool SignalSaveRequest() = 0;
  virtual void SignalParameterChanged() = 0;

  // Asks the frame to close the control. The frame does that during the call or later, or not at all.
  virtual void CloseActiveXRequest(std::u16string_view invoke_id) = 0;
  virtual void SignalApplicationClosed(std::u16string_view invoke_id) = 0;
  // Makes the frame ask for the DTM's functions again.
  virtual void SignalFunctionChanged() = 0;
  // Asks the frame to open the control of this function, during the call or later. False when the frame refuses.
  virtual bool OpenActiveXRequest(std::u16string_view function_call) = 0;
  // Tells the end of a function that has no control.
  virtual void SignalFunctionFinished(std::u16string_view invoke_id, bool succeeded) = 0;

  // Runs the function when the frame has begun all calls that it got before. Nobody waits for that, and it never comes
  // when the frame ends. The function must be short: it runs on the frame's own thread.
  virtual void Post(std::function<void()> function) = 0;

  virtual FdtVersion GetFdtVersion() const = 0;
  virtual void SignalOnlineStateChanged(bool is_online) = 0;
  // Replaces SignalOnlineStateChanged for a frame of FDT 1.2.1, which gets a document for every transition.
  virtual void SignalStateTransition(std::u16string_view transition) = 0;
};

}  // namespace dtm
