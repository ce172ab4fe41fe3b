#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "platform/fdt/FrameInterfaces.h"

namespace dtm {

// What the DTM calls at the frame.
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

// "IFdtContainer::LockDataSet"
std::u16string_view GetConditionName(FrameCall call);
// Whether a DTM in this state may make the call. FDT 1.2 has no rules for that.
bool VerifyOutgoingCondition(FdtVersion version, FrameCall call, DtmState state);

// Where the DTM finds its frame. Any thread may ask.
class IFrameAccess {
 public:
  virtual ~IFrameAccess() = default;

  // For the calling thread; empty while the DTM has no frame.
  virtual ComPtr<IFdtContainer> GetContainer() const = 0;
  // The name under which the frame knows the DTM.
  virtual std::u16string GetSystemTag() const = 0;
  // Raises error 525 when the DTM's state does not allow the call.
  virtual void VerifyCondition(FrameCall call) const = 0;
};

}  // namespace dtm
