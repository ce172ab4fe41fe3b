#pragma once

#include "DeviceModel/parameters/ParameterTable.h"

namespace dtm {

// The detector's own parameters, the codes of the HART standard, and the parameters of the universal commands.
extern const ParameterTable kDetectorParameters;

}  // namespace dtm
