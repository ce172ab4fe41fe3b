/*
 * Writes, reads and changes the XML that describes one device instance. One constructor builds the
 * document from DtmParameters, with the helpers above it adding the channels; the other parses a
 * given text. After that, both kinds are served by the same XPath queries, which rely on the
 * prefixes in kFdtPrefixes. The order in which elements are added is their order in the document,
 * and SetBusInformation keeps to it.
 */
#include "dtm/documents/DTMParameterDocument.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "platform/fdt/ChannelInterfaces.h"

namespace dtm {

namespace {

constexpr std::u16string_view kDataSetState = u"//dtmPara:FDT/@fdt:dataSetState";

void AddInformation(XmlNode reference, std::u16string_view protocols, std::int32_t channel_modes) {
  constexpr std::pair<ChannelMode, std::u16string_view> kModes[] = {
      {kCommunicationChannel, u"communication"}, {kModuleSlot, u"moduleSlot"}, {kProcessValue, u"processValue"}};

  // The protocols come as an XML text of their own. It is checked against its schemas before
  // anything is added to the reference, so a bad text leaves no half-written information.
  const auto document = GetXMLLoader().LoadFromString(protocols, Validation::kSchemas, kFdtPrefixes);
  auto information = reference.AddElement(u"fdt:ChannelInformation");
  auto categories = information.AddElement(u"fdt:BusCategories");
  for (const auto& category : document.SelectAll(u"//fdt:BusCategory/@busCategory")) {
    categories.AddElement(u"fdt:BusCategory").SetAttribute(u"busCategory", category.Text());
  }
  auto modes = information.AddElement(u"fdt:ChannelModes");
  for (const auto& [mode, name] : kModes) {
    // The modes are bits, so a channel can have several: kCommunicationChannel | kProcessValue
    // gives two elements, communication and then processValue. Without a known bit, ChannelModes
    // stays empty.
    if (channel_modes & mode) modes.AddElement(u"fdt:ChannelMode").SetAttribute(u"channelMode", name);
  }
}

// A channel without protocols is told by its id alone.
void AddReference(XmlNode references, IChannelConfiguration& channel) {
  Bstr id;
  Bstr protocols;
  std::int32_t modes = 0;
  channel.GetChannelId(id.Out());
  channel.GetSupportedProtocolsXML(protocols.Out());
  channel.GetChannelModes(&modes);
  auto reference = references.AddElement(u"fdt:ChannelReference");
  reference.SetAttribute(u"idref", id.View());
  if (!protocols.View().empty()) AddInformation(reference, protocols.View(), modes);
}

void AddChannels(XmlNode device, IFdtChannelCollection& channels) {
  std::int32_t count = 0;
  channels.GetCount(&count);
  // Returns before the list is created, so a device without channels gets no empty
  // ChannelReferences.
  if (count == 0) return;
  const auto references = device.AddElement(u"fdt:ChannelReferences");
  // The collection counts from 1: with a count of 2, the items are 1 and 2.
  for (std::int32_t number = 1; number <= count; ++number) {
    ComPtr<IUnknown> channel;
    channels.GetItem(Variant::Of(number), channel.Out());
    // A channel that does not offer IChannelConfiguration is left out of the list.
    if (const auto configuration = channel.As<IChannelConfiguration>()) AddReference(references, *configuration);
  }
}

}  // namespace

// The try around the whole constructor also covers the setup of document_. An exception cannot end
// here: the language raises it again if the handler does not.
CDTMParameterDocument::CDTMParameterDocument(const DtmParameters& parameters) try {
  document_.SetSelectionNamespaces(kFdtPrefixes);
  auto root = document_.AddElement(u"FDT", u"x-schema:DTMParameterSchema.xml");
  root.SetAttribute(u"xmlns:fdt", u"x-schema:FDTDataTypesSchema.xml");
  root.SetAttribute(u"fdt:storageState", parameters.is_stored ? u"persistent" : u"transient");
  root.SetAttribute(u"fdt:dataSetState", DataSetStateToString(parameters.data_set_state));
  // A frame of FDT 1.2 gets no such attribute. The root must exist by now, because
  // SetModifiedInDevice writes to it.
  if (parameters.version >= FdtVersion::k1_2_1) SetModifiedInDevice(parameters.is_modified_in_device);
  root.Append(parameters.device_type.GetNode());
  auto device = root.AddElement(u"DtmDevice");
  device.SetAttribute(u"fdt:tag", parameters.tag);
  if (parameters.channels) AddChannels(device, *parameters.channels);
  // A clone goes in, so the caller's bus information keeps its own node.
  device.Append(parameters.bus_information.GetClonedNode());
} catch (...) {
  Rethrow(HERE);
}

// The text is not checked against the schemas, so the methods that read must cope with parts that
// are absent.
CDTMParameterDocument::CDTMParameterDocument(std::u16string_view xml)
    : document_(GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes)) {}

std::optional<std::u16string> CDTMParameterDocument::GetTag() const {
  const auto device = document_.Select(u"//dtmPara:DtmDevice");
  const auto tag = device.Select(u"@fdt:tag");
  // The attribute with the prefix wins, and a plain tag counts only without it: tag="PUMP 8" alone
  // gives PUMP 8.
  return tag ? tag.Text() : device.Attribute(u"tag");
}

DataSetState CDTMParameterDocument::GetDataSetState() const {
  return StringToDataSetState(CXMLUtilities::GetNodeValue(document_, kDataSetState));
}

bool CDTMParameterDocument::IsModifiedInDevice() const {
  return CConversions::ToBool(CXMLUtilities::GetNodeValue(document_, u"//dtmPara:FDT/@fdt:modifiedInDevice"));
}

bool CDTMParameterDocument::HasExportedVariables() const {
  return static_cast<bool>(document_.Select(u"//dtmPara:DtmDevice/dtmPara:ExportedVariables"));
}

void CDTMParameterDocument::SetTag(std::u16string_view tag) {
  if (auto node = document_.Select(u"//dtmPara:DtmDevice/@fdt:tag")) node.SetText(tag);
}

void CDTMParameterDocument::SetDataSetState(DataSetState state) {
  if (auto node = document_.Select(kDataSetState)) node.SetText(DataSetStateToString(state));
}

void CDTMParameterDocument::SetModifiedInDevice(bool is_modified) {
  // Unlike SetTag and SetDataSetState, this creates the attribute when it is absent, and so needs
  // the namespace.
  document_.Root().SetAttribute(u"fdt:modifiedInDevice", CConversions::ToString(is_modified),
                                u"x-schema:FDTDataTypesSchema.xml");
}

void CDTMParameterDocument::SetBusInformation(const CBusInformation& information) {
  constexpr std::u16string_view kDevice = u"//dtmPara:DtmDevice";
  const auto device = document_.Select(kDevice);
  // Raised before anything changes, so the document stays as it was.
  if (!device) throw CBaseException(HERE, kErrorInvalidXPath, std::u16string(kDevice));
  // The old element goes first, or the device would have two. The new one follows
  // ChannelReferences, as in a document that the constructor builds.
  if (auto old = device.Select(u"dtmPara:BusInformation")) old.Remove();
  CXMLUtilities::InsertChildAfter(device, information.GetClonedNode(), {u"ChannelReferences"});
}

}  // namespace dtm
