#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>

#include "platform/com/Waits.h"

namespace dtm {

// Brings events to the frame and its controls, one after another in the order in which they came, while nobody waits.
// Their thread lives as long as there is something to bring, also when the queue has ended: an event may be what ends
// it. So an event owns or shares all that it uses. Safe to use from any thread.
class CEventQueue {
 public:
  // What the event raises is logged.
  void Push(std::function<void()> event);
  // Brings an event that a frame may wait for, even while it is inside another: this one comes after the others, but on
  // a thread of its own, which does not wait for them for long.
  void PushLast(std::function<void()> event);
  // Drops what has not begun.
  void Clear();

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
