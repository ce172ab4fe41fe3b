#pragma once

#include <string>
#include <vector>

#include "HART/SchemaVersion.h"
#include "dtm/documents/DeviceType.h"

namespace dtm {

// What the DTM tells a frame about itself and the device types that it serves.
class CDTMInformationDocument {
 public:
  // Takes the document from the branding data. Keys in braces become texts of the present language.
  explicit CDTMInformationDocument(XmlDocument information);

  // The returned device types share their elements with the document: changing a device type changes the document.
  std::vector<CDeviceType> GetDeviceTypes() const;
  bool HasDeviceType(std::u16string_view name) const;
  // Whether the document contains a device type with the same name and id.
  bool IsDeviceTypeSupported(const CDeviceType& type) const;
  void AddDeviceType(const CDeviceType& type);

  // The version of FDT that the DTM is made for. With a frame of FDT 1.2, release and build are left out.
  SchemaVersion GetFdtVersion(FdtVersion frame) const;
  void SetFdtVersion(const SchemaVersion& version, FdtVersion frame);
  void SetVersionInformation(const VersionInformation& version);
  // Adds the path of a protocol's schemas. The path that was added last stands first in the document.
  void AddSchemaPath(std::u16string_view protocol, std::u16string_view path);

  std::u16string GetXML() const { return document_.XmlWithDeclaration(); }

 private:
  XmlDocument document_;
};

}  // namespace dtm
