#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/xml/XmlDocument.h"
#include "ui/base/Entries.h"
#include "ui/base/TextProvider.h"

class QWidget;

namespace dtm {

class CFdtControl;
class IControlView;
struct EndControl;
using ControlPointer = std::unique_ptr<CFdtControl, EndControl>;

// A button that the user pressed.
struct UIAction {
  std::uint32_t id = 0;
  std::u16string text = {};  // the tag of a view's button: the method that it runs
  bool is_checked = false;   // of a button that stays down
};

// The user interface around a view or an area. It passes on what the user does, and keeps errors from the caller.
class IUIController {
 public:
  virtual ~IUIController() = default;

  virtual CEntries& GetEntries() = 0;
  // Sends the entry, or refuses it: then the entry tells the reason.
  virtual void Send(Entry& entry) = 0;
  // The user wants the very value that he saw, which may have changed meanwhile.
  virtual void Confirm(const Entry& entry) = 0;
  virtual void DoAction(const UIAction& action) = 0;
  // Returns false when the user has to stay where he is.
  virtual bool ShowView(std::uint32_t view_id) = 0;
  // Makes a dialog that somebody has registered for views; its parent owns it. Returns null for an unknown number.
  virtual QWidget* MakeDialog(std::uint32_t number, QWidget* parent) = 0;
  // Makes a control of a kind that somebody has registered for views. Returns null for an element of another kind.
  virtual ControlPointer MakeControl(IControlView& view, const XmlNode& element) = 0;
  // Returns why a rule that somebody has registered forbids the value of a control; empty when none does. `control` is
  // the element of a layout or of ControlData that names the rule.
  virtual std::u16string Validate(const XmlNode& control, std::u16string_view value) const = 0;
  // Shows the help for the view on the screen.
  virtual void ShowHelp() = 0;

  // Whether this user may change values now.
  virtual bool IsEditingAllowed() const = 0;
  // Whether he may do so at all, if only when the device answers again.
  virtual bool MayEverEdit() const { return IsEditingAllowed(); }
  // Whether the user may end what was begun at the device.
  virtual bool CanEndWork() const { return IsEditingAllowed(); }
  virtual const CTextProvider& GetTexts() const = 0;
  // The gravest state of a view's values has changed.
  virtual void OnViewStateChanged() = 0;
};

}  // namespace dtm
