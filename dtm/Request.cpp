/*
 * Hands requests to the worker queue and notes the one being executed, so that Cancel reaches it
 * as well as those still waiting.
 */
#include "dtm/Request.h"

#include <utility>

#include "foundation/threads/CancellableWork.h"

namespace dtm {

void CRequestQueue::Start(CDTMCoreImpl& core, IdleWork idle) {
  const auto serve = [&core, running = running_](CRequest& request) {
    const auto set_running = [&running](CRequest* present) {
      const std::lock_guard lock(running->mutex);
      running->request = present;
    };
    const CCancellableWork work([&] { return request.IsCancelled(core); });
    set_running(&request);
    try {
      request.Execute(core);
    } catch (...) {
      LogCaught(HERE);
    }
    // Also reached after an exception, as the catch swallows it. Taking the mutex here makes the
    // thread wait until Cancel has let go of the request.
    set_running(nullptr);
  };
  CWorkerQueue::Start(
      serve, [](const CRequest& request) { return request.IsReady(); }, std::move(idle));
}

bool CRequestQueue::PushBeforeReadings(std::unique_ptr<CRequest>&& request) {
  return PushBehind(
      std::move(request), [](const CRequest& other) { return other.KeepsItsPlace(); },
      [](const CRequest& other) { return other.WaitsForUser(); });
}

std::size_t CRequestQueue::Cancel(const std::function<bool(const CRequest&)>& predicate) {
  const auto dropped = RemoveIf(predicate);
  const std::lock_guard lock(running_->mutex);
  // The predicate runs under the lock, so it must not call Cancel: the mutex is not recursive.
  if (!running_->request || !predicate(*running_->request)) return dropped;
  running_->request->Cancel();
  // Two dropped and a matching one running give 3.
  return dropped + 1;
}

}  // namespace dtm
