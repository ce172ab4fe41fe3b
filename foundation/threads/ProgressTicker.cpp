#include "foundation/threads/ProgressTicker.h"

#include <algorithm>
#include <system_error>

#include "foundation/errors/BaseException.h"
#include "platform/Format.h"
#include "platform/com/Apartment.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kPatience = std::chrono::seconds(5);

}  // namespace

// Shared with its thread, which outlives the ticker when a report destroys the ticker or does not return.
struct CProgressTicker::Run {
  // Returns false when the run is stopped before the pause is over.
  bool Pause(Clock::milliseconds interval) { return !Wait::For(stop, interval); }
  void Tell(std::uint32_t percent) const { report(text, static_cast<std::uint16_t>(percent), show); }

  const Report report;
  const bool show;
  const std::u16string text;
  bool has_ticker = true;
  Event stop{Event::Reset::kManual};
  std::unique_ptr<Thread> thread;
};

CProgressTicker::~CProgressTicker() {
  Stop(Pump::kCalls);
  if (run_ && run_->thread->IsWaitingForCaller()) run_->has_ticker = false;
}

bool CProgressTicker::Start(std::u16string text, std::function<void(Run&)> body) try {
  const std::lock_guard lock(mutex_);
  if (run_ && !Wait::For(*run_->thread, {})) return false;
  const std::shared_ptr<Run> next(new Run{report_, show_, std::move(text)});
  next->thread = std::make_unique<Thread>([run = next, body = std::move(body)] {
    const Apartment::Scope apartment;
    try {
      run->Tell(0);
      body(*run);
      if (run->has_ticker) run->report(run->text, 100, false);
    } catch (...) {
      LogCaught(HERE);
    }
  });
  run_ = next;
  return true;
} catch (const std::system_error&) {
  return false;
}

bool CProgressTicker::RunSteps(Clock::milliseconds interval, std::uint32_t step, std::u16string text) {
  if (step > 100) throw CBaseException(HERE, kErrorInvalidArgument, FormatText(u"dwPercentStep=%u", step));
  return Start(std::move(text), [=](Run& run) {
    for (std::uint32_t percent = 0; run.Pause(interval);) {
      percent = std::min(100u, percent % 100 + step);
      run.Tell(percent);
    }
  });
}

bool CProgressTicker::RunTimed(Clock::milliseconds interval, Clock::milliseconds duration, std::u16string text,
                               std::function<void()> on_end) {
  return Start(std::move(text), [=](Run& run) {
    const auto start = Clock::Elapsed();
    for (auto elapsed = Clock::milliseconds(0); run.Pause(std::min(interval, duration - elapsed));) {
      elapsed = Clock::Elapsed() - start;
      if (elapsed >= duration) {
        if (on_end) on_end();
        return;
      }
      const double part = static_cast<double>(elapsed.count()) / static_cast<double>(duration.count());
      run.Tell(static_cast<std::uint32_t>(part * 100 + 0.5));
    }
  });
}

void CProgressTicker::Stop(Pump pump) {
  std::unique_lock lock(mutex_);
  const auto run = run_;  // a call that is served meanwhile may end the ticker
  lock.unlock();
  if (!run) return;
  run->stop.Set();
  if (!run->thread->IsWaitingForCaller()) Wait::For(*run->thread, kPatience, pump);
}

}  // namespace dtm
