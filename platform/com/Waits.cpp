#include "platform/com/Waits.h"

#include <algorithm>
#include <cstddef>
#include <new>

#include "platform/com/Apartment.h"
#include "platform/com/Library.h"

namespace dtm {

namespace {

constexpr std::chrono::hours kLongestRun(1);  // of a host's loop: its timers may count in 32 bits

}  // namespace

// The mutexes that a thread owns. They are released when the thread ends.
struct Mutex::Owner {
  ~Owner() {
    const std::lock_guard lock(Lock());
    while (!mutexes.empty()) GiveBack(mutexes.back());
  }
  static Owner* OfThisThread() {
    thread_local Owner owner;
    return &owner;
  }
  void GiveBack(Mutex* mutex) {
    std::erase(mutexes, mutex);
    mutex->owner_ = nullptr;
    mutex->count_ = 0;
    mutex->Wake();
  }

  std::vector<Mutex*> mutexes;
};

Sleeper& Sleeper::OfThisThread() {
  // The sleeper is never destroyed: a thread that ends the process may still be woken.
  alignas(Sleeper) thread_local std::byte memory[sizeof(Sleeper)];
  thread_local auto* const sleeper = new (memory) Sleeper;
  return *sleeper;
}

void Sleeper::WakeUp() {
  condition.notify_one();
  if (host) host->WakeUp();
}

void Waitable::Wake() {
  for (auto* sleeper : waiting_) sleeper->WakeUp();
}

std::mutex& Waitable::Lock() {
  static auto& lock = *new std::mutex;  // threads may end after the library's own objects
  return lock;
}

bool Wait::For(Waitable& object, Clock::milliseconds timeout, Pump pump) {
  Waitable* const objects[] = {&object};
  return Until(objects, false, timeout, pump).has_value();
}

std::optional<std::size_t> Wait::ForAny(std::initializer_list<Waitable*> objects, Clock::milliseconds timeout,
                                        Pump pump) {
  return Until(objects, false, timeout, pump);
}

bool Wait::ForAll(std::initializer_list<Waitable*> objects, Clock::milliseconds timeout, Pump pump) {
  return Until(objects, true, timeout, pump).has_value();
}

std::optional<std::size_t> Wait::TakeReady(std::span<Waitable* const> objects, bool all) {
  const auto is_ready = [](const Waitable* object) { return object->IsReady(); };
  const auto first = std::ranges::find_if(objects, is_ready);
  if (first == objects.end() || (all && !std::ranges::all_of(objects, is_ready))) return std::nullopt;
  for (auto* object : all ? objects : std::span(first, 1)) object->Take();
  return first - objects.begin();
}

bool Wait::Sleep(std::span<Waitable* const> objects, TimePoint until, Pump pump, std::unique_lock<std::mutex>& lock) {
  auto& sleeper = Sleeper::OfThisThread();
  auto* host = pump == Pump::kMessages ? sleeper.host : nullptr;
  for (auto* object : objects) object->waiting_.push_back(&sleeper);
  if (host) {
    lock.unlock();
    const auto at_most = std::min<Clock::milliseconds>(Apartment::TimeUntil(until), kLongestRun);
    RunInNewChain([&] { host->Run(at_most); });
    lock.lock();
  } else {
    sleeper.condition.wait_until(lock, until);
  }
  for (auto* object : objects) object->waiting_.erase(std::ranges::find(object->waiting_, &sleeper));
  return host != nullptr;
}

std::optional<std::size_t> Wait::Until(std::span<Waitable* const> objects, bool all, Clock::milliseconds timeout,
                                       Pump pump) {
  const auto deadline = Clock::Deadline(timeout);
  auto* apartment = pump == Pump::kNothing ? nullptr : Apartment::Current();
  auto last_sleep = std::chrono::steady_clock::now();
  bool has_run_host = false;

  std::unique_lock lock(Waitable::Lock());
  auto ready = TakeReady(objects, all);
  for (bool is_over = false; !ready && !is_over; ready = TakeReady(objects, all)) {
    // Calls and messages that came after the last sleep wait for the next one, however short: the host's loop runs in
    // it.
    if (!apartment || !apartment->ServeOne(pump, last_sleep, lock)) {
      has_run_host |= Sleep(objects, apartment ? std::min(deadline, apartment->NextDue(pump)) : deadline, pump, lock);
      last_sleep = std::chrono::steady_clock::now();
    }
    is_over = std::chrono::steady_clock::now() >= deadline;
  }
  // The host's loop may have held something back, or may have been woken for an outer wait.
  if (auto* host = Sleeper::OfThisThread().host; host && has_run_host) host->WakeUp();
  return ready;
}

void Event::Set() {
  const std::lock_guard lock(Lock());
  is_set_ = true;
  Wake();
}

void Event::Clear() {
  const std::lock_guard lock(Lock());
  is_set_ = false;
}

Mutex::~Mutex() {
  const std::lock_guard lock(Lock());
  if (owner_) owner_->GiveBack(this);
}

bool Mutex::IsReady() const { return !owner_ || owner_ == Owner::OfThisThread(); }

void Mutex::Take() {
  if (count_++ > 0) return;
  owner_ = Owner::OfThisThread();
  owner_->mutexes.push_back(this);
}

void Mutex::Release() {
  const std::lock_guard lock(Lock());
  if (owner_ == Owner::OfThisThread() && --count_ == 0) owner_->GiveBack(this);
}

// What the running thread knows of its Thread object, which may end first. Guarded by the lock of Waitable.
struct Thread::Link {
  Thread* object;
  LogicalCall own_work = {};
};

Thread::Thread(std::function<void()> function)
    : link_(std::make_shared<Link>(this)),
      thread_([link = link_, pin = PinLibraryOf(__builtin_return_address(0)), body = std::move(function)]() mutable {
        {
          const std::lock_guard lock(Lock());
          link->own_work = LogicalCall::Current();
        }
        std::exchange(body, nullptr)();
        const std::lock_guard lock(Lock());
        if (!link->object) return;
        link->object->has_ended_ = true;
        link->object->Wake();
      }) {}

Thread::~Thread() {
  if (Join(Pump::kCalls)) {
    thread_.join();
  } else {
    thread_.detach();
    const std::lock_guard lock(Lock());
    link_->object = nullptr;
  }
}

bool Thread::IsWaitingForCaller() const {
  std::unique_lock lock(Lock());
  const auto own_work = link_->own_work;
  lock.unlock();
  return own_work.WaitsForThisThread();
}

bool Thread::Join(Pump pump) { return !IsWaitingForCaller() && Wait::For(*this, Clock::kForever, pump); }

}  // namespace dtm
