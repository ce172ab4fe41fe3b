#pragma once

#include <condition_variable>
#include <functional>
#include <initializer_list>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <thread>
#include <vector>

#include "platform/Clock.h"

namespace dtm {

// The event loop of a thread with windows, which the thread's apartment wakes and runs.
class HostLoop {
 public:
  virtual ~HostLoop() = default;

  // Called when something is queued or a wait is over: the loop must call Apartment::PumpMessages soon, and again when
  // the next message is due. The call comes on any thread and under the lock of Waitable. So it may only notify the
  // loop, and not through an Event, which needs that lock.
  virtual void WakeUp() = 0;
  // Runs the loop in place of a sleep, until it is woken or `at_most` has passed. When the loop was woken since its
  // last run, this does not wait. In each run, the loop also handles its own events that are due. May return sooner,
  // and must not raise.
  virtual void Run(Clock::milliseconds at_most) = 0;
};

// Where a thread sleeps while it waits.
struct Sleeper {
  static Sleeper& OfThisThread();
  void WakeUp();

  std::condition_variable condition;
  HostLoop* host = nullptr;  // changes and is woken under the lock of Waitable
};

// Something that a thread can wait for.
class Waitable {
 public:
  Waitable() = default;
  Waitable(const Waitable&) = delete;
  Waitable& operator=(const Waitable&) = delete;
  virtual ~Waitable() = default;

 protected:
  // IsReady, Take and Wake run under Lock(), which guards every state that a thread can wait for.
  virtual bool IsReady() const = 0;
  virtual void Take() {}  // called when a wait ends because this was ready
  void Wake();            // to be called when the state has changed
  static std::mutex& Lock();

 private:
  friend class Wait;
  friend class Apartment;
  friend class ObjectReference;
  std::vector<Sleeper*> waiting_;
};

// What a thread does for others while it waits. Only a thread that is an apartment has anything to do.
enum class Pump {
  kNothing,
  kCalls,     // serves calls from other apartments
  kMessages,  // calls, posted messages and timers; a thread with windows runs its host's loop
};

// Waits of the calling thread. A timeout counts for the whole wait, however many calls are served meanwhile.
class Wait {
 public:
  static bool For(Waitable& object, Clock::milliseconds timeout, Pump pump = Pump::kNothing);
  // Returns the position of the first object that is ready, or none after the timeout.
  static std::optional<std::size_t> ForAny(std::initializer_list<Waitable*> objects, Clock::milliseconds timeout,
                                           Pump pump = Pump::kNothing);
  static bool ForAll(std::initializer_list<Waitable*> objects, Clock::milliseconds timeout, Pump pump = Pump::kNothing);

 private:
  using TimePoint = std::chrono::steady_clock::time_point;
  static std::optional<std::size_t> TakeReady(std::span<Waitable* const> objects, bool all);
  // Sleeps until something happens. Returns true when the host's loop ran meanwhile.
  static bool Sleep(std::span<Waitable* const> objects, TimePoint until, Pump pump, std::unique_lock<std::mutex>& lock);
  static std::optional<std::size_t> Until(std::span<Waitable* const> objects, bool all, Clock::milliseconds timeout,
                                          Pump pump);
};

// A signal that threads wait for. An automatic event lets one waiting thread through and is then cleared.
class Event : public Waitable {
 public:
  enum class Reset { kManual, kAutomatic };
  explicit Event(Reset reset, bool is_set = false) : is_automatic_(reset == Reset::kAutomatic), is_set_(is_set) {}

  void Set();
  void Clear();

 private:
  bool IsReady() const override { return is_set_; }
  void Take() override { is_set_ = is_set_ && !is_automatic_; }

  const bool is_automatic_;
  bool is_set_;
};

// Belongs to one thread at a time. The owner may obtain it again, and must release it as often. A thread that ends
// releases the mutexes that it still owns.
class Mutex : public Waitable {
 public:
  Mutex() = default;
  ~Mutex();

  bool Obtain(Clock::milliseconds timeout, Pump pump = Pump::kNothing) { return Wait::For(*this, timeout, pump); }
  // Without effect when the calling thread does not own the mutex.
  void Release();

 private:
  struct Owner;
  bool IsReady() const override;
  void Take() override;

  Owner* owner_ = nullptr;
  int count_ = 0;
};

// Runs a function on a thread of its own, and is ready when the function has ended. The library that starts the thread
// stays loaded until then. The destructor joins the thread and serves its calls meanwhile.
class Thread : public Waitable {
 public:
  explicit Thread(std::function<void()> function);
  ~Thread();

  // Whether this thread can't go on before the caller returns: it is the calling thread itself, or waits for a call
  // that the calling thread works for.
  bool IsWaitingForCaller() const;
  // Waits until the function has ended. Returns false, at once, for a thread that waits for the caller. Such a thread
  // goes on when this object has ended.
  bool Join(Pump pump);

 private:
  struct Link;
  bool IsReady() const override { return has_ended_; }

  bool has_ended_ = false;
  std::shared_ptr<Link> link_;
  std::thread thread_;
};

}  // namespace dtm
