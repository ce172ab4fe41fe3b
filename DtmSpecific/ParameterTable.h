#pragma once

#include "DeviceModel/ParameterTable.h"

// The detector's own parameters, the codes of the HART standard, and the parameters of the universal commands.
extern const ParameterTable kDetectorParameters;
