#pragma once

#include "DeviceModel/commands/CommandSelector.h"

namespace dtm {

// The HART commands that the detector understands. All device models share them.
const CCommandStore& GetDetectorCommands();
// Which of them reads or writes a parameter.
const CCommandSelector& GetDetectorCommandSelector();

}  // namespace dtm
