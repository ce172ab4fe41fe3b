#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "dtm/state/EventQueue.h"
#include "dtm/state/IFrame.h"
#include "platform/com/Proxy.h"
#include "platform/com/Waits.h"
#include "platform/fdt/ControlInterfaces.h"

namespace dtm {

// Knows the open controls of the DTM and brings them their notifications, one after another. A slow control holds up
// the others, but never the caller that notifies. A control is known by its name, which several controls can have, by
// the frame's invoke id, which the frame may use again, and by an id of its own. Controls come and go on the frame's
// thread, which is an apartment; the other operations are safe to use from any thread.
class CUIManager : public IUIManager {
 public:
  explicit CUIManager(std::shared_ptr<IFrame> frame);
  ~CUIManager() override;

  // The control hears of what is told to `name` or to all. Raises kErrorInterfaceNotRegistered when there is no
  // control.
  void RegisterControl(std::u16string_view name, std::u16string_view invoke_id, IDtmActiveXControl* control);
  // Nothing reaches the control any more when this returns. Without effect for an unknown id, whose letters may be
  // large or small. Returns the control's own id when the control still waited for a method.
  std::optional<std::u16string> UnregisterControl(std::u16string_view invoke_id);
  // Returns the id that only this control ever has; empty when there is no such control.
  std::u16string GetControlId(std::u16string_view name) const;
  // Asks the frame to close all controls, and waits a moment for them, serving messages. The controls hear nothing more
  // but the end of what they still wait for, edit actions (kEditActionEnded) and a method (kMethodEnded), and the end
  // of the DTM (kDtmEnded).
  void Shutdown();

  // The control asks for a method, and waits for its end (kMethodEnded). Raises kErrorInterfaceNotRegistered when there
  // is no such control.
  void BeginMethod(std::u16string_view control);
  // Whether another control than this one waits for a method.
  bool IsMethodOfOtherRunning(std::u16string_view id) const;
  // Tells all controls with this name or id.
  void NotifyControl(std::u16string_view name, NotificationCode code, std::u16string_view text) override;
  void NotifyAllControls(NotificationCode code, std::u16string_view text) override;
  bool HasControl(std::u16string_view control) const override;
  std::ptrdiff_t CountControls(std::u16string_view name) const;

  // Asks the frame on another thread to close the control, and returns at once.
  void CloseActiveXRequest(std::u16string_view invoke_id) const;
  // Whether a control shows this function of the DTM.
  bool HasControlForFunction(std::u16string_view prog_id, std::int32_t function_id) const;

 private:
  class Gate;
  struct Control {
    std::u16string name;
    std::u16string id;
    std::u16string invoke_id;
    std::shared_ptr<Gate> gate;  // without it, waiting notifications are dropped

    bool IsMeant(std::u16string_view any_name) const {
      return any_name == name || any_name == id || any_name == invoke_id;
    }
  };
  // Returns the newest control with this name or id: a frame may keep an older one that it no longer shows.
  const Control* FindControl(std::u16string_view name) const;
  void Notify(const Control& control, NotificationCode code, std::u16string_view text);

  const std::shared_ptr<IFrame> frame_;
  mutable std::mutex mutex_;  // guards the next three
  std::vector<Control> controls_;
  std::uint32_t last_id_ = 0;
  bool is_shut_down_ = false;
  Event all_closed_{Event::Reset::kManual, true};
  CEventQueue notifications_{Clock::kForever, Urgency::kUrgent};
};

}  // namespace dtm
