#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <system_error>
#include <utility>
#include <vector>

#include "foundation/errors/BaseException.h"
#include "platform/com/Apartment.h"
#include "platform/com/Waits.h"

namespace dtm {

namespace Threading {

// Serves items one at a time, from the front, on a thread of its own that is an apartment. Any thread may call the
// operations, and so may a handler. The destructor stops the queue and serves the calls of its thread meanwhile. A
// handler may also destroy its queue, which drops the items that are left.
template <typename Item>
class CWorkerQueue {
 public:
  using Handler = std::function<void(Item&)>;
  using Condition = std::function<bool(const Item&)>;
  // Work for the queue's thread while no item waits. Returns the time after which the work is due again.
  using IdleWork = std::function<Clock::milliseconds()>;

  CWorkerQueue() = default;
  CWorkerQueue(const CWorkerQueue&) = delete;
  CWorkerQueue& operator=(const CWorkerQueue&) = delete;
  ~CWorkerQueue() {
    Stop(Pump::kCalls);
    Clear();
  }

  // Without effect while the queue runs. What the handler raises is logged. An item that is not ready lets others pass.
  // The queue asks again after `CheckAgain`. When it is stopped, it serves such items as well. `idle` may not raise.
  void Start(
      Handler handler, Condition is_ready = [](const Item&) { return true; },
      IdleWork idle = [] { return Clock::kForever; }) try {
    const std::lock_guard lock(state_->mutex);
    if (state_->HasThread()) return;
    state_->thread =
        std::make_shared<Thread>([state = state_, handler = std::move(handler), is_ready = std::move(is_ready),
                                  idle = std::move(idle)] { state->Serve(handler, is_ready, idle); });
    state_->is_running = true;
  } catch (const std::system_error&) {
    throw std::runtime_error("CWorkerQueue: Thread creation failed!");
  }
  // Returns true until the last item is served, also after Stop.
  bool IsRunning() const {
    const std::lock_guard lock(state_->mutex);
    return state_->HasThread();
  }
  // Whether the queue serves nothing more before the caller returns, since a handler called the caller.
  bool IsWaitingForCaller() const {
    std::unique_lock lock(state_->mutex);
    const auto thread = state_->thread;
    lock.unlock();
    return thread && thread->IsWaitingForCaller();
  }
  // Waits until the queue has served all its items and has ended. Only when a handler calls this, directly or through
  // others, does it return at once. Items that should not be served must be removed before. The queue can be started
  // again.
  void Stop(Pump pump) {
    const auto state = state_;  // a call that is served meanwhile may end the queue
    std::unique_lock lock(state->mutex);
    const auto thread = state->thread;
    state->is_running = false;
    lock.unlock();
    state->changed.Set();
    if (thread) thread->Join(pump);
  }

  // Returns at once: the queue serves its items and then ends with this work, on its own thread. Without effect, and
  // false, when the queue does not run. `last` may not raise.
  bool StopWith(const std::function<void()>& last) {
    {
      const std::lock_guard lock(state_->mutex);
      if (!state_->is_running) return false;
      state_->is_running = false;
      state_->last = last;
    }
    state_->changed.Set();
    return true;
  }

  // Returns false when the queue does not run: the item then stays with the caller.
  bool PushFront(std::unique_ptr<Item>&& item) {
    return Push([&](auto& items) { items.push_front(std::move(item)); });
  }
  bool PushBack(std::unique_ptr<Item>&& item) {
    return Push([&](auto& items) { items.push_back(std::move(item)); });
  }
  // Inserts the item at the front, but behind the last item that fits `predicate`. Only items before the first barrier
  // count.
  bool PushBehind(std::unique_ptr<Item>&& item, const std::function<bool(const Item&)>& predicate,
                  const std::function<bool(const Item&)>& is_barrier) {
    return Push([&](auto& items) {
      const auto barrier =
          std::find_if(items.begin(), items.end(), [&](const auto& other) { return is_barrier(*other); });
      const auto last = std::find_if(std::make_reverse_iterator(barrier), items.rend(),
                                     [&](const auto& other) { return predicate(*other); });
      items.insert(last.base(), std::move(item));
    });
  }
  void CheckAgain() { state_->changed.Set(); }
  std::size_t GetCount() const {
    const std::lock_guard lock(state_->mutex);
    return state_->items.size();
  }
  void Clear() {
    RemoveIf([](const Item&) { return true; });
  }
  // Drops the items that fit the predicate, and returns their number.
  std::size_t RemoveIf(const std::function<bool(const Item&)>& predicate) {
    std::vector<std::unique_ptr<Item>> removed;  // destroyed without the lock: that may call the queue
    const std::lock_guard lock(state_->mutex);
    for (auto& item : state_->items) {
      if (predicate(*item)) removed.push_back(std::move(item));
    }
    std::erase(state_->items, nullptr);
    return removed.size();
  }

 private:
  // Shared with the thread, which outlives a queue that its handler ends.
  struct State {
    bool HasThread() const { return thread && !Wait::For(*thread, {}); }

    void Serve(const Handler& handler, const Condition& is_ready, const IdleWork& idle) {
      const Apartment::Scope apartment;
      while (const auto item = Next(is_ready, idle)) {
        try {
          handler(*item);
        } catch (...) {
          LogCaught(HERE);
        }
      }
      std::unique_lock lock(mutex);
      const auto end = std::exchange(last, nullptr);
      lock.unlock();
      if (end) end();
    }

    // Waits for the next item. Returns null when the queue ends.
    std::unique_ptr<Item> Next(const Condition& is_ready, const IdleWork& idle) {
      for (;; Wait::For(changed, idle(), Pump::kMessages)) {
        const std::lock_guard lock(mutex);
        const auto next =
            std::find_if(items.begin(), items.end(), [&](const auto& item) { return !is_running || is_ready(*item); });
        if (next != items.end()) {
          auto item = std::move(*next);
          items.erase(next);
          return item;
        }
        if (!is_running) return nullptr;
      }
    }

    std::mutex mutex;  // guards all but the event
    std::deque<std::unique_ptr<Item>> items;
    std::shared_ptr<Thread> thread;
    bool is_running = false;
    std::function<void()> last;
    Event changed{Event::Reset::kAutomatic};
  };

  template <typename Insert>
  bool Push(Insert insert) {
    {
      const std::lock_guard lock(state_->mutex);
      if (!state_->is_running) return false;
      insert(state_->items);
    }
    state_->changed.Set();
    return true;
  }

  const std::shared_ptr<State> state_ = std::make_shared<State>();
};

}  // namespace Threading

}  // namespace dtm
