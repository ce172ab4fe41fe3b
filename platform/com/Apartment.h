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

// A thread that owns objects: calls from other threads come through its queue, one at a time, while it waits or pumps.
// What one thread sends is served in its order, but a wait for calls alone leaves the messages for later.
class Apartment : public std::enable_shared_from_this<Apartment> {
 public:
  // Makes the calling thread an apartment until the outermost scope ends. What is queued then fails, and the objects
  // that other threads still hold are let go, one by one.
  class Scope {
   public:
    Scope();
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;
    ~Scope();
  };

  // The calling thread's apartment; none on a thread that never entered one.
  static Apartment* Current();

  // Runs the function on the apartment's thread and gives its result. The caller serves calls that come back meanwhile.
  // An apartment that ended answers RPC_E_DISCONNECTED.
  HRESULT Call(const std::function<HRESULT()>& function);
  // Queues a message for the thread and returns at once; false when the apartment ended. The message may not raise. It
  // keeps the library loaded that posts it.
  bool Post(std::function<void()> message, Clock::milliseconds delay = {}, const void* owner = nullptr);
  // Drops the messages that were posted for this owner. On the apartment's own thread none of them runs afterwards;
  // elsewhere, one may be running still.
  void Withdraw(const void* owner);

  // Serves what is due for the calling thread, but nothing that comes meanwhile, and tells how long it is until there
  // is more to do.
  static Clock::milliseconds PumpMessages();

  // Joins the thread's apartment with an event loop, which lives until the apartment ends or has none again. Only the
  // apartment's own thread may call it. Without effect while the apartment ends: it has let go of the loop.
  void SetHost(HostLoop* host);

 private:
  friend class Wait;
  friend class ObjectReference;

  using TimePoint = std::chrono::steady_clock::time_point;
  struct Message {
    LibraryPin library;  // ends after the function that comes from it
    std::function<void()> run;
    const void* owner;
  };
  struct QueuedCall {
    TimePoint sent;
    std::function<void(bool is_alive)> run;
  };

  static Clock::milliseconds TimeUntil(TimePoint time);

  void End();
  // All that follow need the lock of Waitable, which guards every member.
  void Push(std::function<void(bool is_alive)> call);
  // Runs the next thing that was due at a time, without the lock; false when there is none.
  bool ServeOne(Pump pump, TimePoint due, std::unique_lock<std::mutex>& lock);
  TimePoint NextDue(Pump pump) const;

  std::deque<QueuedCall> calls_;
  std::multimap<TimePoint, Message> messages_;  // by the time when they are due
  std::set<IUnknown**> lent_;                   // where references keep the objects of this apartment
  Sleeper* sleeper_ = nullptr;                  // the apartment's thread; none when it ended
};

// One call of a chain, which goes from apartment to apartment.
struct LogicalCall {
  std::uint64_t thread_id = 0;  // names the chain
  std::uint32_t depth = 0;      // how many calls to other apartments led here

  // The one that the calling thread works for.
  static LogicalCall Current();
  // Whether it can't go on before the calling thread returns from what it is doing, which it called or was interrupted
  // by, directly or through others.
  bool WaitsForThisThread() const;
  bool operator==(const LogicalCall&) const = default;
};

// Runs what has nothing to do with the call that the thread works for, such as a message that comes during a wait.
void RunInNewChain(const std::function<void()>& work);

}  // namespace dtm
