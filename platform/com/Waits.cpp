#include "platform/com/Waits.h"

#include <algorithm>
#include <dlfcn.h>

#include "platform/com/Apartment.h"

namespace dtm {

// A thread with the mutexes that it owns, given back when it ends.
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

void Waitable::Wake() {
  for (auto* condition : waiting_) condition->notify_one();
}

std::mutex& Waitable::Lock() {
  static auto& lock = *new std::mutex;  // threads may end after the library's own objects
  return lock;
}

std::condition_variable& Wait::OwnCondition() {
  thread_local std::condition_variable condition;
  return condition;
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

std::optional<std::size_t> Wait::Until(std::span<Waitable* const> objects, bool all, Clock::milliseconds timeout,
                                       Pump pump) {
  const auto deadline = Clock::Deadline(timeout);
  const auto is_ready = [](const Waitable* object) { return object->IsReady(); };
  Apartment* apartment = pump == Pump::kNothing ? nullptr : Apartment::Current();

  std::unique_lock lock(Waitable::Lock());
  auto& condition = OwnCondition();
  for (bool is_over = false;; is_over = std::chrono::steady_clock::now() >= deadline) {
    const auto first = std::find_if(objects.begin(), objects.end(), is_ready);
    if (all && std::all_of(objects.begin(), objects.end(), is_ready)) {
      for (auto* object : objects) object->Take();
      return 0;
    }
    if (!all && first != objects.end()) {
      (*first)->Take();
      return first - objects.begin();
    }
    if (is_over) return std::nullopt;
    if (apartment && apartment->ServeOne(pump, lock)) continue;

    for (auto* object : objects) object->waiting_.push_back(&condition);
    condition.wait_until(lock, apartment ? std::min(deadline, apartment->NextTimer(pump)) : deadline);
    for (auto* object : objects)
      object->waiting_.erase(std::find(object->waiting_.begin(), object->waiting_.end(), &condition));
  }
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

namespace {

// Keeps the library that holds an address loaded.
std::shared_ptr<void> PinLibrary(const void* address) {
  Dl_info info = {};
  void* library = dladdr(address, &info) ? dlopen(info.dli_fname, RTLD_NOW | RTLD_NOLOAD) : nullptr;
  return {library, [](void* handle) {
            if (handle) dlclose(handle);
          }};
}

}  // namespace

Thread::Thread(std::function<void()> function)
    : thread_([this, pin = PinLibrary(__builtin_return_address(0)), body = std::move(function)]() mutable {
        std::exchange(body, nullptr)();
        const std::lock_guard lock(Lock());
        has_ended_ = true;
        Wake();
      }) {}

Thread::~Thread() { thread_.join(); }

void Thread::Detached(std::function<void()> function) {
  std::thread([pin = PinLibrary(__builtin_return_address(0)), body = std::move(function)]() mutable {
    std::exchange(body, nullptr)();
  }).detach();
}

}  // namespace dtm
