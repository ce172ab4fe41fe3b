/*
 * Checks which level and roles a user document yields, and that a refused document leaves the
 * earlier ones in place.
 */
#include "dtm/documents/UserInfo.h"

#include <gtest/gtest.h>

#include "foundation/errors/BaseException.h"
#include "platform/Text.h"

namespace dtm {

namespace {

std::u16string User(std::u16string_view attributes, std::u16string_view schema = u"FDTUserInformationSchema.xml") {
  return u"<FDT xmlns='x-schema:" + std::u16string(schema) + u"'><FDTUserInformation " + std::u16string(attributes) +
         u"/></FDT>";
}

}  // namespace

TEST(UserInfo, TakesOnlyRightsThatAreTold) {
  // The roles join the level's bit with the bits of the rights: 0x28 is 0x08 for the planning
  // engineer plus 0x20 for the administrator. Only the exact text 1 grants a right.
  const std::tuple<const char16_t*, UserLevel, UserRoles> cases[] = {
      {u"userLevel='planningEngineer' administrator='1'", UserLevel::kPlanningEngineer, 0x28},
      {u"userLevel='maintenance' oemService='1'", UserLevel::kMaintenance, 0x14},
      {u"userLevel='Maintenance' administrator='true' oemService=' 1'", UserLevel::kObserver, 0x01},
      {u"", UserLevel::kObserver, 0x01},
  };
  // All cases share one object, so the third case also shows that a load drops the roles of the
  // one before.
  CUserInfo user;
  for (const auto& [attributes, level, roles] : cases) {
    user.LoadFromXML(User(attributes));
    EXPECT_EQ(user.GetUserLevel(), level) << ToUtf8(attributes);
    EXPECT_EQ(user.GetRoles(), roles) << ToUtf8(attributes);
  }
}

TEST(UserInfo, GivesNoRightsThroughARefusedDocument) {
  CUserInfo user;
  EXPECT_EQ(user.GetRoles(), 0x01u);
  // An operator differs from the default observer, so a fall back to the defaults would show.
  user.LoadFromXML(User(u"userLevel='operator' oemService='0'"));
  for (const auto& refused : {User(u"userLevel='maintenance' oemService='1'", u"Other.xml"), std::u16string(u"<FDT")}) {
    EXPECT_THROW(user.LoadFromXML(refused), CBaseException);
    EXPECT_EQ(user.GetUserLevel(), UserLevel::kOperator);
    EXPECT_EQ(user.GetRoles(), 0x02u);
  }
}

}  // namespace dtm
