#include "dtm/documents/UserInfo.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

void CUserInfo::LoadFromXML(std::u16string_view xml) try {
  const auto document = GetXMLLoader().LoadFromString(xml, Validation::kSchemas);
  CheckNamespace(document, u"x-schema:FDTUserInformationSchema.xml");
  rights_ = {.level = StringToUserLevel(CXMLUtilities::GetNodeValue(document, u"//@userLevel")),
             .is_administrator = CXMLUtilities::GetNodeValue(document, u"//@administrator") == u"1",
             .is_oem_service = CXMLUtilities::GetNodeValue(document, u"//@oemService") == u"1"};
} catch (...) {
  Rethrow(HERE);
}

const CUserInfo::Rights& CUserInfo::GetRights() const {
  if (!rights_) throw CBaseException(HERE, kErrorNotInitialized);
  return *rights_;
}

}  // namespace dtm
