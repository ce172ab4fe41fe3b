#pragma once

#include <string_view>

#include "DeviceModel/views/MenuDefinition.h"
#include "foundation/documents/FdtEnumerations.h"

namespace dtm {

// The user who works with the DTM, and what this user may do. The user counts as an observer until the frame has told
// more.
class CUserInfo {
 public:
  // Takes the frame's document. An invalid document raises kErrorInvalidXml and changes nothing.
  void LoadFromXML(std::u16string_view xml);

  UserLevel GetUserLevel() const { return level_; }
  // The roles that decide which views the user sees.
  UserRoles GetRoles() const { return roles_; }

 private:
  UserLevel level_ = UserLevel::kObserver;
  UserRoles roles_ = kObserver;
};

}  // namespace dtm
