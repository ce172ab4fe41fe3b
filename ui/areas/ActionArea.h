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

// The strip of buttons below the views. They stand at its right end, in the order in which they came, and behind them a
// small one for help. At its left end there may be others, behind a logo or a caption, as far as there is room for
// them.
class CActionArea {
 public:
  static constexpr int kHeight = 46;

  CActionArea(QWidget* parent, IUIController& controller);
  ~CActionArea();

  QWidget* GetWidget() const { return widget_.get(); }

  enum class Side : std::uint8_t { kRight, kLeft };
  // Adds a button, or gives the one with this id another text. One that fits its text is wider than others where it
  // must be.
  void SetButton(std::uint32_t id, std::u16string_view text, Side side = Side::kRight, bool fits_text = false);
  void RemoveButton(std::uint32_t id);
  void EnableButton(std::uint32_t id, bool is_enabled);
  void EnableAllButtons(bool is_enabled);
  void ShowHelpButton(bool is_shown);
  // What the user must know as long as it stands there, between the buttons. An empty text ends it.
  void SetWarning(std::u16string_view text);
  // One takes the place of the other. A file that holds no picture changes nothing, and the colour of the picture's
  // first pixel is its ground, which does not show.
  void SetLogo(const std::filesystem::path& file);
  // As high as the area has room for, whatever the font's size.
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
