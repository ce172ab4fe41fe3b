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
  using Post = std::function<void(std::function<void()> function)>;

  // The next event waits for one that does not return, but no longer than `patience`. After that, `post` runs the
  // function with which the queue goes on, when the receiver has begun all that it got.
  explicit CEventQueue(
      Clock::milliseconds patience = Clock::kForever, Urgency urgency = Urgency::kNormal,
      Post post = [](const auto& function) { function(); });

  // An error that the event raises is logged.
  void Push(std::function<void()> event);
  // Takes the events that have not begun out of the queue.
  void Clear();
  // For tests: whether all events were brought, and have returned.
  bool IsIdle() const;

 protected:
  // Events of one kind wait for each other's end, however long that takes. Others pass them meanwhile.
  // After the last event, the queue takes no more.
  enum class Kind : std::uint8_t { kAny, kMessage, kProgress, kDataSet, kLast };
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
