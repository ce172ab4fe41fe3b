/*
 * Shows a line of panes, most with an icon and a text, whose contents follow from the state that
 * the setters receive. The pane number is the index into both the widths and the widgets.
 * Connection and diagnosis depend on each other: the last diagnosis is kept, but shown only while
 * connected. Three texts share the text pane, and the gravest one that is not empty wins. When
 * that text or the window's width changes, FitPanes hides less important panes until the text
 * fits.
 */
#include "ui/areas/StatusArea.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QProgressBar>
#include <algorithm>
#include <vector>

#include "gui/Text.h"
#include "platform/com/Apartment.h"

namespace dtm {

namespace {

constexpr auto kTimeAfterLastAnswer = std::chrono::milliseconds(100);
constexpr int kIconSize = 16;
// Indexed by Pane, so the order must follow that enumeration. A width of 24 holds just an icon:
// indent 4, icon 16 and spacing 4. Zero makes the pane stretch.
constexpr int kWidths[] = {120, 24, 136, 24, 24, 24, 24, 140, 100, 0};  // the last pane gets the remaining width
constexpr int kMargin = 6;
constexpr int kGap = 2;
constexpr int kIndent = 4;

struct Connection {
  std::u16string_view state;
  Icon icon;
  UIText text;
};
// SetConnection falls back on the last entry, so that one must stay at the end.
constexpr Connection kConnections[] = {
    {u"Online", Icon::kConnected, UIText::kConnected},
    {u"GoingOnline", Icon::kConnecting, UIText::kConnecting},
    {u"GoingOffline", Icon::kDisconnecting, UIText::kDisconnecting},
    {u"CommunicationSet", Icon::kStandBy, UIText::kStandBy},
    {u"Aborted", Icon::kDisturbed, UIText::kDisturbed},
    {u"", Icon::kDisconnected, UIText::kDisconnected},  // any other state
};

constexpr std::pair<std::u16string_view, UIText> kUserLevels[] = {
    {u"observer", UIText::kObserver},           {u"operator", UIText::kOperator},
    {u"maintenance", UIText::kMaintenance},     {u"planningEngineer", UIText::kPlanningEngineer},
    {u"administrator", UIText::kAdministrator}, {u"oemService", UIText::kOemService},
};

// An icon that reacts to a click.
class Sign : public QLabel {
 public:
  explicit Sign(std::function<void()> on_clicked) : on_clicked_(std::move(on_clicked)) {}

 private:
  void mouseReleaseEvent(QMouseEvent* event) override {
    if (event->button() == Qt::LeftButton) on_clicked_();
  }

  const std::function<void()> on_clicked_;
};

}  // namespace

class CStatusArea::Line : public QWidget {
 public:
  Line(QWidget* parent, CStatusArea& area) : QWidget(parent), area_(area) {}

 private:
  // Another width may hide panes or bring hidden ones back.
  void resizeEvent(QResizeEvent*) override { area_.FitPanes(); }

  CStatusArea& area_;
};

CStatusArea::CStatusArea(QWidget* parent, const CTextProvider& texts)
    : texts_(texts), widget_(std::make_unique<Line>(parent, *this)) {
  auto font = widget_->font();
  font.setPixelSize(11);
  widget_->setFont(font);
  auto* line = new QHBoxLayout(widget_.get());
  line->setContentsMargins(kMargin, 0, kMargin, 0);
  line->setSpacing(kGap);
  for (int i = 0; i < kCount; ++i) {
    auto* pane = new QWidget;
    auto* parts = new QHBoxLayout(pane);
    parts->setContentsMargins(kIndent, 0, 0, 0);
    parts->setSpacing(4);
    // Only the diagnosis icon takes clicks. The action is looked up at the click, so it can be
    // set, changed or removed at any time, and it gets the diagnosis of that moment.
    panes_[i] = {i == kDiagnosis ? new Sign([this] {
                   if (diagnosis_action_) diagnosis_action_(diagnosis_);
                 })
                                 : new QLabel,
                 MakeLabel({}, nullptr)};
    panes_[i].icon->setFixedWidth(kIconSize);
    parts->addWidget(panes_[i].icon);
    parts->addWidget(panes_[i].text, 1);
    if (i == kProgress) parts->addWidget(progress_ = new QProgressBar);
    if (kWidths[i] > 0) pane->setFixedWidth(kWidths[i]);
    line->addWidget(pane, kWidths[i] > 0 ? 0 : 1);
    // Icons start hidden, until a state is set.
    Clear(static_cast<Pane>(i));
  }
  // A long text must not widen the window; FitPanes makes room for it instead.
  panes_[kText].text->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  progress_->setTextVisible(false);
  progress_->setFixedHeight(12);
  progress_->setRange(0, 100);
  // Comes last, because it fits the panes and so needs all of them and the progress bar.
  ShowProgress(false);
}

// The delayed clearing of the activity sign would otherwise reach a destroyed object.
CStatusArea::~CStatusArea() { Apartment::Current()->Withdraw(this); }

// For wide panes, which have room for the words beside the icon.
void CStatusArea::Show(Pane pane, Icon icon, UIText text) {
  panes_[pane].icon->setPixmap(GetIcon(icon));
  panes_[pane].icon->show();
  panes_[pane].text->setText(ToQt(texts_.GetText(text)));
}

// For narrow panes, where the words appear only as a tool tip.
void CStatusArea::ShowIcon(Pane pane, Icon icon, UIText text) {
  panes_[pane].icon->setPixmap(GetIcon(icon));
  panes_[pane].icon->show();
  panes_[pane].icon->setToolTip(ToQt(texts_.GetText(text)));
}

void CStatusArea::Clear(Pane pane) {
  panes_[pane].icon->hide();
  panes_[pane].text->setText({});  // unlike clear(), this paints nothing when there is no text
}

void CStatusArea::SetConnection(std::u16string_view state) {
  const auto known = std::ranges::find(kConnections, state, &Connection::state);
  const auto& connection = known != std::end(kConnections) ? *known : *std::rbegin(kConnections);
  Show(kConnection, connection.icon, connection.text);
  // Only the state "Online" has this icon, so a connection that is still being made or closed does
  // not count.
  is_connected_ = connection.icon == Icon::kConnected;
  ShowDiagnosis();
}

void CStatusArea::SetDiagnosis(Diagnosis diagnosis) {
  diagnosis_ = diagnosis;
  ShowDiagnosis();
}

void CStatusArea::SetDiagnosisAction(std::function<void(Diagnosis)> action) {
  diagnosis_action_ = std::move(action);
  panes_[kDiagnosis].icon->setCursor(diagnosis_action_ ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void CStatusArea::ShowDiagnosis() {
  // Indexed by the numeric value of Diagnosis, so the order must match it: value 1 shows kFailure.
  // A value from 6 upwards has no sign and clears the pane.
  constexpr std::pair<Icon, UIText> kSigns[] = {
      {Icon::kDeactivated, UIText::kDiagnosisDeactivated},        {Icon::kFailure, UIText::kFailure},
      {Icon::kFunctionalCheck, UIText::kFunctionalCheck},         {Icon::kOffSpecification, UIText::kOffSpecification},
      {Icon::kMaintenanceRequired, UIText::kMaintenanceRequired}, {Icon::kOk, UIText::kOk},
  };
  const auto sign = static_cast<std::size_t>(diagnosis_);
  if (!is_connected_ || sign >= std::size(kSigns)) return Clear(kDiagnosis);
  ShowIcon(kDiagnosis, kSigns[sign].first, kSigns[sign].second);
}

void CStatusArea::SetUserLevel(std::u16string_view level) {
  // An unknown level finds no match below and so leaves the pane empty instead of showing the
  // former level.
  Clear(kUser);
  for (const auto& [name, text] : kUserLevels) {
    if (name == level) panes_[kUser].text->setText(ToQt(texts_.GetText(text)));
  }
}

void CStatusArea::SetDataSetState(DataSetState state) {
  Clear(kDifference);
  const bool differs = state == DataSetState::kValidModified || state == DataSetState::kInvalidModified;
  // The tests come after the clearing, so a data set that no longer differs loses its sign.
  if (differs && shows_data_set_state_) ShowIcon(kDifference, Icon::kDataSetDiffers, UIText::kDataSetDiffers);
}

void CStatusArea::HideDataSetState() {
  // Remembered, so that later calls of SetDataSetState leave the pane empty.
  shows_data_set_state_ = false;
  Clear(kDifference);
}

void CStatusArea::SetCommunicating(bool is_communicating) {
  // Cancels a clearing that still waits. If the next exchange begins within 100 ms, the sign stays
  // and does not flicker.
  Apartment::Current()->Withdraw(this);
  if (is_communicating) {
    // Each call with true swaps the two pictures, so the sign seems to move as long as calls come
    // in.
    is_second_picture_ = !is_second_picture_;
    ShowIcon(kActivity, is_second_picture_ ? Icon::kRefreshing : Icon::kCommunicating, UIText::kCommunicating);
  } else {
    Apartment::Current()->Post([this] { Clear(kActivity); }, kTimeAfterLastAnswer, this);
  }
}

void CStatusArea::SetDataSource(DataSource source) {
  switch (source) {
    case DataSource::kDataSet:
      return Show(kSource, Icon::kDataSet, UIText::kDataSet);
    case DataSource::kDataSetLocked:
      return Show(kSource, Icon::kDataSetLocked, UIText::kDataSetLocked);
    case DataSource::kDevice:
      return Show(kSource, Icon::kDevice, UIText::kDevice);
    case DataSource::kDeviceLocked:
      return Show(kSource, Icon::kDeviceLocked, UIText::kDeviceLocked);
    case DataSource::kBoth:
      // There is no icon of its own for both sources; the device's icon is used and the text tells
      // the difference.
      return Show(kSource, Icon::kDevice, UIText::kDeviceAndDataSet);
    case DataSource::kBothLocked:
      return Show(kSource, Icon::kDeviceLocked, UIText::kDeviceAndDataSetLocked);
  }
}

void CStatusArea::SetDirectMode(bool is_direct) {
  is_direct ? ShowIcon(kMode, Icon::kDirectMode, UIText::kDirectMode) : Clear(kMode);
}

void CStatusArea::SetValueState(DisplayState state) {
  switch (state) {
    case DisplayState::kNotAvailable:
      return ShowIcon(kValues, Icon::kNotAvailable, UIText::kInsecureValue);
    case DisplayState::kInvalid:
      return ShowIcon(kValues, Icon::kInvalid, UIText::kValueInvalid);
    case DisplayState::kModified:
      return ShowIcon(kValues, Icon::kModified, UIText::kModified);
    // Other states need no notice and remove an earlier one.
    default:
      return Clear(kValues);
  }
}

void CStatusArea::SetText(std::u16string_view text) {
  text_ = text;
  ShowText();
}

void CStatusArea::SetWarning(std::u16string_view warning) {
  warning_ = warning;
  ShowText();
}

void CStatusArea::SetLastingText(std::u16string_view text) {
  lasting_text_ = text;
  ShowText();
}

void CStatusArea::ShowText() {
  // Each text is stored apart, so when a warning is emptied, the text below it comes back, and
  // after that the lasting text.
  const auto& text = !warning_.empty() ? warning_ : !text_.empty() ? text_ : lasting_text_;
  panes_[kText].text->setText(ToQt(text));
  // The pane may still cut the text, so the tool tip repeats it in full.
  SetTip(panes_[kText].text, ToQt(text));
  FitPanes();
}

// Counts how many pixels the text lacks and hides panes in turn until none are missing. The fixed
// panes take 616 and their gaps 18. With a text of 300 in a line of 900, 300 + 4 + 12 + 634 - 900
// = 50 are missing. Hiding a pane of 24 gives back 26, so the next one goes too; one of 100 would
// be enough alone.
void CStatusArea::FitPanes() {
  const auto* text = panes_[kText].text;
  int missing = GetTextWidth(FromQt(text->text()), text->font()) + kIndent + 2 * kMargin - widget_->width();
  for (const int width : kWidths) missing += width > 0 ? width + kGap : 0;
  std::vector<Pane> panes{kUser, kMode, kSource, kDiagnosis};  // from the one that matters least
  // An unused progress pane is only empty space and goes first; while progress is shown, it goes
  // last.
  panes.insert(progress_->isHidden() ? panes.begin() : panes.end(), kProgress);
  for (const auto pane : panes) {
    const bool makes_room = !text->text().isEmpty() && missing > 0;
    // Runs for each listed pane, so one that was hidden earlier returns as soon as there is room
    // or the text is empty.
    panes_[pane].text->parentWidget()->setVisible(!makes_room);
    if (makes_room) missing -= kWidths[pane] + kGap;
  }
}

void CStatusArea::ShowProgress(bool is_shown) {
  progress_->setVisible(is_shown);
  // Whether the bar is shown changes its pane's rank among those that may be hidden.
  FitPanes();
}

void CStatusArea::SetProgress(int position) {
  // QProgressBar ignores a value outside its range, so without the clamp the bar would stop short:
  // 90 moved by 20 in a range up to 100 now gives 100.
  progress_->setValue(std::clamp(position, progress_->minimum(), progress_->maximum()));
}

void CStatusArea::MoveProgress(int distance) { SetProgress(progress_->value() + distance); }

// QProgressBar raises an end that lies below the begin, so the bounds that SetProgress clamps to
// stay in order.
void CStatusArea::SetProgressRange(int begin, int end) { progress_->setRange(begin, end); }

}  // namespace dtm
