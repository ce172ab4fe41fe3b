#pragma once

#include <cstdint>

namespace dtm {

// Where the DTM stands in its life. The frame's calls move it, and between kCommunicationSet and back the connection to
// the device does.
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

// What the DTM's state has to allow: a call of the frame or of another DTM, or a request of the DTM's own.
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
