#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// What the frame and the user interface show of the maker and the device: names, pictures and FDT documents, from the
// file that stands beside the library. Nothing raises: what the file lacks is logged, and the answer is empty. Without
// a file, all answers are empty. Use it from one thread at a time.
class CBrandingManager {
 public:
  // Relative paths in the file start at the library's folder.
  explicit CBrandingManager(std::filesystem::path library_folder) : library_folder_(std::move(library_folder)) {}

  // Tells whether there is branding data now.
  bool Initialize(std::u16string_view path);

  // The DTM's information document with all supported device types, for the caller to change.
  XmlDocument GetDTMInformation() const;
  // How a device of this type is recognised on a bus. Letter case does not count in the protocol's id.
  XmlNode GetDeviceIdentInformation(std::u16string_view device_type, std::u16string_view protocol) const;

  std::u16string GetCompanyLogoPath() const;
  std::u16string GetCompanyHomePageURL() const;
  std::u16string GetAboutFilePath() const;
  std::u16string GetDevicePicturePath(std::u16string_view device_type) const;
  // Without a name, that of the first device type that has one.
  std::u16string GetLargeDevicePicturePath(std::u16string_view device_type) const;
  std::u16string GetDeviceIconPath(std::u16string_view device_type) const;

 private:
  XmlNode FindDeviceType(std::u16string_view name) const;
  std::u16string ReadPath(const XmlNode& parent, std::u16string_view query) const;

  const std::filesystem::path library_folder_;
  XmlDocument data_;
};

}  // namespace dtm
