/*
 * Shows the bits of one unsigned number as a column of check boxes or lamps, and turns a click on
 * a box into a new number. A told value comes in through ShowValue, which adapts the rows if the
 * flags differ and keeps the number in told_; ShowTold then copies it to value_ and sets the state
 * of each row. A click takes two steps: OnPressed settles the flag and the direction, OnClicked
 * applies them to value_ as it is by then and sends the result. Lamps share this code but are set
 * up as disabled.
 */
#include "ui/controls/FlagControls.h"

#include <QCheckBox>
#include <QSignalBlocker>
#include <QStyleOptionButton>
#include <QStylePainter>
#include <algorithm>

#include "foundation/text/Conversions.h"
#include "gui/Colours.h"
#include "gui/Text.h"

namespace dtm {

namespace {

constexpr int kLampHeight = 20;
constexpr int kLampDistance = 25;  // to the next lamp, and to the lamp's text
constexpr int kBoxHeight = 16;
constexpr int kBoxDistance = 26;
constexpr auto kLit = QPalette::Highlight;  // the colour of a lamp that is lit

// A status without an entry gets the colour for a good state. That covers "ok" and also a flag
// that has no status at all.
Colour GetStatusColour(std::u16string_view status) {
  constexpr std::pair<std::u16string_view, Colour> kColours[] = {
      {u"warning", colours::kWarning},
      {u"error", colours::kError},
      {u"maintenance_required", colours::kMaintenance},
      {u"out_of_specification", colours::kWarning},
      {u"function_check", colours::kFunctionCheck},
      {u"failure", colours::kError},
  };
  const auto found = std::ranges::find(kColours, status, &std::pair<std::u16string_view, Colour>::first);
  return found == std::end(kColours) ? colours::kOk : found->second;
}

// A click does not change the box by itself: the control shows what comes of it.
class Box : public QCheckBox {
 public:
  using QCheckBox::QCheckBox;

 private:
  // QCheckBox calls this on a click to flip its state. As nothing flips, a click emits pressed and
  // clicked but not toggled, so the toggled handler in AddRow does not handle it a second time.
  void nextCheckState() override {}
};

// A box that nobody can check, drawn as a lamp.
class Lamp : public Box {
 public:
  explicit Lamp(QWidget* parent) : Box(parent) { setFocusPolicy(Qt::NoFocus); }

 private:
  // No point counts as the button, so the mouse can't press a lamp.
  bool hitButton(const QPoint&) const override { return false; }

  void paintEvent(QPaintEvent*) override {
    // Partially checked stands for unknown and gets a dotted outline without a filling.
    // isChecked() is true in that state too, so a lit lamp has to pass both tests.
    const bool is_known = checkState() != Qt::PartiallyChecked;
    QStylePainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF bulb(2.5, 2.5, 15, 15);
    const auto colour = isChecked() && is_known ? palette().color(kLit) : QColor(colours::kOff);
    painter.setPen(QPen(colour.darker(125), 1.2, is_known ? Qt::SolidLine : Qt::DotLine));
    painter.setBrush(is_known ? QBrush(colour) : QBrush());
    painter.drawEllipse(bulb);
    if (isChecked() && is_known) {
      painter.setPen(Qt::NoPen);
      painter.setBrush(QColor(255, 255, 255, 110));
      painter.drawEllipse(QRectF(5.5, 4.5, 6, 4.5));
    }
    QStyleOptionButton label;
    initStyleOption(&label);
    label.rect.adjust(kLampDistance, 0, 0, 0);
    painter.drawControl(QStyle::CE_CheckBoxLabel, label);  // can be read in a dark frame, too
  }
};

ControlSettings WithoutLabel(ControlSettings settings, int top) {
  settings.label_width = 0;
  settings.top = top;
  return settings;
}

// Lets the label take no more height than a lamp: the next control may follow a single lamp. Nobody can switch a lamp.
ControlSettings ForLamps(ControlSettings settings) {
  settings.is_enabled = false;
  settings.label_lines = 0;
  return settings;
}

}  // namespace

CFlagsControl::CFlagsControl(IControlView& view, ControlSettings settings, Style style)
    : CValueControl(view, std::move(settings)), style_(style), column_(new QWidget(GetWidget())) {
  column_->resize(0, 0);
  // The flags of the layout give the column its size before SetField takes it over. Without them,
  // the column stays empty until an update brings some.
  ShowFlags(ReadFlags(settings_.element));
  SetField(column_, column_->width(), column_->height(), 0);
}

void CFlagsControl::ShowFlags(std::vector<Flag> flags) {
  if (style_ == Style::kOneLamp) {
    // With a bitMask of 4, the flags 1, 2, 4 and 0 shrink to the one for 4.
    const auto mask = ReadId(settings_.element, u"bitMask");
    std::erase_if(flags, [mask](const Flag& flag) { return flag.mask != mask; });
  }
  // An update that brings the same flags leaves texts and sizes alone; ShowTold shows its value.
  if (flags == flags_) return;
  flags_ = std::move(flags);
  // Rows that exist may stay: the user may just be clicking one of them.
  for (; rows_.size() > flags_.size(); rows_.pop_back()) delete rows_.back();
  while (rows_.size() < flags_.size()) AddRow();

  int width = 0;
  for (std::size_t i = 0; i < rows_.size(); ++i) {
    auto* row = rows_[i];
    row->setText(ToButtonText(flags_[i].label));
    SetTip(row, ToQt(flags_[i].tooltip));
    row->resize(kLampDistance + GetTextWidth(flags_[i].label, row->font()), GetRowHeight());
    width = std::max(width, row->width());
  }
  // The end of the last row gives the height: 3 * 25 + 20 = 95 for four lamps, 3 * 26 + 16 = 94
  // for four boxes.
  column_->resize(width, rows_.empty() ? 0 : rows_.back()->y() + GetRowHeight());
  ShowStates();
}

int CFlagsControl::GetRowHeight() const { return style_ != Style::kBoxes ? kLampHeight : kBoxHeight; }

void CFlagsControl::AddRow() {
  // The position stays right as long as the row lives, since ShowFlags adds and removes rows only
  // at the end. The handlers look up the flag at the press, as it may have changed since.
  const auto position = rows_.size();
  auto* row = style_ == Style::kBoxes ? new Box(column_) : new Lamp(column_);
  row->move(0, (style_ != Style::kBoxes ? kLampDistance : kBoxDistance) * static_cast<int>(position));
  row->show();
  QObject::connect(row, &QCheckBox::pressed, [this, position] { OnPressed(flags_[position]); });
  QObject::connect(row, &QCheckBox::clicked, [this] { OnClicked(); });
  // A screen reader checks a box without pressing it.
  QObject::connect(row, &QCheckBox::toggled, [this, position] {
    OnPressed(flags_[position]);
    OnClicked();
  });
  rows_.push_back(row);
}

void CFlagsControl::ShowValue(const XmlNode& data) {
  if (auto flags = ReadFlags(data); !flags.empty()) ShowFlags(std::move(flags));
  if (const auto tooltip = data.Attribute(u"tooltip")) SetTip(column_, ToQt(*tooltip));
  // Emptied first, so that a missing or unreadable number shows as unknown and not as the value
  // before it.
  told_.reset();
  bool is_number = false;
  const auto value = ToQt(data.Attribute(u"value").value_or(u"")).toUInt(&is_number);
  // A value that is told as not available may still show in boxes, but lamps turn unknown.
  const bool may_show = style_ == Style::kBoxes ? IsKnown() : IsPresent();
  if (is_number && may_show) told_ = value;
}

void CFlagsControl::ShowTold() {
  value_ = told_;
  ShowStates();
}

void CFlagsControl::ShowStates() {
  for (std::size_t i = 0; i < rows_.size(); ++i) {
    // Without this, setCheckState would emit toggled, and the handler from AddRow would take an
    // update for an entry by the user.
    const QSignalBlocker silence(rows_[i]);
    const auto mask = flags_[i].mask;
    rows_[i]->setCheckState(!value_ || !mask ? Qt::PartiallyChecked : IsOn(*mask) ? Qt::Checked : Qt::Unchecked);
  }
}

// Needs a number in value_. A box wants all bits of its mask, a lamp is lit by any of them: for
// mask 6 and value 2, the box is unchecked and the lamp lit. Mask 0 has no bits to test, so it is
// on just for the value 0.
bool CFlagsControl::IsOn(std::uint32_t mask) const {
  if (mask == 0) return *value_ == 0;
  const auto bits = *value_ & mask;
  return style_ == Style::kBoxes ? bits == mask : bits != 0;
}

std::u16string CFlagsControl::FindError() const {
  return value_ ? Validate(CConversions::ToString(*value_)) : std::u16string();
}

void CFlagsControl::SetEditable(bool is_editable) {
  for (std::size_t i = 0; i < rows_.size(); ++i) {
    auto* row = rows_[i];
    // Without the present value, a click would change the other bits as well.
    row->setEnabled(is_editable && value_ && IsPresent() && flags_[i].mask.value_or(0) != 0);
    auto palette = row->palette();
    // Lamp::paintEvent reads the colour from this role. Set without a colour group, it holds for
    // disabled rows as well, which lamps are.
    palette.setColor(kLit, QColor(GetStatusColour(flags_[i].status)));
    palette.setColor(QPalette::Disabled, QPalette::Base, QColor(colours::kReadOnlyField));
    const auto old_colour = style_ == Style::kBoxes ? colours::kFaintText : colours::kQuietText;  // a lamp shows it too
    const QColor colour(value_ && IsPresent() ? colours::kText : old_colour);
    for (const auto part : {QPalette::Text, QPalette::WindowText}) palette.setColor(QPalette::Disabled, part, colour);
    row->setPalette(palette);
  }
}

void CFlagsControl::OnPressed(const Flag& flag) {
  BeginEntry();
  // A copy, as an update before the release may replace flags_.
  pressed_ = flag;
  switches_on_ = !IsOn(*flag.mask);
}

void CFlagsControl::OnClicked() {
  // Starts from the present value_, which keeps bits that changed during the click: pressed at 0
  // to set bit 2, with 4 told meanwhile, it gives 6.
  const auto value = switches_on_ ? *value_ | *pressed_.mask : *value_ & ~*pressed_.mask;
  // Nothing is sent if the bits already are as wanted, or if the pressed flag is no longer among
  // the flags.
  const bool is_change = value != value_ && std::ranges::find(flags_, pressed_) != flags_.end();
  if (is_change) value_ = value;
  // FindError judges value_, so that has the new number already. told_ follows only when SetValue
  // succeeds; otherwise ShowToldAgain brings back the old number.
  if (is_change && SetValue(CConversions::ToString(value), pressed_.label)) told_ = value;
  ShowToldAgain();
}

CBitListControl::CBitListControl(IControlView& view, ControlSettings settings)
    : CFlagsControl(view, std::move(settings), Style::kBoxes) {}

CLampsControl::CLampsControl(IControlView& view, ControlSettings settings, Style style)
    : CFlagsControl(view, ForLamps(std::move(settings)), style) {}

// The rows begin 20 pixels down, which leaves room for the heading: with four lamps the control is
// 20 + 95 = 115 high.
CHeadedLampsControl::CHeadedLampsControl(IControlView& view, ControlSettings settings)
    : CLampsControl(view, WithoutLabel(std::move(settings), kLampHeight)), heading_(GetWidget()) {}

void CHeadedLampsControl::SetLayoutWidth(int width) {
  FitSize();
  // A long heading may need more than the width it is offered, so its answer decides how wide the
  // control becomes.
  width = heading_.SetSize(std::max(GetWidget()->width(), width), kLampHeight);
  GetWidget()->resize(width, GetWidget()->height());
}

void CHeadedLampsControl::ShowValue(const XmlNode& data) {
  CLampsControl::ShowValue(data);
  if (const auto label = data.Attribute(u"label")) heading_.Show(*label);
}

CLampControl::CLampControl(IControlView& view, ControlSettings settings)
    : CLampsControl(view, WithoutLabel(std::move(settings), 0), Style::kOneLamp) {}

}  // namespace dtm
