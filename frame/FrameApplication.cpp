/*
 * Plays the frame application for a DTM and records its calls. Nearly every interface method just
 * forwards to Take, which notes the call as a line, looks up the Behaviour that was set for the
 * operation, and answers accordingly. Tests prepare behaviours, DTMs and controls beforehand, then
 * read the lines with TakeLines or wait for one with WaitFor. The DTM may call from other threads,
 * so the shared lists are used under one mutex, which is released before foreign code runs.
 */
#include "frame/FrameApplication.h"

#include <algorithm>

#include "platform/Text.h"

namespace dtm {

namespace {

constexpr auto kLongTime = std::chrono::minutes(1);  // on any machine; only a fault reaches it

// The argument's type picks the overload, so a flag is written as "yes" or "no" and not as its
// number. OnProgress with GD-1, Upload, 50 and true becomes "OnProgress GD-1 Upload 50 yes".
std::string Write(BSTR text) { return ToUtf8(ViewText(text)); }
std::string Write(VARIANT_BOOL flag) { return flag == VARIANT_TRUE ? "yes" : "no"; }
std::string Write(std::int32_t number) { return std::to_string(number); }

void Give(const FrameApplication::Behaviour& behaviour, VARIANT_BOOL* answer) {
  *answer = behaviour.accepts ? VARIANT_TRUE : VARIANT_FALSE;
}
// Allocates a new text for each call, because by COM's rules the caller frees the one it receives.
void Give(const FrameApplication::Behaviour& behaviour, BSTR* answer) { *answer = AllocateText(behaviour.answer); }

// An event has no answer.
void Give(const FrameApplication::Behaviour&, const void*) {}
// Has a pointer type so that Take can deduce its Answer, which a bare nullptr would not allow. It
// selects the Give that does nothing.
constexpr const void* kNoAnswer = nullptr;

}  // namespace

// A later behaviour for the same operation replaces the earlier one and holds for all calls from
// then on, not just for the next.
void FrameApplication::Set(std::string_view operation, Behaviour behaviour) {
  const std::lock_guard lock(mutex_);
  behaviours_.insert_or_assign(std::string(operation), std::move(behaviour));
}

void FrameApplication::AddDtm(std::u16string_view system_tag, IDtm* dtm) {
  const std::lock_guard lock(mutex_);
  dtms_.insert_or_assign(std::u16string(system_tag), dtm);
}

void FrameApplication::AddControl(std::u16string_view invoke_id, IDtmActiveXControl* control) {
  const std::lock_guard lock(mutex_);
  controls_.emplace(invoke_id, control);
}

std::vector<std::string> FrameApplication::TakeLines() {
  const std::lock_guard lock(mutex_);
  return std::exchange(lines_, {});
}

// Removes every equal line, so a following WaitFor can be met just by a new event.
void FrameApplication::Forget(std::string_view line) {
  const std::lock_guard lock(mutex_);
  std::erase(lines_, line);
}

// Looks before it waits, so a line that was noted earlier counts as well. The line stays in the
// list, and a caller that expects a repeated event must call Forget first. Returns false when the
// time is up.
bool FrameApplication::WaitFor(std::string_view line) {
  // The limit is in real time, however fast the clock of a test runs.
  const auto end = std::chrono::steady_clock::now() + kLongTime;
  while (std::chrono::steady_clock::now() < end) {
    {
      // The lock ends before the wait below. Otherwise Note could not add the line that is
      // awaited.
      const std::lock_guard lock(mutex_);
      if (std::find(lines_.begin(), lines_.end(), line) != lines_.end()) return true;
    }
    // Handles messages in the meantime so that work for this thread goes on. Waking up proves
    // nothing about the line, since any noted call sets the event, so the loop looks again.
    Wait::For(told_, kLongTime, Pump::kMessages);
  }
  return false;
}

// Adds the line before it sets the event, so that a woken WaitFor finds it. Returns a copy of the
// behaviour, which stays valid after the lock ends, even if Set replaces the original. An
// operation without an entry gets the default Behaviour.
FrameApplication::Behaviour FrameApplication::Note(std::string_view operation, std::string line) {
  const std::lock_guard lock(mutex_);
  lines_.push_back(std::move(line));
  told_.Set();
  const auto found = behaviours_.find(operation);
  return found == behaviours_.end() ? Behaviour() : found->second;
}

template <typename Answer, typename... Arguments>
HRESULT FrameApplication::Take(std::string_view operation, Answer* answer, Arguments... arguments) {
  // The fold puts a space before each argument: LockDataSet with GD-1 gives "LockDataSet GD-1".
  // Without arguments the line is the bare name.
  const auto behaviour = Note(operation, (std::string(operation) + ... + (" " + Write(arguments))));
  // Runs without the lock, after the line is noted and before the DTM has its answer. It can
  // therefore call this object again and act in the middle of the DTM's call.
  if (behaviour.meanwhile) behaviour.meanwhile();
  // The answer is written even when the result is a failure.
  Give(behaviour, answer);
  return behaviour.result;
}

HRESULT FrameApplication::GetXMLSchemaPath(BSTR* path) { return Take("GetXMLSchemaPath", path); }
HRESULT FrameApplication::LockDataSet(BSTR tag, VARIANT_BOOL* locked) { return Take("LockDataSet", locked, tag); }
HRESULT FrameApplication::SaveRequest(BSTR tag, VARIANT_BOOL* accepted) { return Take("SaveRequest", accepted, tag); }
HRESULT FrameApplication::UnlockDataSet(BSTR tag, VARIANT_BOOL* unlocked) {
  return Take("UnlockDataSet", unlocked, tag);
}

HRESULT FrameApplication::OnApplicationClosed(BSTR id) { return Take("OnApplicationClosed", kNoAnswer, id); }
HRESULT FrameApplication::OnDownloadFinished(BSTR id, VARIANT_BOOL succeeded) {
  return Take("OnDownloadFinished", kNoAnswer, id, succeeded);
}
HRESULT FrameApplication::OnErrorMessage(BSTR tag, BSTR message) {
  return Take("OnErrorMessage", kNoAnswer, tag, message);
}
HRESULT FrameApplication::OnFunctionChanged(BSTR tag) { return Take("OnFunctionChanged", kNoAnswer, tag); }
HRESULT FrameApplication::OnInvokedFunctionFinished(BSTR id, VARIANT_BOOL succeeded) {
  return Take("OnInvokedFunctionFinished", kNoAnswer, id, succeeded);
}
HRESULT FrameApplication::OnOnlineStateChanged(BSTR tag, VARIANT_BOOL is_online) {
  return Take("OnOnlineStateChanged", kNoAnswer, tag, is_online);
}
HRESULT FrameApplication::OnParameterChanged(BSTR tag, BSTR parameter) {
  return Take("OnParameterChanged", kNoAnswer, tag, parameter);
}
// Together with the next method, this leaves the line for which DtmInstance waits before it goes
// on.
HRESULT FrameApplication::OnPreparedToRelease(BSTR tag) { return Take("OnPreparedToRelease", kNoAnswer, tag); }
HRESULT FrameApplication::OnPreparedToReleaseCommunication(BSTR tag) {
  return Take("OnPreparedToReleaseCommunication", kNoAnswer, tag);
}
HRESULT FrameApplication::OnPrint(BSTR tag, BSTR call) { return Take("OnPrint", kNoAnswer, tag, call); }
HRESULT FrameApplication::OnProgress(BSTR tag, BSTR title, std::int32_t percent, VARIANT_BOOL show) {
  return Take("OnProgress", kNoAnswer, tag, title, percent, show);
}
HRESULT FrameApplication::OnScanResponse(BSTR id, BSTR response) {
  return Take("OnScanResponse", kNoAnswer, id, response);
}
HRESULT FrameApplication::OnUploadFinished(BSTR id, VARIANT_BOOL succeeded) {
  return Take("OnUploadFinished", kNoAnswer, id, succeeded);
}
HRESULT FrameApplication::OnStateChanged(BSTR tag, BSTR transition) {
  return Take("OnStateChanged", kNoAnswer, tag, transition);
}

HRESULT FrameApplication::OpenActiveXControlRequest(BSTR tag, BSTR call, VARIANT_BOOL* accepted) {
  return Take("OpenActiveXControlRequest", accepted, tag, call);
}

// The configured behaviour decides first. If it accepts and the control is known, the control's
// own answer replaces the one in `accepted`. An unknown id keeps the configured answer.
HRESULT FrameApplication::CloseActiveXControlRequest(BSTR id, VARIANT_BOOL* accepted) {
  const HRESULT result = Take("CloseActiveXControlRequest", accepted, id);
  if (Failed(result) || *accepted != VARIANT_TRUE) return result;
  std::unique_lock lock(mutex_);
  const auto found = controls_.find(ViewText(id));
  if (found == controls_.end()) return result;
  const auto control = found->second;
  // The control may call the frame while it prepares, and each such call needs the mutex.
  lock.unlock();
  control->PrepareToRelease(accepted);
  lock.lock();
  // Erases by id because the list may have changed while it was unlocked, which could make `found`
  // invalid. A control that refuses stays in the list and can be asked again.
  if (*accepted == VARIANT_TRUE) controls_.erase(std::u16string(ViewText(id)));
  return result;
}

HRESULT FrameApplication::UserDialog(BSTR tag, BSTR message, BSTR* answer) {
  return Take("UserDialog", answer, tag, message);
}

HRESULT FrameApplication::CreateChild(BSTR description, BSTR path, BSTR* tag) {
  return Take("CreateChild", tag, description, path);
}
HRESULT FrameApplication::DeleteChild(BSTR tag, BSTR path, VARIANT_BOOL* deleted) {
  return Take("DeleteChild", deleted, tag, path);
}
HRESULT FrameApplication::GetChildNodes(BSTR tag, BSTR path, BSTR* children) {
  return Take("GetChildNodes", children, tag, path);
}

// A behaviour set for this operation can make it fail, but its flag and text have no effect, since
// the answer comes from AddDtm's list. An unknown tag gives E_INVALIDARG. The pointer is handed
// out with a reference of its own, which the caller must release.
HRESULT FrameApplication::GetDtmForSystemTag(BSTR tag, IDtm** dtm) {
  const HRESULT result = Take("GetDtmForSystemTag", kNoAnswer, tag);
  if (Failed(result)) return result;
  const std::lock_guard lock(mutex_);
  const auto found = dtms_.find(ViewText(tag));
  if (found == dtms_.end()) return E_INVALIDARG;
  *dtm = ComPtr(found->second).Detach();
  return result;
}

HRESULT FrameApplication::ReleaseDtmForSystemTag(BSTR tag, VARIANT_BOOL* released) {
  return Take("ReleaseDtmForSystemTag", released, tag);
}

HRESULT FrameApplication::OnStartTransaction(BSTR tag, VARIANT_BOOL* accepted) {
  return Take("OnStartTransaction", accepted, tag);
}
HRESULT FrameApplication::OnAuditTrailEvent(BSTR tag, BSTR event) {
  return Take("OnAuditTrailEvent", kNoAnswer, tag, event);
}
HRESULT FrameApplication::OnEndTransaction(BSTR tag, VARIANT_BOOL* accepted) {
  return Take("OnEndTransaction", accepted, tag);
}
HRESULT FrameApplication::Notify1(BSTR first, BSTR second) { return Take("Notify1", kNoAnswer, first, second); }
HRESULT FrameApplication::Notify2(BSTR first, BSTR second) { return Take("Notify2", kNoAnswer, first, second); }
HRESULT FrameApplication::Notify3(BSTR first, BSTR second) { return Take("Notify3", kNoAnswer, first, second); }
HRESULT FrameApplication::Notify4(BSTR first, BSTR second) { return Take("Notify4", kNoAnswer, first, second); }

}  // namespace dtm
