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
  const std::tuple<const char16_t*, UserLevel, bool, bool> cases[] = {
      {u"userLevel='planningEngineer' administrator='1'", UserLevel::kPlanningEngineer, true, false},
      {u"userLevel='maintenance' oemService='1'", UserLevel::kMaintenance, false, true},
      {u"userLevel='Maintenance' administrator='true' oemService=' 1'", UserLevel::kObserver, false, false},
      {u"", UserLevel::kObserver, false, false},
  };
  CUserInfo user;
  for (const auto& [attributes, level, is_administrator, is_oem_service] : cases) {
    user.LoadFromXML(User(attributes));
    EXPECT_EQ(user.GetUserLevel(), level) << ToUtf8(attributes);
    EXPECT_EQ(user.IsAdministrator(), is_administrator) << ToUtf8(attributes);
    EXPECT_EQ(user.IsOEMService(), is_oem_service) << ToUtf8(attributes);
  }
}

TEST(UserInfo, GivesNoRightsThroughARefusedDocument) {
  CUserInfo user;
  EXPECT_EQ(user.GetUserLevel(), UserLevel::kObserver);
  EXPECT_THROW(user.IsAdministrator(), CBaseException);
  user.LoadFromXML(User(u"userLevel='operator' oemService='0'"));
  for (const auto& refused : {User(u"userLevel='maintenance' oemService='1'", u"Other.xml"), std::u16string(u"<FDT")}) {
    EXPECT_THROW(user.LoadFromXML(refused), CBaseException);
    EXPECT_EQ(user.GetUserLevel(), UserLevel::kOperator);
    EXPECT_FALSE(user.IsOEMService());
  }
}

}  // namespace dtm
