#pragma once

#include <vector>

#include "ui/base/Choice.h"
#include "ui/base/ValueControl.h"
#include "ui/controls/HeadingControls.h"

class QCheckBox;

namespace dtm {

// Shows the flags of a value below each other, each with its name.
class CFlagsControl : public CValueControl {
 protected:
  enum class Style { kBoxes, kLamps, kOneLamp };
  CFlagsControl(IControlView& view, ControlSettings settings, Style style);

  void ShowValue(const XmlNode& data) override;
  void ShowTold() override;
  void SetEditable(bool is_editable) override;
  std::u16string FindError() const override;

 private:
  void ShowFlags(std::vector<Flag> flags);
  int GetRowHeight() const;
  void AddRow();
  void ShowStates();
  bool IsOn(std::uint32_t mask) const;
  // What a click does is settled when the button goes down: the box may show something else when it comes up.
  void OnPressed(const Flag& flag);
  void OnClicked();

  const Style style_;
  QWidget* const column_;
  std::vector<Flag> flags_;
  std::vector<QCheckBox*> rows_;       // one for each flag
  std::optional<std::uint32_t> told_;  // what the device model has
  std::optional<std::uint32_t> value_;
  Flag pressed_;
  bool switches_on_ = false;
};

// Boxes that the user can check. Bits without a box stay as they are.
class CBitListControl : public CFlagsControl {
 public:
  CBitListControl(IControlView& view, ControlSettings settings);
};

// Lamps, lit in the colour of their status. The lamp for 0 tells that no flag is set.
class CLampsControl : public CFlagsControl {
 public:
  CLampsControl(IControlView& view, ControlSettings settings, Style style = Style::kLamps);
};

// Lamps below a heading that stands in place of the label.
class CHeadedLampsControl : public CLampsControl {
 public:
  CHeadedLampsControl(IControlView& view, ControlSettings settings);

  void SetLayoutWidth(int width) override;

 private:
  void ShowValue(const XmlNode& data) override;

  CHeading heading_;
};

// The lamp of a single flag, without a label. The flag is the `bitMask` of the layout, or else 0.
class CLampControl : public CLampsControl {
 public:
  CLampControl(IControlView& view, ControlSettings settings);
};

}  // namespace dtm
