#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "platform/fdt/FrameInterfaces.h"

namespace dtm {

// The calls of the DTM to the frame.
enum class FrameCall : std::uint8_t {
  kGetXMLSchemaPath,
  kLockDataSet,
  kSaveRequest,
  kUnlockDataSet,
  kApplicationClosed,
  kDownloadFinished,
  kErrorMessage,
  kFunctionChanged,
  kInvokedFunctionFinished,
  kOnlineStateChanged,
  kParameterChanged,
  kPreparedToRelease,
  kPreparedToReleaseCommunication,
  kPrint,
  kProgress,
  kScanResponse,
  kUploadFinished,
  kAuditTrail,
  kActiveX,
  kDialog,
  kTopology
};

// The name of the call for messages, such as "IFdtContainer::LockDataSet".
std::u16string_view GetConditionName(FrameCall call);
// Whether a DTM in this state may make the call. FDT 1.2 allows all calls in all states.
bool VerifyOutgoingCondition(FdtVersion version, FrameCall call, DtmState state);

// Gives the DTM's frame to the code that calls it. Safe to use from any thread.
class IFrameAccess {
 public:
  virtual ~IFrameAccess() = default;

  // The frame, for use on the calling thread; empty while the DTM has no frame.
  virtual ComPtr<IFdtContainer> GetContainer() const = 0;
  // The name under which the frame knows the DTM.
  virtual std::u16string GetSystemTag() const = 0;
  // Raises kErrorStateRejected when the DTM's state does not allow the call.
  virtual void VerifyCondition(FrameCall call) const = 0;
  // Tells the user something in the way that every frame has. Never raises.
  virtual void SignalError(std::u16string_view text) = 0;
};

}  // namespace dtm
