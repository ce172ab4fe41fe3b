#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/documents/XMLTagFilter.h"
#include "dtm/requests/Printing.h"
#include "dtm/requests/Transfers.h"
#include "foundation/documents/XMLLoader.h"

namespace dtm {

// The parameters as a whole: as a document, between data set and device, and on paper.

HRESULT CDTMCore::GetParameters(BSTR, BSTR* parameters) {
  return Answer(HERE, DtmCondition::kParameter, parameters, [](CDTMCoreImpl& core) {
    return MakeFitForFrame(core.GetParameters(), FilterParameterDocument, core.GetFrame().GetFdtVersion(),
                           core.GetTag().GetValue());
  });
}

HRESULT CDTMCore::SetParameters(BSTR, BSTR parameters, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, [&](CDTMCoreImpl& core) {
    try {
      core.GetStatus().VerifyCondition(DtmCondition::kParameter);
      if (core.GetUserInfo().GetUserLevel() == UserLevel::kObserver) throw CBaseException(HERE, kErrorNoPermission);
      CheckNamespace(GetXMLLoader().LoadFromString(ViewText(parameters), Validation::kSchemas),
                     u"x-schema:DTMParameterSchema.xml");
      const CDTMParameterDocument document(ViewText(parameters));

      const CDataSetLock lock(core.GetPersistenceManager());
      if (!lock) return false;
      if (core.SetParameters(document)) {
        core.GetStatus().SetDataSetState(DataSetState::kValidModified);
        core.PublishChanges();
      }
      return true;
    } catch (...) {
      core.GetFrame().SignalError(Caught(HERE).GetErrorText());
      core.GetFrame().SignalError(CBaseException(HERE, kErrorParameterDocumentRefused).GetErrorText());
      throw;
    }
  });
}

HRESULT CDTMCore::UploadRequest(BSTR invoke_id, BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kOnlineParameter, accepted,
                [&](CDTMCoreImpl& core) { return QueueUpload(core, ViewText(invoke_id)); });
}

HRESULT CDTMCore::DownloadRequest(BSTR invoke_id, BSTR, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kOnlineParameter, accepted,
                [&](CDTMCoreImpl& core) { return QueueDownload(core, ViewText(invoke_id)); });
}

HRESULT CDTMCore::CancelAction(BSTR invoke_id, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, [&](CDTMCoreImpl& core) {
    CancelTransfer(core, ViewText(invoke_id));
    return true;
  });
}

HRESULT CDTMCore::GetDocumentation(BSTR function_call, BSTR* documentation) {
  return Answer(HERE, DtmCondition::kDocumentation, documentation,
                [&](CDTMCoreImpl& core) { return GetPrintout(core, ViewText(function_call)); });
}

}  // namespace dtm
