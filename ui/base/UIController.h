#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "ui/base/TextProvider.h"

namespace dtm {

// What a user types is meant for what he saw when he began.
struct SeenValue {
  std::u16string device;  // see IUIController::GetDevice
  std::u16string unit;
};

// What the user set in a control.
struct ValueEdit {
  std::uint32_t view_id = 0;
  std::u16string tag;  // of the control: the id of its parameter
  std::u16string value;
  bool is_valid = true;                // the control's own verdict
  bool is_data_set_value = false;      // the control shows the stored data set, not the device
  std::optional<SeenValue> seen = {};  // for what takes a while to enter
};

// A button that the user pressed.
struct UIAction {
  std::uint32_t id = 0;
  std::u16string text = {};  // the tag of a view's button: the method that it runs
  bool is_checked = false;   // of a button that stays down
};

// The user interface around a view or an area. It passes on what the user does; whatever fails there ends there.
class IUIController {
 public:
  virtual ~IUIController() = default;

  // Gives the reason when the value is refused, else an empty text.
  virtual std::u16string SetValue(const ValueEdit& edit) = 0;
  // The user has seen that the last value of this control was refused.
  virtual void OnRefusalSeen(std::u16string_view tag) = 0;
  virtual void DoAction(const UIAction& action) = 0;
  virtual void ShowView(std::uint32_t view_id) = 0;
  // What the view on the screen is for.
  virtual void ShowHelp() = 0;

  // Tells the device whose values show from all others; empty when there is none.
  virtual std::u16string GetDevice() = 0;
  // Whether this user may change values now.
  virtual bool IsEditingAllowed() const = 0;
  virtual const CTextProvider& GetTexts() const = 0;
  // The gravest state of a view's values is another one.
  virtual void OnViewStateChanged() = 0;
};

}  // namespace dtm
