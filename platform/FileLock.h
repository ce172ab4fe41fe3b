#pragma once

#include <filesystem>

namespace dtm {

// Lets one thread of one process at a time do something, as long as it lives: all who lock the same file. Makes the
// file when it is missing. False when that can't be, and then nobody is held up.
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
