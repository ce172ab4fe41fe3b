/*
 * Turns one element of the layout into widgets that scroll together, and passes data, focus and
 * edit events on to them. The constructor makes the area first, then the controls, then the
 * divider, and arranges them last. Later a resize, an update or a new placing function runs
 * ArrangeControls again. The controls keep the order of the layout, which decides their places and
 * the order of their entries in the list of tags. Update finds the data of a control by its tag,
 * and afterwards tells the controller that the state may have changed.
 */
#include "ui/views/ApplicationView.h"

#include <QFrame>
#include <QScrollArea>
#include <QScrollBar>
#include <algorithm>
#include <map>

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "gui/Colours.h"
#include "gui/Text.h"
#include "ui/base/FieldLabel.h"
#include "ui/controls/ControlFactory.h"

namespace dtm {

namespace {

// Replaces an update that can't be read: the earlier value may not pass for the present one.
constexpr auto kUnknownValue = u"<ControlData value='' available='0' refreshing='1' enabled='0'/>";

// A missing or unknown name gives kAsPlaced.
LayoutKind ReadLayoutKind(const XmlNode& element) {
  const auto name = element.Attribute(u"layoutManager");
  if (name == u"SingleColumnLayout") return LayoutKind::kSingleColumn;
  if (name == u"DoubleColumnLayout") return LayoutKind::kDoubleColumn;
  return LayoutKind::kAsPlaced;
}

// Looks at the labels of direct children only, and gives 0 if none has a label.
int GetWidestLabel(const XmlNode& element, const QFont& font) {
  int widest = 0;
  for (const auto& label : element.SelectAll(u"./*/@label")) {
    widest = std::max(widest, GetLabelWidth(label.Text(), font));
  }
  return widest;
}

}  // namespace

// Texts wrap at the width that can be seen. A thin frame, which takes no room from them, shows the focus to whoever
// uses the keys.
class CApplicationView::Area : public QScrollArea {
 public:
  // The view is still under construction here, so its reference is just stored. It is used later,
  // when a resize event comes.
  Area(QWidget* parent, CApplicationView& view) : QScrollArea(parent), view_(view) {
    QPalette palette;
    palette.setColor(QPalette::WindowText, QColor(colours::kAccent));
    frame_->setPalette(palette);
    frame_->setFrameStyle(QFrame::Box | QFrame::Plain);
    frame_->setStyleSheet("background: none");  // one of the frame application would fill it, and hide the view
    // The frame lies over the whole viewport, and would otherwise take the clicks meant for the
    // fields beneath it.
    frame_->setAttribute(Qt::WA_TransparentForMouseEvents);
    frame_->hide();
  }

 private:
  void resizeEvent(QResizeEvent* event) override {
    QScrollArea::resizeEvent(event);
    // The base class goes first, so that its own handling of the new size is done. The frame comes
    // last, because arranging can show or hide a scroll bar, which changes the viewport.
    view_.ArrangeControls();
    frame_->setGeometry(viewport()->geometry());
  }
  void focusInEvent(QFocusEvent*) override { frame_->setVisible(window()->testAttribute(Qt::WA_KeyboardFocusChange)); }
  void focusOutEvent(QFocusEvent*) override { frame_->hide(); }

  CApplicationView& view_;
  // A child of the area and not of the widget that scrolls, so it stays in place when the contents
  // move.
  QFrame* const frame_ = new QFrame(this);
};

CApplicationView::CApplicationView(const XmlNode& element, QWidget* parent, IUIController& controller)
    : id_(ReadId(element, u"viewId")),
      controller_(controller),
      layout_kind_(ReadLayoutKind(element)),
      area_(std::make_unique<Area>(parent, *this)) {
  area_->setFrameShape(QFrame::NoFrame);
  area_->setAccessibleName(ToQt(element.Attribute(u"label").value_or(u"")));
  area_->setFocusPolicy(Qt::NoFocus);  // Tab goes from field to field, and a click beside the fields ends no entry
  // The area owns this widget, which becomes the parent of the divider and is what GetArea gives
  // to the controls. It must be set before either is made.
  area_->setWidget(new QWidget);
  for (auto* bar : {area_->horizontalScrollBar(), area_->verticalScrollBar()}) {
    // Otherwise fields would only be moved: a display that shows whole no more would keep its digits.
    QObject::connect(bar, &QScrollBar::valueChanged, [this] { GetArea()->update(); });
  }
  constexpr auto kFitsLabels = u"autoSizeLables";
  // The flag of the parent element serves as the default for the page, whose own flag is read
  // after it.
  const bool do_all_pages = ReadFlag(element.Parent(), kFitsLabels, false);
  const bool fits_labels = ReadFlag(element, kFitsLabels, do_all_pages);
  // Every control gets this width when it is made, so all labels must be measured before the first
  // control exists.
  const int label_width = fits_labels ? GetWidestLabel(element, area_->font()) : kLabelWidth;
  for (const auto& child : element.Children()) AddControl(child, label_width);
  // A missing attribute counts as 0. Any other text than 0 makes a divider.
  if (element.Attribute(u"verticalDivider").value_or(u"0") != u"0") {
    divider_ = new QFrame(GetArea());
    divider_->setFrameStyle(QFrame::VLine | QFrame::Sunken);
  }
  ArrangeControls();
}

QWidget* CApplicationView::GetArea() { return area_->widget(); }

// Asks the factory first, and the controller if the factory gives nothing. If both give nothing,
// the element is skipped without a log entry. The try block encloses the whole body, so an
// exception ends this control but not the loop in the constructor.
void CApplicationView::AddControl(const XmlNode& element, int label_width) try {
  auto control = CreateControl(*this, element, label_width);
  if (!control) control = controller_.MakeControl(*this, element);
  if (control) controls_.push_back(std::move(control));
} catch (...) {
  LogCaught(HERE);
}

void CApplicationView::PlaceWith(std::function<void(LayoutExtent& extent)> place) {
  place_ = std::move(place);
  ArrangeControls();
}

void CApplicationView::ArrangeControls() {
  std::vector<LayoutItem> items;
  for (const auto& control : controls_) {
    // Takes back the room given by the last pass before the size is read, so that one pass does
    // not feed its result into the next.
    control->SetLayoutWidth(0);
    auto item = control->GetSettings().place;
    item.width = control->GetWidget()->width();
    item.height = control->GetWidget()->height();
    items.push_back(item);
  }
  // Fills in the places and the room of the items themselves. They stand in the same order as the
  // controls, so one index serves both in the loop below.
  auto extent = Arrange(layout_kind_, items);
  for (std::size_t i = 0; i < items.size(); ++i) {
    controls_[i]->GetWidget()->move(items[i].x, items[i].y);
    controls_[i]->SetLayoutWidth(items[i].room);
  }
  // Without controls there is no first item from whose top the line could start.
  if (divider_ && !items.empty()) {
    divider_->setGeometry(extent.divider_x, items.front().y, 2, extent.divider_height);
  }
  // Must run before the resize, since it may enlarge the extent.
  if (place_) place_(extent);
  GetArea()->resize(extent.width, extent.height);
}

// Controls that share a tag each get an entry, and a control without a tag gets one with an empty
// tag.
std::u16string CApplicationView::GetListOfControls() const {
  XmlDocument document;
  auto list = document.AddElement(u"ListOfControls");
  list.SetAttribute(u"id", CConversions::ToString(id_));
  for (const auto& control : controls_) {
    auto entry = list.AddElement(u"Control");
    entry.SetAttribute(u"tag", control->GetSettings().tag);
    entry.SetAttribute(u"showInstanceDatasetIcon", CConversions::ToString(control->GetSettings().is_data_set_value));
  }
  return document.Xml();
}

void CApplicationView::Update(const XmlNode& document) {
  std::map<std::u16string, XmlNode> data;
  for (const auto& element : document.SelectAll(u"//ControlData")) {
    // emplace keeps what is there already, so the first element with a tag wins. With A and then B
    // for tag 2, both controls of tag 2 get A.
    data.emplace(element.Attribute(u"tag").value_or(u""), element);
  }
  for (const auto& control : controls_) {
    const auto found = data.find(control->GetSettings().tag);
    // A control without data in this document keeps what it shows.
    if (found == data.end()) continue;
    try {
      control->Update(found->second);
    } catch (...) {
      LogCaught(HERE);
      // The update that failed may have changed part of the control, so this one follows it at
      // once. It needs no tag, because the control is addressed directly.
      control->Update(XmlDocument::FromText(kUnknownValue).Root());
    }
  }
  ArrangeControls();
  OnStateChanged();  // also for states that controls have from the layout
}

void CApplicationView::ShowAsOld() {
  for (const auto& control : controls_) control->ShowAsOld();
}

void CApplicationView::RefreshEditState() {
  for (const auto& control : controls_) control->RefreshEditState();
}

void CApplicationView::EndEntry() {
  for (const auto& control : controls_) control->EndEntry();
}

void CApplicationView::InterruptEntry() {
  for (const auto& control : controls_) control->InterruptEntry();
}

// The place must not be null. If it lies in none of the controls, the entry ends in all of them.
void CApplicationView::OnFocusMoved(const QWidget* place) {
  // A widget that gets the focus only to take it from others has no focus policy.
  if (place->focusPolicy() == Qt::NoFocus || area_->isHidden()) return;  // hidden by a page in front of it
  for (const auto& control : controls_) {
    if (!control->GetWidget()->isAncestorOf(place)) control->EndEntry();
  }
}

void CApplicationView::OnLeft() {
  for (const auto& control : controls_) control->OnViewLeft();
}

DisplayState CApplicationView::GetState() const {
  // Relies on the enumerators of DisplayState standing in order of gravity. A view without
  // controls is normal.
  auto gravest = DisplayState::kNormal;
  for (const auto& control : controls_) gravest = std::max(gravest, control->GetState());
  return gravest;
}

bool CApplicationView::Has(DisplayState state) const {
  return std::ranges::any_of(controls_, [state](const auto& control) { return control->GetState() == state; });
}

}  // namespace dtm
