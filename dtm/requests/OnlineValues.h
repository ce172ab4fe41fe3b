#pragma once

namespace dtm {

class CDTMCoreImpl;

// For requests that need the device: reaches it, and reads what decides which online values show. False when that is
// not possible; the device is then left alone for a while.
bool PrepareOnlineValues(CDTMCoreImpl& core);

}  // namespace dtm
