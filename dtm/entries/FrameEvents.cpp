#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"

namespace dtm {

// What the frame tells about others that use the same data. The parameters of other DTMs do not matter to this DTM.

HRESULT CDTMCore::OnChildParameterChanged(BSTR) { return S_OK; }

HRESULT CDTMCore::OnParameterChanged(BSTR, BSTR) { return S_OK; }

HRESULT CDTMCore::OnLockDataSet(BSTR, BSTR) {
  return Do(HERE, {}, [](CDTMCoreImpl& core) { core.GetPersistenceManager().SetExternalLockState(true); });
}

HRESULT CDTMCore::OnUnlockDataSet(BSTR, BSTR, VARIANT_BOOL* answer) {
  return Answer(HERE, {}, answer, [](CDTMCoreImpl& core) {
    core.GetPersistenceManager().SetExternalLockState(false);
    return false;
  });
}

}  // namespace dtm
