/*
 * Adds to the base's reasons for cancelling that HasControl, asked without a name, finds nothing.
 */
#include "dtm/requests/ControlRequest.h"

#include "dtm/DTMCoreImpl.h"

namespace dtm {

bool CControlRequest::IsCancelled(CDTMCoreImpl& core) const {
  return CRequest::IsCancelled(core) || !core.GetUIManager().HasControl({});
}

}  // namespace dtm
