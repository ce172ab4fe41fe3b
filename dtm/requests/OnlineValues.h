#pragma once

namespace dtm {

class CDTMCoreImpl;

// For requests that only read: connects when needed, and makes sure that the expected device answers. The user learns
// at once when it is another one than that where a calibration has left a sensor blind.
bool ReachDevice(CDTMCoreImpl& core);
// For all others: reaches the device, and reads what decides which online values show. False when that is not possible.
bool PrepareOnlineValues(CDTMCoreImpl& core);
// The same for controls that want to show them, and may cancel the reading. Tells whether there was one, whose end all
// controls learn (142).
bool RefreshOnlineValues(CDTMCoreImpl& core);

}  // namespace dtm
