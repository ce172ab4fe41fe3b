#include "foundation/threads/ProgressTicker.h"
#include "foundation/threads/WorkerQueue.h"

// A library with threads of its own, which the tests load and unload while the threads run.

namespace dtm {

namespace {

std::unique_ptr<Threading::CWorkerQueue<int>> queue;
std::unique_ptr<CProgressTicker> ticker;

}  // namespace

extern "C" __attribute__((visibility("default"))) void StartQueue() {
  queue = std::make_unique<Threading::CWorkerQueue<int>>();
  queue->Start([](int&) {});
}

extern "C" __attribute__((visibility("default"))) void StartTicker() {
  ticker = std::make_unique<CProgressTicker>([](std::u16string_view, std::uint16_t, bool) {});
  ticker->RunSteps(Clock::milliseconds(1), 1, u"");
}

extern "C" __attribute__((visibility("default"))) void Stop() {
  queue.reset();
  ticker.reset();
}

}  // namespace dtm
