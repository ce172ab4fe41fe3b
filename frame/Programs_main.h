#pragma once

#include <filesystem>
#include <optional>

#include "platform/Clock.h"

namespace dtm {

// Both show a simulated detector through the DTM, until the user ends it or the time is over.
void ShowReadings(std::optional<Clock::milliseconds> duration);
void ShowWindow(std::optional<Clock::milliseconds> duration);
// Prints its values as an HTML page.
void WritePage(const std::filesystem::path& file);

}  // namespace dtm
