#pragma once

#include <filesystem>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/documents/FdtEnumerations.h"
#include "foundation/documents/VersionInformation.h"
#include "foundation/documents/XMLUtilities.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// A document about a device: a file or an address to show, or a program to run.
struct DeviceDocument {
  enum class Kind { kFile, kUrl, kProgram };

  Kind kind;
  std::u16string path;
  std::u16string label;
  DocumentClassification classification;
  std::uint32_t language_id = 0;   // 0 for none
  std::u16string parameters = {};  // of a program
};

// The attributes of a device type's element.
namespace device_type {
constexpr std::u16string_view kDeviceTypeInformation = u"deviceTypeInformation";
constexpr std::u16string_view kDeviceTypeInformationPath = u"deviceTypeInformationPath";
constexpr std::u16string_view kSubDeviceType = u"subDeviceType";
constexpr std::u16string_view kDtmDevTypeID = u"dtmDevTypeID";
// The values of these attributes are numbers.
constexpr std::u16string_view kDtmDevTypeIDVersion = u"dtmDevTypeIDVersion";
constexpr std::u16string_view kManufacturerId = u"manufacturerId";
constexpr std::u16string_view kDeviceTypeId = u"deviceTypeId";
}  // namespace device_type

// A kind of device as FDT describes it: an `fdt:DtmDeviceType` element. Copies share the element and its document, but
// each copy has its own mark for modifications. An operation that needs the element raises kErrorNotInitialized when
// there is none.
class CDeviceType {
 public:
  CDeviceType() = default;
  // Takes the first device type in a document of any kind; the element alone will do as well. The device type counts as
  // modified. Raises kErrorInvalidXml when the text has no device type.
  explicit CDeviceType(std::u16string_view xml);
  explicit CDeviceType(XmlNode element) : element_(std::move(element)), is_modified_(false) {}

  explicit operator bool() const { return static_cast<bool>(element_); }
  std::u16string WriteToXML() const { return Element().Xml(); }
  // A copy of the element, for another document.
  XmlNode GetNode() const { return Element().Clone(); }
  bool IsModified() const { return is_modified_; }
  void ResetModified() { is_modified_ = false; }

  // Whether the attributes of both elements and their children are the same. Their order does not count.
  bool Equals(const CDeviceType& other) const { return CXMLUtilities::HaveSameAttributes(Element(), other.Element()); }

  // `name` is a constant of the namespace device_type. For a missing attribute, GetAttribute returns an empty text and
  // GetNumber raises an error.
  std::u16string GetAttribute(std::u16string_view name) const { return Element().Attribute(name).value_or(u""); }
  std::uint32_t GetNumber(std::u16string_view name) const;
  void SetAttribute(std::u16string_view name, std::u16string_view value);
  // Takes the content of the file as the description of the device type and, except for FDT 1.2, also the path of the
  // file. An unreadable file is logged and changes nothing.
  void SetDeviceTypeInformationFromFile(const std::filesystem::path& file, FdtVersion version);

  // Raises kErrorInvalidXPath when the device type has no name.
  VersionInformation GetVersionInfo() const;
  void SetVersionInfo(const VersionInformation& version);
  // The date of the version in the user's own date format. Raises kErrorInvalidArgument when the version has no valid
  // date.
  std::u16string GetLocalDate() const;

  // The path of a picture; empty when there is no picture for this state. A single icon without a state serves for all
  // states.
  std::u16string GetDeviceIcon(std::optional<DeviceGraphicState> state = {}) const;
  std::u16string GetDeviceBitmap(DeviceGraphicState state) const;
  // The first document of this class in the language. The language does not count when `language_id` is 0, or when no
  // document tells its language.
  std::optional<DeviceDocument> GetDtmDocument(DocumentClassification classification, std::uint32_t language_id) const;
  std::u16string GetCurrentDataSetFormat() const;

  // Each Add operation inserts a child element where the schema wants it, before existing children of the same kind.
  // There is at most one icon without a state: a second one replaces the first.
  void AddDeviceIcon(std::u16string_view path, std::optional<DeviceGraphicState> state = {});
  void AddDeviceBitmap(std::u16string_view path, DeviceGraphicState state);
  void AddDtmDocument(const DeviceDocument& document);
  void AddBusCategory(std::u16string_view protocol, std::u16string_view name,
                      std::initializer_list<RequiredSupported> uses);
  // Sets the format of the data sets that the DTM writes now. Replaces the earlier format.
  void AddCurrentDataSetFormat(std::u16string_view id, std::u16string_view description);
  // Logs an error and adds nothing when no current format is set.
  void AddSupportedDataSetFormat(std::u16string_view id, FullPartial support, std::u16string_view description);

  // Letter case does not count. A protocol without a mark for its use counts as required.
  bool HasProtocol(std::u16string_view protocol) const;
  bool RequiresProtocol(std::u16string_view protocol) const;

 private:
  XmlNode Element() const;
  XmlNode Insert(std::u16string_view kind);
  XmlNode FindOrInsert(std::u16string_view kind);

  XmlNode element_;
  bool is_modified_ = true;
};

}  // namespace dtm
