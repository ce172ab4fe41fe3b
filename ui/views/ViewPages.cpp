/*
 * Builds one view, or a tab widget with a view per tab, and keeps track of where the user is. A
 * page's index in `pages_` is also its tab index, and the tab widget alone knows which is current.
 * A tab change by the user or by GoToPage runs the handler that tells the other pages they are
 * left and then calls the controller; GoTo changes tabs without it.
 */
#include "ui/views/ViewPages.h"

#include <QScrollArea>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QTabWidget>
#include <algorithm>

#include "gui/Text.h"

namespace dtm {

CViewPages::CViewPages(const XmlNode& element, QWidget* parent, IUIController& controller) : layout_(element.Xml()) {
  if (element.Name() != u"TabbedContainer") {
    pages_.push_back(std::make_unique<CApplicationView>(element, parent, controller));
    return;
  }
  tabs_ = std::make_unique<QTabWidget>(parent);
  for (const auto& page : element.SelectAll(u"./GenericView")) {
    pages_.push_back(std::make_unique<CApplicationView>(page, tabs_.get(), controller));
    tabs_->addTab(pages_.back()->GetWidget(), ToButtonText(page.Attribute(u"label").value_or(u"GenericView")));
  }
  // Connected after the tabs are added, since adding the first one already emits currentChanged.
  // The controller is held by reference and must outlive the tabs.
  QObject::connect(tabs_.get(), &QTabWidget::currentChanged, [this, &controller, id = ReadId(element, u"viewId")] {
    for (const auto& page : pages_) {
      if (page.get() != GetCurrentPage()) page->OnLeft();
    }
    controller.ShowView(id);
  });
}

// `pages_` is declared after `tabs_`, so the pages are destroyed first, while their parent still
// exists.
CViewPages::~CViewPages() {
  // Each page that ends makes another page the current one.
  if (tabs_) tabs_->blockSignals(true);
}

QWidget* CViewPages::GetWidget() const {
  return tabs_ ? static_cast<QWidget*>(tabs_.get()) : pages_.front()->GetWidget();
}

CApplicationView* CViewPages::GetCurrentPage() const {
  if (pages_.empty()) return nullptr;
  // Without tabs currentIndex() is -1, but the check for empty pages has already returned then.
  return pages_[tabs_ ? static_cast<std::size_t>(tabs_->currentIndex()) : 0].get();
}

CViewPages::Place CViewPages::GetPlace() const {
  const auto* page = GetCurrentPage();
  return {tabs_ ? tabs_->currentIndex() : 0, page ? page->GetWidget()->verticalScrollBar()->value() : 0};
}

void CViewPages::GoTo(const Place& place) {
  if (tabs_) {
    const QSignalBlocker is_no_choice(tabs_.get());
    tabs_->setCurrentIndex(place.page);
  }
  // The page must be switched first, because the scroll bar is that of the current page.
  if (const auto* page = GetCurrentPage()) page->GetWidget()->verticalScrollBar()->setValue(place.scrolled_to);
}

bool CViewPages::GoToPage(std::uint32_t view_id) {
  const auto page = std::ranges::find(pages_, view_id, [](const auto& candidate) { return candidate->GetId(); });
  if (page == pages_.end()) return false;
  // The distance from the start is the tab index: the third page gives 2.
  if (tabs_) tabs_->setCurrentIndex(static_cast<int>(page - pages_.begin()));
  return true;
}

}  // namespace dtm
