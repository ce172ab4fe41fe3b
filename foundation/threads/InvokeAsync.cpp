#include "foundation/threads/InvokeAsync.h"

#include <algorithm>
#include <condition_variable>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <system_error>
#include <utility>

#include "foundation/errors/BaseException.h"
#include "platform/com/Apartment.h"
#include "platform/com/Library.h"
#include "platform/com/Waits.h"

namespace dtm {

namespace {

constexpr int kReady = 2;  // one for the next function, and one that waits for those after it
// Many functions often wait for the same busy thread of a frame. So when this many threads are at work, others start
// one by one.
constexpr int kMany = 10;
constexpr Clock::milliseconds kPause{10};  // until the next of these, or until a start that failed is tried again

// The threads that run the functions. One of them stays free, to see what is due next.
class Threads {
 public:
  void Add(std::function<void()> function, Clock::milliseconds delay, Urgency urgency) {
    const std::lock_guard lock(mutex_);
    functions_.emplace(Clock::Elapsed() + delay, Function{std::move(function), urgency});
    if (free_ == 0) TryStart();
    changed_.notify_one();
  }
  void AddUser() {
    const std::lock_guard lock(mutex_);
    while (free_ + busy_ < kReady) Start();
    ++users_;
  }
  // When nothing is left to do, the threads have ended when this returns: the library can then be unloaded.
  void RemoveUser() {
    Workers ended;
    const std::lock_guard lock(mutex_);
    --users_;
    changed_.notify_all();
    if (users_ > 0 || busy_ > 0 || !functions_.empty()) return;
    for (auto& worker : workers_) worker.is_dismissed = true;
    std::swap(ended, workers_);
    free_ = 0;
  }

 private:
  struct Function {
    std::function<void()> run;
    Urgency urgency;
  };
  using Functions = std::multimap<Clock::milliseconds, Function>;  // by the time when they are due
  struct Worker {
    bool is_dismissed = false;
    std::unique_ptr<Thread> thread;
  };
  using Workers = std::list<Worker>;

  // The functions below need the mutex.
  void Start() {
    const auto own = workers_.emplace(workers_.end());
    try {
      own->thread = std::make_unique<Thread>([this, own] { Serve(own); });
    } catch (...) {
      workers_.erase(own);
      throw;
    }
    ++free_;
    last_start_ = Clock::Elapsed();
  }
  bool TryStart() try {
    Start();
    return true;
  } catch (const std::system_error&) {
    return false;
  }
  // Returns the next function for one of the free threads, or the end.
  Functions::iterator FindDue() {
    const auto now = Clock::Elapsed();
    const auto end = functions_.upper_bound(now);
    if (functions_.begin() == end) return functions_.end();
    const bool may_start = busy_ < kMany || now - last_start_ >= kPause;
    if (free_ > 1 || (may_start && TryStart())) return functions_.begin();
    const auto urgent = std::find_if(functions_.begin(), end,
                                     [](const auto& function) { return function.second.urgency == Urgency::kUrgent; });
    if (urgent == end) return functions_.end();
    if (!may_start) TryStart();
    return urgent;
  }

  void Serve(Workers::iterator own) {
    std::unique_lock lock(mutex_);
    while (!own->is_dismissed) {
      if (const auto due = FindDue(); due != functions_.end()) {
        auto function = functions_.extract(due);
        if (!functions_.empty()) changed_.notify_one();  // another thread must wait for the next one now
        --free_;
        ++busy_;
        lock.unlock();
        Run(std::exchange(function.mapped().run, nullptr));
        lock.lock();
        --busy_;
        ++free_;
      } else if (free_ > kReady || (users_ == 0 && functions_.empty())) {
        --free_;
        const auto self = std::move(own->thread);  // ends after the lock
        workers_.erase(own);
        lock.unlock();
        return;
      } else if (functions_.empty()) {
        changed_.wait(lock);
      } else {
        const auto left = functions_.begin()->first - Clock::Elapsed();
        changed_.wait_until(lock, Clock::Deadline(left.count() > 0 ? left : kPause));
      }
    }
  }

  static void Run(std::function<void()> function) {
    const Apartment::Scope apartment;
    try {
      std::exchange(function, nullptr)();
    } catch (...) {
      LogCaught(HERE);
    }
  }

  std::mutex mutex_;  // guards the rest
  std::condition_variable changed_;
  Functions functions_;
  Workers workers_;
  int free_ = 0;
  int busy_ = 0;
  int users_ = 0;
  Clock::milliseconds last_start_{};
};

Threads& GetThreads() {
  static const LibraryObject<Threads> threads;
  return *threads;
}

}  // namespace

void InvokeAsync(std::function<void()> function, Clock::milliseconds delay, Urgency urgency) {
  GetThreads().Add(std::move(function), delay, urgency);
}

CReadyThreads::CReadyThreads() { GetThreads().AddUser(); }
CReadyThreads::~CReadyThreads() { GetThreads().RemoveUser(); }

}  // namespace dtm
