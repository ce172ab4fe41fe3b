/*
 * Carries the DTM's calls to the frame application over COM and turns their outcome into log
 * entries and simple results. Most calls pass through Use, which fetches the service for the
 * calling thread, adds the system tag and turns a raised error into S_FALSE; Signal adds the
 * logging for events without an answer. The interfaces, tag and schema path share one mutex, which
 * is held just to copy or swap them, so a frame that calls back during a call meets no lock.
 * Connect has to come first; after Disconnect the services are empty and Use gives S_FALSE.
 */
#include "dtm/toframe/Frame.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "platform/System.h"

namespace dtm {

namespace {

constexpr std::u16string_view kEmptyTopology =
    u"<?xml version='1.0'?>\t\t\t\t\t\t\t\t<TopologyScan xmlns='x-schema:DTMTopologyScanSchema.xml' "
    u"xmlns:dtmInfo='x-schema:DTMInformationSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml' >"
    u"\t\t\t\t\t\t\t\t</TopologyScan>";

// VARIANT_TRUE is -1 and not 1, so a bool cannot simply be cast.
constexpr VARIANT_BOOL ToCom(bool value) { return value ? VARIANT_TRUE : VARIANT_FALSE; }

// Whether the response is in FDT's form. Any other text is in a protocol's own form.
bool IsTopology(std::u16string_view scan_response) try {
  // Whichever of the two calls raises, the answer is false, so text that cannot be loaded as XML
  // also counts as a protocol's own form.
  CheckNamespace(GetXMLLoader().LoadFromString(scan_response), u"x-schema:DTMTopologyScanSchema.xml");
  return true;
} catch (const CBaseException&) {
  return false;
}

}  // namespace

void CFrame::Connect(std::u16string_view system_tag, IFdtContainer* container) {
  const ComPtr frame(container);
  // The frame is asked for its interfaces and its schema path before the lock is taken, because it
  // may call back into this object meanwhile.
  Services lent{GlobalInterface(container), GlobalInterface(frame.As<IDtmEvents>().Get()),
                GlobalInterface(frame.As<IDtmEvents2>().Get())};
  Bstr schema_path;
  if (container) container->GetXMLSchemaPath(schema_path.Out());
  const std::lock_guard lock(mutex_);
  system_tag_ = system_tag;
  schema_path_ = ToPath(schema_path.View());
  // The services of an earlier Connect move into lent, which was declared before the lock and so
  // releases them after the mutex is free.
  std::swap(services_, lent);
}

void CFrame::SetCommunication(IFdtCommunication* channel) {
  GlobalInterface<IFdtCommunication> lent(channel);
  const std::lock_guard lock(mutex_);
  std::swap(channel_, lent);
}

void CFrame::Disconnect() {
  Services services;  // released after the end of the lock
  GlobalInterface<IFdtCommunication> channel;
  const std::lock_guard lock(mutex_);
  std::swap(services_, services);
  std::swap(channel_, channel);
}

// The new object has its own references to the services, so Disconnect on this one does not
// silence it. It gets neither the channel nor the schema path, and begins with the default state
// and version.
std::shared_ptr<CFrame> CFrame::Keep() const {
  const auto frame = std::make_shared<CFrame>(tag_);
  const std::lock_guard lock(mutex_);
  frame->system_tag_ = system_tag_;
  frame->services_ = services_;
  return frame;
}

std::u16string CFrame::GetSystemTag() const {
  const std::lock_guard lock(mutex_);
  return system_tag_;
}

std::filesystem::path CFrame::GetSchemaPath() const {
  const std::lock_guard lock(mutex_);
  return schema_path_;
}

// The parameter is a reference, so that the member is read under the lock and not before it. The
// copy keeps the interface when Disconnect swaps the member out, and is resolved for the calling
// thread after unlocking.
template <typename Interface>
ComPtr<Interface> CFrame::Get(const GlobalInterface<Interface>& kept) const {
  std::unique_lock lock(mutex_);
  const auto service = kept;
  lock.unlock();
  return service.Get();
}

ComPtr<IFdtContainer> CFrame::GetContainer() const { return Get(services_.container); }
ComPtr<IFdtCommunication> CFrame::GetCommunication() { return Get(channel_); }

template <typename Interface>
ComPtr<Interface> CFrame::GetService() const {
  return GetContainer().template As<Interface>();
}
// The event interfaces were fetched in Connect and need no query on the container. These
// specialisations have to stand before the first use of GetService for their types.
template <>
ComPtr<IDtmEvents> CFrame::GetService() const {
  return Get(services_.events);
}
template <>
ComPtr<IDtmEvents2> CFrame::GetService() const {
  return Get(services_.events_2);
}

void CFrame::VerifyCondition(FrameCall call) const {
  // Read once, so that the check and the message speak of the same state even when another thread
  // changes it.
  const auto state = state_.load();
  if (VerifyOutgoingCondition(GetFdtVersion(), call, state)) return;
  throw CBaseException(
      HERE, kErrorStateRejected,
      std::u16string(GetConditionName(call)).append(u" [State:").append(GetStateName(state)).append(u"]"));
}

void CFrame::Log(std::int32_t level, const Place& place, std::u16string_view message,
                 std::u16string_view details) const {
  GetLogger().Log(level, tag_->GetValue(), place, message, details);
}

// S_FALSE is a success code, so Failed does not notice a missing service or a raised error. A
// caller that needs an answer has to look at its own flag as well, and the flag's first value
// decides what S_FALSE means.
template <typename Interface, typename Call>
HRESULT CFrame::Use(const Place& place, Call call) const try {
  const auto service = GetService<Interface>();
  return service ? call(*service, Bstr(GetSystemTag()).Get()) : S_FALSE;
} catch (...) {
  LogCaught(place, tag_->GetValue());
  return S_FALSE;
}

void CFrame::Post(std::function<void()> function) {
  const auto frame = ObjectReference::Lend(GetContainer().Get(), IFdtContainer::kIid);
  // Without a reference the function runs at once on the calling thread, before Post returns, so
  // the caller must not hold a lock that the function needs.
  frame ? frame->Post(std::move(function)) : function();
}

void CFrame::SetFdtVersion(std::int32_t version) {
  if (version == static_cast<std::int32_t>(GetFdtVersion())) return;
  const bool is_known = version == 0 || version == 1;
  if (!is_known) Log(kLogWarning, HERE, u"Unknown Fdt Version, fall back to 1.2");
  version_ = is_known ? static_cast<FdtVersion>(version) : FdtVersion::k1_2;
  Log(kLogLibraryTrace, HERE, std::u16string(u"Running in ").append(FdtVersionToString(version_)));
}

template <typename Events, typename Call>
void CFrame::Signal(const Place& place, std::u16string_view failure, Call call) const {
  // A missing service stays silent here, and a raised error is already in the log from Use. What
  // remains are failures that the frame returned.
  const HRESULT result = Use<Events>(place, call);
  if (Failed(result)) Log(kLogError, place, failure, CConversions::ToString(result));
}

bool CFrame::LockDataSet() {
  // Taken before the call, because GetContainer gives nothing once Disconnect has run, and the
  // lock could then not be given back.
  const auto frame = GetContainer();
  if (!ChangeLock(HERE, FrameCall::kLockDataSet, &IFdtContainer::LockDataSet, u"DataSet was successfully locked",
                  u"Cannot lock DTM dataset")) {
    return false;
  }
  if (GetContainer() && state_ != DtmState::kZombie) return true;
  // The DTM has ended during the call, and nobody else will give the lock back.
  VARIANT_BOOL unlocked = VARIANT_FALSE;
  // Calls the frame directly: UnlockDataSet would look for the container again and check the
  // state, and either can fail now that the DTM has ended.
  frame->UnlockDataSet(Bstr(GetSystemTag()).Get(), &unlocked);
  return false;
}

bool CFrame::UnlockDataSet() {
  return ChangeLock(HERE, FrameCall::kUnlockDataSet, &IFdtContainer::UnlockDataSet,
                    u"DataSet was successfully unlocked", u"UnlockDataSet failed!");
}

bool CFrame::ChangeLock(const Place& place, FrameCall call, HRESULT (IFdtContainer::*operation)(BSTR, VARIANT_BOOL*),
                        std::u16string_view success, std::u16string_view failure) const {
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result = Use<IFdtContainer>(place, [&](auto& frame, BSTR system_tag) {
    // Checked inside the call, so that a refusal is caught and logged by Use. The frame is then
    // not called, accepted stays false and the change counts as not done.
    VerifyCondition(call);
    return (frame.*operation)(system_tag, &accepted);
  });
  const bool is_done = Succeeded(result) && accepted == VARIANT_TRUE;
  if (is_done) {
    Log(kLogLibraryTrace, place, success, GetSystemTag());
  } else {
    Log(kLogWarning, place, failure);
  }
  return is_done;
}

bool CFrame::SignalSaveRequest() {
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result =
      Use<IFdtContainer>(HERE, [&](auto& frame, BSTR system_tag) { return frame.SaveRequest(system_tag, &accepted); });
  const bool is_accepted = Succeeded(result) && accepted == VARIANT_TRUE;
  // A returned failure is logged with its code and a refusal without one. When there is no
  // container, the result is false and nothing is logged.
  if (Failed(result)) {
    Log(kLogError, HERE, u"SaveRequest failed!", CConversions::ToString(result));
  } else if (!is_accepted && GetContainer()) {
    Log(kLogError, HERE, u"SaveRequest was not accepted!");
  }
  return is_accepted;
}

void CFrame::SignalParameterChanged() {
  Signal(HERE, u"OnParameterChanged failed!",
         [](auto& frame, BSTR system_tag) { return frame.OnParameterChanged(system_tag, Bstr(u"").Get()); });
}

void CFrame::CloseActiveXRequest(std::u16string_view invoke_id) {
  // Starts as true, unlike the flags of the other calls. When the frame lacks the service or the
  // state forbids the call, the flag stays untouched and no further warning follows.
  VARIANT_BOOL accepted = VARIANT_TRUE;
  const HRESULT result = Use<IFdtActiveX>(HERE, [&](auto& frame, BSTR) {
    VerifyCondition(FrameCall::kActiveX);
    return frame.CloseActiveXControlRequest(Bstr(invoke_id).Get(), &accepted);
  });
  if (Failed(result) || accepted != VARIANT_TRUE) {
    Log(kLogWarning, HERE, u"IFdtActiveX::CloseActiveXControlRequest failed!", CConversions::ToString(result));
  }
}

bool CFrame::OpenActiveXRequest(std::u16string_view function_call) {
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result = Use<IFdtActiveX>(HERE, [&](auto& frame, BSTR system_tag) {
    VerifyCondition(FrameCall::kActiveX);
    // Set only once the service is there and the state allows the call. A frame that succeeds
    // without writing the flag thus counts as accepting, while a missing service gives false.
    accepted = VARIANT_TRUE;
    return frame.OpenActiveXControlRequest(system_tag, Bstr(function_call).Get(), &accepted);
  });
  return Succeeded(result) && accepted == VARIANT_TRUE;
}

void CFrame::SignalApplicationClosed(std::u16string_view invoke_id) {
  Signal(HERE, u"OnApplicationClosed failed!",
         [&](auto& frame, BSTR) { return frame.OnApplicationClosed(Bstr(invoke_id).Get()); });
}

void CFrame::SignalFunctionChanged() {
  Signal(HERE, u"OnFunctionChanged failed!",
         [](auto& frame, BSTR system_tag) { return frame.OnFunctionChanged(system_tag); });
}

void CFrame::SignalFunctionFinished(std::u16string_view invoke_id, bool succeeded) {
  Signal(HERE, u"OnInvokedFunctionFinished failed!",
         [&](auto& frame, BSTR) { return frame.OnInvokedFunctionFinished(Bstr(invoke_id).Get(), ToCom(succeeded)); });
}

void CFrame::SignalOnlineStateChanged(bool is_online) {
  Signal(HERE, u"OnOnlineStateChanged failed!",
         [&](auto& frame, BSTR system_tag) { return frame.OnOnlineStateChanged(system_tag, ToCom(is_online)); });
}

void CFrame::SignalStateTransition(std::u16string_view transition) {
  Signal<IDtmEvents2>(HERE, u"OnStateChanged failed!", [&](auto& frame, BSTR system_tag) {
    return frame.OnStateChanged(system_tag, Bstr(transition).Get());
  });
}

void CFrame::SignalError(std::u16string_view text) {
  Signal(HERE, u"OnErrorMessage failed!",
         [&](auto& frame, BSTR system_tag) { return frame.OnErrorMessage(system_tag, Bstr(text).Get()); });
}

void CFrame::SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) {
  Signal(HERE, u"OnProgress failed!", [&](auto& frame, BSTR system_tag) {
    return frame.OnProgress(system_tag, Bstr(text).Get(), percent, ToCom(show));
  });
}

void CFrame::SignalUploadFinished(std::u16string_view invoke_id, bool succeeded) {
  Signal(HERE, u"OnUploadFinished failed!",
         [&](auto& frame, BSTR) { return frame.OnUploadFinished(Bstr(invoke_id).Get(), ToCom(succeeded)); });
}

void CFrame::SignalDownloadFinished(std::u16string_view invoke_id, bool succeeded) {
  Signal(HERE, u"OnDownloadFinished failed!",
         [&](auto& frame, BSTR) { return frame.OnDownloadFinished(Bstr(invoke_id).Get(), ToCom(succeeded)); });
}

void CFrame::SignalPreparedToReleaseCommunication() {
  Signal(HERE, u"OnPreparedToReleaseCommunication failed!",
         [](auto& frame, BSTR system_tag) { return frame.OnPreparedToReleaseCommunication(system_tag); });
}

void CFrame::SignalPreparedToRelease(CFrameEvents& events) const {
  // Checked now, while the caller can still be told; the event itself goes out later from the
  // queue, where a missing service would pass silently.
  if (!GetService<IDtmEvents>()) throw CBaseException(HERE, kErrorComCaught, CConversions::ToString(E_NOINTERFACE));
  // The queued function shares ownership of this object, which must therefore be held by a
  // shared_ptr. The services are looked up when the event runs, so a Disconnect before that leaves
  // nobody to tell; an object from Keep is not affected.
  events.PushLast([frame = shared_from_this()] {
    frame->Signal(HERE, u"OnPreparedToRelease failed!",
                  [](auto& application, BSTR system_tag) { return application.OnPreparedToRelease(system_tag); });
  });
}

void CFrame::SignalPrint(std::u16string_view function_call) {
  Signal(HERE, u"OnPrint failed!",
         [&](auto& frame, BSTR system_tag) { return frame.OnPrint(system_tag, Bstr(function_call).Get()); });
}

void CFrame::SignalScanResponse(std::u16string_view invoke_id, std::u16string_view response) {
  // Captures response by reference, so the replacement by kEmptyTopology further down is what gets
  // sent.
  const auto tell = [&](auto& frame, BSTR) {
    return frame.OnScanResponse(Bstr(invoke_id).Get(), Bstr(response).Get());
  };
  if (!IsTopology(response)) {
    if (GetContainer().As<IDtmScanEvents>()) return Signal<IDtmScanEvents>(HERE, u"OnScanResponse failed!", tell);
    if (GetFdtVersion() != FdtVersion::k1_2) return;
    response = kEmptyTopology;
  }
  Signal(HERE, u"OnScanResponse failed!", tell);
}

bool CFrame::SignalAuditTrailTransaction(bool starts) {
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result = Use<IDtmAuditTrailEvents>(HERE, [&](auto& frame, BSTR system_tag) {
    return starts ? frame.OnStartTransaction(system_tag, &accepted) : frame.OnEndTransaction(system_tag, &accepted);
  });
  if (Succeeded(result) && accepted == VARIANT_TRUE) return true;
  // S_FALSE means that the frame keeps no record or that Use has already logged an error. A plain
  // refusal, S_OK with a false flag, is logged here.
  if (result != S_FALSE) {
    Log(kLogError, HERE, starts ? u"OnStartTransaction failed!" : u"OnEndTransaction failed!",
        CConversions::ToString(result));
  }
  return false;
}

void CFrame::SignalAuditTrailEvent(std::u16string_view event) {
  Use<IDtmAuditTrailEvents>(HERE, [&](auto& frame, BSTR system_tag) {
    // Raises for an event that breaks its schema, which Use logs, so the line below is not
    // reached. Without a frame that keeps a record, nothing is validated.
    GetXMLLoader().Validate(FormatLocation(HERE), event, Validation::kSchemas);
    return frame.OnAuditTrailEvent(system_tag, Bstr(event).Get());
  });
}

bool CFrame::SignalExplorerView(ExplorerView view, std::u16string_view first, std::u16string_view second) {
  // Indexed by the number of the view, so the order has to follow ExplorerView: k2 is entry 1 and
  // goes to Notify4.
  constexpr HRESULT (IFdtExplorer::*kNotify[])(BSTR, BSTR) = {&IFdtExplorer::Notify1, &IFdtExplorer::Notify4,
                                                              &IFdtExplorer::Notify3};
  bool is_told = false;
  Use<IFdtExplorer>(HERE, [&](auto& frame, BSTR) {
    // Set before the call, so the result says that the view exists, even when the frame then
    // returns a failure.
    is_told = true;
    return (frame.*kNotify[static_cast<std::size_t>(view)])(Bstr(first).Get(), Bstr(second).Get());
  });
  return is_told;
}

std::shared_ptr<IDtm> CFrame::BorrowDtm(std::u16string_view system_tag) {
  ComPtr<IDtm> dtm;
  Use<IFdtTopology>(HERE, [&](auto& frame, BSTR) {
    VerifyCondition(FrameCall::kTopology);
    return frame.GetDtmForSystemTag(Bstr(system_tag).Get(), dtm.Out());
  });
  if (!dtm) {
    Log(kLogWarning, HERE, u"SystemTag not found!");
    return nullptr;
  }
  // The pointer takes over the reference from dtm. Its deleter gives up that reference first and
  // then tells the frame. It holds this object and a copy of the tag, since both may otherwise be
  // gone by the time the last pointer goes.
  return {dtm.Detach(), [frame = shared_from_this(), tag = std::u16string(system_tag)](IDtm* borrowed) {
            borrowed->Release();
            frame->ReturnDtm(tag);
          }};
}

// Does not check the state, so a borrowed DTM can go back in any of them. After Disconnect there
// is no service to call, returned stays false and the warning is logged.
void CFrame::ReturnDtm(std::u16string_view system_tag) const {
  VARIANT_BOOL returned = VARIANT_FALSE;
  const HRESULT result = Use<IFdtTopology>(
      HERE, [&](auto& frame, BSTR) { return frame.ReleaseDtmForSystemTag(Bstr(system_tag).Get(), &returned); });
  if (Failed(result) || returned != VARIANT_TRUE) Log(kLogWarning, HERE, u"ReleaseDTMForSystemTag failed!");
}

}  // namespace dtm
