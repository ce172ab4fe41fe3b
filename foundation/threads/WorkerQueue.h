#pragma once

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
// any thread, a handler's among them, except that a handler can't stop or pause its own queue. Ending the queue stops
// it and serves the calls of its thread meanwhile.
template <typename Item>
class CWorkerQueue {
 public:
  using Handler = std::function<void(Item&)>;

  CWorkerQueue() = default;
  ~CWorkerQueue() { Stop(Pump::kCalls); }

  // Without effect while the queue runs. What the handler raises is logged.
  void Start(Handler handler) try {
    const std::lock_guard lock(mutex_);
    if (thread_) return;
    thread_ = std::make_shared<Thread>([this, handler = std::move(handler)] { Serve(handler); });
    is_running_ = true;
  } catch (const std::system_error&) {
    throw std::runtime_error("CWorkerQueue: Thread creation failed!");
  }
  // True until the last item is served.
  bool IsRunning() const {
    const std::lock_guard lock(mutex_);
    return thread_ != nullptr;
  }
  // Serves what is queued, then ends. Remove first what should not be served. The queue can be started again.
  void Stop(Pump pump) {
    std::unique_lock lock(mutex_);
    const auto thread = thread_;
    if (!thread) return;
    is_running_ = false;
    is_pausing_ = false;
    lock.unlock();
    changed_.Set();
    Wait::For(*thread, Clock::kForever, pump);
    lock.lock();
    if (thread_ == thread) thread_.reset();
  }

  // False when the queue does not run: the item then stays with the caller.
  bool PushFront(std::unique_ptr<Item>&& item) {
    return Push([&] { items_.push_front(std::move(item)); });
  }
  bool PushBack(std::unique_ptr<Item>&& item) {
    return Push([&] { items_.push_back(std::move(item)); });
  }
  std::size_t GetCount() const {
    const std::lock_guard lock(mutex_);
    return items_.size();
  }
  // Drops the items that the predicate names, and tells how many.
  std::size_t RemoveIf(const std::function<bool(const Item&)>& predicate) {
    std::vector<std::unique_ptr<Item>> removed;  // ends without the lock: an item may hold what asks the queue
    const std::lock_guard lock(mutex_);
    for (auto& item : items_) {
      if (predicate(*item)) removed.push_back(std::move(item));
    }
    std::erase(items_, nullptr);
    return removed.size();
  }

  // Holds the queue after the item that is being served, until Resume or Stop. Waits for that, serving calls and
  // messages; false when the time is over first, and the queue pauses later, or when the queue is stopped.
  bool Pause(Clock::milliseconds timeout) {
    std::unique_lock lock(mutex_);
    if (!is_running_) return false;
    is_pausing_ = true;
    const auto thread = thread_;
    lock.unlock();
    changed_.Set();
    return Wait::ForAny({&paused_, thread.get()}, timeout, Pump::kMessages) == 0;
  }
  void Resume() {
    {
      const std::lock_guard lock(mutex_);
      is_pausing_ = false;
    }
    changed_.Set();
  }

 private:
  template <typename Insert>
  bool Push(Insert insert) {
    {
      const std::lock_guard lock(mutex_);
      if (!is_running_) return false;
      insert();
    }
    changed_.Set();
    return true;
  }

  void Serve(const Handler& handler) {
    const Apartment::Scope apartment;
    while (const auto item = Next()) {
      try {
        handler(*item);
      } catch (...) {
        LogCaught(HERE);
      }
    }
  }

  // Waits for the next item; none when the queue ends.
  std::unique_ptr<Item> Next() {
    for (;; Wait::For(changed_, Clock::kForever, Pump::kMessages)) {
      const std::lock_guard lock(mutex_);
      if (is_pausing_) {
        paused_.Set();
        continue;
      }
      paused_.Clear();
      if (!items_.empty()) {
        auto item = std::move(items_.front());
        items_.pop_front();
        return item;
      }
      if (!is_running_) return nullptr;
    }
  }

  mutable std::mutex mutex_;  // guards all but the events
  std::deque<std::unique_ptr<Item>> items_;
  std::shared_ptr<Thread> thread_;
  bool is_running_ = false;
  bool is_pausing_ = false;
  Event changed_{Event::Reset::kAutomatic};
  Event paused_{Event::Reset::kManual};
};

}  // namespace Threading

}  // namespace dtm
