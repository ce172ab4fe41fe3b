/*
 * Runs the actions of an edit on the worker's turn, between two notifications to all controls. The
 * destructor sends the second, so the controls are released even if the request is dropped before
 * it runs.
 */
#include "dtm/requests/EditActionRequest.h"

#include "DeviceModel/methods/MethodPage.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/OnlineValues.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

// `failure` is kept as a view and read only in Execute, so its text must outlive the request.
CEditActionRequest::CEditActionRequest(CDTMCoreImpl& core, Actions actions, std::u16string_view failure)
    : core_(core), actions_(std::move(actions)), failure_(failure) {
  core.GetUIManager().NotifyAllControls(NotificationCode::kEditActionRunning,
                                        CMethodPage(Translate(u"DTMCOREIMPL_EDITACTION_RUN"), 1).Xml());
}

CEditActionRequest::~CEditActionRequest() {
  // Needs the core, which must therefore outlive the request.
  core_.GetUIManager().NotifyAllControls(NotificationCode::kEditActionEnded, {});
}

bool CEditActionRequest::IsCancelled(CDTMCoreImpl& core) const {
  return CControlRequest::IsCancelled(core) || core.GetHartAccess().IsSilent();
}

void CEditActionRequest::Execute(CDTMCoreImpl& core) {
  if (PrepareOnlineValues(core)) {
    actions_(core.GetDeviceModel().GetUIService());
  } else if (IsCommunicationSet(core.GetStatus().GetState())) {
    // Without communication set, the actions are skipped without this message.
    core.GetMessages().SignalError(Translate(failure_));
  }
}

}  // namespace dtm
