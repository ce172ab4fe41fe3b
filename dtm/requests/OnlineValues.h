#pragma once

namespace dtm {

class CDTMCoreImpl;

// For requests that need the device: reaches it, and reads what decides which online values show. False when that is
// not possible; the device is then left alone for a while.
bool PrepareOnlineValues(CDTMCoreImpl& core);
// The same for controls that want to show them, and may cancel the reading. Tells whether there was one, whose end all
// controls learn (142).
bool RefreshOnlineValues(CDTMCoreImpl& core);

}  // namespace dtm
