/*
 * Turns a document of nested entries into a tree in which each item carries the id of its view. A
 * change of the current item asks the controller to show that view; if it refuses, the former item
 * is selected again a moment later. State icons come either from a document or from a function
 * that is asked for each view, and both ways end in ShowState. Tasks posted to the apartment carry
 * this object as their owner, so the destructor can withdraw them. Code that rebuilds the tree or
 * goes back blocks the tree's signals, so that it does not open views itself.
 */
#include "ui/areas/NavigationArea.h"

#include <QHelpEvent>
#include <QMenu>
#include <QSignalBlocker>
#include <QStyledItemDelegate>
#include <QToolTip>
#include <QTreeWidget>
#include <algorithm>

#include "gui/Look.h"
#include "gui/Text.h"
#include "platform/com/Apartment.h"
#include "ui/base/FdtControl.h"

namespace dtm {

namespace {

constexpr int kViewId = Qt::UserRole;
constexpr int kIsRoot = Qt::UserRole + 1;
constexpr int kRowHeight = 22;

// Writes labels, view ids and nesting into one string, so that two documents can be compared
// cheaply. An entry A for view 1 with a child B for view 2 gives "A", a line break, "1(B", a line
// break, "2())". Other attributes do not count, so a change in them alone does not rebuild the
// tree.
std::u16string GetOutline(const XmlNode& parent) {
  std::u16string outline;
  for (const auto& entry : parent.SelectAll(u"./Entry")) {
    outline += entry.Attribute(u"label").value_or(u"") + u"\n" +
               entry.Attribute(u"assignedApplicationViewId").value_or(u"") + u"(" + GetOutline(entry) + u")";
  }
  return outline;
}

// Tells the whole name of an entry that is cut.
class Names : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

 private:
  bool helpEvent(QHelpEvent* event, QAbstractItemView* tree, const QStyleOptionViewItem& place,
                 const QModelIndex& entry) override {
    auto whole = place;
    initStyleOption(&whole, entry);
    // Asks the style how wide the item would be with its full text. If that exceeds the visible
    // place, the name is cut; otherwise the empty text below hides the tool tip.
    const auto size = tree->style()->sizeFromContents(QStyle::CT_ItemViewItem, &whole, {}, tree);
    QToolTip::showText(event->globalPos(), size.width() > place.rect.width() ? whole.text : QString(), tree);
    return true;
  }
};

}  // namespace

CNavigationArea::CNavigationArea(QWidget* parent, IUIController& controller)
    : controller_(controller), widget_(std::make_unique<QTreeWidget>(parent)) {
  // These are the usual icons; SetStateIcon can replace them or add further states.
  for (const auto state : {DisplayState::kNormal, DisplayState::kRefreshing, DisplayState::kDataSetValue,
                           DisplayState::kModified, DisplayState::kInvalid, DisplayState::kNotAvailable}) {
    SetStateIcon(static_cast<std::uint32_t>(state), GetStateIcon(state));
  }
  widget_->setFocusPolicy(Qt::StrongFocus);
  widget_->setHeaderHidden(true);
  widget_->setFrameShape(QFrame::NoFrame);
  widget_->setUniformRowHeights(true);
  widget_->setIndentation(14);
  widget_->setTextElideMode(Qt::ElideMiddle);  // names of sensors differ at their end
  widget_->setItemDelegate(new Names(widget_.get()));
  QObject::connect(widget_.get(), &QTreeWidget::currentItemChanged,
                   [this](const QTreeWidgetItem* item, const QTreeWidgetItem* left) {
                     const auto left_view = left ? left->data(0, kViewId).toUInt() : 0;  // the tree may be rebuilt now
                     // ShowView is called for every new current item. Without a former item there
                     // is nothing to go back to, even after a refusal. From here on `left` is only
                     // compared with null, as its item may be gone.
                     if (!item || controller_.ShowView(item->data(0, kViewId).toUInt()) || !left) return;
                     // Qt still selects the new entry after this.
                     const auto go_back = [this, left_view] {
                       // Without this, going back would ask the controller to show the former view
                       // again.
                       const QSignalBlocker silence(widget_.get());
                       SelectView(left_view);
                     };
                     Apartment::Current()->Post(go_back, {}, this);
                   });
  // A screen reader may mark an entry without opening its view.
  QObject::connect(widget_.get(), &QTreeWidget::itemSelectionChanged, [this] {
    // Brings the selection back to the current item, whose view is shown. If it is already there,
    // no further signal follows, so this does not go round in circles.
    const auto mark_shown = [this] { widget_->setCurrentItem(widget_->currentItem()); };
    Apartment::Current()->Post(mark_shown, {}, this);
  });
  widget_->setContextMenuPolicy(Qt::CustomContextMenu);
  QObject::connect(widget_.get(), &QTreeWidget::customContextMenuRequested,
                   [this](const QPoint& place) { OpenMenu(place.x(), place.y()); });
}

CNavigationArea::~CNavigationArea() {
  // Posted tasks use this object and its tree, so none may run after this point.
  Apartment::Current()->Withdraw(this);
  widget_->blockSignals(true);  // but for the one that tells a frame's style sheet of the end
}

void CNavigationArea::SetEntries(const XmlNode& navigation) {
  auto outline = GetOutline(navigation);
  // A rebuild would expand collapsed branches and drop the state icons, so it is done only for
  // entries that differ.
  if (outline.empty() || outline == outline_) return;
  outline_ = std::move(outline);
  widget_->setAccessibleName(ToQt(controller_.GetTexts().GetText(UIText::kViews)));
  // The id must be read before the tree is cleared, which deletes the item.
  const auto* selected = widget_->currentItem();
  const auto view_id = selected ? selected->data(0, kViewId).toUInt() : 0;
  // Clearing and selecting would otherwise tell the controller to show views while the tree is
  // half built.
  const QSignalBlocker silence(widget_.get());
  widget_->clear();
  for (const auto& entry : navigation.SelectAll(u"./Entry")) AddEntry(widget_->invisibleRootItem(), entry);
  widget_->expandAll();
  // If the view is gone, this finds nothing and selects nothing.
  SelectView(view_id);
}

void CNavigationArea::AddEntry(QTreeWidgetItem* parent, const XmlNode& entry) {
  auto* item = new QTreeWidgetItem(parent, {ToQt(entry.Attribute(u"label").value_or(u""))});
  item->setSizeHint(0, {0, kRowHeight});
  item->setData(0, kViewId, ReadId(entry, u"assignedApplicationViewId"));
  item->setData(0, kIsRoot, entry.Attribute(u"tag") == u"RootItem");
  for (const auto& child : entry.SelectAll(u"./Entry")) AddEntry(item, child);
}

// Reads the states from any depth of the document; if a view occurs twice, the last one counts.
void CNavigationArea::ShowStates(const XmlNode& states) {
  std::map<std::uint32_t, std::uint32_t> by_view;
  for (const auto& view : states.SelectAll(u"//ApplicationView"))
    by_view[ReadId(view, u"viewID")] = ReadId(view, u"state");
  for (QTreeWidgetItemIterator item(widget_.get()); *item; ++item) {
    // A view that the document does not mention gets state 0, because the map adds a missing key
    // with that value.
    ShowState(*item, by_view[(*item)->data(0, kViewId).toUInt()]);
  }
}

void CNavigationArea::SumUpStates(const std::function<DisplayState(std::uint32_t view_id)>& get_state) {
  // Goes through the children first and hands the result up. This relies on the order of the
  // DisplayState values, where a greater one is graver: own state 1 with children 0 and 3 shows 3,
  // and the parent then shows at least 3.
  const std::function<DisplayState(QTreeWidgetItem*)> sum_up = [&](QTreeWidgetItem* item) {
    auto gravest = get_state(item->data(0, kViewId).toUInt());
    for (int i = 0; i < item->childCount(); ++i) gravest = std::max(gravest, sum_up(item->child(i)));
    ShowState(item, static_cast<std::uint32_t>(gravest));
    return gravest;
  };
  for (int i = 0; i < widget_->topLevelItemCount(); ++i) sum_up(widget_->topLevelItem(i));
}

void CNavigationArea::ShowState(QTreeWidgetItem* item, std::uint32_t state) const {
  const auto icon = icons_.find(state);
  // An unknown state must set an empty icon, or the item would keep the one of its former state.
  item->setIcon(0, icon == icons_.end() ? QIcon() : GetIconWithStates(icon->second));
}

bool CNavigationArea::HasSeveralViews() const {
  // An empty tree has no first item, hence the test before its children are counted.
  return widget_->topLevelItemCount() > 1 || (widget_->topLevelItem(0) && widget_->topLevelItem(0)->childCount() > 0);
}

// Takes the first entry with this id. Unless signals are blocked or the entry is already current,
// this also makes the controller show the view. The result tells only that an entry exists, not
// that the controller agreed.
bool CNavigationArea::SelectView(std::uint32_t view_id) {
  for (QTreeWidgetItemIterator item(widget_.get()); *item; ++item) {
    if ((*item)->data(0, kViewId).toUInt() != view_id) continue;
    widget_->setCurrentItem(*item);
    return true;
  }
  return false;
}

void CNavigationArea::SelectRoot() {
  QTreeWidgetItemIterator item(widget_.get());
  while (*item && !(*item)->data(0, kIsRoot).toBool()) ++item;
  // In an empty tree both choices are null, which selects nothing.
  widget_->setCurrentItem(*item ? *item : widget_->topLevelItem(0));
}

void CNavigationArea::OpenMenu(int x, int y) {
  if (!fill_menu_) return;
  // The menu opens without waiting, so it must outlive this call; it deletes itself when it
  // closes.
  auto* menu = new QMenu(widget_.get());
  SetLook(menu);
  menu->setAttribute(Qt::WA_DeleteOnClose);
  fill_menu_(*menu);
  // The place is relative to the viewport and not to the tree's frame.
  menu->popup(widget_->viewport()->mapToGlobal(QPoint(x, y)));
}

void CNavigationArea::FillMenu(QMenu& menu) {
  menu.addAction(ToQt(controller_.GetTexts().GetText(UIText::kCollapse)), [this] {
    widget_->collapseAll();
    // The current entry may now lie inside a collapsed branch. The selection moves up to its
    // topmost ancestor, which is still visible, and so that entry's view is shown.
    auto* item = widget_->currentItem();
    while (item && item->parent()) item = item->parent();
    widget_->setCurrentItem(item);
  });
  menu.addAction(ToQt(controller_.GetTexts().GetText(UIText::kExpand)), [this] {
    widget_->expandAll();
    widget_->scrollToItem(widget_->currentItem());
  });
}

}  // namespace dtm
