/*
 * Runs the document's command once the online values are ready, and otherwise ends without a
 * message of its own.
 */
#include "dtm/requests/DeviceCommandRequest.h"

#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/OnlineValues.h"

namespace dtm {

void CDeviceCommandRequest::Execute(CDTMCoreImpl& core) {
  if (PrepareOnlineValues(core)) core.GetDeviceModel().GetCommunicationService().ExecuteCommandDocument(document_);
}

}  // namespace dtm
