#include <algorithm>
#include <optional>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DtmSpecific/MenuTable.h"
#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/documents/DTMParameterDocument.h"
#include "dtm/documents/XMLTagFilter.h"
#include "dtm/requests/Printing.h"
#include "dtm/requests/Transfers.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"

namespace dtm {

// The parameters as a whole: as a document, between data set and device, and on paper.

namespace {

// Whether the document tells a bus address, even one that is misspelt or stands in another namespace: its sender
// expects to find the DTM at that address.
bool TellsAddress(const CDTMParameterDocument& document) {
  return static_cast<bool>(document.GetDocument().Select(
      u"//*[local-name()='BusInformation' or local-name()='SlaveAddress' or @slaveAddress]"));
}

// Raises an error for a tag that a HART device can't keep. Small letters are allowed: the device keeps large ones.
void CheckTag(std::u16string_view tag) {
  const auto fits = [](char16_t letter) {
    return (letter >= u' ' && letter <= u'_') || (letter >= u'a' && letter <= u'z');
  };
  if (!std::ranges::all_of(tag, fits)) {
    throw CBaseException(HERE, u"The tag should only contain Packed ASCII characters.");
  }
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

// Returns the tag of the detector, as the data set has it.
std::u16string GetDeviceTag(const CDTMCoreImpl& core) {
  const auto image = core.GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage);
  const auto& tag = image->GetPrimitiveParameter(kTag);
  return tag.Format(tag.GetRawValue());
}

// Takes the tag, the bus address and the exported variables, which the frame may change. Raises an error and changes
// nothing for a document that is refused. Returns whether anything is new. The DTM's tag follows the detector's, unless
// the frame gives it another one.
bool TakeParameters(CDTMCoreImpl& core, const CDTMParameterDocument& document) {
  auto& own_tag = core.GetTag();
  auto& own_address = core.GetSlaveAddress();
  auto tag = document.GetTag().value_or(own_tag.GetValue());
  const bool is_renamed = tag != own_tag.GetValue();
  if (is_renamed) CheckTag(tag);  // a new DTM has the name of its device type, whatever its letters
  bool is_new = is_renamed;
  bool is_moved = false;
  core.GetPersistenceManager().Change([&] {
    auto address = own_address;
    if (!document.GetBusInformation(address) && TellsAddress(document)) {
      throw CBaseException(HERE, Translate(u"INVALID_SLAVE_ADDRESS"));
    }
    const bool is_open = !core.GetDeviceModel().GetUploadService().IsBusy();  // an upload would replace the new values
    const auto old_tag = GetDeviceTag(core);
    is_new = core.GetDeviceModel().GetExportService().ReadExportedParameters(document.GetDocument(), is_open) || is_new;
    const auto new_tag = GetDeviceTag(core);
    if (!is_renamed && new_tag != old_tag && IsGivenTag(new_tag)) tag = new_tag;
    own_tag.Update(tag);
    is_moved = !address.Equals(own_address);
    if (address.GetValue() != own_address.GetValue()) {
      own_address = address;
      is_new = true;
    }
    if (is_moved) core.GetDeviceModel().GetIdentificationService()->ForgetAlarm();
    core.UseSlaveAddress();
  });
  // Another device stands at the old address.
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
        core.GetUIManager().NotifyControl(kOfflineControl, NotificationCode::kValueChanged, {});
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
