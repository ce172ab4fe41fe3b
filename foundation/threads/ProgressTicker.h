#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "platform/Clock.h"
#include "platform/com/Waits.h"

namespace dtm {

// Reports progress where none can be measured: a percentage at fixed intervals, on another thread. Every run begins
// with 0 and ends with 100. The destructor stops the run and serves the calls of its thread meanwhile. A report
// may also destroy its ticker, and is then the last report. Nobody waits long for a report that does not return, so
// reports must own or share what they use.
class CProgressTicker {
 public:
  // The last argument is `show` while a run goes on and false in its last report.
  using Report = std::function<void(std::u16string_view text, std::uint16_t percent, bool show)>;

  explicit CProgressTicker(Report report, bool show = true) : report_(std::move(report)), show_(show) {}
  ~CProgressTicker();

  // Rises by `step` percent at each interval, and begins again after 100, until it is stopped. Returns false while
  // another run goes on. Raises kErrorInvalidArgument for more than 100 percent.
  bool RunSteps(Clock::milliseconds interval, std::uint32_t step, std::u16string text);
  // Rises with the time until the duration is over, and then calls `on_end`, unless the run was stopped. The last
  // report follows, so `on_end` can't begin the next run.
  bool RunTimed(Clock::milliseconds interval, Clock::milliseconds duration, std::u16string text,
                std::function<void()> on_end = {});
  // Stops the run. Returns after the last report, or after some seconds when a report does not return. When a report
  // calls this, directly or through others, it returns at once.
  void Stop(Pump pump);

 private:
  struct Run;
  // Makes the next report, and returns the time until the one after it, or none at the end.
  using Step = std::function<std::optional<Clock::milliseconds>(Run& run)>;
  bool Start(std::u16string text, Step step);

  const Report report_;
  const bool show_;
  std::mutex mutex_;  // guards the rest
  std::shared_ptr<Run> run_;
};

}  // namespace dtm
