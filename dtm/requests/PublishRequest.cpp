#include "dtm/requests/PublishRequest.h"

#include "dtm/DTMCoreImpl.h"

namespace dtm {

void CPublishRequest::Execute(CDTMCoreImpl& core) { core.PublishChanges(); }

}  // namespace dtm
