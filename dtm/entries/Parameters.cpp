#include "dtm/DTMCore.h"

namespace dtm {

// The parameters as a whole: as a document, between data set and device, and on paper.

HRESULT CDTMCore::GetParameters(BSTR, BSTR* parameters) {
  return Answer(HERE, DtmCondition::kParameter, parameters, NotBuilt(HERE));
}

HRESULT CDTMCore::SetParameters(BSTR, BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kParameter, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::CancelAction(BSTR, VARIANT_BOOL* accepted) { return Answer(HERE, {}, accepted, NotBuilt(HERE)); }

HRESULT CDTMCore::DownloadRequest(BSTR, BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kOnlineParameter, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::UploadRequest(BSTR, BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kOnlineParameter, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::GetDocumentation(BSTR, BSTR* documentation) {
  return Answer(HERE, DtmCondition::kDocumentation, documentation, NotBuilt(HERE));
}

}  // namespace dtm
