#pragma once

#include <filesystem>

namespace dtm {

// Locks a file as long as the object lives. The constructor blocks while another thread or process has the file locked.
// It makes the file when it is missing. When the file can't be opened, the object converts to false and locks nothing.
class FileLock {
 public:
  explicit FileLock(const std::filesystem::path& file);
  FileLock(const FileLock&) = delete;
  FileLock& operator=(const FileLock&) = delete;
  ~FileLock();

  explicit operator bool() const { return descriptor_ >= 0; }

 private:
  const int descriptor_;
};

}  // namespace dtm
