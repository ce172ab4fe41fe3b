#pragma once

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <thread>
#include <type_traits>

#include "platform/com/Apartment.h"
#include "platform/com/Proxy.h"

namespace dtm {

// The event loop of the thread that makes it, as many frames have it: other threads bring their calls to this thread,
// and serve nothing while they wait for the end.
class WindowCalls : public HostLoop {
 public:
  // Runs the function on the loop's thread.
  void Call(const std::function<void()>& function) {
    if (std::this_thread::get_id() == thread_) return function();
    std::packaged_task<void()> call(function);
    auto end = call.get_future();
    {
      const std::lock_guard lock(mutex_);
      calls_.push_back(std::move(call));
    }
    changed_.notify_one();
    end.get();
  }

  void WakeUp() override {
    const std::lock_guard lock(mutex_);
    is_woken_ = true;
    changed_.notify_one();
  }
  void Run(Clock::milliseconds at_most) override {
    std::unique_lock lock(mutex_);
    changed_.wait_for(lock, std::min<Clock::milliseconds>(at_most, std::chrono::hours(1)),
                      [this] { return is_woken_ || !calls_.empty(); });
    is_woken_ = false;
    while (!calls_.empty()) {
      auto call = std::move(calls_.front());
      calls_.pop_front();
      lock.unlock();
      call();
      lock.lock();
    }
    lock.unlock();
    Apartment::PumpMessages();
  }

 private:
  const std::thread::id thread_ = std::this_thread::get_id();
  std::mutex mutex_;  // guards the rest
  std::condition_variable changed_;
  std::deque<std::packaged_task<void()>> calls_;
  bool is_woken_ = false;
};

// Any thread may call this object. It brings each call to another one, on the thread of the frame's windows.
template <typename... Interfaces>
class BroughtToWindows : public Unknown<Interfaces..., IAgileObject> {
 public:
  BroughtToWindows(WindowCalls& windows, ComPtr<IUnknown> frame) : windows_(windows), frame_(std::move(frame)) {}

 protected:
  template <typename Owner, typename... Parameters>
  HRESULT Forward(HRESULT (Owner::*operation)(Parameters...), std::type_identity_t<Parameters>... arguments) {
    HRESULT result = E_FAIL;
    windows_.Call([&] { result = (frame_.As<Owner>().Get()->*operation)(arguments...); });
    return result;
  }

 private:
  WindowCalls& windows_;
  const ComPtr<IUnknown> frame_;
};

}  // namespace dtm
