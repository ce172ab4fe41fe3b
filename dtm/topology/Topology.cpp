/*
 * Asks the frame's IFdtTopology for the DTMs below a channel, and asks those DTMs about themselves
 * through CDTMProxy. GetChildren, CreateChild and DeleteChild first turn a channel id into the
 * path that the frame expects, then make one call and let CheckAnswer raise an error if it failed.
 * GetLinkedDTMs is given a path instead, so the channel may belong to another DTM, and it logs a
 * failed topology call rather than raising. IsProtocolRequired needs no topology, only the proxy.
 */
#include "dtm/topology/Topology.h"

#include "Profibus/MasterSlaveBusInfo.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/topology/DTMProxy.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"
#include "platform/fdt/ChannelInterfaces.h"

namespace dtm {

namespace {

ComPtr<IFdtTopology> GetTopology(const CFrame& frame) {
  frame.VerifyCondition(FrameCall::kTopology);
  auto topology = frame.GetContainer().As<IFdtTopology>();
  if (!topology) throw CBaseException(HERE, kErrorInterfaceNotSupported, u"IFdtTopology");
  return topology;
}

// `place` is the caller's own HERE, so the error points to the operation and not to this helper.
// `is_done` covers a frame that reports success but has done nothing.
void CheckAnswer(const Place& place, std::u16string_view operation, HRESULT result, bool is_done = true) {
  if (Succeeded(result) && is_done) return;
  throw CBaseException(place, kErrorFrameRefused, FormatText(u"IFdtTopology::%s hr=%d", operation, result));
}

Bstr GetChannelPath(const CDTMCoreImpl& dtm, std::u16string_view id) {
  ComPtr<IUnknown> found;
  // The results of these calls are not checked. Without a channel collection, a matching item,
  // IFdtChannel or a path, `path` stays empty, and the one test below turns each case into
  // kErrorChannelNotFound.
  if (const auto& channels = dtm.GetChannels()) channels->GetItem(Variant::Of(std::u16string(id)), found.Out());
  Bstr path;
  if (const auto channel = found.As<IFdtChannel>()) channel->GetChannelPath(path.Out());
  if (path.View().empty()) throw CBaseException(HERE, kErrorChannelNotFound, std::u16string(id));
  return path;
}

std::vector<std::u16string> ReadSystemTags(const Bstr& nodes) {
  std::vector<std::u16string> tags;
  const auto document = GetXMLLoader().LoadFromString(nodes.View());
  // The `//` finds tags at any depth, so DTMs nested in other elements are listed too.
  for (const auto& tag : document.SelectAll(u"//DtmSystemTag/@systemTag")) tags.push_back(tag.Text());
  return tags;
}

// Returns no tags when the frame does not tell them; the reason is logged.
std::vector<std::u16string> FindLinkedTags(const CFrame& frame, std::u16string_view parent_system_tag,
                                           std::u16string_view channel_path) try {
  frame.VerifyCondition(FrameCall::kTopology);
  const auto topology = frame.GetContainer().As<IFdtTopology>();
  if (!topology) {
    GetLogger().Log(kLogWarning, {}, HERE, u"Container application does not suppoert IFdtTopology");
    return {};
  }
  Bstr nodes;
  const HRESULT result = topology->GetChildNodes(Bstr(parent_system_tag).Get(), Bstr(channel_path).Get(), nodes.Out());
  if (Failed(result)) {
    GetLogger().Log(kLogWarning, {}, HERE, u"IFdtContainer::GetChildNodes failed!", CConversions::ToString(result));
    return {};
  }
  return ReadSystemTags(nodes);
} catch (...) {
  LogCaught(HERE);
  return {};
}

}  // namespace

std::vector<std::u16string> GetChildren(CDTMCoreImpl& dtm, std::u16string_view channel_id) {
  const auto path = GetChannelPath(dtm, channel_id);
  const Bstr system_tag(dtm.GetFrame().GetSystemTag());
  Bstr nodes;
  const HRESULT result = GetTopology(dtm.GetFrame())->GetChildNodes(system_tag.Get(), path.Get(), nodes.Out());
  // The check comes before the parsing, or a refused call would show up as an XML error.
  CheckAnswer(HERE, u"GetChildren", result);
  return ReadSystemTags(nodes);
}

std::u16string CreateChild(CDTMCoreImpl& dtm, std::u16string_view channel_id, std::u16string_view description) {
  const auto path = GetChannelPath(dtm, channel_id);
  Bstr system_tag;
  const HRESULT result =
      GetTopology(dtm.GetFrame())->CreateChild(Bstr(description).Get(), path.Get(), system_tag.Out());
  // An empty system tag means that no DTM was made, even when the HRESULT is a success.
  CheckAnswer(HERE, u"CreateChild", result, !system_tag.View().empty());
  return std::u16string(system_tag.View());
}

void DeleteChild(CDTMCoreImpl& dtm, std::u16string_view channel_id, std::u16string_view system_tag) {
  const auto path = GetChannelPath(dtm, channel_id);
  VARIANT_BOOL deleted = VARIANT_FALSE;
  const HRESULT result = GetTopology(dtm.GetFrame())->DeleteChild(Bstr(system_tag).Get(), path.Get(), &deleted);
  CheckAnswer(HERE, u"DeleteChild", result, deleted != VARIANT_FALSE);  // frames answer 1 as well
}

std::vector<LinkedDTM> GetLinkedDTMs(CFrame& frame, std::u16string_view parent_system_tag,
                                     std::u16string_view channel_path, std::u16string_view bus_category) {
  std::vector<LinkedDTM> linked;
  for (const auto& tag : FindLinkedTags(frame, parent_system_tag, channel_path)) {
    // This stays outside the try block, so that an unknown category reaches the caller and is not
    // logged as the failure of one DTM. Each DTM needs its own object, because it is moved into
    // the result. Without tags the category is not looked at.
    auto bus_information = CreateBusInformation(bus_category);
    if (!bus_information) throw CBaseException(HERE, kErrorProtocolNotSupported, std::u16string(bus_category));
    try {
      // The proxy is a temporary, so the frame gets the DTM back at the end of this statement,
      // before the next DTM is borrowed.
      auto parameters = CDTMProxy(frame, tag).GetParameters();
      parameters.GetBusInformation(*bus_information);
      auto type =
          CXMLUtilities::GetNodeValue(parameters.GetDocument(), u"//fdt:DtmDeviceType/fdt:VersionInformation/@name");
      // A DTM without a tag is still listed, with an empty text.
      linked.push_back({tag, parameters.GetTag().value_or(u""), std::move(type), std::move(bus_information)});
    } catch (...) {
      LogCaught(HERE);
    }
  }
  return linked;
}

bool IsProtocolRequired(CFrame& frame, std::u16string_view system_tag, std::u16string_view protocol) try {
  // An unknown DTM, one without IDtmParameter and one with an unreadable document all end in the
  // handler below, as false.
  return CDeviceType(CDTMProxy(frame, system_tag).GetParameters().GetXML()).RequiresProtocol(protocol);
} catch (...) {
  LogCaught(HERE);
  return false;
}

}  // namespace dtm
