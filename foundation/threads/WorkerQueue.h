#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <system_error>
#include <vector>

#include "foundation/errors/BaseException.h"
#include "platform/com/Apartment.h"
#include "platform/com/Waits.h"

namespace dtm {

namespace Threading {

// Serves items one at a time, from the front, on a thread of its own that is an apartment. All operations may come from
// any thread, a handler's among them. Ending the queue stops it and serves the calls of its thread meanwhile; a handler
// may end its queue as well, which drops what is left.
template <typename Item>
class CWorkerQueue {
 public:
  using Handler = std::function<void(Item&)>;
  using Condition = std::function<bool(const Item&)>;

  CWorkerQueue() = default;
  CWorkerQueue(const CWorkerQueue&) = delete;
  CWorkerQueue& operator=(const CWorkerQueue&) = delete;
  ~CWorkerQueue() {
    Stop(Pump::kCalls);
    Clear();
  }

  // Without effect while the queue runs. What the handler raises is logged. An item that is not ready lets others pass,
  // until `CheckAgain` or the end of the queue.
  void Start(
      Handler handler, Condition is_ready = [](const Item&) { return true; }) try {
    const std::lock_guard lock(state_->mutex);
    if (state_->HasThread()) return;
    state_->thread = std::make_shared<Thread>([state = state_, handler = std::move(handler),
                                               is_ready = std::move(is_ready)] { state->Serve(handler, is_ready); });
    state_->is_running = true;
  } catch (const std::system_error&) {
    throw std::runtime_error("CWorkerQueue: Thread creation failed!");
  }
  // True until the last item is served.
  bool IsRunning() const {
    const std::lock_guard lock(state_->mutex);
    return state_->HasThread();
  }
  // Whether nothing more is served before the caller returns, since a handler called it.
  bool IsWaitingForCaller() const {
    std::unique_lock lock(state_->mutex);
    const auto thread = state_->thread;
    lock.unlock();
    return thread && thread->IsWaitingForCaller();
  }
  // Serves what is queued, then ends; a handler, and what it calls, does not wait for that. Remove first what should
  // not be served. The queue can be started again.
  void Stop(Pump pump) {
    const auto state = state_;  // what is served meanwhile may end the queue
    std::unique_lock lock(state->mutex);
    const auto thread = state->thread;
    state->is_running = false;
    lock.unlock();
    state->changed.Set();
    if (thread) thread->Join(pump);
  }

  // False when the queue does not run: the item then stays with the caller.
  bool PushFront(std::unique_ptr<Item>&& item) {
    return Push([&](auto& items) { items.push_front(std::move(item)); });
  }
  bool PushBack(std::unique_ptr<Item>&& item) {
    return Push([&](auto& items) { items.push_back(std::move(item)); });
  }
  // To the front, but behind the last item that the predicate names, unless a barrier stands before that.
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
  // Drops the items that the predicate names, and tells how many.
  std::size_t RemoveIf(const std::function<bool(const Item&)>& predicate) {
    std::vector<std::unique_ptr<Item>> removed;  // ends without the lock: an item may hold what asks the queue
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

    void Serve(const Handler& handler, const Condition& is_ready) {
      const Apartment::Scope apartment;
      while (const auto item = Next(is_ready)) {
        try {
          handler(*item);
        } catch (...) {
          LogCaught(HERE);
        }
      }
    }

    // Waits for the next item; none when the queue ends.
    std::unique_ptr<Item> Next(const Condition& is_ready) {
      for (;; Wait::For(changed, Clock::kForever, Pump::kMessages)) {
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
