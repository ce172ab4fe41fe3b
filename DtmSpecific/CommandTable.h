#pragma once

#include "DeviceModel/commands/CommandSelector.h"

namespace dtm {

// The HART commands that the detector understands. All device models share them.
const CCommandStore& GetDetectorCommands();
// Knows which of these commands reads or writes a parameter.
const CCommandSelector& GetDetectorCommandSelector();

}  // namespace dtm
