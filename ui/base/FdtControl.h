#pragma once

#include <cstdint>
#include <memory>

#include "foundation/ControlContract.h"
#include "gui/Icons.h"
#include "platform/xml/XmlDocument.h"
#include "ui/base/ControlSettings.h"
#include "ui/base/IUIController.h"

class QWidget;

namespace dtm {

// Returns the icon for the state of a value.
Icon GetStateIcon(DisplayState state);

// The view that a control stands in.
class IControlView {
 public:
  virtual std::uint32_t GetId() const = 0;
  virtual QWidget* GetArea() = 0;
  virtual IUIController& GetController() const = 0;
  // The state of a control has changed.
  virtual void OnStateChanged() = 0;

 protected:
  ~IControlView() = default;
};

// One control of a view. A kind of control derives from this class and fills the widget, or derives from CValueControl.
class CFdtControl {
 public:
  CFdtControl(IControlView& view, ControlSettings settings);
  CFdtControl(const CFdtControl&) = delete;
  CFdtControl& operator=(const CFdtControl&) = delete;
  virtual ~CFdtControl();

  const ControlSettings& GetSettings() const { return settings_; }
  QWidget* GetWidget() const { return widget_.get(); }

  // Shows what a ControlData element tells; what the element leaves out stays.
  virtual void Update(const XmlNode& data) = 0;
  // The user may have got or lost the permission to edit.
  virtual void RefreshEditState() {}
  // What the user has typed or picked so far counts as entered.
  virtual void EndEntry() {}
  // The user can't finish his entry, and will be told.
  virtual void InterruptEntry() {}
  // The user has gone to another view.
  virtual void OnViewLeft() {}
  // Nobody updates the value any more: what shows may not pass for the present value.
  virtual void ShowAsOld() {}
  // Takes the width that the control needs, or this width if the control can fill more.
  virtual void SetLayoutWidth(int) {}
  virtual DisplayState GetState() const { return DisplayState::kNormal; }

 protected:
  IUIController& GetController() const { return view_.GetController(); }

  IControlView& view_;
  const ControlSettings settings_;

 private:
  friend struct EndControl;
  std::unique_ptr<QWidget> widget_;
};

// The widget ends first: what happens to it then, such as the loss of the focus, still needs the control.
struct EndControl {
  void operator()(CFdtControl* control) const;
};

// "1" and "true" are yes, "0" and "false" no, and anything else is `otherwise`.
bool ReadFlag(const XmlNode& data, std::u16string_view name, bool otherwise);
// Whether the user may change or press something. False when the element tells that in a way that can't be read.
bool ReadEnabled(const XmlNode& data);
// The number in an attribute, such as the id of a view; 0 when there is none.
std::uint32_t ReadId(const XmlNode& element, std::u16string_view name);
// Returns the file of a picture that a layout names. A path without a root begins at this library.
std::u16string GetPicturePath(std::u16string_view path);

}  // namespace dtm
