#pragma once

#include <cstdint>
#include <map>
#include <mutex>

#include "DeviceModel/parameters/VirtualMemory.h"

namespace dtm {

enum ImageKey : std::int32_t { kOfflineImage = 1, kOnlineImage = 2 };

// The images of a device model, one of which is selected. A thread can select another for itself. The images belong to
// whoever created them.
class CParameters {
 public:
  // False when the key is taken. The first image is selected.
  bool AddVirtualMemory(CVirtualMemory& image, std::int32_t key);
  // Raises std::runtime_error for an unknown key.
  CVirtualMemory& GetVirtualMemory(std::int32_t key) const;

  // For all threads that selected nothing themselves. Call it while the model starts.
  void SelectVirtualMemory(std::int32_t key) { selected_ = &GetVirtualMemory(key); }
  CVirtualMemory& GetSelectedVirtualMemory() const;

  // Selects an image for the calling thread, as long as the object lives.
  class Selection {
   public:
    Selection(const CParameters& parameters, std::int32_t key);
    Selection(const Selection&) = delete;
    Selection& operator=(const Selection&) = delete;
    ~Selection();
  };

  // Hold it while images are used that other threads use as well.
  std::recursive_mutex& GetLock() const { return lock_; }
  bool IsModified(std::int32_t key) const;

 private:
  std::map<std::int32_t, CVirtualMemory*> images_;
  CVirtualMemory* selected_ = nullptr;
  mutable std::recursive_mutex lock_;
};

}  // namespace dtm
