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

// What a device type tells in attributes of its element.
namespace device_type {
constexpr std::u16string_view kDeviceTypeInformation = u"deviceTypeInformation";
constexpr std::u16string_view kDeviceTypeInformationPath = u"deviceTypeInformationPath";
constexpr std::u16string_view kSubDeviceType = u"subDeviceType";
constexpr std::u16string_view kDtmDevTypeID = u"dtmDevTypeID";
// Numbers.
constexpr std::u16string_view kDtmDevTypeIDVersion = u"dtmDevTypeIDVersion";
constexpr std::u16string_view kManufacturerId = u"manufacturerId";
constexpr std::u16string_view kDeviceTypeId = u"deviceTypeId";
}  // namespace device_type

// A kind of device as FDT describes it: an `fdt:DtmDeviceType` element. Copies share the element, and the document that
// it stands in; each has its own mark that tells whether it is modified. Without an element, what needs one raises
// error 528.
class CDeviceType {
 public:
  CDeviceType() = default;
  // The first one in a document of any kind, or the element alone. Counts as modified. Raises error 526 when there is
  // none.
  explicit CDeviceType(std::u16string_view xml);
  explicit CDeviceType(XmlNode element) : element_(std::move(element)), is_modified_(false) {}

  explicit operator bool() const { return static_cast<bool>(element_); }
  std::u16string WriteToXML() const { return Element().Xml(); }
  // A copy for another document.
  XmlNode GetNode() const { return Element().Clone(); }
  bool IsModified() const { return is_modified_; }
  void ResetModified() { is_modified_ = false; }

  // Whether both say the same, in whatever order.
  bool Equals(const CDeviceType& other) const { return CXMLUtilities::HaveSameAttributes(Element(), other.Element()); }

  // By the names above. What is missing is an empty text, and an error as a number.
  std::u16string GetAttribute(std::u16string_view name) const { return Element().Attribute(name).value_or(u""); }
  std::uint32_t GetNumber(std::u16string_view name) const;
  void SetAttribute(std::u16string_view name, std::u16string_view value);
  // The file's content describes the device type, and FDT 1.2.1 also knows where it is. One that can't be read is
  // logged and changes nothing.
  void SetDeviceTypeInformationFromFile(const std::filesystem::path& file, FdtVersion version);

  // Raises error 558 when the device type has no name.
  VersionInformation GetVersionInfo() const;
  void SetVersionInfo(const VersionInformation& version);
  // The date of the version as the user writes dates. Raises error 551 for another text.
  std::u16string GetLocalDate() const;

  // The path of a picture; empty when there is none for this state. An icon that stands alone and without a state is
  // for all.
  std::u16string GetDeviceIcon(std::optional<DeviceGraphicState> state = {}) const;
  std::u16string GetDeviceBitmap(DeviceGraphicState state) const;
  // In any language when `language_id` is 0, or no document tells its own.
  std::optional<DeviceDocument> GetDtmDocument(DocumentClassification classification, std::uint32_t language_id) const;
  std::u16string GetCurrentDataSetFormat() const;

  // Each new child stands where the schema has its kind, before those of its kind that are there already. There is one
  // icon without a state at most: a second one takes its place.
  void AddDeviceIcon(std::u16string_view path, std::optional<DeviceGraphicState> state = {});
  void AddDeviceBitmap(std::u16string_view path, DeviceGraphicState state);
  void AddDtmDocument(const DeviceDocument& document);
  void AddBusCategory(std::u16string_view protocol, std::u16string_view name,
                      std::initializer_list<RequiredSupported> uses);
  // The format of the data sets that are written now takes the place of the one before.
  void AddCurrentDataSetFormat(std::u16string_view id, std::u16string_view description);
  // Without a current format, it is logged and not added.
  void AddSupportedDataSetFormat(std::u16string_view id, FullPartial support, std::u16string_view description);

  // Letter case does not count. A protocol that is not marked at all counts as required.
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
