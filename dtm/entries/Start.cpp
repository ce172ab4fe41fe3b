#include "dtm/DTMCore.h"

namespace dtm {

// How a frame brings the DTM into service.

HRESULT CDTMCore::Environment(BSTR, IFdtContainer*, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kEnvironment, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::InitNew(BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kInitNew, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::Config(BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kConfig, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::SetCommunication(IFdtCommunication*, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kSetCommunication, accepted, NotBuilt(HERE));
}

}  // namespace dtm
