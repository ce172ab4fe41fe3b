#pragma once

#include <dlfcn.h>
#include <filesystem>

namespace dtm {

// Whether the library is loaded in this process.
inline bool IsLoaded(const std::filesystem::path& library) {
  void* handle = dlopen(library.c_str(), RTLD_NOW | RTLD_NOLOAD);
  if (handle) dlclose(handle);
  return handle != nullptr;
}

}  // namespace dtm
