/*
 * Answers questions about a maker and its devices by running XPath queries on one XML document
 * held in memory. Initialize has to load that document once before the getters can find anything;
 * until then their results are empty. Queries about one device type start from the node that
 * FindDeviceType returns, and file paths pass through ReadPath, which joins them to the library's
 * folder.
 */
#include "DeviceModel/views/BrandingManager.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/StringUtilities.h"
#include "platform/System.h"

namespace dtm {

bool CBrandingManager::Initialize(std::u16string_view path) {
  try {
    const auto document = GetXMLLoader().LoadFromFile(library_folder_ / ToPath(path));
    // The data are replaced only once the file has loaded and its root element matches, so a
    // failed call keeps the earlier data.
    if (document.Select(u"/DTMBrandingData")) data_ = document;
  } catch (...) {
    LogCaught(HERE);
  }
  return static_cast<bool>(data_.Root());
}

XmlDocument CBrandingManager::GetDTMInformation() const {
  XmlDocument information;
  if (!data_.Root()) return information;
  try {
    // Clones keep the caller's changes out of the loaded data, so that each call starts from the
    // same content.
    information.Append(data_.Select(u"/DTMBrandingData/DTMInformationXML/FDT").Clone());
    auto types = information.Select(u"/FDT/DtmInfo/DtmDeviceTypes");
    if (!types) {
      types = information.Select(u"/FDT/DtmInfo").AddElement(u"DtmDeviceTypes", u"x-schema:DTMInformationSchema.xml");
    }
    for (const auto& type : data_.SelectAll(u"//SupportedDeviceTypes/DeviceType")) {
      types.Append(type.Select(u"DeviceTypeInfoXML/fdt:DtmDeviceType").Clone());
    }
  } catch (...) {
    LogCaught(HERE);
  }
  // After a failure this holds whatever was appended before it, perhaps nothing.
  return information;
}

XmlNode CBrandingManager::FindDeviceType(std::u16string_view name) const {
  // The name is handed over apart from the query text, so quotes in it, as in "Gas 'A'", cannot
  // end the expression. If several types share a name, the first one counts.
  const auto types = data_.SelectAllWith(u"/DTMBrandingData/SupportedDeviceTypes/DeviceType", u"name", name);
  return types.empty() ? XmlNode() : types.front();
}

XmlNode CBrandingManager::GetDeviceIdentInformation(std::u16string_view device_type,
                                                    std::u16string_view protocol) const {
  for (const auto& entry : FindDeviceType(device_type).SelectAll(u"DTMDeviceIdentInfoXML")) {
    const auto id = entry.Attribute(u"protocolId");
    // The first entry that matches wins; entries without a protocolId are passed over.
    if (id && CStringUtilities::EqualsIgnoreCase(*id, protocol)) return entry.Select(u"FDT");
  }
  return {};
}

std::u16string CBrandingManager::ReadPath(const XmlNode& parent, std::u16string_view query) const try {
  if (!data_.Root()) return {};
  // The checked read raises if the element is missing, and the handler turns that into a log entry
  // and an empty path. An absolute path in the file replaces the library's folder, as operator/ of
  // std::filesystem::path defines.
  return (library_folder_ / ToPath(CXMLUtilities::GetAttributeValueChecked(parent, query, u"path"))).u16string();
} catch (...) {
  LogCaught(HERE);
  return {};
}

std::u16string CBrandingManager::GetCompanyLogoPath() const { return ReadPath(data_, u"/DTMBrandingData/CompanyLogo"); }

std::u16string CBrandingManager::GetCompanyHomePageURL() const {
  return CXMLUtilities::GetAttributeValue(data_.Select(u"/DTMBrandingData/CompanyLogo"), u"homePage");
}

std::u16string CBrandingManager::GetAboutFilePath() const { return ReadPath(data_, u"/DTMBrandingData/AboutFile"); }

std::u16string CBrandingManager::GetDevicePicturePath(std::u16string_view device_type) const {
  return ReadPath(FindDeviceType(device_type), u"DevicePicture");
}

std::u16string CBrandingManager::GetLargeDevicePicturePath(std::u16string_view device_type) const {
  if (device_type.empty()) return ReadPath(data_, u"//LargeDevicePicture");
  return ReadPath(FindDeviceType(device_type), u"LargeDevicePicture");
}

std::u16string CBrandingManager::GetDeviceIconPath(std::u16string_view device_type) const {
  return ReadPath(FindDeviceType(device_type), u"DeviceIcon");
}

}  // namespace dtm
