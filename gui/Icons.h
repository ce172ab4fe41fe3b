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
  // The state of a value, beside its label.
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
// Returns a null picture when the file holds none. A picture without transparency gets a transparent background: all
// pixels that have the colour `ground`, or without it the colour of the top left corner.
QPixmap LoadPicture(const QString& file, std::optional<Colour> ground = {});
// For buttons that can be disabled. Their disabled look is made here, since Qt's own would depend on the desktop's
// colours.
QIcon GetIconWithStates(Icon icon);

}  // namespace dtm
