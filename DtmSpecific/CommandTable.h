#pragma once

#include "DeviceModel/CommandDefinition.h"

// The HART commands that the detector understands.
extern const CommandTable kDetectorCommands;
