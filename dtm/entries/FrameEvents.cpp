#include "dtm/DTMCore.h"

namespace dtm {

// What the frame tells about others that use the same data.

HRESULT CDTMCore::OnChildParameterChanged(BSTR) { return Do(HERE, {}, NotBuilt(HERE)); }

HRESULT CDTMCore::OnParameterChanged(BSTR, BSTR) { return Do(HERE, {}, NotBuilt(HERE)); }

HRESULT CDTMCore::OnLockDataSet(BSTR, BSTR) { return Do(HERE, {}, NotBuilt(HERE)); }

HRESULT CDTMCore::OnUnlockDataSet(BSTR, BSTR, VARIANT_BOOL* answer) { return Answer(HERE, {}, answer, NotBuilt(HERE)); }

}  // namespace dtm
