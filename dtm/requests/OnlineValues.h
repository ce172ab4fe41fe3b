#pragma once

namespace dtm {

class CDTMCoreImpl;

// For requests that need the device. Connects when there is no connection, makes sure that the expected device answers,
// and reads what decides which online values show. False when that is not possible: the user learns once why, and for a
// while the device is left alone.
bool PrepareOnlineValues(CDTMCoreImpl& core);

// After an exchange that failed. The connection to a device that is gone is closed: the next one may lead to another.
bool IsDeviceStillThere(CDTMCoreImpl& core);

}  // namespace dtm
