#pragma once

#include <cstdint>
#include <optional>

#include "gui/Colours.h"

class QIcon;
class QPixmap;
class QString;

namespace dtm {

// The small pictures of controls, tree, toolbar and status bar.
enum class Icon : std::uint8_t {
  // What a value is, beside its label.
  kNormal,
  kRefreshing,
  kDataSetValue,
  kModified,
  kInvalid,
  kNotAvailable,
  // The connection to the device.
  kConnected,
  kConnecting,
  kDisconnecting,
  kDisconnected,
  kStandBy,
  kDisturbed,
  kCommunicating,
  // What the user works on.
  kDataSet,
  kDataSetLocked,
  kDevice,
  kDeviceLocked,
  kDataSetDiffers,
  kDirectMode,
  // What the device says of its own health.
  kDeactivated,
  kFailure,
  kFunctionalCheck,
  kOffSpecification,
  kMaintenanceRequired,
  kOk,
  // Buttons.
  kTree,
  kPrint,
  kHelp,
};

// 16 by 16 pixels, or as many as the screen needs for that size.
QPixmap GetIcon(Icon icon);
// Null when the file holds no picture. The ground of one that knows no transparent pixels does not show: all that has
// this colour, or else that of its corner.
QPixmap LoadPicture(const QString& file, std::optional<Colour> ground = {});
// For what can be disabled. Left to Qt, that look would depend on the desktop's colours.
QIcon GetIconWithStates(Icon icon);

}  // namespace dtm
