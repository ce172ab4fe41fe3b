#pragma once

#include <csignal>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <string_view>
#include <system_error>
#include <unistd.h>

namespace dtm {

// Makes a folder and returns its name: the pattern with other characters in place of the XXXXXX at its end.
inline std::string MakeTemporaryFolder(const std::filesystem::path& pattern) {
  std::string name = pattern;
  mkdtemp(name.data());
  return name;
}

// Never raises: what it can not remove stays.
inline void RemoveFolder(const std::filesystem::path& folder) {
  std::error_code error;
  std::filesystem::remove_all(folder, error);
}

// The folder that holds all temporary folders of a process. It is deleted when the process ends, also when a signal
// ends the process.
class TemporaryFolders {
 public:
  static const std::string& Path() {
    static const TemporaryFolders folders;
    return folders.path_;
  }

 private:
  TemporaryFolders() : path_(MakeTemporaryFolder(std::filesystem::temp_directory_path() / "dtm_XXXXXX")) {
    present = path_.c_str();
    for (const int signal : {SIGHUP, SIGINT, SIGQUIT, SIGTERM}) {
      if (std::signal(signal, End) == SIG_IGN) std::signal(signal, SIG_IGN);
    }
  }
  ~TemporaryFolders() { RemoveFolder(path_); }

  // The signal may interrupt any thread anywhere, and the other threads go on writing files until the process has
  // ended. So another process waits for that end and deletes the folder.
  static void End(int signal) {
    const auto process = getpid();
    if (_Fork() == 0) {
      constexpr std::timespec kMillisecond{0, 1000000};
      while (getppid() == process) nanosleep(&kMillisecond, nullptr);
      execl("/bin/rm", "rm", "-rf", present, nullptr);
      _exit(1);
    }
    std::signal(signal, SIG_DFL);
    raise(signal);
  }

  static inline const char* present = nullptr;
  const std::string path_;
};

// A temporary folder. It is deleted with this object, but for what somebody still writes there: that goes when the
// process ends.
class TemporaryFolder {
 public:
  TemporaryFolder() = default;
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;
  ~TemporaryFolder() { RemoveFolder(path_); }

  const std::filesystem::path& Path() const { return path_; }

  std::filesystem::path Write(const std::filesystem::path& name, std::string_view content) const {
    std::filesystem::create_directories((path_ / name).parent_path());
    std::ofstream(path_ / name, std::ios::binary) << content;
    return path_ / name;
  }
  std::string Read(const std::filesystem::path& name) const {
    std::ifstream file(path_ / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

 private:
  const std::filesystem::path path_ = MakeTemporaryFolder(TemporaryFolders::Path() + "/XXXXXX");
};

}  // namespace dtm
