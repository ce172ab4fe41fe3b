/*
 * Reads and edits one fdt:DtmDeviceType element in place, through a node handle that copies of the
 * object share. Getters run queries on the element and leave the modification mark alone. Writers
 * either go through Insert or FindOrInsert, which keep the schema's order of children and set the
 * mark, or set the mark themselves. Pictures, documents and bus categories go in ahead of earlier
 * ones and the lookups take the first match, so the latest addition wins. AddCurrentDataSetFormat
 * has to come before AddSupportedDataSetFormat, which does not create the element it needs.
 */
#include "dtm/documents/DeviceType.h"

#include <algorithm>
#include <ctime>
#include <fstream>
#include <iomanip>
#include <iterator>
#include <locale>
#include <sstream>

#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// Elements made here must be in this namespace, or the fdt: queries of this class would not find
// them again.
constexpr std::u16string_view kDataTypes = u"x-schema:FDTDataTypesSchema.xml";

// The children of a device type in the order of the schema.
constexpr std::u16string_view kKinds[] = {u"VersionInformation", u"SupportedLanguages", u"BusCategories",
                                          u"DeviceIcon",         u"DtmDocuments",       u"DeviceBitmap",
                                          u"ClassificationIds",  u"DataSetFormats"};

// The element of each kind of document, and the attribute with its path, in the order of DeviceDocument::Kind.
constexpr std::pair<std::u16string_view, std::u16string_view> kDocuments[] = {
    {u"fdt:DocumentFile", u"file"}, {u"fdt:DocumentUrl", u"url"}, {u"fdt:DocumentExe", u"file"}};

// The path of the first picture for a state. An empty `state` asks for a picture without a state.
std::u16string FindPicture(const std::vector<XmlNode>& pictures, std::u16string_view state) {
  // A picture that lacks the attribute compares as an empty text, which is how an empty state
  // finds it.
  const auto found = std::ranges::find(pictures, state, [](const auto& picture) {
    return CXMLUtilities::GetAttributeValue(picture, u"deviceGraphicState");
  });
  return found == pictures.end() ? std::u16string() : CXMLUtilities::GetAttributeValue(*found, u"path");
}

// The machine may lack the language that its user has set.
std::locale GetUserLocale() try { return std::locale(""); } catch (const std::runtime_error&) {
  // In this locale %x gives month/day/year with two digits each.
  return std::locale::classic();
}

// Also works for a parent without children, such as a container that FindOrInsert has just made.
XmlNode AddFirst(XmlNode parent, std::u16string_view name) {
  return parent.InsertBefore(parent.CreateElement(name, kDataTypes), parent.FirstChild());
}

// Letter case does not count.
bool IsAmong(const std::vector<XmlNode>& names, std::u16string_view name) {
  return std::ranges::any_of(
      names, [name](const XmlNode& known) { return CStringUtilities::EqualsIgnoreCase(known.Text(), name); });
}

}  // namespace

// The search covers the whole document, so the device type may be nested at any depth. The mark
// keeps its default of true. Even if the handler reached its end, the language would throw the
// exception again, so no object without an element comes from here.
CDeviceType::CDeviceType(std::u16string_view xml) try {
  element_ = GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes).Select(u"//fdt:DtmDeviceType");
  if (!element_) throw CBaseException(HERE, kErrorInvalidXml, std::u16string(xml));
} catch (...) {
  Rethrow(HERE);
}

// Returns a handle to the shared node and not a copy, so what callers write through it changes the
// document.
XmlNode CDeviceType::Element() const {
  if (!element_) throw CBaseException(HERE, kErrorNotInitialized);
  return element_;
}

XmlNode CDeviceType::Insert(std::u16string_view kind) {
  // The kinds that must stand ahead of the new child. For DeviceIcon these are VersionInformation,
  // SupportedLanguages and BusCategories, so the icon lands after the last of them and before any
  // icon already there. A kind that is missing from kKinds would yield the whole list and go to
  // the end.
  const std::span before(std::begin(kKinds), std::ranges::find(kKinds, kind));
  const auto child = Element().CreateElement(u"fdt:" + std::u16string(kind), kDataTypes);
  is_modified_ = true;
  return CXMLUtilities::InsertChildAfter(element_, child, before);
}

// Compares local names, so the prefix that the document uses does not matter. An element that is
// found also sets the mark, because callers ask for it in order to write to it.
XmlNode CDeviceType::FindOrInsert(std::u16string_view kind) {
  const auto children = Element().Children();
  const auto found = std::ranges::find(children, kind, &XmlNode::LocalName);
  if (found == children.end()) return Insert(kind);
  is_modified_ = true;
  return *found;
}

// The name alone is mandatory and goes through the checked query.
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

// A missing attribute arrives as an empty text, which the conversion rejects with
// std::invalid_argument.
std::uint32_t CDeviceType::GetNumber(std::u16string_view name) const {
  return CConversions::ToULong(GetAttribute(name), 10);
}

// The mark is set even when the value is the same as before, but not when the write raises.
void CDeviceType::SetAttribute(std::u16string_view name, std::u16string_view value) {
  Element().SetAttribute(name, value);
  is_modified_ = true;
}

void CDeviceType::SetDeviceTypeInformationFromFile(const std::filesystem::path& file, FdtVersion version) try {
  std::ifstream source(file, std::ios::binary);
  // The function's own handler catches this, so callers see no exception. No attribute has been
  // touched yet.
  if (!source) throw CBaseException(HERE, kErrorMissingFile, file.u16string());
  const std::string text(std::istreambuf_iterator<char>(source), {});
  // An empty file leaves the earlier description in place, while its path is still recorded below.
  if (!text.empty()) SetAttribute(device_type::kDeviceTypeInformation, FromUtf8(text));
  if (version != FdtVersion::k1_2) SetAttribute(device_type::kDeviceTypeInformationPath, file.u16string());
} catch (...) {
  LogCaught(HERE);
}

std::u16string CDeviceType::GetLocalDate() const {
  const auto date = CXMLUtilities::GetNodeValue(Element(), u"fdt:VersionInformation/@date");
  // An absent date is no error and comes back empty; a text that cannot be parsed raises below.
  if (date.empty()) return date;
  std::tm day = {};
  std::istringstream source(ToUtf8(date));
  if (!(source >> std::get_time(&day, "%Y-%m-%d"))) throw CBaseException(HERE, kErrorInvalidArgument, date);
  std::ostringstream text;
  // %x takes its format from the locale of the stream, so this has to come before put_time.
  text.imbue(GetUserLocale());
  text << std::put_time(&day, "%x");
  return FromUtf8(text.str());
}

std::u16string CDeviceType::GetDeviceIcon(std::optional<DeviceGraphicState> state) const {
  const auto icons = Element().SelectAll(u".//fdt:DeviceIcon");
  const auto for_all = FindPicture(icons, u"");
  // With all.png as the only icon, a request for the oem state gets all.png. Once a second icon
  // exists, a state without its own icon gets an empty path.
  if (!state || (icons.size() == 1 && !for_all.empty())) return for_all;
  return FindPicture(icons, DeviceGraphicStateToString(*state));
}

std::u16string CDeviceType::GetDeviceBitmap(DeviceGraphicState state) const {
  return FindPicture(Element().SelectAll(u".//fdt:DeviceBitmap"), DeviceGraphicStateToString(state));
}

std::optional<DeviceDocument> CDeviceType::GetDtmDocument(DocumentClassification classification,
                                                          std::uint32_t language_id) const {
  using CXMLUtilities::GetAttributeValue;
  auto documents = Element().SelectAllWith(u".//fdt:DtmDocument", u"documentClassification",
                                           DocumentClassificationToString(classification));
  // This looks at documents of every classification. As soon as one of them tells its language, a
  // document without a language no longer matches a request for one.
  if (language_id != 0 && Element().Select(u".//fdt:DtmDocument[@documentLanguageId]")) {
    std::erase_if(documents, [language = CConversions::ToString(language_id)](const auto& document) {
      return GetAttributeValue(document, u"documentLanguageId") != language;
    });
  }
  if (documents.empty()) return {};
  // Only the first remaining document counts. When it has no file, address or program, the result
  // is empty even if later documents have one.
  for (std::size_t kind = 0; kind < std::size(kDocuments); ++kind) {
    const auto& [name, path] = kDocuments[kind];
    if (const auto place = documents.front().Select(name)) {
      // The language is the requested one: a request with 0 that finds a document marked 9 reports
      // 0.
      return DeviceDocument{static_cast<DeviceDocument::Kind>(kind),
                            GetAttributeValue(place, path),
                            GetAttributeValue(documents.front(), u"label"),
                            classification,
                            language_id,
                            GetAttributeValue(place, u"parameters")};
    }
  }
  return {};
}

std::u16string CDeviceType::GetCurrentDataSetFormat() const {
  return CXMLUtilities::GetNodeValue(Element(), u".//fdt:DataSetFormats/fdt:Current/@dataSetID");
}

void CDeviceType::AddDeviceIcon(std::u16string_view path, std::optional<DeviceGraphicState> state) {
  // A stateless icon is looked up and changed where it stands. An icon with a state is always
  // inserted, and FindPicture then meets it before an older one for the same state.
  auto icon = state ? XmlNode() : Element().Select(u"fdt:DeviceIcon[not(@deviceGraphicState)]");
  if (!icon) icon = Insert(u"DeviceIcon");
  if (state) icon.SetAttribute(u"deviceGraphicState", DeviceGraphicStateToString(*state));
  icon.SetAttribute(u"path", path);
  // Needed for the icon that was found, since that path does not pass through Insert.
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
  // Writing '0' would count as telling a language and make GetDtmDocument filter by it.
  if (document.language_id != 0) {
    element.SetAttribute(u"documentLanguageId", CConversions::ToString(document.language_id));
  }
  const auto& [name, path] = kDocuments[static_cast<std::size_t>(document.kind)];
  auto place = element.AddElement(name, kDataTypes);
  place.SetAttribute(path, document.path);
  if (document.kind == DeviceDocument::Kind::kProgram) place.SetAttribute(u"parameters", document.parameters);
}

// With no uses the category gets no entries, and RequiresProtocol then counts it as required. An
// existing category for the same protocol is not looked for, so a second call adds another.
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
  // An empty description must still overwrite an old one, or the new id would keep the text of the
  // former format: after ("2", "new"), a call with ("3", "") leaves '3' with ''. A new element
  // gets no attribute for an empty description.
  if (!description.empty() || current.Attribute(u"description")) current.SetAttribute(u"description", description);
}

void CDeviceType::AddSupportedDataSetFormat(std::u16string_view id, FullPartial support,
                                            std::u16string_view description) {
  auto formats = Element().Select(u"fdt:DataSetFormats");
  if (!formats) {
    GetLogger().Log(kLogError, {}, HERE, u"You should call CDeviceType::AddCurrentDataSetFormat first.");
    return;
  }
  // Supported formats are appended, so they follow fdt:Current and keep the order of the calls.
  auto format = formats.AddElement(u"fdt:Supported", kDataTypes);
  format.SetAttribute(u"dataSetID", id);
  format.SetAttribute(u"levelOfSupport", FullPartialToString(support));
  format.SetAttribute(u"description", description);
  is_modified_ = true;
}

bool CDeviceType::HasProtocol(std::u16string_view protocol) const {
  return IsAmong(Element().SelectAll(u".//fdt:BusCategory/@busCategory"), protocol);
}

// One required entry is enough: a category with both a supported and a required entry counts as
// required.
bool CDeviceType::RequiresProtocol(std::u16string_view protocol) const {
  return IsAmong(Element().SelectAll(u".//fdt:BusCategory[not(fdt:CommunicationTypeEntry) or "
                                     u"fdt:CommunicationTypeEntry/@communicationType='required']/@busCategory"),
                 protocol);
}

}  // namespace dtm
