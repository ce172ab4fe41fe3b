#pragma once

#include <string>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// What an `fdt:VersionInformation` element tells of a device type or a DTM.
struct VersionInformation {
  std::u16string name;
  std::u16string vendor;
  std::u16string version;
  std::u16string date;

  void WriteTo(XmlNode element) const {
    element.SetAttribute(u"name", name);
    element.SetAttribute(u"vendor", vendor);
    element.SetAttribute(u"version", version);
    element.SetAttribute(u"date", date);
  }
};

}  // namespace dtm
