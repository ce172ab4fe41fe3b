#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <string>

#include "foundation/threads/InvokeAsync.h"

namespace dtm {

// Brings events to the frame or its controls, in the order in which they came, on threads of its own. The caller does
// not wait. The events are brought also when the queue has ended: an event may be what ends the queue. So an event owns
// or shares all that it uses. Safe to use from any thread.
class CEventQueue {
 public:
  // The next event waits for one that does not return, but no longer than `patience`.
  explicit CEventQueue(Clock::milliseconds patience = Clock::kForever, Urgency urgency = Urgency::kNormal);

  // An error that the event raises is logged.
  void Push(std::function<void()> event);
  // Takes the events that have not begun out of the queue.
  void Clear();
  // For tests: whether all events were brought, and have returned.
  bool IsIdle() const;

 protected:
  enum class Kind : std::uint8_t {
    kAny,
    kNews,  // waits while ten news have not returned, until a kAny or kLast comes, which may not pass it
    // These wait for the end of the one before of their kind, however long that takes. Others pass them meanwhile.
    kMessage,
    kProgress,
    kDataSet,
    kLast  // after it, the queue takes no more
  };
  struct Item {
    std::function<void()> bring;
    Kind kind = Kind::kAny;
    std::u16string text = {};  // of a message
  };
  using Items = std::list<Item>;
  // Changes the events that wait. `begun` are those that have not returned. May not call the queue.
  void Change(const std::function<void(Items& waiting, const Items& begun)>& change);

 private:
  struct State;
  const std::shared_ptr<State> state_;
};

}  // namespace dtm
