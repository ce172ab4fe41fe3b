#pragma once

#include <dlfcn.h>
#include <filesystem>

namespace dtm {

// Whether a test has a library in its process.
inline bool IsLoaded(const std::filesystem::path& library) {
  void* handle = dlopen(library.c_str(), RTLD_NOW | RTLD_NOLOAD);
  if (handle) dlclose(handle);
  return handle != nullptr;
}

}  // namespace dtm
