#pragma once

#include <string>

#include "dtm/Request.h"

namespace dtm {

// Executes the HART command that a document names.
class CDeviceCommandRequest : public CRequest {
 public:
  explicit CDeviceCommandRequest(std::u16string document) : document_(std::move(document)) {}

  void Execute(CDTMCoreImpl& core) override;

 private:
  const std::u16string document_;
};

}  // namespace dtm
