#pragma once

#include <functional>
#include <string_view>

#include "dtm/requests/ControlRequest.h"

namespace dtm {

class CUIServiceBase;

// Runs methods of the device that belong to an edit. The controls are locked as long as the request lives: they learn
// of its beginning (kEditActionRunning) and its end (kEditActionEnded).
class CEditActionRequest : public CControlRequest {
 public:
  using Actions = std::function<void(CUIServiceBase& user_interface)>;
  // `failure` is the language key of the message for a device that can't be reached.
  CEditActionRequest(CDTMCoreImpl& core, Actions actions, std::u16string_view failure);
  ~CEditActionRequest() override;

  void Execute(CDTMCoreImpl& core) override;
  // A silent channel cancels the request as well: a locked control can't be closed, so nobody else would end this.
  bool IsCancelled(CDTMCoreImpl& core) const override;

 private:
  CDTMCoreImpl& core_;
  const Actions actions_;
  const std::u16string_view failure_;
};

}  // namespace dtm
