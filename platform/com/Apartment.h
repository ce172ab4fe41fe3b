#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>

#include "platform/Clock.h"
#include "platform/com/Com.h"
#include "platform/com/Library.h"
#include "platform/com/Waits.h"

namespace dtm {

constexpr HRESULT RPC_E_DISCONNECTED = static_cast<HRESULT>(0x80010108);

// A thread that owns objects. Calls from other threads wait in its queue, and it runs them one at a time while it waits
// or pumps. Calls and messages from the same thread run in the order in which they were sent, except that a wait with
// Pump::kCalls leaves the messages for later, as a call to another apartment does at first.
class Apartment : public std::enable_shared_from_this<Apartment> {
 public:
  // Makes the calling thread an apartment until its outermost scope ends. Then queued calls fail, queued messages are
  // dropped, and the objects that other threads still hold are released, one by one.
  class Scope {
   public:
    Scope();
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;
    ~Scope();
  };

  // The calling thread's apartment, or null outside of every Scope.
  static Apartment* Current();

  // Runs the function on the apartment's thread and returns its result, or RPC_E_DISCONNECTED when the apartment has
  // ended. Meanwhile the calling thread serves the calls to its own apartment. When the call takes long, a thread with
  // windows goes on with its messages and its host's loop too.
  HRESULT Call(const std::function<HRESULT()>& function);
  // Whether the calling thread waits for a call to another apartment, and only serves others meanwhile.
  static bool IsCalling();
  // Queues a message for the apartment's thread and returns at once. Returns false when the apartment has ended. The
  // message must not raise. The library that posts the message stays loaded until the message has run.
  bool Post(std::function<void()> message, Clock::milliseconds delay = {}, const void* owner = nullptr);
  // Drops the messages that were posted for this owner. When the apartment's own thread calls this, none of them runs
  // afterwards. When another thread does, a message may still be running.
  void Withdraw(const void* owner);

  // Runs the calls and messages that are due on the calling thread, but none that come meanwhile. Returns how long it
  // is until the next call or message is due.
  static Clock::milliseconds PumpMessages();

  // Sets the event loop that the apartment wakes and runs; null removes it. The loop must live until it is removed or
  // the apartment ends. Only the apartment's own thread may call this. Without effect while the apartment ends, since
  // it no longer uses a loop then.
  void SetHost(HostLoop* host);

 private:
  friend class Wait;
  friend class ObjectReference;

  using TimePoint = std::chrono::steady_clock::time_point;
  struct Message {
    LibraryPin library;  // released after `run`, whose code it holds
    std::function<void()> run;
    const void* owner;
  };
  struct QueuedCall {
    TimePoint sent;
    std::function<void(bool is_alive)> run;
  };

  static Clock::milliseconds TimeUntil(TimePoint time);

  void End();
  // The functions below need the lock of Waitable, which guards every member.
  void Push(std::function<void(bool is_alive)> call);
  // Runs the next call or message that was due at the time `due`, and releases the lock meanwhile. Returns false when
  // there is none.
  bool ServeOne(Pump pump, TimePoint due, std::unique_lock<std::mutex>& lock);
  TimePoint NextDue(Pump pump) const;

  std::deque<QueuedCall> calls_;
  std::multimap<TimePoint, Message> messages_;  // by the time when they are due
  std::set<IUnknown**> lent_;                   // the pointers in references to this apartment's objects
  Sleeper* sleeper_ = nullptr;                  // the apartment's thread; null when the apartment has ended
};

// A call in a chain of calls, which goes from apartment to apartment.
struct LogicalCall {
  std::uint64_t thread_id = 0;  // names the chain
  std::uint32_t depth = 0;      // how many calls to other apartments led here

  // The call that the calling thread works for.
  static LogicalCall Current();
  // Whether this call can't go on before the calling thread returns from its present work: the call caused that work or
  // was interrupted by it, directly or through other calls.
  bool WaitsForThisThread() const;
  bool operator==(const LogicalCall&) const = default;
};

// Runs work that does not belong to the call that the thread works for, such as a message that comes during a wait.
void RunInNewChain(const std::function<void()>& work);

}  // namespace dtm
