/*
 * Takes an exclusive flock on a descriptor of its own; closing that descriptor releases the lock.
 */
#include "platform/FileLock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace dtm {

FileLock::FileLock(const std::filesystem::path& file)
    : descriptor_(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666)) {
  // A signal can interrupt the wait, which then starts again.
  while (*this && flock(descriptor_, LOCK_EX) != 0 && errno == EINTR) {
  }
}

FileLock::~FileLock() {
  if (*this) close(descriptor_);
}

}  // namespace dtm
