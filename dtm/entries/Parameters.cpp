#include <optional>

#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/documents/DTMParameterDocument.h"
#include "dtm/documents/XMLTagFilter.h"
#include "dtm/requests/Printing.h"
#include "dtm/requests/Transfers.h"
#include "dtm/state/Tag.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"

namespace dtm {

// The parameters as a whole: as a document, between data set and device, and on paper.

namespace {

// Also one that is misspelt, or stands in another namespace. Its sender expects to find the DTM there.
bool TellsAddress(const CDTMParameterDocument& document) {
  return static_cast<bool>(document.GetDocument().Select(
      u"//*[local-name()='BusInformation' or local-name()='SlaveAddress' or @slaveAddress]"));
}

std::u16string WriteParameters(CDTMCoreImpl& core) {
  const CDeviceType device_type(core.GetStatus().GetDeviceType());
  CDTMParameterDocument document({.version = core.GetFrame().GetFdtVersion(),
                                  .tag = core.GetTag().GetValue(),
                                  .data_set_state = core.GetStatus().GetDataSetState(),
                                  .is_stored = !core.GetPersistenceManager().IsModified(),
                                  .is_modified_in_device = core.GetStatus().IsModifiedInDevice(),
                                  .device_type = device_type,
                                  .bus_information = core.GetSlaveAddress(),
                                  .channels = core.GetChannels().Get()});
  core.GetDeviceModel().GetExportService().WriteExportedParameters(document.GetDocument());
  return document.GetXML();
}

// The frame may change the tag, the bus address and exported variables. A document that is refused raises an error and
// changes nothing. Tells whether anything is new.
bool TakeParameters(CDTMCoreImpl& core, const CDTMParameterDocument& document) {
  auto& own_tag = core.GetTag();
  auto& own_address = core.GetSlaveAddress();
  const auto tag = document.GetTag().value_or(own_tag.GetValue());
  CTag::Check(tag);
  bool is_new = tag != own_tag.GetValue();
  bool is_moved = false;
  core.GetPersistenceManager().Change([&] {
    auto address = own_address;
    if (!document.GetBusInformation(address) && TellsAddress(document)) {
      throw CBaseException(HERE, Translate(u"INVALID_SLAVE_ADDRESS"));
    }
    const bool is_open = !core.GetDeviceModel().GetUploadService().IsBusy();  // which would replace what is applied now
    is_new = core.GetDeviceModel().GetExportService().ReadExportedParameters(document.GetDocument(), is_open) || is_new;
    own_tag.Update(tag);
    is_moved = !address.Equals(own_address);
    if (address.GetValue() != own_address.GetValue()) {
      own_address = address;
      is_new = true;
    }
    core.UseSlaveAddress();
  });
  // At the old address stands another device.
  const auto state = core.GetStatus().GetState();
  if (is_moved && IsCommunicationSet(state) && state != DtmState::kCommunicationSet) core.GetHartAccess().Abort();
  return is_new;
}

}  // namespace

HRESULT CDTMCore::GetParameters(BSTR, BSTR* parameters) {
  const auto core = GetCore();
  const HRESULT result = Answer(HERE, DtmCondition::kParameter, parameters, [](CDTMCoreImpl& own) {
    return MakeFitForFrame(WriteParameters(own), FilterParameterDocument, own.GetFrame().GetFdtVersion(),
                           own.GetTag().GetValue());
  });
  if (parameters) TraceEntry(core, HERE, u"Returned parameter document", ViewText(*parameters));
  return result;
}

HRESULT CDTMCore::SetParameters(BSTR, BSTR parameters, VARIANT_BOOL* accepted) {
  TraceEntry(GetCore(), HERE, ViewText(parameters));
  return Answer(HERE, {}, accepted, [&](CDTMCoreImpl& core) {
    std::optional<CDataSetLock> lock;  // until the frame has heard what is wrong
    try {
      const auto text = ViewText(parameters);
      core.GetStatus().VerifyCondition(DtmCondition::kParameter);
      if (core.GetUserInfo().GetUserLevel() == UserLevel::kObserver) throw CBaseException(HERE, kErrorNoPermission);
      if (!text.empty()) GetXMLLoader().Validate({}, text, Validation::kNone);

      if (!lock.emplace(core.GetPersistenceManager())) return false;
      CheckNamespace(GetXMLLoader().LoadFromString(text, Validation::kSchemas), u"x-schema:DTMParameterSchema.xml");
      if (TakeParameters(core, CDTMParameterDocument(text))) {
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
