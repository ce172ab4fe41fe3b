#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>

#include "platform/com/Waits.h"

namespace dtm {

// Brings events to the frame and its controls, one after another in the order in which they came. The caller does not
// wait. The thread that brings the events lives until all are brought, also when the queue has ended: an event may be
// what ends the queue. So an event owns or shares all that it uses. Copies are the same queue. Safe to use from any
// thread.
class CEventQueue {
 public:
  // An error that the event raises is logged.
  void Push(std::function<void()> event);
  // Brings an event that a frame may wait for, even while the frame is inside another event. This event comes after
  // the others have reached the frame, but on a thread of its own, which waits only a short time for the end of each.
  void PushLast(std::function<void()> event);
  // Brings an event at once, on a thread of its own, whatever the frame is inside. Later events come after this one,
  // but wait for it only for a short time.
  void PushAtOnce(std::function<void()> event);
  // Waits until all events are brought, or for `at_most`.
  void Finish(Clock::milliseconds at_most, Pump pump = Pump::kNothing) const {
    Wait::For(events_->all_served, at_most, pump);
  }
  // Takes the events that have not begun out of the queue. Who does not want them drops the result.
  std::deque<std::function<void()>> Clear();

 private:
  struct Events {
    std::mutex mutex;  // guards the next two
    std::deque<std::function<void()>> waiting;
    bool is_served = false;  // by a thread
    Event all_served{Event::Reset::kManual, true};
  };
  static void Serve(Events& events);

  const std::shared_ptr<Events> events_ = std::make_shared<Events>();
};

}  // namespace dtm
