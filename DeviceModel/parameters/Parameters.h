#pragma once

#include <cstdint>
#include <map>
#include <mutex>

#include "DeviceModel/parameters/VirtualMemory.h"

namespace dtm {

enum ImageKey : std::int32_t { kOfflineImage = 1, kOnlineImage = 2 };

// An image that no other thread uses as long as this object lives.
class LockedImage {
 public:
  LockedImage(CVirtualMemory& image, std::recursive_mutex& mutex) : lock_(mutex), image_(image) {}

  CVirtualMemory& operator*() const { return image_; }
  CVirtualMemory* operator->() const { return &image_; }

 private:
  std::unique_lock<std::recursive_mutex> lock_;
  CVirtualMemory& image_;
};

// The images of a device model, one of which is selected. A thread can select another for itself. The images belong to
// whoever created them.
class CParameters {
 public:
  // False when the key is taken. The first image is selected.
  bool AddVirtualMemory(CVirtualMemory& image, std::int32_t key);
  // Raises std::runtime_error for an unknown key.
  LockedImage GetVirtualMemory(std::int32_t key) const { return {Find(key), mutex_}; }
  LockedImage GetSelectedVirtualMemory() const;

  // Selects an image for the calling thread, as long as the object lives.
  class Selection {
   public:
    Selection(const CParameters& parameters, std::int32_t key);
    // One that the thread has for itself.
    Selection(const CParameters& parameters, CVirtualMemory& image);
    Selection(const Selection&) = delete;
    Selection& operator=(const Selection&) = delete;
    ~Selection();

   private:
    friend class CParameters;
    const CParameters& parameters_;
    CVirtualMemory& image_;
    const Selection* const earlier_;  // of the same thread
  };

  bool IsModified(std::int32_t key) const { return GetVirtualMemory(key)->IsModified(); }

 private:
  CVirtualMemory& Find(std::int32_t key) const;

  std::map<std::int32_t, CVirtualMemory*> images_;
  CVirtualMemory* selected_ = nullptr;
  mutable std::recursive_mutex mutex_;  // guards what the images hold
};

}  // namespace dtm
