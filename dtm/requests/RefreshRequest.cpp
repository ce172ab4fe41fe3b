#include "dtm/requests/RefreshRequest.h"

#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/OnlineValues.h"

namespace dtm {

void CRefreshRequest::Push(CDTMCoreImpl& core, bool is_awaited) {
  auto& consistency = core.GetDeviceModel().GetConsistencyService();
  if (is_awaited) consistency.ForgetFailure();
  if (!core.GetConnectedDevice().QueueRefresh(is_awaited)) return;
  std::unique_ptr<CRequest> request(new CRefreshRequest(core, consistency));
  // A refresh that nobody awaits comes again and again: the readings that wait have their turn first.
  is_awaited ? core.GetRequests().PushFront(std::move(request)) : core.GetRequests().PushBack(std::move(request));
}

bool CRefreshRequest::Cancel(CDTMCoreImpl& core) {
  const auto is_refresh = [](const CRequest& request) { return dynamic_cast<const CRefreshRequest*>(&request); };
  core.GetDeviceModel().GetConsistencyService().Abort();
  return core.GetRequests().Cancel(is_refresh) > 0;
}

CRefreshRequest::~CRefreshRequest() {
  if (!has_begun_) is_awaited_ = core_.GetConnectedDevice().TakeRefresh();
  if (!is_awaited_ || has_told_) return;
  core_.GetUIManager().NotifyAllControls(NotificationCode::kConsistencyEnded,
                                         consistency_.IsConsistent() ? u"success" : u"canceled");
}

void CRefreshRequest::Execute(CDTMCoreImpl& core) {
  has_begun_ = true;
  is_awaited_ = core.GetConnectedDevice().TakeRefresh();
  has_told_ = RefreshOnlineValues(core);
}

}  // namespace dtm
