/*
 * Tells a frame what this DTM is: its information document, how the devices of one type are
 * recognised on one protocol, and its channels. The three entries hand Answer a lambda that works
 * on the core and returns the value for the out parameter. Both entries that return XML load the
 * branding first and look up device types in the information document made from it.
 */
#include <algorithm>
#include <filesystem>

#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/documents/DTMInformationDocument.h"
#include "dtm/documents/XMLTagFilter.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// The frame's folder of schemas has an entry of its own for each protocol. Letter case does not count in a protocol's
// id.
bool HasSchemas(const std::filesystem::path& folder, std::u16string_view protocol) {
  // With an error code, a folder that can't be opened gives an end iterator, so the result is
  // false and not an exception. Comparing the names of entries also turns down "..", which the
  // iterator skips.
  std::error_code ignored;
  return std::ranges::any_of(std::filesystem::directory_iterator(folder, ignored), [&](const auto& entry) {
    return CStringUtilities::EqualsIgnoreCase(FromUtf8(entry.path().filename().native()), protocol);
  });
}

}  // namespace

// What kind of DTM this is.

HRESULT CDTMCore::GetInformation(BSTR* information) {
  const auto core = GetCore();
  const HRESULT result = Answer(HERE, DtmCondition::kInformation, information, [](CDTMCoreImpl& own) {
    const auto branding = own.LoadBranding();
    const CDTMInformationDocument document(branding.GetDTMInformation());
    for (auto& type : document.GetDeviceTypes()) {
      const auto icon = branding.GetDeviceIconPath(type.GetVersionInfo().name);
      if (!icon.empty()) type.AddDeviceIcon(icon);
    }
    return MakeFitForFrame(document.GetXML(), FilterInformationDocument, own.GetFrame().GetFdtVersion(),
                           own.GetTag().GetValue());
  });
  if (information) TraceEntry(core, HERE, u"Returned information XML", ViewText(*information));
  return result;
}

HRESULT CDTMCore::GetDeviceIdentificationInformation(BSTR device_type, BSTR protocol_id, BSTR* information) {
  return Answer(HERE, DtmCondition::kInformation2, information, [&](CDTMCoreImpl& core) -> std::u16string {
    // A refusal reaches the frame as an error message, while the caller gets empty text and still
    // S_OK.
    const auto tell = [&core](ErrorCode code) {
      core.GetFrame().SignalError(CBaseException(HERE, code).GetErrorText());
    };
    const CDeviceType type(ViewText(device_type));
    const auto protocol = ViewText(protocol_id);
    if (!type.HasProtocol(protocol)) return tell(kErrorProtocolNotSupported), u"";
    const auto branding = core.LoadBranding();
    const auto name = type.GetVersionInfo().name;
    if (!CDTMInformationDocument(branding.GetDTMInformation()).HasDeviceType(name)) {
      return tell(kErrorDeviceTypeNotSupported), u"";
    }
    // Unlike the two checks above, this one does not return: the frame is told, and the lookup
    // goes on.
    if (!HasSchemas(core.GetFrame().GetSchemaPath(), protocol)) tell(kErrorNoProtocolSchema);
    return branding.GetDeviceIdentInformation(name, protocol).Xml();
  });
}

HRESULT CDTMCore::GetChannels(IFdtChannelCollection** channels) {
  return Answer(HERE, DtmCondition::kChannel, channels, [](CDTMCoreImpl& core) { return core.GetChannels(); });
}

}  // namespace dtm
