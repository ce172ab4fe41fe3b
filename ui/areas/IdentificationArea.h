#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

class QLabel;
class QWidget;

namespace dtm {

// The band at the top: picture and names of the device, and the maker's logo, which leads to the maker's page.
class CIdentificationArea {
 public:
  static constexpr int kHeight = 70;

  explicit CIdentificationArea(QWidget* parent);
  ~CIdentificationArea();

  QWidget* GetWidget() const { return widget_.get(); }

  void SetDeviceName(std::u16string_view text);
  void SetDescription(std::u16string_view text);
  void SetManufacturer(std::u16string_view text);
  // A file that holds no picture leaves the place empty.
  void SetDevicePicture(const std::filesystem::path& file);
  void SetLogo(const std::filesystem::path& file);
  // A click on the logo opens the address, as long as links are enabled.
  void SetHomePage(std::u16string_view address);
  void EnableLinks(bool are_enabled);

 private:
  const std::unique_ptr<QWidget> widget_;
  QLabel* picture_;
  QLabel* name_;
  QLabel* description_;
  QLabel* manufacturer_;
  class Link;
  Link* logo_;
};

}  // namespace dtm
