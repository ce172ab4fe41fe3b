#pragma once

#include <optional>

#include "ui/base/Entries.h"
#include "ui/base/FdtControl.h"
#include "ui/base/Validator.h"

class QLabel;

namespace dtm {

class CFieldNote;

// Stands in a field that has no value to show.
constexpr char16_t kNoValue[] = u"- - -";

// A control that shows a value: label, icon of its state, field and unit stand in one line. A kind of control makes the
// field, shows the value in it, and tells what the user sets:
//
//   // A button that shows a count and clears it.
//   CCounter::CCounter(IControlView& view, ControlSettings settings) : CValueControl(view, std::move(settings)) {
//     button_ = new QPushButton;
//     QObject::connect(button_, &QPushButton::clicked, [this] { SetValue(u"0", u"0"); });
//     SetField(button_);
//   }
//   void CCounter::ShowValue(const XmlNode& data) { button_->setText(ToQt(data.Attribute(u"value").value_or(u""))); }
//   void CCounter::SetEditable(bool is_editable) { button_->setEnabled(is_editable); }
class CValueControl : public CFdtControl {
 public:
  void Update(const XmlNode& data) final;
  void ShowAsOld() final;
  void RefreshEditState() final;
  void EndEntry() final;
  void InterruptEntry() final;
  void OnViewLeft() final;
  DisplayState GetState() const final { return state_; }

 protected:
  CValueControl(IControlView& view, ControlSettings settings);
  ~CValueControl() override;

  // Takes the field over and puts it behind the label, in this size if the layout has no other one.
  void SetField(QWidget* field, int width = 150, int height = 24, int unit_width = 40);
  // Makes the widget as large as label, field and unit need.
  void FitSize();

  // Takes what a ControlData element tells, whose attribute `value` may be missing. It may be an old one, or one that
  // the device never told: see IsPresent. What an entry may hide waits for ShowTold.
  virtual void ShowValue(const XmlNode& data) = 0;
  virtual void SetEditable(bool) {}
  // Why what stands in the field is no valid value; empty when it is one.
  virtual std::u16string FindError() const { return {}; }
  // Why the `Validator` of the layout, or of the last update, forbids it.
  std::u16string Validate(std::u16string_view value) const;

  // A field in which an entry can stand, until it is sent, has these as well.
  // Shows what the device model has.
  virtual void ShowTold() {}
  virtual std::u16string GetContent() const { return {}; }
  // The same as the user reads it.
  virtual std::u16string GetTyped() const { return {}; }
  // Whether he has a list before him, in which nothing may change.
  virtual bool HasOpenList() const { return false; }
  // Passes the entry on, also one that is what stood there before or was refused: the user confirms it.
  virtual void Send() {}

  // Call this when the user begins with something that takes a while: at the first key, or when a button goes down.
  void BeginEntry(std::u16string replaced = {});
  // Call this when he has changed what stands in the field. A refusal was for the earlier entry.
  void OnTyped();
  // Whether an entry stands in the field.
  bool IsEdited() const;
  // Whether he sees something else there than when he began.
  bool IsChanged() const;
  // Ends the entry, and puts what the device model has in its place.
  void PutBack();
  // Shows what the device model has, with the reason why an entry did not stand.
  void ShowToldAgain();
  // Passes on what the user set; false when it is refused. The reason of a refusal shows at the control until he goes
  // on there or has seen it and leaves the view, also when the old value is back: it names what he `typed`.
  bool SetValue(std::u16string value, std::u16string typed);
  // Call this when the answer of FindError may be another one.
  void RefreshState();
  bool IsEditable() const { return is_editable_; }
  // The user types into a locked field, which tells him so and shows its value again. If he types 34 and it opens in
  // between, he does not mean 4: it stays locked until he pauses.
  void OnTypedInVain();
  // He was in another window: that was no pause.
  void OnUserBack();
  // Whether the device tells the value, or is still to take what the user set.
  bool IsPresent() const { return is_available_ || is_modified_; }
  // Whether there is at least an old one, which may show with SetFieldLook until the device is read again. What is read
  // all the time has none: it may have changed by now.
  bool IsKnown() const { return IsPresent() || (was_available_ && !is_refreshing_); }
  // Shows at a field what the user may expect of it.
  void SetFieldLook(QWidget* field) const;

 private:
  class FieldEvents;

  void WaitForPause();
  std::shared_ptr<Entry> FindEntry() const;
  void ForgetEntry();
  // The entry comes to nothing, and the user learns the reason, the key of a text.
  void Lose(Entry& entry, std::u16string_view reason) const;
  // As he wishes. False when there is nothing to give up.
  bool GiveUp();
  // Whether no new value may take the place of the entry: he still types it, or is there to mend what is none.
  bool IsEntering() const;
  void RefreshEntry(bool is_modified, bool shows_reason);

  struct Shown {
    DisplayState state;
    std::u16string tooltip;
  };
  Shown Judge() const;
  void ShowReason(const Shown& shown);

  XmlNode data_;  // of the last update
  CValidator validator_;
  QWidget* field_ = nullptr;
  QLabel* const label_;
  QLabel* const icon_;
  QLabel* const unit_;
  std::unique_ptr<CFieldNote> note_;  // why what was entered does not stand, or the device model's remark
  DisplayState state_ = DisplayState::kNormal;
  bool is_enabled_ = true;
  bool is_editable_ = false;
  bool is_typed_too_early_ = false;
  bool is_available_ = true;
  bool was_available_ = false;
  bool is_modified_ = false;
  bool is_refreshing_ = false;
  std::optional<std::u16string> error_;  // the device model's reason why the value may not stand
};

}  // namespace dtm
