#include "dtm/DTMCore.h"

namespace dtm {

// What the frame offers to the user for this DTM, and in which language.

HRESULT CDTMCore::SetLanguage(std::int32_t, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kSetLanguage, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::GetFunctions(BSTR, BSTR* functions) {
  return Answer(HERE, DtmCondition::kGetFunctions, functions, NotBuilt(HERE));
}

HRESULT CDTMCore::InvokeFunctionRequest(BSTR, BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kInvokeFunctionRequest, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::PrivateDialogEnabled(VARIANT_BOOL, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kPrivateDialogEnabled, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::GetActiveXGuid(BSTR, BSTR* class_id) {
  return Answer(HERE, DtmCondition::kActiveXInformation, class_id, NotBuilt(HERE));
}

HRESULT CDTMCore::GetActiveXProgId(BSTR, BSTR* prog_id) {
  return Answer(HERE, DtmCondition::kActiveXInformation, prog_id, NotBuilt(HERE));
}

}  // namespace dtm
