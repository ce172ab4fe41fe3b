/*
 * Reads and edits the one XML document in which the DTM describes itself. The constructor prepares
 * it for the XPath queries by which the other methods find their elements. They work directly on
 * that document and keep no copies, so a change shows in the next query and in GetXML.
 */
#include "dtm/documents/DTMInformationDocument.h"

#include <algorithm>
#include <span>
#include <utility>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

constexpr std::pair<std::u16string_view, std::int32_t SchemaVersion::*> kNumbers[] = {
    {u"major", &SchemaVersion::major},
    {u"minor", &SchemaVersion::minor},
    {u"release", &SchemaVersion::release},
    {u"build", &SchemaVersion::build},
};

auto GetNumbers(FdtVersion frame) { return std::span(kNumbers).first(frame == FdtVersion::k1_2 ? 2 : 4); }

}  // namespace

CDTMInformationDocument::CDTMInformationDocument(XmlDocument information) : document_(std::move(information)) {
  document_.SetSelectionNamespaces(kFdtPrefixes);
  // Done once, here: the texts do not follow a later change of language.
  TranslateAttributeValues(document_);
}

std::vector<CDeviceType> CDTMInformationDocument::GetDeviceTypes() const {
  std::vector<CDeviceType> types;
  for (const auto& element : document_.SelectAll(u"//DtmDeviceTypes/fdt:DtmDeviceType")) types.emplace_back(element);
  return types;
}

bool CDTMInformationDocument::HasDeviceType(std::u16string_view name) const {
  return std::ranges::any_of(GetDeviceTypes(), [&](const auto& type) { return type.GetVersionInfo().name == name; });
}

bool CDTMInformationDocument::IsDeviceTypeSupported(const CDeviceType& type) const {
  const auto name = type.GetVersionInfo().name;
  const auto id = type.GetAttribute(device_type::kDtmDevTypeID);
  // Name and id must match in the same entry. A type with a known name but another id is not
  // supported, although HasDeviceType finds its name.
  return std::ranges::any_of(GetDeviceTypes(), [&](const auto& known) {
    return known.GetVersionInfo().name == name && known.GetAttribute(device_type::kDtmDevTypeID) == id;
  });
}

void CDTMInformationDocument::AddDeviceType(const CDeviceType& type) {
  document_.Select(u"//DtmDeviceTypes").Append(type.GetNode());
}

SchemaVersion CDTMInformationDocument::GetFdtVersion(FdtVersion frame) const {
  SchemaVersion version;
  const auto element = document_.Select(u"//FDTVersion");
  for (const auto& [name, number] : GetNumbers(frame)) {
    // A missing attribute is converted like an empty text. Numbers that GetNumbers leaves out keep
    // their initial value.
    version.*number = CConversions::ToLong(element.Attribute(name).value_or(u""), 10);
  }
  return version;
}

void CDTMInformationDocument::SetFdtVersion(const SchemaVersion& version, FdtVersion frame) {
  auto element = document_.Select(u"//FDTVersion");
  for (const auto& [name, number] : GetNumbers(frame)) {
    element.SetAttribute(name, CConversions::ToString(version.*number));
  }
}

void CDTMInformationDocument::SetVersionInformation(const VersionInformation& version) {
  version.WriteTo(document_.Select(u"//DtmInfo/fdt:VersionInformation"));
}

void CDTMInformationDocument::AddSchemaPath(std::u16string_view protocol, std::u16string_view path) {
  constexpr std::u16string_view kDataTypes = u"x-schema:FDTDataTypesSchema.xml";
  const auto information = document_.Select(u"//DtmInfo");
  // New elements take the namespace of DtmInfo. Without it, they would be different elements to a
  // reader that heeds namespaces.
  const auto create = [&](auto name) { return information.CreateElement(name, information.NamespaceUri()); };
  auto paths = information.Select(u"DtmSchemaPaths");
  if (!paths) {
    // The first path creates the list. The names given are the siblings after which it belongs.
    paths =
        CXMLUtilities::InsertChildAfter(information, create(u"DtmSchemaPaths"), {u"FDTVersion", u"VersionInformation"});
  }
  // Inserting before the first child turns the order round: adding A and then B gives B, A. A new
  // list has no first child yet.
  auto added = paths.InsertBefore(create(u"DtmSchemaPath"), paths.FirstChild());
  added.SetAttribute(u"fdt:busCategory", protocol, kDataTypes);
  added.SetAttribute(u"fdt:path", path, kDataTypes);
}

}  // namespace dtm
