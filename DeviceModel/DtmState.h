#pragma once

#include <cstdint>

namespace dtm {

// The states of the DTM's life. The frame's calls change the state. From kCommunicationSet to kOnline and back, the
// connection to the device changes it.
enum class DtmState : std::int32_t {
  kUp,
  kNewCreated,
  kNewEnabled,
  kExistingCreated,
  kRunning,
  kConfigured,
  kGoingOffline,
  kOnline,
  kGoingOnline,
  kDestroyed,
  kCommunicationSet,
  kZombie
};

// Operations that the DTM's state has to allow: calls of the frame or of another DTM, and requests of the DTM itself.
enum class DtmCondition : std::int32_t {
  kPersistInitNew,
  kPersistLoad,
  kPersistSave,
  kEnvironment,
  kInitNew,
  kConfig,
  kSetCommunication,
  kReleaseCommunication,
  kPrepareToDelete,
  kPrepareToRelease,
  kSetLanguage,
  kInvokeFunctionRequest,
  kPrepareToReleaseCommunication,
  kPrivateDialogEnabled,
  kGetFunctions,
  kActiveXInformation,
  kApplication,
  kChannel,
  kDocumentation,
  kDiagnosis,
  kInformation,
  kImportExport,
  kOnlineDiagnosis,
  kOnlineParameter,
  kParameter,
  kCommunicationEvents,
  kFdtEvents,
  kFdtChannel,
  kChannelActiveXInformation,
  kAddChild,
  kRemoveChild,
  kScanRequest,
  kValidateAddChild,
  kValidateRemoveChild,
  kAbort,
  kConnectRequest,
  kDisconnectRequest,
  kTransactionRequest,
  kGetSupportedProtocols,
  kSequenceBegin,
  kSequenceStart,
  kSequenceEnd,
  kFunctionBlockData,
  kEnvironment2,
  kSetSystemGuiLabel,
  kInformation2,
  kHardwareIdentification,
  kCommunicationEvents2,
  kSetChildrenAddresses,
  kChannelScanRequest,
  kChannelScanCancel,
  kInstanceItemList,
  kInstanceRead,
  kInstanceWrite,
  kDeviceCancelRequest,
  kDeviceItemList,
  kDeviceRead,
  kDeviceWrite
};

}  // namespace dtm
