#pragma once

#include <cstdint>

#include "DeviceModel/parameters/Parameters.h"

namespace dtm {

// How a control names its kind: 1 offline, 2 online. Older ones have other numbers for online, and work with the device
// only as 0 or 2.
constexpr bool WorksWithDevice(std::int32_t ui_type) { return ui_type == 0 || ui_type == 2; }

// The image that the control shows; a key without an image for an unknown kind.
constexpr std::int32_t GetImageKey(std::int32_t ui_type) {
  if (ui_type == 1) return kOfflineImage;
  const bool is_online = WorksWithDevice(ui_type) || ui_type == 4 || ui_type == 12;
  return is_online ? std::int32_t{kOnlineImage} : 0;
}

}  // namespace dtm
