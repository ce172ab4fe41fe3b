#pragma once

#include "dtm/Request.h"

namespace dtm {

// Has the frame save what changed in the data set. Without the frame's lock nothing happens.
class CPublishRequest : public CRequest {
 public:
  void Execute(CDTMCoreImpl& core) override;
};

}  // namespace dtm
