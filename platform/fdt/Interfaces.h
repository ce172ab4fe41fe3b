#pragma once

#include "platform/com/Stream.h"
#include "platform/fdt/ChannelInterfaces.h"
#include "platform/fdt/ControlInterfaces.h"
#include "platform/fdt/DtmInterfaces.h"
#include "platform/fdt/FdtCommunication.h"
#include "platform/fdt/FrameInterfaces.h"
#include "platform/fdt/SatelliteInterfaces.h"

// The interfaces between frame, DTM and controls that may cross threads, each with its operations. A row is all that an
// interface needs for its proxy. The order of the rows does not matter.
// clang-format off
#define FDT_INTERFACES(INTERFACE) \
  INTERFACE(IStream, Read, Write, Seek); \
  INTERFACE(IPersistStreamInit, GetClassID, IsDirty, Load, Save, GetSizeMax, InitNew); \
  INTERFACE(IFdtCommunicationEvents, OnAbort, OnConnectResponse, OnDisconnectResponse, OnTransactionResponse); \
  INTERFACE(IFdtCommunicationEvents2, OnConnectResponse2); \
  INTERFACE(IFdtCommunication, Abort, ConnectRequest, DisconnectRequest, TransactionRequest, GetSupportedProtocols, \
            SequenceBegin, SequenceStart, SequenceEnd); \
  INTERFACE(IFdtContainer, GetXMLSchemaPath, LockDataSet, SaveRequest, UnlockDataSet); \
  INTERFACE(IDtmEvents, OnApplicationClosed, OnDownloadFinished, OnErrorMessage, OnFunctionChanged, \
            OnInvokedFunctionFinished, OnOnlineStateChanged, OnParameterChanged, OnPreparedToRelease, \
            OnPreparedToReleaseCommunication, OnPrint, OnProgress, OnScanResponse, OnUploadFinished); \
  INTERFACE(IDtmEvents2, OnStateChanged); \
  INTERFACE(IDtmScanEvents, OnScanResponse); \
  INTERFACE(IDtmAuditTrailEvents, OnStartTransaction, OnAuditTrailEvent, OnEndTransaction); \
  INTERFACE(IFdtActiveX, OpenActiveXControlRequest, CloseActiveXControlRequest); \
  INTERFACE(IFdtDialog, UserDialog); \
  INTERFACE(IFdtTopology, CreateChild, DeleteChild, GetChildNodes, GetDtmForSystemTag, ReleaseDtmForSystemTag); \
  INTERFACE(IFdtExplorer, Notify1, Notify2, Notify3, Notify4); \
  INTERFACE(IDtm, Environment, InitNew, Config, SetCommunication, PrepareToRelease, PrepareToReleaseCommunication, \
            ReleaseCommunication, PrepareToDelete, SetLanguage, GetFunctions, InvokeFunctionRequest, \
            PrivateDialogEnabled); \
  INTERFACE(IDtmActiveXInformation, GetActiveXGuid, GetActiveXProgId); \
  INTERFACE(IDtmInformation, GetInformation); \
  INTERFACE(IDtmInformation2, GetDeviceIdentificationInformation); \
  INTERFACE(IDtmParameter, GetParameters, SetParameters); \
  INTERFACE(IDtmOnlineParameter, CancelAction, DownloadRequest, UploadRequest); \
  INTERFACE(IDtmDocumentation, GetDocumentation); \
  INTERFACE(IFdtChannelCollection, GetItem, GetCount); \
  INTERFACE(IDtmChannel, GetChannels); \
  INTERFACE(IFdtChannel, GetChannelPath, GetChannelParameters, SetChannelParameters); \
  INTERFACE(IFdtChannelSubTopology, ScanRequest, ValidateAddChild, ValidateRemoveChild, OnAddChild, OnRemoveChild); \
  INTERFACE(IFdtChannelSubTopology2, SetChildrenAddresses); \
  INTERFACE(IFdtChannelScan, ScanRequest, CancelAction); \
  INTERFACE(IFdtFunctionBlockData, HasFailSafeData, GetFailSafeData); \
  INTERFACE(IChannelConfiguration, SetParameterXML, GetParameterXML, IsChannelProtected, GetChannelModes, \
            GetChannelId, SetChannelId, GetChannelTag, SetChannelTag, GetSupportedProtocolsXML, AddSupportedProtocol, \
            NotSupported1, NotSupported2); \
  INTERFACE(IFdtEvents, OnChildParameterChanged, OnParameterChanged, OnLockDataSet, OnUnlockDataSet); \
  INTERFACE(IDTMCore); \
  INTERFACE(IDtmActiveXControl, Init, PrepareToRelease); \
  INTERFACE(IUpdateUI, UpdateUI); \
  INTERFACE(IUICtrl); \
  INTERFACE(IOfflineUICtrl); \
  INTERFACE(IDTMBaseServices, CloseRequest, GetText, LockDataSet, UnlockDataSet, GetVersionInfo, GetDTMInfo, GetItem, \
            SetItem, RegisterActiveXControl, UnregisterActiveXControl); \
  INTERFACE(IParameterAccess, GetLayoutDescription, GetViewDataForControls, GetViewData, GetParameterDescription, \
            SetParameterValue, ReadParameterFromDevice, WriteParameterToDevice, CancelParameterReads, \
            CancelParameterWrites, ManageEditSession, GetUIKindOfFunctionCall, GetViewLayoutDescription, \
            EnterSeenValue, ConfirmSeenValue); \
  INTERFACE(IUserInteraction, ShowMessage, ShowMessageWithResult); \
  INTERFACE(IMethodInteraction, RunMethod, CancelMethod, SetMethodResponse); \
  INTERFACE(IObserveUIAccess, GetObserveUIParams); \
  INTERFACE(IChannelDictionary, Add, Clear)
// clang-format on
