#include "dtm/state/EventQueue.h"

#include <utility>

#include "foundation/errors/BaseException.h"
#include "foundation/threads/InvokeAsync.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kPatience = std::chrono::seconds(1);

}  // namespace

void CEventQueue::Push(std::function<void()> event) {
  const std::lock_guard lock(events_->mutex);
  events_->waiting.push_back(std::move(event));
  events_->all_served.Clear();
  // When no thread can be started, the event waits for the next Push.
  if (!events_->is_served) events_->is_served = InvokeAsync([events = events_] { Serve(*events); });
}

void CEventQueue::PushLast(std::function<void()> event) {
  const auto bring = [others = *this, event]() mutable {
    others.Finish(kPatience);
    for (auto& late : others.Clear()) {
      CEventQueue one;
      one.PushAtOnce(std::move(late));
      one.Finish(kPatience);
    }
    event();
  };
  if (!InvokeAsync(bring)) Push(event);
}

void CEventQueue::PushAtOnce(std::function<void()> event) {
  const auto is_brought = std::make_shared<Event>(Event::Reset::kManual);
  const auto bring = [event, is_brought] {
    event();
    is_brought->Set();
  };
  Push(InvokeAsync(bring) ? [is_brought] { Wait::For(*is_brought, kPatience); } : std::move(event));
}

std::deque<std::function<void()>> CEventQueue::Clear() {
  const std::lock_guard lock(events_->mutex);
  return std::exchange(events_->waiting, {});
}

void CEventQueue::Serve(Events& events) {
  for (;;) {
    std::function<void()> event;
    {
      const std::lock_guard lock(events.mutex);
      events.is_served = !events.waiting.empty();
      if (!events.is_served) {
        events.all_served.Set();
        return;
      }
      event = std::move(events.waiting.front());
      events.waiting.pop_front();
    }
    try {
      event();
    } catch (...) {
      LogCaught(HERE);
    }
  }
}

}  // namespace dtm
