#include "platform/com/Library.h"

#include <atomic>
#include <cstdlib>
#include <dlfcn.h>
#include <link.h>

#include "platform/Text.h"
#include "platform/com/ComError.h"

namespace dtm {

namespace {

std::atomic<bool> is_process_ending = false;

}  // namespace

void CloseLibrary::operator()(void* handle) const { dlclose(handle); }

LibraryPin LoadLibrary(const std::filesystem::path& path) {
  LibraryPin library(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL));
  if (!library) SetErrorInfo({{}, {}, FromUtf8(dlerror())});
  return library;
}

LibraryPin PinLibraryOf(const void* address) {
  dl_find_object found = {};
  if (_dl_find_object(const_cast<void*>(address), &found) != 0) return nullptr;
  const char* name = found.dlfo_link_map->l_name;
  return LibraryPin(*name ? dlopen(name, RTLD_NOW | RTLD_NOLOAD) : nullptr);
}

bool IsProcessEnding() { return is_process_ending; }

// What is registered last runs first.
bool NoteEndOfProcess() {
  return std::atexit([] { is_process_ending = true; }) == 0;
}

}  // namespace dtm
