/*
 * Passes the frame's calls about language, functions, private dialogs and ActiveX controls on to
 * the core. Each method gives Answer a DtmCondition and a lambda, whose result goes into the out
 * parameter. Where the lambda can only return true, a refusal has to come from Answer or from an
 * exception on the way.
 */
#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/documents/XMLTagFilter.h"
#include "foundation/text/Conversions.h"

namespace dtm {

// What the frame offers to the user for this DTM, and in which language.

HRESULT CDTMCore::SetLanguage(std::int32_t language, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kSetLanguage, accepted, [&](CDTMCoreImpl& core) {
    core.SetLanguage(CConversions::ToString(language));
    return true;
  });
}

HRESULT CDTMCore::GetFunctions(BSTR operation_phase, BSTR* functions) {
  return Answer(HERE, DtmCondition::kGetFunctions, functions, [&](CDTMCoreImpl& core) {
    return MakeFitForFrame(core.GetFunctionManager().GetXML(ViewText(operation_phase)), FilterFunctionsDocument,
                           core.GetFrame().GetFdtVersion(), core.GetTag().GetValue());
  });
}

HRESULT CDTMCore::InvokeFunctionRequest(BSTR invoke_id, BSTR function_call, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kInvokeFunctionRequest, accepted, [&](CDTMCoreImpl& core) {
    core.GetFunctionManager().ExecuteFunction(ViewText(invoke_id), ViewText(function_call));
    return true;
  });
}

HRESULT CDTMCore::PrivateDialogEnabled(VARIANT_BOOL enabled, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kPrivateDialogEnabled, accepted, [&](CDTMCoreImpl& core) {
    // Only VARIANT_TRUE, which is -1, enables the dialogs; a 1 counts as no. The frame is told
    // only if SetPrivateDialogEnabled returns true, so repeating the same value causes no further
    // signal.
    if (core.GetStatus().SetPrivateDialogEnabled(enabled == VARIANT_TRUE)) core.GetFrame().SignalFunctionChanged();
    return true;
  });
}

HRESULT CDTMCore::GetActiveXGuid(BSTR function_call, BSTR* class_id) {
  return Answer(HERE, DtmCondition::kActiveXInformation, class_id, [&](CDTMCoreImpl& core) {
    return core.GetFunctionManager().FindActiveXClassId(ViewText(function_call));
  });
}

HRESULT CDTMCore::GetActiveXProgId(BSTR function_call, BSTR* prog_id) {
  return Answer(HERE, DtmCondition::kActiveXInformation, prog_id, [&](CDTMCoreImpl& core) {
    return core.GetFunctionManager().FindActiveXProgId(ViewText(function_call));
  });
}

}  // namespace dtm
