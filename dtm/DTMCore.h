#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "foundation/errors/BaseException.h"
#include "platform/com/Stream.h"
#include "platform/com/Unknown.h"
#include "platform/fdt/DtmInterfaces.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

class CDTMCoreImpl;

// The DTM as a frame and its controls see it. Their calls are entries, which stand in the files of `entries`: a few
// lines each, since all of them share the way in and out.
class CDTMCore : public Unknown<IDtm, IDTMCore, IDtmActiveXInformation, IDTMBaseServices, IDtmInformation,
                                IDtmParameter, IFdtEvents, IPersistStreamInit, IDtmChannel, IDtmOnlineParameter,
                                IDtmDocumentation, IFdtCommunicationEvents, IParameterAccess, IUserInteraction,
                                IMethodInteraction, IDtmInformation2, IObserveUIAccess> {
 public:
  static constexpr Guid kClassId{0xD783446F, 0xB5C0, 0x469F, {0x89, 0xA9, 0x4C, 0x7B, 0x10, 0x17, 0x76, 0x0F}};

  // Raises E_FAIL for a DTM that could not work; the error info tells why.
  CDTMCore();

  // Gives up everything but the object itself, which a control may still hold: from now on each entry fails. What goes
  // on at the moment comes to its end.
  void Terminate();

  HRESULT Environment(BSTR system_tag, IFdtContainer* container, VARIANT_BOOL* accepted) override;
  HRESULT InitNew(BSTR device_type, VARIANT_BOOL* accepted) override;
  HRESULT Config(BSTR user_information, VARIANT_BOOL* accepted) override;
  HRESULT SetCommunication(IFdtCommunication* channel, VARIANT_BOOL* accepted) override;
  HRESULT PrepareToRelease(VARIANT_BOOL* accepted) override;
  HRESULT PrepareToReleaseCommunication(VARIANT_BOOL* accepted) override;
  HRESULT ReleaseCommunication(VARIANT_BOOL* accepted) override;
  HRESULT PrepareToDelete(VARIANT_BOOL* accepted) override;
  HRESULT SetLanguage(std::int32_t language, VARIANT_BOOL* accepted) override;
  HRESULT GetFunctions(BSTR operation_phase, BSTR* functions) override;
  HRESULT InvokeFunctionRequest(BSTR invoke_id, BSTR function_call, VARIANT_BOOL* accepted) override;
  HRESULT PrivateDialogEnabled(VARIANT_BOOL enabled, VARIANT_BOOL* accepted) override;

  HRESULT GetClassID(Guid* class_id) override;
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clear_dirty) override;
  HRESULT GetSizeMax(std::uint64_t* size) override;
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

  HRESULT ShowMessage(std::int32_t type, BSTR title, BSTR text) override;
  HRESULT ShowMessageWithResult(std::int32_t type, BSTR title, BSTR text, std::int32_t buttons,
                                std::int32_t default_button, std::int32_t* answer) override;
  HRESULT RunMethod(BSTR prog_id, BSTR method, VARIANT_BOOL* accepted) override;
  HRESULT CancelMethod(BSTR prog_id, VARIANT_BOOL* accepted) override;
  HRESULT SetMethodResponse(BSTR page, VARIANT_BOOL* accepted) override;
  HRESULT GetObserveUIParams(BSTR* parameters) override;

 protected:
  ~CDTMCore() override;

  using Condition = std::optional<DtmCondition>;  // none for a call that every state allows

  // The way of an entry: the log traces the call, the DTM's state is asked, the work done, and what goes wrong logged.
  // The frame may let go of the object meanwhile. `result` gets what the work returns; without success it is empty, and
  // the entry answers `failure`.
  template <typename Result, typename Work>
  HRESULT Answer(const Place& place, Condition condition, Result* result, Work work, HRESULT failure = S_OK) {
    Trace(place);
    if (!result) return E_POINTER;
    *result = {};
    return Run(place, condition, [&](auto& core) { Deliver(result, work(core)); }) ? failure : S_OK;
  }
  // For an entry without a result.
  HRESULT Do(const Place& place, Condition condition, const std::function<void(CDTMCoreImpl&)>& work,
             HRESULT failure = S_OK) {
    Trace(place);
    return Run(place, condition, work) ? failure : S_OK;
  }
  // For a control that shows the reason to the user: the entry answers the error's own HRESULT, with its text as error
  // info.
  template <typename Result, typename Work>
  HRESULT AnswerOrExplain(const Place& place, Result* result, Work work) {
    Trace(place);
    if (!result) return E_POINTER;
    *result = {};
    const auto error = Run(place, {}, [&](auto& core) { Deliver(result, work(core)); });
    return error ? error->ToHRESULT({}, {}) : S_OK;
  }

  // Stands for the work of an entry that is not built yet: it fails.
  struct Nothing {};
  static auto NotBuilt(const Place& place) {
    return [place](CDTMCoreImpl&) -> Nothing { throw CBaseException(place, kErrorNotSupported); };
  }

  // None after Terminate.
  std::shared_ptr<CDTMCoreImpl> GetCore() const;

 private:
  void Trace(const Place& place) const;
  // Gives what went wrong.
  std::optional<CBaseException> Run(const Place& place, Condition condition,
                                    const std::function<void(CDTMCoreImpl&)>& work);

  static void Deliver(VARIANT_BOOL* result, bool value) { *result = value ? VARIANT_TRUE : VARIANT_FALSE; }
  static void Deliver(BSTR* result, std::u16string_view value) { *result = AllocateText(value); }
  static void Deliver(void*, Nothing) {}
  template <typename Interface>
  static void Deliver(Interface** result, ComPtr<Interface> value) {
    *result = value.Detach();
  }
  template <typename Value>
  static void Deliver(Value* result, const Value& value) {
    *result = value;
  }

  mutable std::mutex mutex_;  // guards the pointer
  std::shared_ptr<CDTMCoreImpl> core_;
};

}  // namespace dtm
