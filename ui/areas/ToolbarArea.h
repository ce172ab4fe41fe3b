#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>

#include "gui/Icons.h"
#include "ui/base/IUIController.h"

class QIcon;
class QToolButton;
class QWidget;

namespace dtm {

// A row of small buttons with pictures. Their texts are tooltips.
class CToolbarArea {
 public:
  static constexpr int kHeight = 30;

  CToolbarArea(QWidget* parent, IUIController& controller);
  ~CToolbarArea();

  QWidget* GetWidget() const { return widget_.get(); }

  // Adds a button, or changes the button with this id.
  void SetButton(std::uint32_t id, Icon icon, std::u16string_view text);
  // The same with a picture from a file, in which black does not show. A file without a picture changes nothing.
  void SetButton(std::uint32_t id, const std::filesystem::path& picture, std::u16string_view text);
  // The same for a button that stays down.
  void SetSwitch(std::uint32_t id, Icon icon, std::u16string_view text, bool is_checked);
  void EnableButton(std::uint32_t id, bool is_enabled);
  void RemoveButton(std::uint32_t id);
  // Adds a line after the last button.
  void AddSeparator();

 private:
  QToolButton* FindButton(std::uint32_t id) const;
  QToolButton* MakeButton(std::uint32_t id, const QIcon& icon, std::u16string_view text);

  void Add(QWidget* widget);

  IUIController& controller_;
  const std::unique_ptr<QWidget> widget_;
};

}  // namespace dtm
