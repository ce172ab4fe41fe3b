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

  // Takes ownership of the field and puts it behind the label, in this size unless the layout has another.
  void SetField(QWidget* field, int width = 150, int height = 24, int unit_width = 40);
  // Makes the widget as large as label, field and unit need.
  void FitSize();

  // Takes what a ControlData element tells. Its attribute `value` may be missing, or may be an old value, or one that
  // the device never told: see IsPresent. What would replace an entry in the field waits for ShowTold.
  virtual void ShowValue(const XmlNode& data) = 0;
  virtual void SetEditable(bool) {}
  // Returns why the content of the field is no valid value; empty when it is valid.
  virtual std::u16string FindError() const { return {}; }
  // Returns why the `Validator` of the layout, or of the last update, forbids the value; empty when it does not.
  std::u16string Validate(std::u16string_view value) const;

  // Shows what the device model has. This operation and the next five are for fields in which an entry can stand.
  virtual void ShowTold() {}
  virtual std::u16string GetContent() const { return {}; }
  // Returns the content as it is sent.
  virtual std::u16string GetValue() const { return GetContent(); }
  // Returns the content as the user reads it.
  virtual std::u16string GetTyped() const { return {}; }
  // Whether the user has a list open, in which nothing may change.
  virtual bool HasOpenList() const { return false; }
  // Passes the entry on, also when it is the earlier value or was refused before: the user confirms it.
  virtual void Send() {}

  // To be called when the user begins with something that takes a while: at the first key, or when a button goes down.
  // `replaced` is what stood in the field.
  void BeginEntry(std::u16string replaced = {});
  // To be called when the user has changed what stands in the field. A refusal was for the earlier entry.
  void OnTyped();
  // Whether an entry stands in the field.
  bool IsEdited() const;
  // Whether the field shows something else than when the user began.
  bool IsChanged() const;
  // Ends the entry, and shows what the device model has instead.
  void PutBack();
  // Ends an entry of the very value that the user saw. He will be told when the device has another one by now.
  void Confirm();
  // Shows what the device model has, with the reason why an entry did not stand.
  void ShowToldAgain();
  // Passes on what the user set, and returns false when it is refused. The reason of a refusal names what he `typed`,
  // as it shows at the control also when the old value is back there: until he goes on in the control, or has seen the
  // reason and leaves the view.
  bool SetValue(std::u16string value, std::u16string typed);
  // To be called when FindError may return something else.
  void RefreshState();
  bool IsEditable() const { return is_editable_; }
  // The user types into a locked field, which tells him so and shows its value again. If he types 34 and the field
  // opens in between, he does not mean 4: the field stays locked until he pauses.
  void OnTypedInVain();
  // The user has picked something in a locked field. The reason why nothing comes of it stays there until he goes on.
  void OnPickedInVain();
  // The user comes back from another window: that was no pause.
  void OnUserBack();
  // Whether the device tells the value, or is still to take what the user set.
  bool IsPresent() const { return is_available_ || is_modified_; }
  // Whether there is at least an old value, which may show with SetFieldLook until the device is read again. A reading
  // has no old one: it may have changed by now.
  bool IsKnown() const { return IsPresent() || (was_available_ && !is_reading_); }
  // Whether field and unit show whole, and not only a part of them at the edge of the view. Of 75.00 % LEL, the edge
  // may leave 7 or 75.00 %. The view paints its fields again when that may have changed.
  bool ShowsWhole() const;
  // Gives the field the look that tells what the user may expect of it.
  void SetFieldLook(QWidget* field) const;

 private:
  class FieldEvents;

  // Whether the field is locked only until its value is read.
  bool OpensSoon() const;
  // The key of the reason why the field takes nothing.
  std::u16string_view GetLockReason() const;
  void WaitForPause();
  std::shared_ptr<Entry> FindEntry() const;
  void ForgetEntry();
  // Gives up an entry without the user's wish. He learns the reason, whose text has this key.
  void Lose(Entry& entry, std::u16string_view reason) const;
  // Whether there is an entry, or the reason of its refusal, that the user can give up.
  bool CanGiveUp() const;
  // Whether no new value may replace the entry: the user still types it, or is there to correct an invalid one.
  bool IsEntering() const;
  void RefreshEntry(bool is_modified, bool shows_reason);

  struct Shown {
    DisplayState state;
    std::u16string tooltip;
  };
  Shown Judge() const;
  void ShowReason(const Shown& shown);

  XmlNode data_;           // the last update
  std::u16string device_;  // that told the last value, which shows until another one comes
  CValidator validator_;
  QWidget* field_ = nullptr;
  QLabel* const label_;
  QLabel* const icon_;
  QLabel* const unit_;
  std::unique_ptr<CFieldNote> note_;  // why an entry does not stand, or the device model's remark
  DisplayState state_ = DisplayState::kNormal;
  bool is_enabled_ = true;
  bool is_editable_ = false;
  bool is_typed_too_early_ = false;
  bool is_available_ = true;
  bool was_available_ = false;
  bool is_modified_ = false;
  bool is_refreshing_ = false;
  bool is_reading_ = false;
  std::optional<std::u16string> error_;  // the device model's reason why the value may not stand
};

}  // namespace dtm
