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

// Gives a call the image to work on, without keeping the image locked. The call locks the image for each piece of
// reading or changing, and holds no lock while the device is asked.
class SharedImage {
 public:
  SharedImage(CVirtualMemory& image, std::recursive_mutex& mutex) : image_(&image), mutex_(&mutex) {}

  LockedImage Lock() const { return {*image_, *mutex_}; }
  bool operator==(const SharedImage&) const = default;

 private:
  CVirtualMemory* image_;
  std::recursive_mutex* mutex_;
};

// The images of a device model. Each image belongs to its creator.
class CParameters {
 public:
  // Returns false when the key is already taken.
  bool AddVirtualMemory(CVirtualMemory& image, std::int32_t key);
  // GetImage and GetVirtualMemory raise std::runtime_error for an unknown key.
  SharedImage GetImage(std::int32_t key) const { return Share(Find(key)); }
  LockedImage GetVirtualMemory(std::int32_t key) const { return GetImage(key).Lock(); }
  // Shares an image that the caller owns and that has no key here.
  SharedImage Share(CVirtualMemory& image) const { return {image, mutex_}; }

  bool IsModified(std::int32_t key) const { return GetVirtualMemory(key)->IsModified(); }

 private:
  CVirtualMemory& Find(std::int32_t key) const;

  std::map<std::int32_t, CVirtualMemory*> images_;
  mutable std::recursive_mutex mutex_;  // guards what the images hold
};

}  // namespace dtm
