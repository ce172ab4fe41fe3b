#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "ui/base/UIController.h"

class QPushButton;
class QToolButton;
class QWidget;

namespace dtm {

// The strip of buttons below the views. They stand at its right end, in the order in which they came, and behind them a
// small one for help.
class CActionArea {
 public:
  static constexpr int kHeight = 46;

  CActionArea(QWidget* parent, IUIController& controller);
  ~CActionArea();

  QWidget* GetWidget() const { return widget_.get(); }

  // Adds a button, or gives the one with this id another text.
  void SetButton(std::uint32_t id, std::u16string_view text);
  void EnableButton(std::uint32_t id, bool is_enabled);
  void EnableAllButtons(bool is_enabled);
  void ShowHelpButton(bool is_shown);

 private:
  QPushButton* FindButton(std::uint32_t id) const;

  IUIController& controller_;
  const std::unique_ptr<QWidget> widget_;
  QToolButton* help_ = nullptr;
};

}  // namespace dtm
