/*
 * Reads the frame's user document into a level and a set of role bits: one bit for the level and
 * one for each right that is told.
 */
#include "dtm/documents/UserInfo.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

void CUserInfo::LoadFromXML(std::u16string_view xml) try {
  const auto document = GetXMLLoader().LoadFromString(xml, Validation::kSchemas);
  CheckNamespace(document, u"x-schema:FDTUserInformationSchema.xml");
  const auto has_right = [&](std::u16string_view query) {
    return CXMLUtilities::GetNodeValue(document, query) == u"1";
  };
  level_ = StringToUserLevel(CXMLUtilities::GetNodeValue(document, u"//@userLevel"));
  // The level is the shift distance, so kOperator gives 0x02 and kPlanningEngineer gives 0x08.
  roles_ = kObserver << static_cast<std::uint32_t>(level_);
  if (has_right(u"//@administrator")) roles_ |= kAdministrator;
  if (has_right(u"//@oemService")) roles_ |= kOemService;
} catch (...) {
  Rethrow(HERE);
}

}  // namespace dtm
