#pragma once

#include "dtm/Request.h"

namespace dtm {

// A request on behalf of the controls. It is cancelled when all controls have closed.
class CControlRequest : public CRequest {
 public:
  bool IsCancelled(CDTMCoreImpl& core) const override;
};

}  // namespace dtm
