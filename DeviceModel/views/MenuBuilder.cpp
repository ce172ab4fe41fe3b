/*
 * Builds the XML from which a control's user interface takes its navigation tree, the content of
 * one view, and the states of all its views. Each request fetches the image, finds the control's
 * menu tree and reads it through a MenuReader, which leaves out the menus that the user's roles do
 * not permit. The content of a view is written by a CControlWriter, one for each view. Errors
 * while reading menus are logged, and the caller still gets a well-formed document.
 */
#include "DeviceModel/views/MenuBuilder.h"

#include <algorithm>

#include "DeviceModel/parameters/GroupParameter.h"
#include "DeviceModel/views/ControlWriter.h"
#include "foundation/ControlContract.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// View 0 is a placeholder until a view is opened.
constexpr std::u16string_view kEmptyLayout =
    u"<UILayoutDescription><NavigationArea/><ApplicationArea enableIconTooltip='1'>\t"
    u"<GenericView viewId='0' layoutManager='SingleColumnLayout'/></ApplicationArea></UILayoutDescription>";

// The menus of one control, as one user sees them with the values of one image.
class MenuReader {
 public:
  // The tree and the image are kept by reference, so a reader must not outlive them; the callers
  // below use one within a single request.
  MenuReader(const MenuTree& tree, UserRoles user, const CVirtualMemory& image, CParameterDescriptionBuilder values)
      : tree_(tree), user_(user), image_(image), values_(values) {}

  // Adds the entries below a menu. Each entry contains the entries below itself.
  void AddEntries(XmlNode parent, std::uint32_t menu_id) const;
  // Adds the states of the views below a menu, and returns the gravest state. The state of each view stands after those
  // of the views below it.
  DisplayState AddStates(XmlNode parent, std::uint32_t menu_id) const;

  std::vector<const MenuDefinition*> GetMenusBelow(std::uint32_t menu_id, bool are_tabs = false) const;
  const MenuDefinition* FindMenu(std::uint32_t menu_id, std::uint32_t below = kNoMenu) const;

 private:
  // Sums up the parameters on one menu's own page, without the menus below it.
  struct Status {
    DisplayState state = DisplayState::kNormal;
    std::u16string error;  // why the last invalid value may not stand
  };
  Status GetStatus(const MenuDefinition& menu) const;

  const MenuTree& tree_;
  const UserRoles user_;
  const CVirtualMemory& image_;
  const CParameterDescriptionBuilder values_;
};

// Returns either the tabs or the other menus below a parent, never a mixture. One common role is
// enough: roles 6 and user 2 share bit 2, while a menu with roles 0 is offered to nobody. Hidden
// menus are included, so callers that list menus must skip them. The pointers lead into the tree's
// own list.
std::vector<const MenuDefinition*> MenuReader::GetMenusBelow(std::uint32_t menu_id, bool are_tabs) const {
  std::vector<const MenuDefinition*> menus;
  for (const auto& menu : tree_.menus) {
    const bool is_offered = (menu.roles & user_) != 0;
    if (menu.parent == menu_id && (menu.kind == MenuKind::kTab) == are_tabs && is_offered) menus.push_back(&menu);
  }
  return menus;
}

// Searches depth first through the menus that the user is offered, so a menu below a forbidden one
// is not found either. Tabs are not found, as they appear only inside their container. Hidden
// menus are found: a view that is absent from the navigation can still be opened by its id.
const MenuDefinition* MenuReader::FindMenu(std::uint32_t menu_id, std::uint32_t below) const {
  for (const auto* menu : GetMenusBelow(below)) {
    const auto* found = menu->id == menu_id ? menu : FindMenu(menu_id, menu->id);
    if (found) return found;
  }
  return nullptr;
}

void MenuReader::AddEntries(XmlNode parent, std::uint32_t menu_id) const {
  for (const auto* menu : GetMenusBelow(menu_id)) {
    // Skipping before the recursion drops everything below a hidden menu as well.
    if (menu->is_hidden) continue;
    const auto status = GetStatus(*menu);
    auto entry = parent.AddElement(u"Entry");
    entry.SetAttribute(u"label", menu->label);
    entry.SetAttribute(u"assignedApplicationViewId", CConversions::ToString(menu->id));
    if (menu->parent == kNoMenu) entry.SetAttribute(u"tag", u"RootItem");
    // The entry shows the state of its own page alone; only AddStates passes the states of lower
    // views upwards.
    entry.SetAttribute(u"dataStatus", CConversions::ToString(static_cast<std::uint32_t>(status.state)));
    entry.SetAttribute(u"semanticError", status.error);
    AddEntries(entry, menu->id);
  }
}

DisplayState MenuReader::AddStates(XmlNode parent, std::uint32_t menu_id) const {
  auto gravest = DisplayState::kNormal;
  for (const auto* menu : GetMenusBelow(menu_id)) {
    if (menu->is_hidden) continue;
    const auto status = GetStatus(*menu);
    // The recursion has to run before the element is added, because it writes the lower views,
    // which come first. Taking the maximum relies on DisplayState values that rise with gravity.
    // If this page is normal and a view below is modified, both report modified, but the error
    // text remains that of this page.
    const auto state = std::max(status.state, AddStates(parent, menu->id));
    auto view = parent.AddElement(u"ApplicationView");
    view.SetAttribute(u"viewID", CConversions::ToString(menu->id));
    view.SetAttribute(u"state", CConversions::ToString(static_cast<std::uint32_t>(state)));
    view.SetAttribute(u"semanticError", status.error);
    gravest = std::max(gravest, state);
  }
  return gravest;
}

MenuReader::Status MenuReader::GetStatus(const MenuDefinition& menu) const {
  Status status;
  bool is_invalid = false;
  bool is_modified = false;
  for (const auto& entry : menu.entries) {
    if (entry.kind != MenuEntryKind::kParameter) continue;
    const auto* parameter =
        dynamic_cast<const CPrimitiveParameter*>(ResolveParameterPath(image_, entry.id, entry.path));
    // Entries that lead to no primitive parameter do not affect the state.
    if (!parameter) continue;
    const auto value = values_.GetValueState(*parameter);
    if (value.error) status.error = *value.error;
    // The first value that is not available ends the search, and later entries no longer count. If
    // an invalid and a modified value came before it, the result is kInvalidAndModified; if only
    // one of the two did, it is kNotAvailable.
    if (!value.is_available) {
      status.state = is_invalid && is_modified ? DisplayState::kInvalidAndModified : DisplayState::kNotAvailable;
      return status;
    }
    is_invalid = is_invalid || value.error;
    is_modified = is_modified || value.is_modified;
  }
  // The two flags may come from different entries: one invalid and another modified value together
  // give kInvalidAndModified.
  if (is_invalid) {
    status.state = is_modified ? DisplayState::kInvalidAndModified : DisplayState::kInvalid;
  } else if (is_modified) {
    status.state = DisplayState::kModified;
  }
  return status;
}

// Prepares a layout for the menus of a control, and returns the layout's navigation area.
XmlNode BeginLayout(const XmlDocument& layout, const MenuTree& tree) {
  // The layout changes although the reference is const, since the nodes it hands out refer to the
  // document's content.
  layout.Root().SetAttribute(u"progId", tree.control);
  auto navigation = layout.Select(u"//NavigationArea");
  navigation.SetAttribute(u"hide", CConversions::ToString(tree.hides_navigation));
  return navigation;
}

}  // namespace

// Returns a pointer into the builder's own list, or null for a control without menus, which
// callers answer with an empty layout or navigation area.
const MenuTree* CMenuBuilder::FindTree(std::u16string_view control) const {
  const auto tree = std::ranges::find(trees_, control, &MenuTree::control);
  return tree != trees_.end() ? &*tree : nullptr;
}

std::u16string CMenuBuilder::GetLayoutDescription(UserRoles user, std::u16string_view control,
                                                  std::int32_t image_key) const {
  // Fetched outside the try block, so a failure here reaches the caller instead of passing for a
  // layout without entries.
  const auto image = parameters_.GetVirtualMemory(image_key);
  const auto layout = XmlDocument::FromText(kEmptyLayout);
  if (const auto* tree = FindTree(control)) {
    try {
      MenuReader(*tree, user, *image, Describe(*image)).AddEntries(BeginLayout(layout, *tree), kNoMenu);
    } catch (...) {
      LogCaught(HERE);
    }
  }
  // Translation goes over the whole document once, so it must follow the last attribute that may
  // contain a language key. Entries written before a failure are translated and returned too.
  TranslateAttributeValues(layout);
  return layout.Xml();
}

std::u16string CMenuBuilder::GetLayoutDescription(UserRoles user, std::u16string_view control, std::int32_t image_key,
                                                  std::uint32_t view) const {
  const auto image = parameters_.GetVirtualMemory(image_key);
  const auto* tree = FindTree(control);
  if (!tree) return std::u16string(kEmptyLayout);
  try {
    const MenuReader reader(*tree, user, *image, Describe(*image));
    const auto* menu = reader.FindMenu(view);
    // A view that does not exist and one that the user is not offered get the same answer.
    if (!menu) return std::u16string(kEmptyLayout);

    const auto layout = XmlDocument::FromText(kEmptyLayout);
    BeginLayout(layout, *tree);
    // The placeholder view 0 stays in this area; the requested view is added beside it.
    auto area = layout.Select(u"//ApplicationArea");
    if (menu->kind != MenuKind::kTabContainer) {
      AddFields(area, *menu, *image);
    } else if (const auto tabs = reader.GetMenusBelow(view, true); !tabs.empty()) {
      auto container = area.AddElement(u"TabbedContainer");
      container.SetAttribute(u"viewId", CConversions::ToString(view));
      for (const auto* tab : tabs) {
        if (!tab->is_hidden) AddFields(container, *tab, *image);
      }
    }
    TranslateAttributeValues(layout);
    return layout.Xml();
  } catch (...) {
    LogCaught(HERE);
    // Unlike the navigation above, a view that failed halfway is dropped as a whole, and the
    // untouched placeholder is returned.
    return std::u16string(kEmptyLayout);
  }
}

void CMenuBuilder::AddFields(XmlNode parent, const MenuDefinition& menu, const CVirtualMemory& image) const {
  const bool has_columns = menu.columns != MenuColumns::kOne;
  auto view = parent.AddElement(u"GenericView");
  view.SetAttribute(u"viewId", CConversions::ToString(menu.id));
  view.SetAttribute(u"label", menu.label);
  view.SetAttribute(u"layoutManager", has_columns ? u"DoubleColumnLayout" : u"SingleColumnLayout");
  if (has_columns) {
    view.SetAttribute(u"verticalDivider", CConversions::ToString(menu.columns == MenuColumns::kTwoDivided));
  }
  if (menu.help_context != kNoHelpContext) {
    view.SetAttribute(u"helpContextId", CConversions::ToString(menu.help_context));
  }

  // The writer remembers the current row and column, so each view needs a new one and the entries
  // must be added in menu order.
  CControlWriter controls(view, has_columns, image, methods_, interfaces_.library_folder);
  for (const auto& entry : menu.entries) controls.Add(entry);
  // Counts the menu's entries, not the controls that came of them. A menu with no entries or a
  // single caption gets the device's picture; two captions, or one parameter that turns out to be
  // hidden, do not.
  const bool has_fields =
      menu.entries.size() > 1 || (menu.entries.size() == 1 && menu.entries.front().kind != MenuEntryKind::kCaption);
  if (!has_fields) controls.Add({.kind = MenuEntryKind::kImage, .text = interfaces_.device_picture});
}

std::u16string CMenuBuilder::GetNavigationLayoutDescription(UserRoles user, std::u16string_view control,
                                                            std::int32_t image_key) const {
  const auto image = parameters_.GetVirtualMemory(image_key);
  XmlDocument layout;
  auto navigation = layout.AddElement(u"UILayoutDescription").AddElement(u"NavigationArea");
  if (const auto* tree = FindTree(control)) {
    try {
      // The whole tree is covered, starting at the top. The gravest state, which the call returns,
      // is not needed here, since each view already carries its own.
      MenuReader(*tree, user, *image, Describe(*image)).AddStates(navigation, kNoMenu);
    } catch (...) {
      LogCaught(HERE);
    }
  }
  return layout.Xml();
}

}  // namespace dtm
