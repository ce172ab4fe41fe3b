#pragma once

#include <string>
#include <vector>

#include "ui/base/FdtControl.h"

class QFrame;
class QScrollArea;

namespace dtm {

// One page of the user interface: the controls that a layout names, in an area that scrolls.
class CApplicationView final : private IControlView {
 public:
  // Takes its element of the layout. A control that can't be made is left out, and logged when something is wrong with
  // it.
  CApplicationView(const XmlNode& element, QWidget* parent, IUIController& controller);
  CApplicationView(const CApplicationView&) = delete;
  CApplicationView& operator=(const CApplicationView&) = delete;

  std::uint32_t GetId() const override { return id_; }
  QScrollArea* GetWidget() const { return area_.get(); }
  const std::vector<ControlPointer>& GetControls() const { return controls_; }
  // The document in which the DTM is asked for the values of this view.
  std::u16string GetListOfControls() const;
  // Gives each control the first ControlData with its tag. What grows moves what follows.
  void Update(const XmlNode& document);
  // Nobody tells the values any more.
  void ShowAsOld();
  void RefreshEditState();
  // What the user has typed or picked so far counts as entered.
  void EndEntry();
  // He can't finish it, and will be told.
  void InterruptEntry();
  // The user has come to this widget of the window. Who goes on elsewhere has finished his entry.
  void OnFocusMoved(const QWidget* place);
  // The user has gone to another view.
  void OnLeft();
  // The gravest state of the controls.
  DisplayState GetState() const;
  // Whether a control has this state. A graver one elsewhere hides nothing.
  bool Has(DisplayState state) const;

 private:
  QWidget* GetArea() override;
  IUIController& GetController() const override { return controller_; }
  void OnStateChanged() override { controller_.OnViewStateChanged(); }

  void AddControl(const XmlNode& element, int label_width);
  void ArrangeControls();

  const std::uint32_t id_;
  IUIController& controller_;
  const LayoutKind layout_kind_;
  const std::unique_ptr<QScrollArea> area_;
  QFrame* divider_ = nullptr;  // between two columns
  std::vector<ControlPointer> controls_;
};

}  // namespace dtm
