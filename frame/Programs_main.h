#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "frame/InstalledDtm.h"
#include "platform/Clock.h"

class QWidget;

namespace dtm {

// ShowReadings and ShowWindow show a simulated detector through the DTM, until the user ends that or the time is over.
// ShowWindow returns false at once when there is no screen for a window.
void ShowReadings(std::optional<Clock::milliseconds> duration);
bool ShowWindow(std::optional<Clock::milliseconds> duration);
// Prints the detector's values as an HTML page.
void WritePage(const std::filesystem::path& file);

// Makes the window alone, for a thread that has an event loop. Tests can give it DTMs of their own.
std::unique_ptr<QWidget> MakeFrameWindow(const CreateDtm& create_dtm = InstalledDtm::CreateDtm);
// Serves the window until it closes. A signal to end the program stands for a user who wants to close the window: he
// may be asked, and stay. Unless he goes on in a window or a message, the next signal ends the program at once.
void RunUntilClosed(QWidget& window);

}  // namespace dtm
