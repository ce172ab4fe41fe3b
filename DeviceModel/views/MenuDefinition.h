#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

// What a user is, as a set. A menu shows to those who share a role with it.
using UserRoles = std::uint32_t;
enum UserRole : UserRoles {
  kObserver = 0x01,
  kOperator = 0x02,
  kMaintenance = 0x04,
  kPlanningEngineer = 0x08,
  kOemService = 0x10,
  kAdministrator = 0x20,
  kAllUsers = 0x3F,
};

enum class MenuEntryKind : std::uint8_t {
  kParameter,
  kMethod,
  kCaption,
  kStaticText,
  kImage,
  kFloatBar,
  kCustomDialog,
  kColumnBreak,  // the following controls stand in the second column
  kRowBreak,     // the next control begins a row, in the first column
};

constexpr std::int32_t kNoHelpContext = -1;
constexpr std::int32_t kOwnWidth = -1;

// One control of a view, or a break between controls. Texts in braces are language keys.
struct MenuEntry {
  MenuEntryKind kind;
  std::uint32_t id = 0;            // of the parameter or dialog
  std::u16string_view text = {};   // a method's name, what a caption or text says, the path of a picture
  bool is_read_only = false;       // for the user; the parameter may be writable
  std::span<const PathStep> path;  // to the parameter to show, from the collection or array that `id` names
  std::uint32_t bit = 0;           // the only flag to show; 0 shows all
  bool fits_text = false;          // as wide as the longest text that the parameter holds
  std::int32_t width = kOwnWidth;
  std::int32_t help_context = kNoHelpContext;
  bool shows_dataset_icon = false;
  bool is_horizontal = true;  // of a float bar
};

enum class MenuKind : std::uint8_t {
  kView,
  kTabContainer,  // shows its tabs, and no entries
  kTab,           // a view inside the tab container that is its parent; no entry of the tree
};
enum class MenuColumns : std::uint8_t { kOne, kTwo, kTwoDivided };

constexpr std::uint32_t kNoMenu = 0;

// An entry of the navigation tree together with the view that it opens.
struct MenuDefinition {
  std::uint32_t id;      // also the view's
  std::uint32_t parent;  // kNoMenu at the top
  std::u16string_view label;
  std::span<const MenuEntry> entries;
  UserRoles roles = kAllUsers;
  MenuKind kind = MenuKind::kView;
  MenuColumns columns = MenuColumns::kOne;
  std::int32_t help_context = kNoHelpContext;
  bool is_hidden = false;  // has no entry, and none below it, but can be asked for by its id; a tab does not show
};

// All menus of one user-interface control, in the order in which it shows them.
struct MenuTree {
  std::u16string_view control;  // its ProgID
  std::span<const MenuDefinition> menus;
  bool hides_navigation = false;
};

}  // namespace dtm
