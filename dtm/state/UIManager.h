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

// Knows the open controls of the DTM and brings them their notifications, one after another. A control that takes its
// time holds up the others, but never who notifies. They are known by their names, which several can have, by the
// frame's invoke ids, which it may use again, and by ids of their own. Controls come and go on the frame's thread,
// which is an apartment; the rest is safe to use from any thread.
class CUIManager : public IUIManager {
 public:
  explicit CUIManager(std::shared_ptr<IFrame> frame);
  ~CUIManager() override;

  // The control hears of what is told to `name` or to all. Raises error 548 when there is no control.
  void RegisterControl(std::u16string_view name, std::u16string_view invoke_id, IDtmActiveXControl* control);
  // Nothing reaches the control any more when this returns. Without effect for an unknown id, whose letters may be
  // large or small. Gives the own id of a control that still waited for a method.
  std::optional<std::u16string> UnregisterControl(std::u16string_view invoke_id);
  // The id that only this control ever has. Empty when there is no such control.
  std::u16string GetControlId(std::u16string_view name) const;
  // Asks the frame to close all controls, and waits a moment for them, serving messages. No control hears anything
  // more, but for the end of what it may still wait for, edit actions (1601) and a method (5001), and of the DTM (2).
  void Shutdown();

  // The control asks for a method, and waits for its end (5001). Raises error 548 when there is no such control.
  void BeginMethod(std::u16string_view control);
  // Whether another control than this one waits for a method.
  bool IsMethodOfOtherRunning(std::u16string_view id) const;
  // Tells all controls of this name.
  void NotifyControl(std::u16string_view name, NotificationCode code, std::u16string_view text) override;
  void NotifyAllControls(NotificationCode code, std::u16string_view text) override;
  bool HasControl(std::u16string_view control) const override;
  std::ptrdiff_t CountControls(std::u16string_view name) const;

  // Returns at once; the frame is asked on another thread. False when there is none to be had.
  bool CloseActiveXRequest(std::u16string_view invoke_id) const;
  // Whether a control shows this function of the DTM.
  bool HasControlForFunction(std::u16string_view prog_id, std::int32_t function_id) const;

 private:
  class Gate;
  struct Control {
    std::u16string name;
    std::u16string id;
    std::u16string invoke_id;
    ComPtr<Gate> gate;
    std::shared_ptr<const GlobalInterface<IUpdateUI>> lent_gate;  // what waits for the control is dropped without it

    bool IsMeant(std::u16string_view any_name) const {
      return any_name == name || any_name == id || any_name == invoke_id;
    }
  };
  // The newest one: a frame may keep one that it no longer shows.
  const Control* FindControl(std::u16string_view name) const;
  void Notify(const Control& control, NotificationCode code, std::u16string_view text);

  const std::shared_ptr<IFrame> frame_;
  mutable std::mutex mutex_;  // guards the next three
  std::vector<Control> controls_;
  std::uint32_t last_id_ = 0;
  bool is_shut_down_ = false;
  Event all_closed_{Event::Reset::kManual, true};
  CEventQueue notifications_;
};

}  // namespace dtm
