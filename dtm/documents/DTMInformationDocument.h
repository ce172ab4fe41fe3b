#pragma once

#include <string>
#include <vector>

#include "HART/SchemaVersion.h"
#include "dtm/documents/DeviceType.h"

namespace dtm {

// What the DTM tells a frame about itself and the device types that it serves.
class CDTMInformationDocument {
 public:
  // Takes the document from the branding data. Keys in braces become texts of the current language.
  explicit CDTMInformationDocument(XmlDocument information);

  // They stand in the document: what changes one changes the document.
  std::vector<CDeviceType> GetDeviceTypes() const;
  bool HasDeviceType(std::u16string_view name) const;
  // Whether one has the same name and id.
  bool IsDeviceTypeSupported(const CDeviceType& type) const;
  void AddDeviceType(const CDeviceType& type);

  // The version of FDT that the DTM is made for. A frame of FDT 1.2 knows no release and no build.
  SchemaVersion GetFdtVersion(FdtVersion frame) const;
  void SetFdtVersion(const SchemaVersion& version, FdtVersion frame);
  void SetVersionInformation(const VersionInformation& version);
  // Where the schemas of a protocol are. The last one comes first.
  void AddSchemaPath(std::u16string_view protocol, std::u16string_view path);

  std::u16string GetXML() const { return document_.XmlWithDeclaration(); }

 private:
  XmlDocument document_;
};

}  // namespace dtm
