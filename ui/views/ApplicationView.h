#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/base/FdtControl.h"

class QFrame;
class QScrollArea;

namespace dtm {

// One page of the user interface: the controls that a layout names, in an area that scrolls.
class CApplicationView final : private IControlView {
 public:
  // Makes the view from its element of the layout. A control that can't be made is left out; an error in its element is
  // logged.
  CApplicationView(const XmlNode& element, QWidget* parent, IUIController& controller);
  CApplicationView(const CApplicationView&) = delete;
  CApplicationView& operator=(const CApplicationView&) = delete;

  std::uint32_t GetId() const override { return id_; }
  QScrollArea* GetWidget() const { return area_.get(); }
  const std::vector<ControlPointer>& GetControls() const { return controls_; }
  // The document that asks the DTM for the values of this view.
  std::u16string GetListOfControls() const;
  // Gives each control the first ControlData with its tag. A control that grows moves those that follow it.
  void Update(const XmlNode& document);
  // `place` runs whenever the controls have got their places, as in a window that is resized. It may move them, and
  // enlarge the size over which the view scrolls.
  void PlaceWith(std::function<void(LayoutExtent& extent)> place);
  // To be called when nobody updates the values any more: none may pass for the present value.
  void ShowAsOld();
  void RefreshEditState();
  // What the user has typed or picked so far counts as entered.
  void EndEntry();
  // The user can't finish his entry, and will be told.
  void InterruptEntry();
  // The user has come to this widget of the window. What he entered in another control of the view is finished.
  void OnFocusMoved(const QWidget* place);
  // The user has gone to another view.
  void OnLeft();
  // The gravest state of the controls.
  DisplayState GetState() const;
  // Whether any control has this state, even when another control has a graver state.
  bool Has(DisplayState state) const;

 private:
  QWidget* GetArea() override;
  IUIController& GetController() const override { return controller_; }
  void OnStateChanged() override { controller_.OnViewStateChanged(); }

  class Area;

  void AddControl(const XmlNode& element, int label_width);
  void ArrangeControls();

  const std::uint32_t id_;
  IUIController& controller_;
  const LayoutKind layout_kind_;
  const std::unique_ptr<QScrollArea> area_;
  std::function<void(LayoutExtent& extent)> place_;
  QFrame* divider_ = nullptr;  // between two columns
  std::vector<ControlPointer> controls_;
};

}  // namespace dtm
