#pragma once

#include <cstdint>

#include "DeviceModel/parameters/Parameters.h"
#include "foundation/ControlContract.h"

namespace dtm {

// A control names its kind with the number of a UIKind. Older online controls have other numbers: 0, and also 4 and 12,
// which do not work with the device.
constexpr bool IsKind(std::int32_t ui_type, UIKind kind) { return ui_type == static_cast<std::int32_t>(kind); }
constexpr bool WorksWithDevice(std::int32_t ui_type) { return ui_type == 0 || IsKind(ui_type, UIKind::kOnline); }

// Returns the image that the control shows; 0, which is no image, for an unknown kind.
constexpr std::int32_t GetImageKey(std::int32_t ui_type) {
  if (IsKind(ui_type, UIKind::kOffline)) return kOfflineImage;
  const bool is_online = WorksWithDevice(ui_type) || ui_type == 4 || ui_type == 12;
  return is_online ? std::int32_t{kOnlineImage} : 0;
}

}  // namespace dtm
