#pragma once

#include <string_view>

#include "DeviceModel/views/MenuDefinition.h"
#include "foundation/documents/FdtEnumerations.h"

namespace dtm {

// Who works with the DTM, and what they may do: an observer until the frame has told more.
class CUserInfo {
 public:
  // Takes the frame's document. One that is refused, with error 526, changes nothing.
  void LoadFromXML(std::u16string_view xml);

  UserLevel GetUserLevel() const { return level_; }
  // What the user may see.
  UserRoles GetRoles() const { return roles_; }

 private:
  UserLevel level_ = UserLevel::kObserver;
  UserRoles roles_ = kObserver;
};

}  // namespace dtm
