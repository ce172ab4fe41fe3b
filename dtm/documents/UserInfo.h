#pragma once

#include <optional>
#include <string_view>

#include "foundation/documents/FdtEnumerations.h"

namespace dtm {

// Who works with the DTM, and what they may do.
class CUserInfo {
 public:
  // Takes the frame's document. One that is refused, with error 526, changes nothing.
  void LoadFromXML(std::u16string_view xml);

  // An observer until the frame has told more.
  UserLevel GetUserLevel() const { return rights_ ? rights_->level : UserLevel::kObserver; }
  // Both raise error 528 until then.
  bool IsAdministrator() const { return GetRights().is_administrator; }
  bool IsOEMService() const { return GetRights().is_oem_service; }

 private:
  struct Rights {
    UserLevel level;
    bool is_administrator;
    bool is_oem_service;
  };
  const Rights& GetRights() const;

  std::optional<Rights> rights_;
};

}  // namespace dtm
