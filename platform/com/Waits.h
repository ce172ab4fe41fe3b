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

  // Something is queued, or a wait is over: the loop calls Apartment::PumpMessages soon, and again when the next
  // message is due. Comes from any thread, under a lock: it may only pass the word on, and not through an Event.
  virtual void WakeUp() = 0;
  // Lets the loop run in place of a sleep: until it is woken, at once when that happened since it last ran, and never
  // longer than told. What the loop itself has due gets its turn each time. May return sooner, and may not raise.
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
  // All three run under the lock that guards every state a thread can wait for.
  virtual bool IsReady() const = 0;
  virtual void Take() {}  // a wait ended because of this
  void Wake();            // the state changed
  // Whether a thread waits for this and does nothing else meanwhile.
  bool HasSleeper() const { return !waiting_.empty(); }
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

// Waits of the calling thread. Limits hold in total, however much is served meanwhile.
class Wait {
 public:
  static bool For(Waitable& object, Clock::milliseconds timeout, Pump pump = Pump::kNothing);
  // The position of the first that is ready; none when the time is over.
  static std::optional<std::size_t> ForAny(std::initializer_list<Waitable*> objects, Clock::milliseconds timeout,
                                           Pump pump = Pump::kNothing);
  static bool ForAll(std::initializer_list<Waitable*> objects, Clock::milliseconds timeout, Pump pump = Pump::kNothing);

 private:
  using TimePoint = std::chrono::steady_clock::time_point;
  static std::optional<std::size_t> TakeReady(std::span<Waitable* const> objects, bool all);
  // Until something happens; true when the host's loop ran meanwhile.
  static bool Sleep(std::span<Waitable* const> objects, TimePoint until, Pump pump, std::unique_lock<std::mutex>& lock);
  static std::optional<std::size_t> Until(std::span<Waitable* const> objects, bool all, Clock::milliseconds timeout,
                                          Pump pump);
};

// A signal that threads wait for. An automatic one lets one waiter through for each Set.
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

// Belongs to one thread at a time, which may take it again and gives it back as often. A thread that ends gives back
// what it still owns.
class Mutex : public Waitable {
 public:
  Mutex() = default;
  ~Mutex();

  bool Obtain(Clock::milliseconds timeout, Pump pump = Pump::kNothing) { return Wait::For(*this, timeout, pump); }
  // Without effect on a thread that does not own it.
  void Release();

 private:
  struct Owner;
  bool IsReady() const override;
  void Take() override;

  Owner* owner_ = nullptr;
  int count_ = 0;
};

// Runs a function on a thread of its own and is ready when that has ended. The library that the function comes from
// stays loaded until then. Ending the object joins the thread and serves its calls meanwhile.
class Thread : public Waitable {
 public:
  explicit Thread(std::function<void()> function);
  ~Thread();

  // Whether it can't go on before the caller returns: it is the caller itself, or called it.
  bool IsWaitingForCaller() const;
  // Waits for the end. False, at once, for a thread that waits for the caller: it goes on without its object.
  bool Join(Pump pump);

  // Starts a thread that nobody waits for.
  static void Detached(std::function<void()> function);

 private:
  struct Link;
  bool IsReady() const override { return has_ended_; }

  bool has_ended_ = false;
  std::shared_ptr<Link> link_;
  std::thread thread_;
};

}  // namespace dtm
