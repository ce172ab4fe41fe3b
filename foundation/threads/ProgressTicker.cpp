#include "foundation/threads/ProgressTicker.h"

#include <algorithm>
#include <cmath>
#include <system_error>

#include "foundation/errors/BaseException.h"
#include "platform/Format.h"
#include "platform/com/Apartment.h"

namespace dtm {
struct CProgressTicker::Run {
  // False when the run is stopped first.
  bool Pause(Clock::milliseconds interval) { return !Wait::For(stop, interval); }

  std::u16string text;
  Event stop{Event::Reset::kManual};
  std::unique_ptr<Thread> thread;
};

bool CProgressTicker::Start(std::u16string text, std::function<void(Run&)> body) try {
  const std::lock_guard lock(mutex_);
  if (run_ && !Wait::For(*run_->thread, {})) return false;
  auto next = std::make_shared<Run>();
  next->text = std::move(text);
  next->thread = std::make_unique<Thread>([this, &run = *next, body = std::move(body)] {
    const Apartment::Scope apartment;
    try {
      report_(run.text, 0, show_);
      body(run);
      report_(run.text, 100, false);
    } catch (...) {
      LogCaught(HERE);
    }
  });
  run_ = std::move(next);
  return true;
} catch (const std::system_error&) {
  return false;
}

bool CProgressTicker::RunSteps(Clock::milliseconds interval, std::uint32_t step, std::u16string text) {
  if (step > 100) throw CBaseException(HERE, kErrorInvalidArgument, FormatText(u"dwPercentStep=%u", step));
  return Start(std::move(text), [=, this](Run& run) {
    for (std::uint32_t percent = 0; run.Pause(interval);) {
      percent = std::min(100u, percent % 100 + step);
      report_(run.text, static_cast<std::uint16_t>(percent), show_);
    }
  });
}

bool CProgressTicker::RunTimed(Clock::milliseconds interval, Clock::milliseconds duration, std::u16string text,
                               std::function<void()> on_end) {
  return Start(std::move(text), [=, this](Run& run) {
    const auto start = Clock::Elapsed();
    for (auto elapsed = Clock::milliseconds(0); run.Pause(std::min(interval, duration - elapsed));) {
      elapsed = Clock::Elapsed() - start;
      if (elapsed >= duration) {
        if (on_end) on_end();
        return;
      }
      const double part = static_cast<double>(elapsed.count()) / static_cast<double>(duration.count());
      report_(run.text, static_cast<std::uint16_t>(std::floor(part * 100 + 0.5)), show_);
    }
  });
}

void CProgressTicker::Stop(Pump pump) {
  std::unique_lock lock(mutex_);
  const auto run = std::exchange(run_, nullptr);
  lock.unlock();
  if (!run) return;
  run->stop.Set();
  Wait::For(*run->thread, Clock::kForever, pump);
}

}  // namespace dtm
