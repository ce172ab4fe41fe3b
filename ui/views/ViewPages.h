#pragma once

#include <memory>

#include "ui/views/ApplicationView.h"

class QTabWidget;

namespace dtm {

// The views that an entry of the tree leads to: one view, or several behind tabs, of which the user sees one.
class CViewPages {
 public:
  // `element` is a GenericView of the layout, or a TabbedContainer of such views.
  CViewPages(const XmlNode& element, QWidget* parent, IUIController& controller);
  ~CViewPages();

  QWidget* GetWidget() const;
  // Whether this element would make the same views.
  bool IsMadeFrom(const XmlNode& element) const { return element.Xml() == layout_; }

  // Null when there is no page at all.
  CApplicationView* GetCurrentPage() const;
  const std::vector<std::unique_ptr<CApplicationView>>& GetPages() const { return pages_; }

  // Where the user is: the page, and how far it is scrolled.
  struct Place {
    int page = 0;
    int scrolled_to = 0;
  };
  Place GetPlace() const;
  void GoTo(const Place& place);
  // Returns false when no page has this id.
  bool GoToPage(std::uint32_t view_id);

 private:
  const std::u16string layout_;
  std::unique_ptr<QTabWidget> tabs_;  // null for a single view
  std::vector<std::unique_ptr<CApplicationView>> pages_;
};

}  // namespace dtm
