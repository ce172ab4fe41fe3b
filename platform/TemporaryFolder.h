#pragma once

#include <csignal>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <string_view>
#include <unistd.h>

namespace dtm {

// Makes the folder, whose name ends with XXXXXX, and gives its real name.
inline std::string MakeTemporaryFolder(const std::filesystem::path& pattern) {
  std::string name = pattern;
  mkdtemp(name.data());
  return name;
}

// Holds all test folders of a process, and ends with it, also when a signal ends that.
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
  ~TemporaryFolders() { std::filesystem::remove_all(path_); }

  // The signal may come at any point of any thread, and the others go on writing until the process has ended. So
  // another process waits for that.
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

// A folder for one test, which is gone afterwards.
class TemporaryFolder {
 public:
  TemporaryFolder() = default;
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;
  ~TemporaryFolder() { std::filesystem::remove_all(path_); }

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
