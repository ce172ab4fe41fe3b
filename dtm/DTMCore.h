/*
 * One COM object answers for the many interfaces of the DTM and leaves the work to a shared
 * CDTMCoreImpl. GetCore hands out that core as a shared pointer, so a caller can finish its work
 * with it even when Terminate takes it from the object at the same moment. Besides the core, the
 * object holds one image of the data set, which Terminate leaves in place. A single mutex guards
 * both pointers.
 */
#pragma once

#include <memory>
#include <mutex>

#include "dtm/EntryPoints.h"
#include "dtm/state/DataSetImage.h"
#include "platform/com/Stream.h"
#include "platform/fdt/DtmInterfaces.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

// The DTM as a frame and its controls see it. The entries stand in the files of `entries`.
class CDTMCore : public CEntryPoints<IDtm, IDTMCore, IDtmActiveXInformation, IDTMBaseServices, IDtmInformation,
                                     IDtmParameter, IFdtEvents, IPersistStreamInit, IDtmChannel, IDtmOnlineParameter,
                                     IDtmDocumentation, IFdtCommunicationEvents, IParameterAccess, IUserInteraction,
                                     IMethodInteraction, IDtmInformation2, IObserveUIAccess> {
 public:
  // COM callers and registrations find the class by this value, so a change cuts off those that
  // still hold the former one.
  static constexpr Guid kClassId{0xD783446F, 0xB5C0, 0x469F, {0x89, 0xA9, 0x4C, 0x7B, 0x10, 0x17, 0x76, 0x0F}};

  // Raises E_FAIL for a DTM that could not work; the error info tells why.
  CDTMCore();

  // Gives up everything but the object itself, which a control may still hold: from now on each entry fails. Entries
  // that run at the moment come to their end.
  void Terminate();

  // Two answers leave an entry of this shape: the HRESULT tells whether the call worked,
  // `accepted` whether the DTM agreed. VARIANT_BOOL has -1 for true and 0 for false, so a plain 1
  // does not equal VARIANT_TRUE.
  HRESULT Environment(BSTR system_tag, IFdtContainer* container, VARIANT_BOOL* accepted) override;
  HRESULT InitNew(BSTR device_type, VARIANT_BOOL* accepted) override;
  HRESULT Config(BSTR user_information, VARIANT_BOOL* accepted) override;
  // The core's method of this name treats a null channel as an error, not as a way to end the
  // connection; ReleaseCommunication is there for that.
  HRESULT SetCommunication(IFdtCommunication* channel, VARIANT_BOOL* accepted) override;
  // The core's method returns false while a running method cannot be ended. Once it has returned
  // true, the state is kZombie and the core takes neither a device type nor a channel.
  HRESULT PrepareToRelease(VARIANT_BOOL* accepted) override;
  // In the core this only begins the close: true means that it is under way, and the frame hears
  // of its end later through SignalPreparedToReleaseCommunication.
  HRESULT PrepareToReleaseCommunication(VARIANT_BOOL* accepted) override;
  // The core raises kErrorBusy here as long as a close begun by PrepareToReleaseCommunication has
  // not ended.
  HRESULT ReleaseCommunication(VARIANT_BOOL* accepted) override;
  HRESULT PrepareToDelete(VARIANT_BOOL* accepted) override;
  HRESULT SetLanguage(std::int32_t language, VARIANT_BOOL* accepted) override;
  // By the rules of COM, a BSTR passed in stays the caller's, so an entry that needs it later must
  // copy it. A BSTR handed out through a pointer belongs to the caller, which frees it.
  HRESULT GetFunctions(BSTR operation_phase, BSTR* functions) override;
  HRESULT InvokeFunctionRequest(BSTR invoke_id, BSTR function_call, VARIANT_BOOL* accepted) override;
  HRESULT PrivateDialogEnabled(VARIANT_BOOL enabled, VARIANT_BOOL* accepted) override;

  HRESULT GetClassID(Guid* class_id) override;
  // By the COM contract S_OK means unsaved changes and S_FALSE means none. Both count as success,
  // so a caller must compare the value instead of testing for failure.
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  // With `clear_dirty` false, the COM contract wants IsDirty to answer as before, since the caller
  // is only making a copy.
  HRESULT Save(IStream* stream, bool clear_dirty) override;
  HRESULT GetSizeMax(std::uint64_t* size) override;
  // An overload apart from the InitNew that takes a device type: this one belongs to
  // IPersistStreamInit, whose callers use either it or Load to initialise an object.
  HRESULT InitNew() override;

  HRESULT GetActiveXGuid(BSTR function_call, BSTR* class_id) override;
  HRESULT GetActiveXProgId(BSTR function_call, BSTR* prog_id) override;
  HRESULT GetInformation(BSTR* information) override;
  HRESULT GetDeviceIdentificationInformation(BSTR device_type, BSTR protocol_id, BSTR* information) override;
  HRESULT GetParameters(BSTR path, BSTR* parameters) override;
  HRESULT SetParameters(BSTR path, BSTR parameters, VARIANT_BOOL* accepted) override;
  HRESULT CancelAction(BSTR invoke_id, VARIANT_BOOL* accepted) override;
  HRESULT DownloadRequest(BSTR invoke_id, BSTR path, VARIANT_BOOL* accepted) override;
  HRESULT UploadRequest(BSTR invoke_id, BSTR path, VARIANT_BOOL* accepted) override;
  HRESULT GetDocumentation(BSTR function_call, BSTR* documentation) override;
  // A COM interface handed out this way carries a reference for the caller, which must release it.
  HRESULT GetChannels(IFdtChannelCollection** channels) override;

  HRESULT OnChildParameterChanged(BSTR system_tag) override;
  HRESULT OnParameterChanged(BSTR system_tag, BSTR parameter) override;
  HRESULT OnLockDataSet(BSTR system_tag, BSTR user) override;
  HRESULT OnUnlockDataSet(BSTR system_tag, BSTR user, VARIANT_BOOL* answer) override;

  // The answers of the frame's channel reach the DTM another way.
  HRESULT OnAbort(BSTR) override { return S_OK; }
  HRESULT OnConnectResponse(BSTR, BSTR) override { return S_OK; }
  HRESULT OnDisconnectResponse(BSTR, BSTR) override { return S_OK; }
  HRESULT OnTransactionResponse(BSTR, BSTR) override { return S_OK; }

  HRESULT CloseRequest(BSTR invoke_id) override;
  HRESULT GetText(BSTR key, BSTR* text) override;
  HRESULT LockDataSet(VARIANT_BOOL* locked) override;
  HRESULT UnlockDataSet(VARIANT_BOOL* unlocked) override;
  HRESULT GetVersionInfo(BSTR* version) override;
  HRESULT GetDTMInfo(BSTR* state) override;
  HRESULT GetItem(BSTR name, Variant* value) override;
  HRESULT SetItem(BSTR name, const Variant& value, VARIANT_BOOL* accepted) override;
  // UnregisterActiveXControl gets no name, so `invoke_id` is what links the two calls.
  HRESULT RegisterActiveXControl(BSTR name, BSTR invoke_id, IDtmActiveXControl* control, VARIANT_BOOL lock_data_set,
                                 VARIANT_BOOL* accepted) override;
  HRESULT UnregisterActiveXControl(BSTR invoke_id, VARIANT_BOOL unlock_data_set, VARIANT_BOOL* accepted) override;

  HRESULT GetLayoutDescription(BSTR prog_id, std::int32_t ui_type, BSTR* layout) override;
  HRESULT GetViewDataForControls(BSTR prog_id, std::int32_t ui_type, std::int32_t view_id, BSTR* data) override;
  HRESULT GetViewData(std::int32_t ui_type, BSTR controls, BSTR* data) override;
  HRESULT GetParameterDescription(std::int32_t ui_type, std::uint32_t parameter_id, std::int32_t* parameter_type,
                                  BSTR* data) override;
  HRESULT SetParameterValue(std::int32_t ui_type, std::uint32_t parameter_id, BSTR value, BSTR* error) override;
  HRESULT ReadParameterFromDevice(std::int32_t ui_type, BSTR prog_id, std::uint32_t parameter_id, VARIANT_BOOL at_front,
                                  VARIANT_BOOL* queued) override;
  HRESULT WriteParameterToDevice(std::int32_t ui_type, BSTR prog_id, std::uint32_t parameter_id, VARIANT_BOOL at_front,
                                 VARIANT_BOOL* queued) override;
  HRESULT CancelParameterReads(BSTR prog_id, VARIANT_BOOL all, VARIANT_BOOL* accepted) override;
  HRESULT CancelParameterWrites(BSTR prog_id, VARIANT_BOOL all, VARIANT_BOOL* accepted) override;
  HRESULT ManageEditSession(std::int32_t ui_type, std::int32_t action, BSTR text, VARIANT_BOOL* accepted) override;
  HRESULT GetUIKindOfFunctionCall(BSTR function_call, std::int32_t* ui_type) override;
  HRESULT GetViewLayoutDescription(BSTR prog_id, std::int32_t ui_type, std::int32_t view_id, BSTR* layout) override;
  HRESULT EnterSeenValue(std::uint32_t parameter_id, BSTR value, BSTR unit, BSTR device, BSTR* error) override;
  HRESULT ConfirmSeenValue(std::uint32_t parameter_id, BSTR value, BSTR unit, BSTR device,
                           VARIANT_BOOL* queued) override;

  HRESULT ShowMessage(std::int32_t type, BSTR title, BSTR text) override;
  HRESULT ShowMessageWithResult(std::int32_t type, BSTR title, BSTR text, std::int32_t buttons,
                                std::int32_t default_button, std::int32_t* answer) override;
  HRESULT RunMethod(BSTR prog_id, BSTR method, VARIANT_BOOL* accepted) override;
  HRESULT CancelMethod(BSTR prog_id, VARIANT_BOOL* accepted) override;
  HRESULT SetMethodResponse(BSTR page, VARIANT_BOOL* accepted) override;
  HRESULT GetObserveUIParams(BSTR* parameters) override;

 protected:
  // Protected, so that holders of the object cannot delete it directly and have to go through its
  // reference count.
  ~CDTMCore() override;

  // Returns a copy of the pointer, and null after Terminate, so a caller must check it and keep it
  // for the whole of its work.
  std::shared_ptr<CDTMCoreImpl> GetCore() const override;

 private:
  // Returns the data set as it was when the DTM was prepared to be released; null before. The frame may save it until
  // it releases the DTM.
  std::shared_ptr<CDataSetImage> GetLastDataSet() const;

  // It is held just long enough to copy or swap a pointer. Keeping it during a call into the core
  // could block an entry that comes back to this object. It is mutable because the const getters
  // lock it.
  mutable std::mutex mutex_;  // guards the rest
  std::shared_ptr<CDTMCoreImpl> core_;
  std::shared_ptr<CDataSetImage> last_data_set_;
};

}  // namespace dtm
