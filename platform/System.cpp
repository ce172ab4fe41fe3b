#include "platform/System.h"

#include <algorithm>
#include <cstdlib>
#include <dlfcn.h>
#include <fcntl.h>
#include <fstream>
#include <poll.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/Text.h"

namespace dtm {

namespace {

std::string ReadDistributionName() {
  std::ifstream file("/etc/os-release");
  constexpr std::string_view kKey = "PRETTY_NAME=\"";
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with(kKey)) return line.substr(kKey.size(), line.rfind('"') - kKey.size());
  }
  return "Linux";
}

// Writes all bytes but the plain ones as codes, since some bytes have a meaning in an address.
std::string ToUrl(const std::filesystem::path& file) {
  constexpr std::string_view kPlain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789/-._~";
  std::string url = "file://";
  for (const auto byte : file.string()) {
    char code[] = "%00";
    std::snprintf(code, sizeof(code), "%%%02X", static_cast<std::uint8_t>(byte));
    url += kPlain.find(byte) != kPlain.npos ? std::string(1, byte) : code;
  }
  return url;
}

// Returns the end of a pipe from which the script's output can be read, or -1. Waits for the shell, but not for
// processes that the shell leaves in the background.
int StartScript(std::string script, std::string first, std::string second) {
  int ends[2] = {};
  if (pipe2(ends, O_CLOEXEC) != 0) return -1;
  std::string name = "sh", option = "-c";
  char* const arguments[] = {name.data(),  option.data(), script.data(), name.data(),
                             first.data(), second.data(), nullptr};
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
  pid_t shell = 0;
  if (posix_spawn(&shell, "/bin/sh", &actions, nullptr, arguments, environ) == 0) waitpid(shell, nullptr, 0);
  posix_spawn_file_actions_destroy(&actions);
  close(ends[1]);
  return ends[0];
}

}  // namespace

SystemInformation GetSystemInformation() {
  utsname system = {};
  uname(&system);
  constexpr auto kBits = sizeof(void*) == 8 ? ", 64-bit" : ", 32-bit";
  return {FromUtf8(ReadDistributionName() + kBits), FromUtf8(system.release)};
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

bool ShowPage(const std::filesystem::path& page, std::string_view id) {
  std::error_code ignored;
  if (!std::filesystem::exists(page, ignored)) return false;
  // The shell starts xdg-open in the background, which tells afterwards whether it succeeded. The answer may take long:
  // xdg-open may run until the browser ends.
  constexpr auto kScript = R"({ { xdg-open "$1" || xdg-open "$2"; } >/dev/null 2>&1 && echo yes || echo no; } &)";
  constexpr int kPatienceMs = 3000;
  const int answer = StartScript(kScript, ToUrl(page) + "#" + std::string(id), page);
  if (answer < 0) return false;
  pollfd told{answer, POLLIN, 0};
  char first = 'y';
  if (poll(&told, 1, kPatienceMs) != 0 && read(answer, &first, 1) != 1) first = 'n';
  close(answer);
  return first == 'y';
}

std::filesystem::path GetProgramFile() {
  std::error_code unknown;
  return std::filesystem::read_symlink("/proc/self/exe", unknown);
}

std::filesystem::path GetAppDataFolder() {
  if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder) return folder;
  const char* home = std::getenv("HOME");
  return home ? std::filesystem::path(home) / ".local/share" : std::filesystem::path();
}

}  // namespace dtm
