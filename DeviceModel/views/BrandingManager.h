#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// What the frame and the user interface show of the maker and the device: names, pictures and FDT documents. All this
// comes from the branding file, which stands beside the library. No operation raises: data that the file lacks are
// logged, and the result is empty. Without a file, all results are empty. Use a manager from one thread at a time.
class CBrandingManager {
 public:
  // Relative paths in the file start at the library's folder.
  explicit CBrandingManager(std::filesystem::path library_folder) : library_folder_(std::move(library_folder)) {}

  // Reads the branding file. Returns whether there is branding data, which may be that of an earlier file.
  bool Initialize(std::u16string_view path);

  // The DTM's information document with all supported device types, for the caller to change.
  XmlDocument GetDTMInformation() const;
  // The document that tells how a device of this type is recognised on a bus. Letter case does not count in the
  // protocol's id.
  XmlNode GetDeviceIdentInformation(std::u16string_view device_type, std::u16string_view protocol) const;

  std::u16string GetCompanyLogoPath() const;
  std::u16string GetCompanyHomePageURL() const;
  std::u16string GetAboutFilePath() const;
  std::u16string GetDevicePicturePath(std::u16string_view device_type) const;
  // Without a `device_type`, the path for the first device type that has a large picture.
  std::u16string GetLargeDevicePicturePath(std::u16string_view device_type) const;
  std::u16string GetDeviceIconPath(std::u16string_view device_type) const;

 private:
  XmlNode FindDeviceType(std::u16string_view name) const;
  std::u16string ReadPath(const XmlNode& parent, std::u16string_view query) const;

  const std::filesystem::path library_folder_;
  XmlDocument data_;
};

}  // namespace dtm
