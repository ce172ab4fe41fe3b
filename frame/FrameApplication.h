#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "platform/com/Unknown.h"
#include "platform/com/Waits.h"
#include "platform/fdt/ControlInterfaces.h"
#include "platform/fdt/DtmInterfaces.h"
#include "platform/fdt/FrameInterfaces.h"

namespace dtm {

// A frame application without windows. It knows the DTMs of its project by their system tags, and the open controls by
// their invoke ids. It notes each call and event as a line: "OnErrorMessage GD-1 Device not found". It can be told to
// behave as real frames do on a bad day. Safe to use from any thread.
class FrameApplication : public Unknown<IFdtContainer, IDtmEvents, IDtmEvents2, IFdtActiveX, IFdtDialog, IFdtTopology,
                                        IDtmAuditTrailEvents, IFdtExplorer> {
 public:
  struct Behaviour {
    HRESULT result = S_OK;
    bool accepts = true;
    std::u16string answer = {};  // of an operation that answers with a text
    // Runs during the call, on the same thread. May take its time, call the DTM, or release the DTM.
    std::function<void()> meanwhile = {};
  };
  // Sets how the operation with this name behaves from now on.
  void Set(std::string_view operation, Behaviour behaviour);

  // Replaces an earlier DTM with this tag.
  void AddDtm(std::u16string_view system_tag, IDtm* dtm);
  // The frame closes the control when the DTM asks for it and the control agrees.
  void AddControl(std::u16string_view invoke_id, IDtmActiveXControl* control);
  // The lines since the last call.
  std::vector<std::string> TakeLines();
  // Removes this line, so that WaitFor waits until the line comes again.
  void Forget(std::string_view line);
  // Serves messages on the calling thread until this line has come. Returns false after a long time.
  bool WaitFor(std::string_view line);

  HRESULT GetXMLSchemaPath(BSTR* path) override;
  HRESULT LockDataSet(BSTR system_tag, VARIANT_BOOL* locked) override;
  HRESULT SaveRequest(BSTR system_tag, VARIANT_BOOL* accepted) override;
  HRESULT UnlockDataSet(BSTR system_tag, VARIANT_BOOL* unlocked) override;

  HRESULT OnApplicationClosed(BSTR invoke_id) override;
  HRESULT OnDownloadFinished(BSTR invoke_id, VARIANT_BOOL succeeded) override;
  HRESULT OnErrorMessage(BSTR system_tag, BSTR message) override;
  HRESULT OnFunctionChanged(BSTR system_tag) override;
  HRESULT OnInvokedFunctionFinished(BSTR invoke_id, VARIANT_BOOL succeeded) override;
  HRESULT OnOnlineStateChanged(BSTR system_tag, VARIANT_BOOL is_online) override;
  HRESULT OnParameterChanged(BSTR system_tag, BSTR parameter) override;
  HRESULT OnPreparedToRelease(BSTR system_tag) override;
  HRESULT OnPreparedToReleaseCommunication(BSTR system_tag) override;
  HRESULT OnPrint(BSTR system_tag, BSTR function_call) override;
  HRESULT OnProgress(BSTR system_tag, BSTR title, std::int32_t percent, VARIANT_BOOL show) override;
  HRESULT OnScanResponse(BSTR invoke_id, BSTR response) override;
  HRESULT OnUploadFinished(BSTR invoke_id, VARIANT_BOOL succeeded) override;
  HRESULT OnStateChanged(BSTR system_tag, BSTR transition) override;

  HRESULT OpenActiveXControlRequest(BSTR system_tag, BSTR function_call, VARIANT_BOOL* accepted) override;
  HRESULT CloseActiveXControlRequest(BSTR invoke_id, VARIANT_BOOL* accepted) override;
  HRESULT UserDialog(BSTR system_tag, BSTR message, BSTR* answer) override;

  HRESULT CreateChild(BSTR description, BSTR channel_path, BSTR* system_tag) override;
  HRESULT DeleteChild(BSTR system_tag, BSTR channel_path, VARIANT_BOOL* deleted) override;
  HRESULT GetChildNodes(BSTR system_tag, BSTR channel_path, BSTR* children) override;
  HRESULT GetDtmForSystemTag(BSTR system_tag, IDtm** dtm) override;
  HRESULT ReleaseDtmForSystemTag(BSTR system_tag, VARIANT_BOOL* released) override;

  HRESULT OnStartTransaction(BSTR system_tag, VARIANT_BOOL* accepted) override;
  HRESULT OnAuditTrailEvent(BSTR system_tag, BSTR event) override;
  HRESULT OnEndTransaction(BSTR system_tag, VARIANT_BOOL* accepted) override;
  HRESULT Notify1(BSTR first, BSTR second) override;
  HRESULT Notify2(BSTR first, BSTR second) override;
  HRESULT Notify3(BSTR first, BSTR second) override;
  HRESULT Notify4(BSTR first, BSTR second) override;

 private:
  // Notes the call as a line, and behaves as Set has told.
  template <typename Answer, typename... Arguments>
  HRESULT Take(std::string_view operation, Answer* answer, Arguments... arguments);
  Behaviour Note(std::string_view operation, std::string line);

  std::mutex mutex_;  // guards the members below except `told_`
  std::map<std::string, Behaviour, std::less<>> behaviours_;
  std::map<std::u16string, ComPtr<IDtm>, std::less<>> dtms_;
  std::map<std::u16string, ComPtr<IDtmActiveXControl>, std::less<>> controls_;
  std::vector<std::string> lines_;
  Event told_{Event::Reset::kAutomatic};
};

}  // namespace dtm
