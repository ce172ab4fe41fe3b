#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace dtm {

// What the log tells about the machine.
struct SystemInformation {
  std::u16string description;  // "Debian GNU/Linux 12 (bookworm), 64-bit"
  std::u16string version;      // "6.1.0"
};
SystemInformation GetSystemInformation();

// A path from a text that may be written with backslashes, such as ".\XML\DTMInfo.xml".
std::filesystem::path ToPath(std::u16string_view text);
// The folder of the program or library that holds this address.
std::filesystem::path GetModuleDirectory(const void* address);
// Lets the desktop show an HTML page, beginning at the element with this id if the browser can do that. Returns false
// when the page, the desktop or a browser is missing. Blocks for some seconds at most; without an answer by then, it
// returns true.
bool ShowPage(const std::filesystem::path& page, std::string_view id);
// The file of the running program; empty when it is unknown.
std::filesystem::path GetProgramFile();
// Where programs keep the user's data.
std::filesystem::path GetAppDataFolder();

}  // namespace dtm
