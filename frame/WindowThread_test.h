#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <thread>

namespace dtm {

// A thread with windows, as many frames have it: other threads bring it their calls and wait for the end, and nobody
// who waits serves anything meanwhile.
class WindowThread {
 public:
  ~WindowThread() {
    Call([this] { is_over_ = true; });
    thread_.join();
  }

  // Runs the function on this thread.
  void Call(const std::function<void()>& function) {
    if (std::this_thread::get_id() == thread_.get_id()) return function();
    std::packaged_task<void()> call(function);
    auto end = call.get_future();
    {
      const std::lock_guard lock(mutex_);
      calls_.push_back(std::move(call));
    }
    called_.notify_one();
    end.get();
  }

 private:
  void Serve() {
    while (!is_over_) {
      std::unique_lock lock(mutex_);
      called_.wait(lock, [this] { return !calls_.empty(); });
      auto call = std::move(calls_.front());
      calls_.pop_front();
      lock.unlock();
      call();
    }
  }

  std::mutex mutex_;  // guards the calls
  std::condition_variable called_;
  std::deque<std::packaged_task<void()>> calls_;
  bool is_over_ = false;
  std::thread thread_{[this] { Serve(); }};
};

}  // namespace dtm
