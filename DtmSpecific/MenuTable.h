#pragma once

#include "DeviceModel/views/MenuDefinition.h"

namespace dtm {

// The user-interface controls, by their ProgIDs.
constexpr std::u16string_view kOnlineControl = u"Velmor_Zemla_DTM_OnlineUI.UICtrl";
constexpr std::u16string_view kOfflineControl = u"Velmor_Zemla_DTM_OfflineUI.UICtrl";

// The menus of both controls.
extern const std::span<const MenuTree> kDetectorMenus;

}  // namespace dtm
