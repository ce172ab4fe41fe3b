#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

#include "foundation/threads/WorkerQueue.h"

namespace dtm {

class CDTMCoreImpl;

// Work for the DTM's worker thread: it talks to the device or may take long. It never waits for the frame, whose user
// may be away: behind a dialog, alarms must still show. Each kind of request is a class in a file of `requests`.
class CRequest {
 public:
  virtual ~CRequest() = default;

  // An error that this raises is logged.
  virtual void Execute(CDTMCoreImpl& core) = 0;

  // Whether PushBeforeReadings puts requests behind this one: they may depend on what it changes.
  virtual bool KeepsItsPlace() const { return false; }

  // Whether the user counts on the request, also when he closes everything and goes. Such a request is served before
  // the connection ends.
  virtual bool IsPromised() const { return false; }

  // Whether the request may wait for its user, who must not hold up anybody else.
  virtual bool WaitsForUser() const { return false; }

  // False while the request waits for an answer. The queue serves other requests meanwhile.
  virtual bool IsReady() const { return true; }

  // Whether nobody wants the result any more. A cancelled request does not wait for a channel that stays silent.
  virtual bool IsCancelled(CDTMCoreImpl&) const { return is_cancelled_; }
  void Cancel() { is_cancelled_ = true; }

 private:
  std::atomic<bool> is_cancelled_ = false;
};

class CRequestQueue : public Threading::CWorkerQueue<CRequest> {
 public:
  void Start(CDTMCoreImpl& core, IdleWork idle);
  // Puts the request before the readings that wait, and after requests that keep their place. It also passes the first
  // method that waits, with all that stands behind that, since a method may take long. Returns false when PushBack
  // would.
  bool PushBeforeReadings(std::unique_ptr<CRequest>&& request);
  // Drops the waiting requests that match, and cancels a running one that matches. Returns how many there were.
  std::size_t Cancel(const std::function<bool(const CRequest&)>& predicate);

 private:
  // Shared with the thread, which may outlive the queue.
  struct Running {
    std::mutex mutex;  // guards the request, and keeps it alive while it is used
    CRequest* request = nullptr;
  };
  const std::shared_ptr<Running> running_ = std::make_shared<Running>();
};

}  // namespace dtm
