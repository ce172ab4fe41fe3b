#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>

#include "foundation/ControlContract.h"
#include "gui/Icons.h"
#include "platform/xml/XmlDocument.h"
#include "ui/base/IUIController.h"

class QMenu;
class QTreeWidget;
class QTreeWidgetItem;
class QWidget;

namespace dtm {

// The tree of the views. Selecting an entry shows its view.
class CNavigationArea {
 public:
  CNavigationArea(QWidget* parent, IUIController& controller);
  ~CNavigationArea();

  QTreeWidget* GetWidget() const { return widget_.get(); }

  // Shows the entries below this element, expanded. Without any entries, or with the same ones as before, the tree
  // stays as it is. The selected view stays selected, if it is still there.
  void SetEntries(const XmlNode& navigation);
  // Shows beside each entry what its view holds, from a document with the states of views.
  void ShowStates(const XmlNode& states);
  // Shows beside each entry the gravest state of its view and of all views below the entry.
  void SumUpStates(const std::function<DisplayState(std::uint32_t view_id)>& get_state);
  // Gives a state its icon, or changes the icon. A state without an icon shows none.
  void SetStateIcon(std::uint32_t state, Icon icon) { icons_[state] = icon; }
  // `fill` fills the menu in place of the usual entries, which collapse and expand the tree. With an empty function, a
  // right click opens no menu.
  void SetMenu(std::function<void(QMenu& menu)> fill) { fill_menu_ = std::move(fill); }
  bool HasSeveralViews() const;
  // Returns false when no entry leads to this view.
  bool SelectView(std::uint32_t view_id);
  // Selects the first entry that a layout marks as the root, or else the first of all entries.
  void SelectRoot();

 private:
  void AddEntry(QTreeWidgetItem* parent, const XmlNode& entry);
  void ShowState(QTreeWidgetItem* item, std::uint32_t state) const;
  void OpenMenu(int x, int y);
  void FillMenu(QMenu& menu);

  IUIController& controller_;
  const std::unique_ptr<QTreeWidget> widget_;
  std::u16string outline_;  // tells the entries from others
  std::map<std::uint32_t, Icon> icons_;
  std::function<void(QMenu& menu)> fill_menu_ = [this](QMenu& menu) { FillMenu(menu); };
};

}  // namespace dtm
