#pragma once

namespace dtm {

class CDTMCoreImpl;

enum class Confirmation { kShow, kHide };

// Asks the device who it is, for a request that is to work with it. The user learns of another device, and the
// connection is closed. True for the expected one.
bool CheckIdentity(CDTMCoreImpl& core, Confirmation confirmation);

}  // namespace dtm
