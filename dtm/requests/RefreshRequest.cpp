#include "dtm/requests/RefreshRequest.h"

#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/OnlineValues.h"

namespace dtm {

void CRefreshRequest::Push(CDTMCoreImpl& core, bool is_awaited) {
  auto& consistency = core.GetDeviceModel().GetConsistencyService();
  if (!core.GetConnectedDevice().BeginRefresh(is_awaited)) return;
  core.GetRequests().PushFront(std::unique_ptr<CRequest>(new CRefreshRequest(core, consistency)));
}

CRefreshRequest::~CRefreshRequest() {
  if (!core_.GetConnectedDevice().EndRefresh() || has_told_) return;
  core_.GetUIManager().NotifyAllControls(NotificationCode::kConsistencyEnded,
                                         consistency_.IsConsistent() ? u"success" : u"canceled");
}

void CRefreshRequest::Execute(CDTMCoreImpl& core) {
  const bool is_new = !consistency_.IsConsistent();
  has_told_ = PrepareOnlineValues(core) && is_new;  // the reading itself tells its end
}

}  // namespace dtm
