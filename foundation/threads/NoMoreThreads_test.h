#pragma once

#include <cstddef>
#include <pthread.h>

namespace dtm {

// As long as it lives, no thread can be created: there is no room for its stack.
class NoMoreThreads {
 public:
  NoMoreThreads() {
    pthread_getattr_default_np(&normal_);
    pthread_attr_t huge = normal_;
    pthread_attr_setstacksize(&huge, std::size_t{1} << 47);
    pthread_setattr_default_np(&huge);
  }
  NoMoreThreads(const NoMoreThreads&) = delete;
  NoMoreThreads& operator=(const NoMoreThreads&) = delete;
  ~NoMoreThreads() {
    pthread_setattr_default_np(&normal_);
    pthread_attr_destroy(&normal_);
  }

 private:
  pthread_attr_t normal_;
};

}  // namespace dtm
