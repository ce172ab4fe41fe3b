#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

#include "platform/Clock.h"
#include "platform/com/Com.h"
#include "platform/com/Waits.h"

namespace dtm {

constexpr HRESULT RPC_E_DISCONNECTED = static_cast<HRESULT>(0x80010108);

// A thread that owns objects: calls from other threads come through its queue, one at a time, while it waits or pumps.
class Apartment : public std::enable_shared_from_this<Apartment> {
 public:
  // Makes the calling thread an apartment until the outermost scope ends. What is queued then fails, and the objects
  // that other threads still hold are let go.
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
  // Queues a message for the thread and returns at once; false when the apartment ended. The message may not raise.
  bool Post(std::function<void()> message, Clock::milliseconds delay = {});

  // Serves everything that is due for the calling thread, and tells how long it is until the next message.
  static std::chrono::milliseconds PumpMessages();

  // Tells a host with an event loop of its own that something is queued; it then calls PumpMessages, and again when the
  // next message is due. Runs on any thread, under a lock: it may only pass the word on, and not through an Event.
  void SetHostWakeUp(std::function<void()> wake_up);

 private:
  friend class Wait;
  friend class ObjectReference;

  void Push(std::function<void(bool is_alive)> call);
  void End();
  // Runs the next thing that is due, without the lock; false when there is none.
  bool ServeOne(Pump pump, std::unique_lock<std::mutex>& lock);
  std::chrono::steady_clock::time_point NextTimer(Pump pump) const;
  void WakeUp();

  // All guarded by the lock of Waitable.
  std::deque<std::function<void(bool is_alive)>> calls_;
  std::multimap<std::chrono::steady_clock::time_point, std::function<void()>> messages_;
  std::map<class ObjectReference*, IUnknown*> lent_;  // objects of this apartment that others hold
  std::condition_variable* condition_ = nullptr;      // of the apartment's thread; none when it ended
  std::function<void()> host_wake_up_;
};

// Names the chain of calls that the thread works for: a call to another apartment takes the name along.
std::uint64_t GetLogicalThreadId();

}  // namespace dtm
