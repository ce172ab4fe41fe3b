#include "dtm/state/EventQueue.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "foundation/errors/BaseException.h"

namespace dtm {

// Shared with the threads that bring the events. One of them has the turn: it goes on with the next event. A thread
// whose event does not return loses the turn to another.
struct CEventQueue::State : std::enable_shared_from_this<State> {
  State(Clock::milliseconds longest, Urgency need, Post way) : patience(longest), urgency(need), post(std::move(way)) {}

  // The functions below need the mutex.
  Items::iterator FindNext() {
    return std::ranges::find_if(waiting, [this](const Item& event) {
      return event.kind == Kind::kAny || std::ranges::find(begun, event.kind, &Item::kind) == begun.end();
    });
  }
  void GoOn() {
    if (turn != 0 || FindNext() == waiting.end()) return;
    turn = ++last_turn;
    begun_at = Clock::Elapsed();
    InvokeAsync([state = shared_from_this(), own = turn] { state->Bring(own); }, {}, urgency);
    if (patience != Clock::kForever && !std::exchange(is_watched, true)) WatchLater(patience);
  }
  void WatchLater(Clock::milliseconds delay) {
    InvokeAsync([state = shared_from_this()] { state->post([state] { state->Watch(); }); }, delay);
  }

  void Bring(std::uint64_t own) {
    std::unique_lock lock(mutex);
    for (auto next = FindNext(); turn == own && next != waiting.end(); next = FindNext()) {
      begun.splice(begun.end(), waiting, next);
      begun_at = Clock::Elapsed();
      lock.unlock();
      try {
        std::exchange(next->bring, nullptr)();
      } catch (...) {
        LogCaught(HERE);
      }
      lock.lock();
      begun.erase(next);
    }
    if (turn == own) turn = 0;
    GoOn();  // others may have waited for the end of this event alone
  }
  void Watch() {
    const std::lock_guard lock(mutex);
    const auto left = begun_at + patience - Clock::Elapsed();
    is_watched = turn != 0 && left.count() > 0;
    if (is_watched) return WatchLater(left);
    turn = 0;
    GoOn();
  }

  const Clock::milliseconds patience;
  const Urgency urgency;
  const Post post;
  std::mutex mutex;  // guards the rest
  Items waiting;
  Items begun;
  std::uint64_t turn = 0;  // 0 while no thread has the turn
  std::uint64_t last_turn = 0;
  Clock::milliseconds begun_at{};
  bool is_watched = false;
  bool is_over = false;
};

CEventQueue::CEventQueue(Clock::milliseconds patience, Urgency urgency, Post post)
    : state_(std::make_shared<State>(patience, urgency, std::move(post))) {}

void CEventQueue::Push(std::function<void()> event) {
  Change([&](Items& waiting, const Items&) { waiting.push_back({std::move(event)}); });
}

void CEventQueue::Clear() {
  Change([](Items& waiting, const Items&) { waiting.clear(); });
}

bool CEventQueue::IsIdle() const {
  const std::lock_guard lock(state_->mutex);
  return state_->waiting.empty() && state_->begun.empty();
}

void CEventQueue::Change(const std::function<void(Items& waiting, const Items& begun)>& change) {
  const std::lock_guard lock(state_->mutex);
  if (state_->is_over) return;
  change(state_->waiting, state_->begun);
  state_->is_over = !state_->waiting.empty() && state_->waiting.back().kind == Kind::kLast;
  state_->GoOn();
}

}  // namespace dtm
