#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/documents/FdtEnumerations.h"
#include "foundation/documents/VersionInformation.h"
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

  // Raises error 558 when the device type has no name.
  VersionInformation GetVersionInfo() const;
  void SetVersionInfo(const VersionInformation& version);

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
