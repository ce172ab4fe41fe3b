#include "dtm/documents/DTMParameterDocument.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

void AddChannelInformation(XmlNode reference, const ChannelDescription& channel) {
  constexpr std::pair<ChannelMode, std::u16string_view> kModes[] = {
      {kCommunicationChannel, u"communication"}, {kModuleSlot, u"moduleSlot"}, {kProcessValue, u"processValue"}};

  const auto protocols = GetXMLLoader().LoadFromString(channel.protocols, Validation::kSchemas, kFdtPrefixes);
  auto information = reference.AddElement(u"fdt:ChannelInformation");
  if (const auto known = protocols.SelectAll(u"//fdt:BusCategory"); !known.empty()) {
    auto categories = information.AddElement(u"fdt:BusCategories");
    for (const auto& category : known) {
      categories.AddElement(u"fdt:BusCategory")
          .SetAttribute(u"busCategory", CXMLUtilities::GetAttributeValue(category, u"busCategory"));
    }
  }
  auto modes = information.AddElement(u"fdt:ChannelModes");
  for (const auto& [mode, name] : kModes) {
    if (channel.modes & mode) modes.AddElement(u"fdt:ChannelMode").SetAttribute(u"channelMode", name);
  }
}

}  // namespace

CDTMParameterDocument::CDTMParameterDocument(const DtmParameters& parameters) try {
  document_.SetSelectionNamespaces(kFdtPrefixes);
  auto root = document_.AddElement(u"FDT", u"x-schema:DTMParameterSchema.xml");
  root.SetAttribute(u"xmlns:fdt", u"x-schema:FDTDataTypesSchema.xml");
  root.SetAttribute(u"fdt:storageState", parameters.is_stored ? u"persistent" : u"transient");
  root.SetAttribute(u"fdt:dataSetState", DataSetStateToString(parameters.data_set_state));
  if (parameters.version >= FdtVersion::k1_2_1) {
    root.SetAttribute(u"fdt:modifiedInDevice", CConversions::ToString(parameters.is_modified_in_device));
  }
  root.Append(parameters.device_type.GetNode());
  auto device = root.AddElement(u"DtmDevice");
  device.SetAttribute(u"fdt:tag", parameters.tag);

  if (!parameters.channels.empty()) {
    auto references = device.AddElement(u"fdt:ChannelReferences");
    for (const auto& channel : parameters.channels) {
      auto reference = references.AddElement(u"fdt:ChannelReference");
      reference.SetAttribute(u"idref", channel.id);
      if (!channel.protocols.empty()) AddChannelInformation(reference, channel);
    }
  }
  device.Append(parameters.bus_information.GetClonedNode());
} catch (...) {
  Rethrow(HERE);
}

CDTMParameterDocument::CDTMParameterDocument(std::u16string_view xml)
    : document_(GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes)) {}

std::u16string CDTMParameterDocument::GetTag() const {
  return CXMLUtilities::GetAttributeValue(document_.Select(u"//dtmPara:DtmDevice"), u"tag");
}

void CDTMParameterDocument::SetBusInformation(const CBusInformation& information) {
  constexpr std::u16string_view kDevice = u"//dtmPara:DtmDevice";
  const auto device = document_.Select(kDevice);
  if (!device) throw CBaseException(HERE, kErrorInvalidXPath, std::u16string(kDevice));
  if (auto old = device.Select(u"dtmPara:BusInformation")) old.Remove();
  CXMLUtilities::InsertChildAfter(device, information.GetClonedNode(), {u"ChannelReferences"});
}

}  // namespace dtm
