#pragma once

#include "DeviceModel/views/MenuDefinition.h"

namespace dtm {

// The user-interface controls, by their ProgIDs.
constexpr std::u16string_view kOnlineControl = u"Velmor_Zemla_DTM_OnlineUI.UICtrl";
constexpr std::u16string_view kOfflineControl = u"Velmor_Zemla_DTM_OfflineUI.UICtrl";

// What each of them shows of the detector.
extern const std::span<const MenuTree> kDetectorMenus;

}  // namespace dtm
