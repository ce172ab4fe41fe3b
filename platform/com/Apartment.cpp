/*
 * Lets threads run functions on each other through a queue of calls and a queue of timed messages
 * per apartment. The outermost Scope creates the apartment and ends it. Call and Post queue work
 * under the lock of Waitable and wake the owner through sleeper_; ServeOne takes it out and
 * releases the lock while it runs. Beside this, each thread keeps a stack of frames that says
 * which call it works for, linked across threads to the frames that wait, and WaitsForThisThread
 * searches these links.
 */
#include "platform/com/Apartment.h"

#include <algorithm>
#include <atomic>
#include <utility>
#include <vector>

#include "platform/com/ComError.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kStandstill{200};  // of windows, which nobody notices

// A call on the stack of a thread. The thread works for the topmost call, and the calls below wait.
struct Frame {
  LogicalCall call;
  const Frame* below = nullptr;   // on the same thread
  const Frame* caller = nullptr;  // on another thread, where it waits for this call
};

std::uint64_t NextLogicalId() {
  static std::atomic<std::uint64_t> next = 1;
  return next++;
}

struct ThreadState {
  std::shared_ptr<Apartment> apartment;
  int scopes = 0;
  int open_calls = 0;  // to other apartments
  const Frame own_work{{NextLogicalId()}};
  const Frame* top = &own_work;
};

ThreadState& State() {
  thread_local ThreadState state;
  return state;
}

// Lets the thread work for another call as long as it lives. Afterwards, the interrupted call has its error info back.
class Interruption {
 public:
  explicit Interruption(LogicalCall call, const Frame* caller = nullptr) : frame_{call, State().top, caller} {
    State().top = &frame_;
  }
  Interruption(const Interruption&) = delete;
  Interruption& operator=(const Interruption&) = delete;
  ~Interruption() {
    State().top = frame_.below;
    SetErrorInfo(std::move(interrupted_info_));
  }

 private:
  const Frame frame_;
  ErrorInfo interrupted_info_ = TakeErrorInfo();
};

}  // namespace

void RunInNewChain(const std::function<void()>& work) {
  const Interruption interruption({NextLogicalId()});
  work();
}

LogicalCall LogicalCall::Current() { return State().top->call; }

bool LogicalCall::WaitsForThisThread() const {
  std::set<const Frame*> waiting;
  // Follows both links of each frame. Frames on other threads can be read without a lock, since
  // their threads are still waiting in Call for the work that leads here.
  std::vector<const Frame*> found = {State().top};
  while (!found.empty()) {
    const auto* frame = found.back();
    found.pop_back();
    if (!frame || !waiting.insert(frame).second) continue;
    if (frame->call == *this) return true;
    found.insert(found.end(), {frame->below, frame->caller});
  }
  return false;
}

Apartment::Scope::Scope() {
  auto& state = State();
  if (state.scopes++ > 0) return;
  state.apartment = std::make_shared<Apartment>();
  state.apartment->sleeper_ = &Sleeper::OfThisThread();
}

Apartment::Scope::~Scope() {
  auto& state = State();
  // scopes stays 1 during End, so a Scope that a destructor opens there is an inner one and makes
  // no second apartment.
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
  // The references to locals hold because Call doesn't return before done is set; caller is read
  // here, on the calling thread.
  const auto serve = [&, caller = State().top](bool is_alive) {
    if (is_alive) {
      // Must end before done is set, since the caller's frames may be gone right afterwards.
      const Interruption interruption({caller->call.thread_id, caller->call.depth + 1}, caller);
      try {
        result = function();
      } catch (...) {
        result = E_UNEXPECTED;
      }
      // Taken before the interruption ends and puts the older info back.
      info = TakeErrorInfo();
    }
    done.Set();
  };
  {
    // End clears sleeper_ under the same lock, so a call is either refused here or found in the
    // queue by End.
    const std::lock_guard lock(Waitable::Lock());
    if (!sleeper_) return result;
    Push(serve);
  }
  ++State().open_calls;
  // With a host, only calls are served for the first 200 ms and messages too from then on; without
  // one, messages wait until the call is done.
  const bool has_windows = Sleeper::OfThisThread().host;
  if (!Wait::For(done, has_windows ? kStandstill : Clock::kForever, Pump::kCalls)) {
    Wait::For(done, Clock::kForever, Pump::kMessages);
  }
  --State().open_calls;
  if (Failed(result)) SetErrorInfo(std::move(info));
  return result;
}

bool Apartment::IsCalling() { return State().open_calls > 0; }

void Apartment::Push(std::function<void(bool)> call) {
  calls_.push_back({std::chrono::steady_clock::now(), std::move(call)});
  if (sleeper_) sleeper_->WakeUp();
}

bool Apartment::Post(std::function<void()> message, Clock::milliseconds delay, const void* owner) {
  // Built before the lock is taken, so a refused message is destroyed after its release; what it
  // captured may call back into the apartment.
  Message queued{PinLibraryOf(__builtin_return_address(0)), std::move(message), owner};
  const std::lock_guard lock(Waitable::Lock());
  if (!sleeper_) return false;
  messages_.emplace(Clock::Deadline(delay), std::move(queued));
  sleeper_->WakeUp();
  return true;
}

void Apartment::Withdraw(const void* owner) {
  std::vector<decltype(messages_)::node_type> withdrawn;  // destroyed after the lock is released
  const std::lock_guard lock(Waitable::Lock());
  for (auto next = messages_.begin(); next != messages_.end();) {
    const auto message = next++;
    if (message->second.owner == owner) withdrawn.push_back(messages_.extract(message));
  }
}

void Apartment::SetHost(HostLoop* host) {
  const std::lock_guard lock(Waitable::Lock());
  if (!sleeper_) return;
  sleeper_->host = host;
  // What was queued earlier woke no host, so the new one is told now.
  if (host && !(calls_.empty() && messages_.empty())) host->WakeUp();
}

void Apartment::End() {
  std::unique_lock lock(Waitable::Lock());
  // From here on Call and Post refuse new work from other threads, and the loop below empties what
  // is left.
  std::exchange(sleeper_, nullptr)->host = nullptr;
  // Destructors that run here may lend objects, release others and call the objects that are left.
  while (!(calls_.empty() && messages_.empty() && lent_.empty())) {
    std::function<void(bool)> call;
    decltype(messages_)::node_type message;
    ComPtr<IUnknown> object;
    if (!calls_.empty()) {
      call = std::move(calls_.front().run);
      calls_.pop_front();
    } else if (!messages_.empty()) {
      message = messages_.extract(messages_.begin());
    } else {
      // The swap leaves null in the reference, and the object is released below without the lock.
      std::swap(*object.Out(), **lent_.begin());
      lent_.erase(lent_.begin());
    }
    lock.unlock();
    if (call) call(false);
    call = nullptr;
    message = {};
    object.Reset();
    lock.lock();
  }
}

bool Apartment::ServeOne(Pump pump, TimePoint due, std::unique_lock<std::mutex>& lock) {
  const auto next = NextDue(pump);
  if (next > due) return false;
  if (pump == Pump::kMessages && !messages_.empty() && messages_.begin()->first == next) {
    auto message = messages_.extract(messages_.begin());
    lock.unlock();
    RunInNewChain([&] {
      message.mapped().run();
      // Destroyed inside the new chain, so that destructors of captured objects count as part of
      // the message.
      message = {};
    });
  } else {
    auto call = std::move(calls_.front().run);
    calls_.pop_front();
    lock.unlock();
    call(true);
    call = nullptr;
  }
  lock.lock();
  return true;
}

Apartment::TimePoint Apartment::NextDue(Pump pump) const {
  const auto call = calls_.empty() ? TimePoint::max() : calls_.front().sent;
  return pump == Pump::kMessages && !messages_.empty() ? std::min(call, messages_.begin()->first) : call;
}

Clock::milliseconds Apartment::TimeUntil(TimePoint time) {
  if (time == TimePoint::max()) return Clock::kForever;
  // Rounded up, so that a sleep doesn't end just before the time: 0.3 ms gives 1 ms.
  const auto left = std::chrono::ceil<Clock::milliseconds>(time - std::chrono::steady_clock::now());
  return std::max(left, Clock::milliseconds(0));
}

Clock::milliseconds Apartment::PumpMessages() {
  auto* apartment = Current();
  if (!apartment) return Clock::kForever;
  // Fixed before the loop; a message that posts itself again is due later and can't keep it going.
  const auto begin = std::chrono::steady_clock::now();
  std::unique_lock lock(Waitable::Lock());
  while (apartment->ServeOne(Pump::kMessages, begin, lock)) {
  }
  return TimeUntil(apartment->NextDue(Pump::kMessages));
}

}  // namespace dtm
