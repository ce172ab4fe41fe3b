#pragma once

#include "dtm/Request.h"

namespace dtm {

class COnlineConsistencyService;

// Connects to the device when needed, and reads what decides which online values show.
class CRefreshRequest : public CRequest {
 public:
  // Without effect while one is on its way. A control that waits for it learns the end (142), whatever becomes of it.
  static void Push(CDTMCoreImpl& core, bool is_awaited);
  ~CRefreshRequest() override;

  void Execute(CDTMCoreImpl& core) override;

 private:
  CRefreshRequest(CDTMCoreImpl& core, const COnlineConsistencyService& consistency)
      : core_(core), consistency_(consistency) {}

  CDTMCoreImpl& core_;
  const COnlineConsistencyService& consistency_;
  bool has_told_ = false;
};

}  // namespace dtm
