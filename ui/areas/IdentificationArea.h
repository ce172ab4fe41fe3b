#pragma once

#include <filesystem>
#include <memory>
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

  QWidget* GetWidget() const;

  void SetDeviceName(std::u16string_view text);
  void SetDescription(std::u16string_view text);
  void SetManufacturer(std::u16string_view text);
  // A file that holds no picture leaves the place empty.
  void SetDevicePicture(const std::filesystem::path& file);
  void SetLogo(const std::filesystem::path& file);
  // The background stands behind everything else, and is as large as the band.
  void SetBackground(const std::filesystem::path& file);
  // A click on the logo opens the home page, a click on the device's picture opens the device's link, as long as links
  // are enabled.
  void SetHomePage(std::u16string_view address);
  void SetDeviceLink(std::u16string_view address);
  void EnableLinks(bool are_enabled);
  // Replaces an earlier view. The view stands before the logo, in its own width, as long as the texts have room beside
  // it.
  void SetView(std::unique_ptr<QWidget> view);
  void ShowView(bool is_shown);

 private:
  class Band;
  class Link;

  void PlaceView();

  const std::unique_ptr<Band> widget_;
  Link* picture_;
  QLabel* name_;
  QLabel* description_;
  QLabel* manufacturer_;
  Link* logo_;
  QWidget* view_ = nullptr;
  bool is_view_shown_ = true;
};

}  // namespace dtm
