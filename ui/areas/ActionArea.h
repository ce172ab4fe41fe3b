#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>

#include "gui/Colours.h"
#include "ui/base/IUIController.h"

class QFont;
class QHBoxLayout;
class QLabel;
class QPushButton;
class QToolButton;
class QWidget;

namespace dtm {

// The strip of buttons below the views. The buttons stand at its right end, in the order in which they were added, and
// a small help button stands after them. At its left end there may be other buttons, after a logo or a caption; they
// show as far as there is room.
class CActionArea {
 public:
  static constexpr int kHeight = 46;

  CActionArea(QWidget* parent, IUIController& controller);
  ~CActionArea();

  QWidget* GetWidget() const { return widget_.get(); }

  enum class Side : std::uint8_t { kRight, kLeft };
  // Adds a button, or changes the text of the button with this id. With `fits_text`, a new button is as wide as its
  // text needs.
  void SetButton(std::uint32_t id, std::u16string_view text, Side side = Side::kRight, bool fits_text = false);
  void RemoveButton(std::uint32_t id);
  void EnableButton(std::uint32_t id, bool is_enabled);
  void EnableAllButtons(bool is_enabled);
  void ShowHelpButton(bool is_shown);
  // Shows what the user must know, between the buttons. An empty text removes the warning.
  void SetWarning(std::u16string_view text);
  // Logo and caption replace each other. A file without a picture changes nothing. The colour of the picture's first
  // pixel is its background, which does not show.
  void SetLogo(const std::filesystem::path& file);
  // The caption is as high as the area has room for, whatever the font's size.
  void SetCaption(std::u16string_view text, QFont font, Colour colour);

 private:
  class Strip;
  class Warning;

  void ShowWhatFits();
  QPushButton* FindButton(std::uint32_t id) const;

  IUIController& controller_;
  const std::unique_ptr<QWidget> widget_;
  QHBoxLayout* left_;
  QLabel* title_;  // logo or caption
  Warning* warning_;
  QToolButton* help_ = nullptr;
};

}  // namespace dtm
