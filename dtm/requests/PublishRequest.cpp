#include "dtm/requests/PublishRequest.h"

#include "dtm/DTMCoreImpl.h"

namespace dtm {

void CPublishRequest::Execute(CDTMCoreImpl& core) {
  if (const CDataSetLock lock(core.GetPersistenceManager()); lock) core.GetPersistenceManager().Publish();
}

}  // namespace dtm
