#include "platform/com/Apartment.h"

#include <algorithm>
#include <atomic>
#include <utility>
#include <vector>

#include "platform/com/ComError.h"

namespace dtm {

namespace {

struct ThreadState {
  std::shared_ptr<Apartment> apartment;
  int scopes = 0;
  std::uint64_t logical_id = NextLogicalId();

  static std::uint64_t NextLogicalId() {
    static std::atomic<std::uint64_t> next = 1;
    return next++;
  }
};

ThreadState& State() {
  thread_local ThreadState state;
  return state;
}

}  // namespace

std::uint64_t GetLogicalThreadId() { return State().logical_id; }

Apartment::Scope::Scope() {
  auto& state = State();
  if (state.scopes++ > 0) return;
  state.apartment = std::make_shared<Apartment>();
  state.apartment->condition_ = &Wait::OwnCondition();
}

Apartment::Scope::~Scope() {
  auto& state = State();
  if (state.scopes == 1) {
    state.apartment->End();
    state.apartment.reset();
  }
  --state.scopes;
}

Apartment* Apartment::Current() { return State().apartment.get(); }

HRESULT Apartment::Call(const std::function<HRESULT()>& function) {
  if (Current() == this) return function();

  HRESULT result = RPC_E_DISCONNECTED;
  ErrorInfo info;
  Event done(Event::Reset::kManual);
  Push([&, caller = GetLogicalThreadId()](bool is_alive) {
    if (is_alive) {
      const auto own_id = std::exchange(State().logical_id, caller);
      auto own_info = TakeErrorInfo();
      try {
        result = function();
      } catch (...) {
        result = E_UNEXPECTED;
      }
      info = TakeErrorInfo();
      SetErrorInfo(std::move(own_info));
      State().logical_id = own_id;
    }
    done.Set();
  });
  Wait::For(done, Clock::kForever, Pump::kCalls);
  if (Failed(result)) SetErrorInfo(std::move(info));
  return result;
}

void Apartment::Push(std::function<void(bool)> call) {
  {
    const std::lock_guard lock(Waitable::Lock());
    if (condition_) {
      calls_.push_back(std::move(call));
      return WakeUp();
    }
  }
  call(false);
}

bool Apartment::Post(std::function<void()> message, Clock::milliseconds delay) {
  const std::lock_guard lock(Waitable::Lock());
  if (!condition_) return false;
  messages_.emplace(Clock::Deadline(delay), std::move(message));
  WakeUp();
  return true;
}

void Apartment::WakeUp() {
  condition_->notify_one();
  if (host_wake_up_) host_wake_up_();
}

void Apartment::SetHostWakeUp(std::function<void()> wake_up) {
  const std::lock_guard lock(Waitable::Lock());
  host_wake_up_ = std::move(wake_up);
  if (host_wake_up_ && !(calls_.empty() && messages_.empty())) host_wake_up_();
}

void Apartment::End() {
  std::unique_lock lock(Waitable::Lock());
  condition_ = nullptr;
  const auto calls = std::exchange(calls_, {});
  const auto messages = std::exchange(messages_, {});
  const auto lent = std::exchange(lent_, {});
  lock.unlock();

  for (const auto& call : calls) call(false);
  for (const auto& [reference, object] : lent) object->Release();
}

bool Apartment::ServeOne(Pump pump, std::unique_lock<std::mutex>& lock) {
  std::function<void(bool)> call;
  std::function<void()> message;
  if (!calls_.empty()) {
    call = std::move(calls_.front());
    calls_.pop_front();
  } else if (pump == Pump::kMessages && !messages_.empty() &&
             messages_.begin()->first <= std::chrono::steady_clock::now()) {
    message = std::move(messages_.begin()->second);
    messages_.erase(messages_.begin());
  } else {
    return false;
  }
  lock.unlock();
  if (call) call(true);
  if (message) message();
  call = nullptr;
  message = nullptr;
  lock.lock();
  return true;
}

std::chrono::steady_clock::time_point Apartment::NextTimer(Pump pump) const {
  const bool has_timer = pump == Pump::kMessages && !messages_.empty();
  return has_timer ? messages_.begin()->first : std::chrono::steady_clock::time_point::max();
}

std::chrono::milliseconds Apartment::PumpMessages() {
  auto* apartment = Current();
  if (!apartment) return Clock::kForever;
  std::unique_lock lock(Waitable::Lock());
  while (apartment->ServeOne(Pump::kMessages, lock)) {
  }
  if (apartment->messages_.empty()) return Clock::kForever;
  const auto left = apartment->NextTimer(Pump::kMessages) - std::chrono::steady_clock::now();
  return std::max(std::chrono::ceil<std::chrono::milliseconds>(left), std::chrono::milliseconds(0));
}

}  // namespace dtm
