#pragma once

namespace dtm {

class CDTMCoreImpl;

// For requests that only read: connects when needed, and makes sure that the expected device answers. Tells the user at
// once when another device answers than before, and what calibrations were left at the earlier one.
bool ReachDevice(CDTMCoreImpl& core);
// For all other requests: reaches the device, and reads what decides which online values show. Returns false when that
// is not possible.
bool PrepareOnlineValues(CDTMCoreImpl& core);
// The same for controls that want to show these values, and may cancel the reading. Returns whether anything was read;
// all controls learn the end of the reading (kConsistencyEnded).
bool RefreshOnlineValues(CDTMCoreImpl& core);

}  // namespace dtm
