#pragma once

#include "dtm/requests/ControlRequest.h"

namespace dtm {

class COnlineConsistencyService;

// Connects to the device when needed, and reads what decides which online values show.
class CRefreshRequest : public CControlRequest {
 public:
  // Without effect while one waits already. A control that waits for it learns the end (142), whatever becomes of it.
  static void Push(CDTMCoreImpl& core, bool is_awaited);
  // Ends the one that waits or reads. Tells whether there was any.
  static bool Cancel(CDTMCoreImpl& core);
  ~CRefreshRequest() override;

  void Execute(CDTMCoreImpl& core) override;

 private:
  CRefreshRequest(CDTMCoreImpl& core, const COnlineConsistencyService& consistency)
      : core_(core), consistency_(consistency) {}

  CDTMCoreImpl& core_;
  const COnlineConsistencyService& consistency_;
  bool has_begun_ = false;
  bool is_awaited_ = false;
  bool has_told_ = false;
};

}  // namespace dtm
