#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "platform/Clock.h"
#include "platform/com/Waits.h"

namespace dtm {

// Reports progress where none can be measured: a percentage at fixed intervals, on a thread of its own. Every run
// begins with 0 and ends with 100. Ending the ticker stops it and serves the calls of its thread meanwhile; a report
// that ends its ticker is the last one. Nobody waits long for a report that does not return, so reports own or share
// what they use.
class CProgressTicker {
 public:
  // The last argument is `show` while a run goes on and false in its last report.
  using Report = std::function<void(std::u16string_view text, std::uint16_t percent, bool show)>;

  explicit CProgressTicker(Report report, bool show = true) : report_(std::move(report)), show_(show) {}
  ~CProgressTicker();

  // Steps round and round until it is stopped. False while another run goes on, and when no thread can be had. Raises
  // error 551 for more than 100 percent.
  bool RunSteps(Clock::milliseconds interval, std::uint32_t step, std::u16string text);
  // Rises with the time until the duration is over, and then calls `on_end`, unless it was stopped. The last report
  // follows, so `on_end` can't begin the next run.
  bool RunTimed(Clock::milliseconds interval, Clock::milliseconds duration, std::u16string text,
                std::function<void()> on_end = {});
  // Returns after the last report, or when one has not returned for some seconds; in a report, and in what that calls,
  // at once.
  void Stop(Pump pump);

 private:
  struct Run;
  bool Start(std::u16string text, std::function<void(Run&)> body);

  const Report report_;
  const bool show_;
  std::mutex mutex_;  // guards the rest
  std::shared_ptr<Run> run_;
};

}  // namespace dtm
