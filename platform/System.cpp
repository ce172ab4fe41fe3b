#include "platform/System.h"

#include <algorithm>
#include <cstdlib>
#include <dlfcn.h>
#include <fstream>
#include <mutex>
#include <optional>
#include <sys/utsname.h>

#include "platform/Text.h"

namespace dtm {

namespace {

std::mutex mutex;
std::optional<SystemInformation> information_for_test;

std::string ReadDistributionName() {
  std::ifstream file("/etc/os-release");
  constexpr std::string_view kKey = "PRETTY_NAME=\"";
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with(kKey)) return line.substr(kKey.size(), line.rfind('"') - kKey.size());
  }
  return "Linux";
}

}  // namespace

SystemInformation GetSystemInformation() {
  const std::lock_guard lock(mutex);
  if (information_for_test) return *information_for_test;

  utsname system = {};
  uname(&system);
  std::error_code ignored;
  constexpr auto kBits = sizeof(void*) == 8 ? ", 64-bit" : ", 32-bit";
  return {FromUtf8(ReadDistributionName() + kBits),
          FromUtf8(system.release),
          std::filesystem::read_symlink("/proc/self/exe", ignored).filename().u16string(),
          {}};
}

void SetSystemInformation(SystemInformation information) {
  const std::lock_guard lock(mutex);
  information_for_test = std::move(information);
}

std::filesystem::path ToPath(std::u16string_view text) {
  std::u16string native(text);
  std::replace(native.begin(), native.end(), u'\\', u'/');
  return std::filesystem::path(native).lexically_normal();
}

std::filesystem::path GetModuleDirectory(const void* address) {
  Dl_info info = {};
  if (dladdr(address, &info) == 0 || !info.dli_fname) return std::filesystem::current_path();
  return std::filesystem::canonical(info.dli_fname).parent_path();
}

std::filesystem::path GetAppDataFolder() {
  if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder) return folder;
  const char* home = std::getenv("HOME");
  return home ? std::filesystem::path(home) / ".local/share" : std::filesystem::path();
}

}  // namespace dtm
