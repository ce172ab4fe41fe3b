#include "dtm/DTMCore.h"

namespace dtm {

// How a frame takes the DTM out of service.

HRESULT CDTMCore::PrepareToReleaseCommunication(VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kPrepareToReleaseCommunication, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::ReleaseCommunication(VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kReleaseCommunication, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::PrepareToRelease(VARIANT_BOOL* accepted) {
  if (accepted && !GetCore()) {  // it is prepared already
    *accepted = VARIANT_TRUE;
    return S_OK;
  }
  return Answer(HERE, DtmCondition::kPrepareToRelease, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::PrepareToDelete(VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kPrepareToDelete, accepted, NotBuilt(HERE));
}

}  // namespace dtm
