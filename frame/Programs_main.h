#pragma once

#include <optional>

#include "platform/Clock.h"

namespace dtm {

// Both show a simulated detector through the DTM, until the user ends it or the time is over.
void ShowReadings(std::optional<Clock::milliseconds> duration);
void ShowWindow(std::optional<Clock::milliseconds> duration);

}  // namespace dtm
