#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

// The roles of a user, as a set. A menu shows to the users who have at least one of its roles.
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
  std::uint32_t id = 0;            // of the parameter or custom dialog
  std::u16string_view text = {};   // a method's name, the words of a caption or text, or the path of a picture
  bool is_read_only = false;       // the user can't edit the value here, even if the parameter is writable
  std::span<const PathStep> path;  // from the collection or array that `id` names to the shown parameter
  std::uint32_t bit = 0;           // the only flag to show; 0 shows all flags
  bool fits_text = false;          // makes the field as wide as the longest text of the parameter
  std::int32_t width = kOwnWidth;
  std::int32_t help_context = kNoHelpContext;
  bool shows_dataset_icon = false;
  bool is_horizontal = true;  // of a float bar
};

enum class MenuKind : std::uint8_t {
  kView,
  kTabContainer,  // shows its tabs, and no entries of its own
  kTab,           // a view inside the tab container that is its parent; has no entry in the navigation tree
};
enum class MenuColumns : std::uint8_t { kOne, kTwo, kTwoDivided };

constexpr std::uint32_t kNoMenu = 0;

// An entry of the navigation tree together with the view that it opens.
struct MenuDefinition {
  std::uint32_t id;      // also the id of the view
  std::uint32_t parent;  // kNoMenu at the top
  std::u16string_view label;
  std::span<const MenuEntry> entries;
  UserRoles roles = kAllUsers;
  MenuKind kind = MenuKind::kView;
  MenuColumns columns = MenuColumns::kOne;
  std::int32_t help_context = kNoHelpContext;
  // A hidden menu and the menus below it have no entry in the navigation tree, but the menu's view opens by its id. A
  // hidden tab does not show.
  bool is_hidden = false;
};

// All menus of one user-interface control, in the order in which the control shows them.
struct MenuTree {
  std::u16string_view control;  // its ProgID
  std::span<const MenuDefinition> menus;
  bool hides_navigation = false;
};

}  // namespace dtm
