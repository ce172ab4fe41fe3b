#include "dtm/DTMCore.h"

namespace dtm {

// Parameters as a control shows and edits them. These entries tell a failure with their HRESULT.

HRESULT CDTMCore::GetLayoutDescription(BSTR, std::int32_t, BSTR* layout) {
  return Answer(HERE, {}, layout, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::GetViewDataForControls(BSTR, std::int32_t, std::int32_t, BSTR* data) {
  return Answer(HERE, {}, data, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::GetViewData(std::int32_t, BSTR, BSTR* data) { return Answer(HERE, {}, data, NotBuilt(HERE), E_FAIL); }

HRESULT CDTMCore::GetParameterDescription(std::int32_t, std::uint32_t, std::int32_t*, BSTR* data) {
  return Answer(HERE, {}, data, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::SetParameterValue(std::int32_t, std::uint32_t, BSTR, BSTR*) {
  return Do(HERE, {}, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::ReadParameterFromDevice(std::int32_t, BSTR, std::uint32_t, VARIANT_BOOL, VARIANT_BOOL* queued) {
  return Answer(HERE, {}, queued, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::WriteParameterToDevice(std::int32_t, BSTR, std::uint32_t, VARIANT_BOOL, VARIANT_BOOL* queued) {
  return Answer(HERE, {}, queued, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::CancelParameterReads(BSTR, VARIANT_BOOL, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::CancelParameterWrites(BSTR, VARIANT_BOOL, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::ManageEditSession(std::int32_t, std::int32_t, BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::GetUIKindOfFunctionCall(BSTR, std::int32_t*) { return Do(HERE, {}, NotBuilt(HERE), E_FAIL); }

HRESULT CDTMCore::GetViewLayoutDescription(BSTR, std::int32_t, std::int32_t, BSTR* layout) {
  return Answer(HERE, {}, layout, NotBuilt(HERE), E_FAIL);
}

HRESULT CDTMCore::GetObserveUIParams(BSTR* parameters) { return Answer(HERE, {}, parameters, NotBuilt(HERE), E_FAIL); }

}  // namespace dtm
