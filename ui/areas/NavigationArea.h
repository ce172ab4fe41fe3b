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

  // Shows the entries below this element, expanded. Without any, or with the same ones, the tree stays as it is. The
  // selected view stays selected, if it is still there.
  void SetEntries(const XmlNode& navigation);
  // Shows beside each entry what its view holds, from a document with the states of views.
  void ShowStates(const XmlNode& states);
  // The same for the gravest state of its view and of all below it.
  void SumUpStates(const std::function<DisplayState(std::uint32_t view_id)>& get_state);
  // Gives a state its icon, or another one. A state without an icon shows none.
  void SetStateIcon(std::uint32_t state, Icon icon) { icons_[state] = icon; }
  // Fills another menu than the usual one, which collapses and expands the tree. Without this, a right click opens
  // none.
  void SetMenu(std::function<void(QMenu& menu)> fill) { fill_menu_ = std::move(fill); }
  bool HasSeveralViews() const;
  // False when no entry leads to this view.
  bool SelectView(std::uint32_t view_id);
  // The first entry that a layout marks as the root, or else the first of all.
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
