#pragma once

#include <atomic>
#include <memory>

#include "dtm/state/DTMStateMachine.h"
#include "dtm/state/EventQueue.h"
#include "dtm/state/IFrame.h"

namespace dtm {

// Tells the frame and the open controls how the connection to the device comes and goes. They hear of the changes in
// order, but later than the state machine. What the frame has to hear after a change must go through the same queue.
class COnlineStateObserver : public IStateObserver {
 public:
  COnlineStateObserver(std::shared_ptr<IFrame> frame, CEventQueue& frame_events, IUIManager& ui_manager)
      : frame_(std::move(frame)), frame_events_(frame_events), ui_manager_(ui_manager) {}

  void OnStateChanged(DtmState previous, DtmState state, std::u16string_view details) override;
  // Whether the device has answered, or was expected to answer, and does not any more.
  bool IsDeviceLost() const { return is_device_lost_; }

 private:
  const std::shared_ptr<IFrame> frame_;
  CEventQueue& frame_events_;
  IUIManager& ui_manager_;
  std::atomic<bool> is_device_lost_ = false;
};

}  // namespace dtm
