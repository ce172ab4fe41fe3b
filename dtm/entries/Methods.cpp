#include "dtm/DTMCore.h"

namespace dtm {

// Methods of the device, and messages of a control.

HRESULT CDTMCore::RunMethod(BSTR, BSTR, VARIANT_BOOL* accepted) { return Answer(HERE, {}, accepted, NotBuilt(HERE)); }

HRESULT CDTMCore::CancelMethod(BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::SetMethodResponse(BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::ShowMessage(std::int32_t, BSTR, BSTR) { return Do(HERE, {}, NotBuilt(HERE), E_FAIL); }

HRESULT CDTMCore::ShowMessageWithResult(std::int32_t, BSTR, BSTR, std::int32_t, std::int32_t, std::int32_t* answer) {
  return Answer(HERE, {}, answer, NotBuilt(HERE), E_FAIL);
}

}  // namespace dtm
