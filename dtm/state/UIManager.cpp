/*
 * Keeps the list of open controls and passes notifications to them. Each control stands behind a
 * Gate: notifications are queued with a weak reference to the gate and end quietly once it is
 * closed or gone. The gate also counts edit actions and methods under way, so that their end can
 * be told. mutex_ guards the list and the shutdown flag, and is freed before the frame is called,
 * which may call back. Shutdown empties the queue, ends the gates, asks the frame to close the
 * controls and waits briefly until UnregisterControl has removed the last.
 */
#include "dtm/state/UIManager.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "foundation/threads/InvokeAsync.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kTimeToClose{100};

}  // namespace

// Stands before a control. Each call runs on the control's own thread, whatever the DTM's thread does meanwhile: a
// notification that is still on its way when the control goes ends there. A control that is still open when the DTM
// ends is told of that, and of the end of what it waits for.
class CUIManager::Gate {
 public:
  explicit Gate(const ComPtr<IUpdateUI>& control) : control_(ObjectReference::Lend(control.Get(), IUpdateUI::kIid)) {}

  void Tell(NotificationCode code, const Variant& value) {
    const auto control = GetControl();
    if (!control) return;
    control->Call([&](IUnknown* object) {
      // Asked again on the control's thread, as Close or End may have come since the first look.
      // The counts below change only for a notification that is passed on.
      if (!GetControl()) return S_FALSE;
      if (code == NotificationCode::kEditActionRunning) ++running_actions_;
      if (code == NotificationCode::kEditActionEnded) --running_actions_;
      // The count rises in BeginMethod, not here; an end without a beginning must not take it
      // below 0.
      if (code == NotificationCode::kMethodEnded && running_methods_ > 0) --running_methods_;
      return static_cast<IUpdateUI*>(object)->UpdateUI(static_cast<std::int32_t>(code), value);
    });
  }
  void BeginMethod() { ++running_methods_; }
  bool IsMethodRunning() const { return running_methods_ > 0; }
  void Close() { TakeControl(); }
  void End() {
    // Taking the control first shuts the gate, so a notification that comes later finds none. With
    // two actions and one method running, the control gets kEditActionEnded twice, kMethodEnded
    // once, then kDtmEnded.
    const auto control = TakeControl();
    if (!control) return;
    const auto tell = [&](NotificationCode code) {
      control->Call([code](IUnknown* object) {
        return static_cast<IUpdateUI*>(object)->UpdateUI(static_cast<std::int32_t>(code),
                                                         Variant::Of(std::u16string()));
      });
    };
    for (; running_actions_ > 0; --running_actions_) tell(NotificationCode::kEditActionEnded);
    for (; running_methods_ > 0; --running_methods_) tell(NotificationCode::kMethodEnded);
    tell(NotificationCode::kDtmEnded);
  }

 private:
  std::shared_ptr<ObjectReference> GetControl() {
    const std::lock_guard lock(mutex_);
    return control_;
  }
  std::shared_ptr<ObjectReference> TakeControl() {
    const std::lock_guard lock(mutex_);
    // The reference leaves with the result, so it is released outside the lock.
    return std::exchange(control_, {});
  }

  std::atomic<int> running_actions_ = 0;
  std::atomic<int> running_methods_ = 0;
  std::mutex mutex_;  // guards the control
  std::shared_ptr<ObjectReference> control_;
};

CUIManager::CUIManager(std::shared_ptr<IFrame> frame) : frame_(std::move(frame)) {}

CUIManager::~CUIManager() {
  for (const auto& control : controls_) control.gate->Close();
}

void CUIManager::RegisterControl(std::u16string_view name, std::u16string_view invoke_id, IDtmActiveXControl* control) {
  if (!control) throw CBaseException(HERE, kErrorInterfaceNotRegistered);
  Control registered{std::u16string(name),
                     {},
                     std::u16string(invoke_id),
                     std::make_shared<Gate>(ComPtr<IDtmActiveXControl>(control).As<IUpdateUI>())};
  {
    const std::lock_guard lock(mutex_);
    // The running number tells controls of the same name apart: if last_id_ is 2, a control named
    // A gets the id "A 3".
    registered.id = registered.name + u" " + CConversions::ToString(++last_id_);
    controls_.push_back(std::move(registered));
    all_closed_.Clear();
  }
  frame_->SignalFunctionChanged();
}

std::optional<std::u16string> CUIManager::UnregisterControl(std::u16string_view invoke_id) {
  std::unique_lock lock(mutex_);
  const auto found = std::find_if(controls_.begin(), controls_.end(), [&](const auto& control) {
    return CStringUtilities::EqualsIgnoreCase(control.invoke_id, invoke_id);
  });
  if (found == controls_.end()) return std::nullopt;
  const auto control = std::move(*found);
  controls_.erase(found);
  // Wakes Shutdown, which may be waiting for the last control to go.
  if (controls_.empty()) all_closed_.Set();
  lock.unlock();

  control.gate->Close();
  frame_->SignalApplicationClosed(control.invoke_id);
  GetLogger().Log(kLogLibraryTrace, {}, HERE, u"ActiveX is released");
  // Read only now, as Shutdown may have begun during the calls above; from then on the frame is
  // not told of changed functions.
  lock.lock();
  const bool is_shut_down = is_shut_down_;
  lock.unlock();
  if (!is_shut_down) frame_->SignalFunctionChanged();
  // An id tells the caller that the control went in the middle of a method.
  return control.gate->IsMethodRunning() ? std::optional(control.id) : std::nullopt;
}

std::u16string CUIManager::GetControlId(std::u16string_view name) const {
  const std::lock_guard lock(mutex_);
  const auto* found = FindControl(name);
  return found ? found->id : std::u16string();
}

void CUIManager::Shutdown() {
  std::unique_lock lock(mutex_);
  if (std::exchange(is_shut_down_, true)) return;
  // A copy that shares the gates, since controls may unregister while the frame is called.
  const auto open = controls_;
  lock.unlock();

  // The flag is already set, so Notify adds nothing after this.
  notifications_.Clear();
  for (const auto& control : open) control.gate->End();
  if (open.empty()) GetLogger().Log(kLogLibraryTrace, {}, HERE, u"No ActiveX control is left open!");
  for (const auto& control : open) frame_->CloseActiveXRequest(control.invoke_id);
  Wait::For(all_closed_, kTimeToClose, Pump::kMessages);
}

void CUIManager::BeginMethod(std::u16string_view control) {
  const std::lock_guard lock(mutex_);
  const auto* found = FindControl(control);
  if (!found) throw CBaseException(HERE, kErrorInterfaceNotRegistered);
  found->gate->BeginMethod();
}

bool CUIManager::IsMethodOfOtherRunning(std::u16string_view id) const {
  const std::lock_guard lock(mutex_);
  return std::ranges::any_of(controls_,
                             [&](const auto& control) { return control.id != id && control.gate->IsMethodRunning(); });
}

void CUIManager::NotifyControl(std::u16string_view name, NotificationCode code, std::u16string_view text) {
  const std::lock_guard lock(mutex_);
  for (const auto& control : controls_) {
    if (control.IsMeant(name)) Notify(control, code, text);
  }
}

void CUIManager::NotifyAllControls(NotificationCode code, std::u16string_view text) {
  const std::lock_guard lock(mutex_);
  for (const auto& control : controls_) Notify(control, code, text);
}

bool CUIManager::HasControl(std::u16string_view control) const {
  const std::lock_guard lock(mutex_);
  // Says no from the start of Shutdown, even while controls are still open. An empty name asks for
  // any control.
  return !is_shut_down_ && (control.empty() ? !controls_.empty() : FindControl(control) != nullptr);
}

std::ptrdiff_t CUIManager::CountControls(std::u16string_view name) const {
  const std::lock_guard lock(mutex_);
  return std::ranges::count(controls_, name, &Control::name);
}

// The caller holds mutex_, and the result is good only as long as it does. The search starts at
// the back, so the newest of several matching controls is found.
const CUIManager::Control* CUIManager::FindControl(std::u16string_view name) const {
  const auto found =
      std::find_if(controls_.rbegin(), controls_.rend(), [&](const auto& control) { return control.IsMeant(name); });
  return found != controls_.rend() ? &*found : nullptr;
}

void CUIManager::Notify(const Control& control, NotificationCode code, std::u16string_view text) {
  if (is_shut_down_) return;
  // Copies the text, which may be gone when the event runs, and holds the gate weakly, so that
  // waiting events don't keep a removed control.
  notifications_.Push([gate = std::weak_ptr(control.gate), code, value = Variant::Of(std::u16string(text))] {
    if (const auto open = gate.lock()) open->Tell(code, value);
  });
}

void CUIManager::CloseActiveXRequest(std::u16string_view invoke_id) const {
  InvokeAsync([frame = frame_, id = std::u16string(invoke_id)] { frame->CloseActiveXRequest(id); });
}

bool CUIManager::HasControlForFunction(std::u16string_view prog_id, std::int32_t function_id) const {
  // The name of a control that can show several functions tells which function it shows.
  const auto name = std::u16string(prog_id) + u"." + CConversions::ToString(function_id) + u"=FunctionId";
  const std::lock_guard lock(mutex_);
  // For "A" and 7, a control named "A" or "A.7=FunctionId" will do; case matters.
  return std::any_of(controls_.begin(), controls_.end(),
                     [&](const auto& control) { return control.name == prog_id || control.name == name; });
}

}  // namespace dtm
