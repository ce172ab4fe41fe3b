#include "dtm/DTMCore.h"

namespace dtm {

// What every control needs of its DTM, in whatever state that is.

HRESULT CDTMCore::CloseRequest(BSTR) { return Do(HERE, {}, NotBuilt(HERE)); }

HRESULT CDTMCore::GetText(BSTR, BSTR* text) { return Answer(HERE, {}, text, NotBuilt(HERE)); }

HRESULT CDTMCore::LockDataSet(VARIANT_BOOL* locked) { return Answer(HERE, {}, locked, NotBuilt(HERE)); }

HRESULT CDTMCore::UnlockDataSet(VARIANT_BOOL* unlocked) { return Answer(HERE, {}, unlocked, NotBuilt(HERE)); }

HRESULT CDTMCore::GetVersionInfo(BSTR* version) { return Answer(HERE, {}, version, NotBuilt(HERE)); }

HRESULT CDTMCore::GetDTMInfo(BSTR* state) { return AnswerOrExplain(HERE, state, NotBuilt(HERE)); }

HRESULT CDTMCore::GetItem(BSTR, Variant* value) { return AnswerOrExplain(HERE, value, NotBuilt(HERE)); }

HRESULT CDTMCore::SetItem(BSTR, const Variant&, VARIANT_BOOL* accepted) {
  return AnswerOrExplain(HERE, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::RegisterActiveXControl(BSTR, BSTR, IDtmActiveXControl*, VARIANT_BOOL, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, NotBuilt(HERE));
}

HRESULT CDTMCore::UnregisterActiveXControl(BSTR, VARIANT_BOOL, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, NotBuilt(HERE));
}

}  // namespace dtm
