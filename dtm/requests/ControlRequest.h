#pragma once

#include "dtm/Request.h"

namespace dtm {

// What the controls ask for. When all have closed, nobody wants it any more.
class CControlRequest : public CRequest {
 public:
  bool IsCancelled(CDTMCoreImpl& core) const override;
};

}  // namespace dtm
