#pragma once

#include "dtm/requests/ControlRequest.h"

namespace dtm {

class COnlineConsistencyService;

// Connects to the device when needed, and reads what decides which online values show. A device can refuse that as
// busy for minutes, while it still tells its readings. Then the readings show all the same, the user learns the reason
// once, and each round of readings tries again, unseen, until all is read.
class CRefreshRequest : public CControlRequest {
 public:
  // Without effect while another refresh waits. Controls that await it learn its end (kConsistencyEnded), whatever
  // becomes of it.
  static void Push(CDTMCoreImpl& core, bool is_awaited);
  // Ends the refresh that waits or reads. Returns whether there was any.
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
