#pragma once

#include <optional>

#include "ui/base/FdtControl.h"

class QLabel;

namespace dtm {

// Stands in a field that has no value to show.
constexpr char16_t kNoValue[] = u"- - -";

// A control that shows a value: label, icon of its state, field and unit stand in one line. A kind of control makes the
// field, shows the value in it, and tells what the user sets:
//
//   // A button that shows a count and clears it.
//   CCounter::CCounter(IControlView& view, ControlSettings settings) : CValueControl(view, std::move(settings)) {
//     button_ = new QPushButton;
//     QObject::connect(button_, &QPushButton::clicked, [this] { SetValue(u"0"); });
//     SetField(button_);
//   }
//   void CCounter::ShowValue(const XmlNode& data) { button_->setText(ToQt(data.Attribute(u"value").value_or(u""))); }
//   void CCounter::SetEditable(bool is_editable) { button_->setEnabled(is_editable); }
class CValueControl : public CFdtControl {
 public:
  void Update(const XmlNode& data) final;
  void ShowAsOld() final;
  void RefreshEditState() final;
  void OnViewLeft() final;
  DisplayState GetState() const final { return state_; }

 protected:
  CValueControl(IControlView& view, ControlSettings settings);
  ~CValueControl() override;

  // Takes the field over and puts it behind the label, in this size if the layout has no other one.
  void SetField(QWidget* field, int width = 150, int height = 24, int unit_width = 40);
  // Makes the widget as large as label, field and unit need.
  void FitSize();

  // Shows the value of a ControlData element, whose attribute `value` may be missing. It may be an old one, or one
  // that the device never told: see IsPresent.
  virtual void ShowValue(const XmlNode& data) = 0;
  virtual void SetEditable(bool) {}
  // Why what stands in the field is no valid value; empty when it is one.
  virtual std::u16string FindError() const { return {}; }
  // Whether the field shows something else than what the device model has: an entry that EndEntry sends.
  virtual bool IsEdited() const { return false; }
  // Shows what the device model has in place of the entry.
  virtual void ShowTold() {}
  // Sends the entry, also one that is what stood there before or was refused: the user confirms it.
  virtual void Send() {}
  // Whether the entry stands as it was refused. It is not sent again when the user goes on.
  bool IsRefused() const { return is_refused_; }
  // Whether no new value may take the place of the entry: he still types it, or is there to mend what is none.
  bool IsEntering() const;

  // Call this when an entry begins that takes a while: at the first key, or when a button goes down.
  void BeginEntry();
  // Puts what the device model has in the place of the entry. False when there is none.
  bool GiveUp();
  // Passes on what the user set; false when it is refused. The reason of a refusal shows at the control until he goes
  // on there or has seen it and leaves the view, also when the old value is back: it names what he `typed`.
  bool SetValue(std::u16string value, std::u16string_view typed = {});
  // Call this when the answer of FindError or IsEdited may be another one.
  void RefreshState();
  // The same when the user goes on: a refusal was for the earlier entry.
  void OnTyped();
  bool IsEditable() const { return is_editable_; }
  // The user types into a locked field. If he types 34 and it opens in between, he does not mean 4: it stays locked
  // until he pauses.
  void WaitForPause();
  // Whether the device tells the value, or is still to take what the user set.
  bool IsPresent() const { return is_available_ || is_modified_; }
  // Whether there is at least an old one, which may show with SetFieldLook until the device is read again. What is read
  // all the time has none: it may have changed by now.
  bool IsKnown() const { return IsPresent() || (was_available_ && !is_refreshing_); }
  // Shows at a field what the user may expect of it.
  void SetFieldLook(QWidget* field) const;

 private:
  class FieldEvents;
  void OnRefusalSeen();

  struct Shown {
    DisplayState state;
    std::u16string tooltip;
  };
  Shown Judge() const;

  XmlNode data_;  // of the last update
  QWidget* field_ = nullptr;
  QLabel* const label_;
  QLabel* const icon_;
  QLabel* const unit_;
  DisplayState state_ = DisplayState::kNormal;
  bool is_enabled_ = true;
  bool is_editable_ = false;
  bool is_typed_too_early_ = false;
  bool is_available_ = true;
  bool was_available_ = false;
  bool is_modified_ = false;
  bool is_refreshing_ = false;
  std::optional<std::u16string> error_;  // the device model's reason why the value may not stand
  bool is_refused_ = false;
  std::u16string refusal_;  // of the last entry
  bool is_refusal_seen_ = false;
  std::optional<SeenValue> seen_;  // when the entry began
};

}  // namespace dtm
