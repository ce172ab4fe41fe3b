#pragma once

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
};

using CRequestQueue = Threading::CWorkerQueue<CRequest>;

}  // namespace dtm
