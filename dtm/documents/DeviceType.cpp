#include "dtm/documents/DeviceType.h"

#include <algorithm>

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"

namespace dtm {

namespace {

constexpr std::u16string_view kDataTypes = u"x-schema:FDTDataTypesSchema.xml";

// The children of a device type in the order of the schema.
constexpr std::u16string_view kKinds[] = {u"VersionInformation", u"SupportedLanguages", u"BusCategories",
                                          u"DeviceIcon",         u"DtmDocuments",       u"DeviceBitmap",
                                          u"ClassificationIds",  u"DataSetFormats"};

XmlNode AddFirst(XmlNode parent, std::u16string_view name) {
  return parent.InsertBefore(parent.CreateElement(name, kDataTypes), parent.FirstChild());
}

// Letter case does not count.
bool IsAmong(const std::vector<XmlNode>& names, std::u16string_view name) {
  return std::ranges::any_of(
      names, [name](const XmlNode& known) { return CStringUtilities::EqualsIgnoreCase(known.Text(), name); });
}

}  // namespace

CDeviceType::CDeviceType(std::u16string_view xml) try {
  element_ = GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes).Select(u"//fdt:DtmDeviceType");
  if (!element_) throw CBaseException(HERE, kErrorInvalidXml, std::u16string(xml));
} catch (...) {
  Rethrow(HERE);
}

XmlNode CDeviceType::Element() const {
  if (!element_) throw CBaseException(HERE, kErrorNotInitialized);
  return element_;
}

XmlNode CDeviceType::Insert(std::u16string_view kind) {
  const std::span before(std::begin(kKinds), std::ranges::find(kKinds, kind));
  const auto child = Element().CreateElement(u"fdt:" + std::u16string(kind), kDataTypes);
  is_modified_ = true;
  return CXMLUtilities::InsertChildAfter(element_, child, before);
}

XmlNode CDeviceType::FindOrInsert(std::u16string_view kind) {
  const auto children = Element().Children();
  const auto found = std::ranges::find(children, kind, &XmlNode::LocalName);
  if (found == children.end()) return Insert(kind);
  is_modified_ = true;
  return *found;
}

VersionInformation CDeviceType::GetVersionInfo() const {
  const auto element = Element();
  return {.name = CXMLUtilities::GetNodeValueChecked(element, u"fdt:VersionInformation/@name"),
          .vendor = CXMLUtilities::GetNodeValue(element, u"fdt:VersionInformation/@vendor"),
          .version = CXMLUtilities::GetNodeValue(element, u"fdt:VersionInformation/@version"),
          .date = CXMLUtilities::GetNodeValue(element, u"fdt:VersionInformation/@date")};
}

void CDeviceType::SetVersionInfo(const VersionInformation& version) {
  version.WriteTo(FindOrInsert(u"VersionInformation"));
}

void CDeviceType::AddDeviceIcon(std::u16string_view path, std::optional<DeviceGraphicState> state) {
  auto icon = state ? XmlNode() : Element().Select(u"fdt:DeviceIcon[not(@deviceGraphicState)]");
  if (!icon) icon = Insert(u"DeviceIcon");
  if (state) icon.SetAttribute(u"deviceGraphicState", DeviceGraphicStateToString(*state));
  icon.SetAttribute(u"path", path);
  is_modified_ = true;
}

void CDeviceType::AddDeviceBitmap(std::u16string_view path, DeviceGraphicState state) {
  auto bitmap = Insert(u"DeviceBitmap");
  bitmap.SetAttribute(u"deviceGraphicState", DeviceGraphicStateToString(state));
  bitmap.SetAttribute(u"path", path);
}

void CDeviceType::AddDtmDocument(const DeviceDocument& document) {
  auto element = AddFirst(FindOrInsert(u"DtmDocuments"), u"fdt:DtmDocument");
  element.SetAttribute(u"label", document.label);
  element.SetAttribute(u"documentClassification", DocumentClassificationToString(document.classification));
  if (document.language_id != 0) {
    element.SetAttribute(u"documentLanguageId", CConversions::ToString(document.language_id));
  }
  switch (document.kind) {
    case DeviceDocument::Kind::kFile:
      element.AddElement(u"fdt:DocumentFile", kDataTypes).SetAttribute(u"file", document.path);
      break;
    case DeviceDocument::Kind::kUrl:
      element.AddElement(u"fdt:DocumentUrl", kDataTypes).SetAttribute(u"url", document.path);
      break;
    case DeviceDocument::Kind::kProgram:
      auto program = element.AddElement(u"fdt:DocumentExe", kDataTypes);
      program.SetAttribute(u"file", document.path);
      program.SetAttribute(u"parameters", document.parameters);
  }
}

void CDeviceType::AddBusCategory(std::u16string_view protocol, std::u16string_view name,
                                 std::initializer_list<RequiredSupported> uses) {
  auto category = AddFirst(FindOrInsert(u"BusCategories"), u"fdt:BusCategory");
  category.SetAttribute(u"busCategory", protocol);
  if (!name.empty()) category.SetAttribute(u"busCategoryName", name);
  for (const auto use : uses) {
    category.AddElement(u"fdt:CommunicationTypeEntry", kDataTypes)
        .SetAttribute(u"communicationType", RequiredSupportedToString(use));
  }
}

void CDeviceType::AddCurrentDataSetFormat(std::u16string_view id, std::u16string_view description) {
  const auto formats = FindOrInsert(u"DataSetFormats");
  auto current = formats.Select(u"fdt:Current");
  if (!current) current = AddFirst(formats, u"fdt:Current");
  current.SetAttribute(u"dataSetID", id);
  if (!description.empty() || current.Attribute(u"description")) current.SetAttribute(u"description", description);
}

void CDeviceType::AddSupportedDataSetFormat(std::u16string_view id, FullPartial support,
                                            std::u16string_view description) {
  auto formats = Element().Select(u"fdt:DataSetFormats");
  if (!formats) {
    GetLogger().Log(kLogError, {}, HERE, u"You should call CDeviceType::AddCurrentDataSetFormat first.");
    return;
  }
  auto format = formats.AddElement(u"fdt:Supported", kDataTypes);
  format.SetAttribute(u"dataSetID", id);
  format.SetAttribute(u"levelOfSupport", FullPartialToString(support));
  format.SetAttribute(u"description", description);
  is_modified_ = true;
}

bool CDeviceType::HasProtocol(std::u16string_view protocol) const {
  return IsAmong(Element().SelectAll(u".//fdt:BusCategory/@busCategory"), protocol);
}

bool CDeviceType::RequiresProtocol(std::u16string_view protocol) const {
  return IsAmong(Element().SelectAll(u".//fdt:BusCategory[not(fdt:CommunicationTypeEntry) or "
                                     u"fdt:CommunicationTypeEntry/@communicationType='required']/@busCategory"),
                 protocol);
}

}  // namespace dtm
