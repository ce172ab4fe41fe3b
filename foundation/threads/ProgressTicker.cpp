/*
 * Drives a run as a chain of InvokeAsync calls: GoOn makes a report, then schedules itself again
 * after the pause that the step returned, so no thread is held in between. Stop sets is_stopped
 * and triggers a call at once, which makes the last report. When `over` is set, later calls do
 * nothing and Start may begin a new run.
 */
#include "foundation/threads/ProgressTicker.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <utility>

#include "foundation/errors/BaseException.h"
#include "foundation/threads/InvokeAsync.h"
#include "platform/Format.h"
#include "platform/com/Apartment.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kPatience = std::chrono::seconds(5);

}  // namespace

// A run uses a thread only while it reports. It outlives the ticker when a report destroys the ticker or does not
// return.
struct CProgressTicker::Run : std::enable_shared_from_this<Run> {
  Run(Report to, bool shows, std::u16string title, Step next)
      : report(std::move(to)), show(shows), text(std::move(title)), step(std::move(next)) {}

  void Tell(std::uint32_t percent) const { report(text, static_cast<std::uint16_t>(percent), show); }
  bool IsWaitingForCaller() {
    const std::lock_guard lock(mutex);
    // `reporter` keeps its value after a report, so it counts only together with is_reporting.
    return is_reporting && reporter.WaitsForThisThread();
  }

  // Makes the report that is due.
  void GoOn() {
    std::unique_lock lock(mutex);
    // Calls can overlap, since Stop triggers one while a delayed one is still due. The second may
    // leave, because the first looks at is_stopped before it ends.
    if (is_reporting || Wait::For(over, {})) return;
    is_reporting = true;
    reporter = LogicalCall::Current();
    std::optional<Clock::milliseconds> pause;
    do {
      // The report may call Stop, which takes this mutex in IsWaitingForCaller.
      lock.unlock();
      pause = ReportNext();
      lock.lock();
    } while (pause && is_stopped);
    is_reporting = false;
    if (!pause) return over.Set();
    // Held weakly, so that a call due in an hour does not keep an ended run and its report alive.
    const auto go_on = [weak_run = weak_from_this()] {
      if (const auto run = weak_run.lock()) run->GoOn();
    };
    InvokeAsync(go_on, *pause);
  }
  // Returns the time until the next report, or none after the last one.
  std::optional<Clock::milliseconds> ReportNext() try {
    // The first report is never the last one: a run that is stopped before it begins still reports
    // 0 and then 100.
    const bool is_last = std::exchange(has_begun, true) && is_stopped;
    const auto pause = is_last ? std::nullopt : step(*this);
    if (!pause && has_ticker) report(text, 100, false);
    return pause;
  } catch (...) {
    // Without a pause GoOn sets `over`, so a report that raises ends its run.
    LogCaught(HERE);
    return std::nullopt;
  }

  const CProgressTicker::Report report;
  const bool show;
  const std::u16string text;
  const Step step;
  std::atomic<bool> has_ticker = true;
  std::atomic<bool> is_stopped = false;
  bool has_begun = false;
  // Stays set, since Start, Stop and GoOn all test it.
  Event over{Event::Reset::kManual};
  std::mutex mutex;  // guards the rest
  bool is_reporting = false;
  LogicalCall reporter;
};

CProgressTicker::~CProgressTicker() {
  Stop(Pump::kCalls);
  if (run_ && run_->IsWaitingForCaller()) run_->has_ticker = false;
}

bool CProgressTicker::Start(std::u16string text, Step step) {
  const std::lock_guard lock(mutex_);
  if (run_ && !Wait::For(run_->over, {})) return false;
  run_ = std::make_shared<Run>(report_, show_, std::move(text), std::move(step));
  InvokeAsync([run = run_] { run->GoOn(); });
  return true;
}

bool CProgressTicker::RunSteps(Clock::milliseconds interval, std::uint32_t step, std::u16string text) {
  if (step > 100) throw CBaseException(HERE, kErrorInvalidArgument, FormatText(u"dwPercentStep=%u", step));
  return Start(std::move(text), [=, percent = 0u](Run& run) mutable {
    run.Tell(percent);
    // After 100 the count goes on from 0 without reporting it: a step of 30 gives 0, 30, 60, 90,
    // 100, 30.
    percent = std::min(100u, percent % 100 + step);
    return std::optional(interval);
  });
}

bool CProgressTicker::RunTimed(Clock::milliseconds interval, Clock::milliseconds duration, std::u16string text,
                               std::function<void()> on_end) {
  return Start(std::move(text), [=, start = std::optional<Clock::milliseconds>()](Run& run) mutable {
    const auto now = Clock::Elapsed();
    const auto elapsed = now - start.value_or(now);
    if (start && elapsed >= duration) {
      if (on_end) on_end();
      return std::optional<Clock::milliseconds>();
    }
    // The time counts from the first report. A duration of 0 is not divided by, since the second
    // call already ends above. 4 of 10 ms give 40 percent.
    const double part = start ? static_cast<double>(elapsed.count()) / static_cast<double>(duration.count()) : 0;
    if (!start) start = now;
    run.Tell(static_cast<std::uint32_t>(part * 100 + 0.5));
    // The last pause is cut to the time left: with 4 of 10 ms, reports are due at 0, 4 and 8, and
    // the end at 10.
    return std::optional(std::min(interval, duration - elapsed));
  });
}

void CProgressTicker::Stop(Pump pump) {
  std::unique_lock lock(mutex_);
  const auto run = run_;  // a call that is served meanwhile may end the ticker
  lock.unlock();
  if (!run) return;
  run->is_stopped = true;
  if (run->IsWaitingForCaller() || Wait::For(run->over, {})) return;
  // Does not wait for the delayed call, which may be a whole interval away.
  InvokeAsync([run] { run->GoOn(); });
  Wait::For(run->over, kPatience, pump);
}

}  // namespace dtm
