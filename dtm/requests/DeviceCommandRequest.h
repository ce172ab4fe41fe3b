#pragma once

#include <string>

#include "dtm/requests/ControlRequest.h"

namespace dtm {

// Executes the HART command that a document names.
class CDeviceCommandRequest : public CControlRequest {
 public:
  explicit CDeviceCommandRequest(std::u16string document) : document_(std::move(document)) {}

  void Execute(CDTMCoreImpl& core) override;

 private:
  const std::u16string document_;
};

}  // namespace dtm
