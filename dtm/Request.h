#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

#include "foundation/threads/WorkerQueue.h"

namespace dtm {

class CDTMCoreImpl;

// Work for the DTM's worker thread: what talks to the device, waits for the frame or may take long. Each kind is a
// class in a file of `requests`.
class CRequest {
 public:
  virtual ~CRequest() = default;

  // What it raises is logged.
  virtual void Execute(CDTMCoreImpl& core) = 0;

  // Whether it changes values of the device or the data set. Then it keeps its place before what may depend on them.
  virtual bool ChangesValues() const { return false; }

  // Whether its user counts on it, also when he closes all and goes: then it is served before the connection ends.
  virtual bool IsPromised() const { return false; }

  // Whether it may wait for its user, who must not hold up anybody else.
  virtual bool WaitsForUser() const { return false; }

  // False while it waits for an answer, which others need not do.
  virtual bool IsReady() const { return true; }

  // Whether nobody wants it any more: then it does not wait for a channel that stays silent.
  virtual bool IsCancelled(CDTMCoreImpl&) const { return is_cancelled_; }
  void Cancel() { is_cancelled_ = true; }

 private:
  std::atomic<bool> is_cancelled_ = false;
};

class CRequestQueue : public Threading::CWorkerQueue<CRequest> {
 public:
  void Start(CDTMCoreImpl& core, IdleWork idle);
  // Ahead of the readings and methods that wait, and behind what changes values before them. False as for PushBack.
  bool PushBeforeReadings(std::unique_ptr<CRequest>&& request);
  // Drops the requests that the predicate names, and cancels one that runs. Tells how many there were.
  std::size_t Cancel(const std::function<bool(const CRequest&)>& predicate);

 private:
  // Shared with the thread, which may outlive the queue.
  struct Running {
    std::mutex mutex;  // guards the rest, and keeps the request alive while it is used
    CRequest* request = nullptr;
  };
  const std::shared_ptr<Running> running_ = std::make_shared<Running>();
};

}  // namespace dtm
