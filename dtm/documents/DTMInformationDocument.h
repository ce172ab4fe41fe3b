#pragma once

#include <string>
#include <vector>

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
  std::u16string GetXML() const { return document_.XmlWithDeclaration(); }

 private:
  XmlDocument document_;
};

}  // namespace dtm
