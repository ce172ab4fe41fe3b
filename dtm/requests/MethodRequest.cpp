/*
 * Carries the methods that controls start through the request queue, and withdraws them on a
 * cancel. The constructor announces the method to its control, and a request that is dropped
 * before Execute announces the end from its destructor.
 */
#include "dtm/requests/MethodRequest.h"

#include "dtm/DTMCoreImpl.h"

namespace dtm {

// An unknown method raises before BeginMethod, so no control waits for its end. The count of
// cancels is taken now: if it is 2 here and 3 at the start, a cancel came while the request
// waited.
CMethodRequest::CMethodRequest(CDTMCoreImpl& core, std::u16string_view control, std::u16string_view method)
    : core_(core),
      control_(control),
      method_(core.GetDeviceModel().GetMethods().GetMethodId(method)),
      cancels_before_(core.GetDeviceModel().GetMethods().CountCancels(control)) {
  core.GetUIManager().BeginMethod(control_);
}

CMethodRequest::~CMethodRequest() {
  if (!has_begun_) core_.GetUIManager().NotifyControl(control_, NotificationCode::kMethodEnded, {});
}

void CMethodRequest::Execute(CDTMCoreImpl& core) {
  // Set before the start: from here on the destructor sends no kMethodEnded, even if StartMethod
  // throws.
  has_begun_ = true;
  core.GetDeviceModel().GetMethods().StartMethod(method_, control_, cancels_before_);
}

void CMethodRequest::CancelAll(CDTMCoreImpl& core, std::u16string_view control) {
  core.GetDeviceModel().GetMethods().CancelMethod(control);
  core.GetRequests().RemoveIf([&](const CRequest& request) {
    const auto* method = dynamic_cast<const CMethodRequest*>(&request);
    return method && (control.empty() || method->control_ == control);
  });
}

void CLeaveRequest::Queue(CDTMCoreImpl& core) {
  core.GetRequests().RemoveIf([](const CRequest& other) { return dynamic_cast<const CLeaveRequest*>(&other); });
  core.GetRequests().PushBack(std::make_unique<CLeaveRequest>());
}

void CLeaveRequest::Execute(CDTMCoreImpl& core) { core.GetDeviceModel().GetMethods().TellUnfinishedWork(); }

}  // namespace dtm
