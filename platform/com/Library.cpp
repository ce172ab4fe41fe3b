#include "platform/com/Library.h"

#include <atomic>
#include <cstdlib>
#include <dlfcn.h>
#include <fstream>
#include <link.h>

#include "platform/Text.h"
#include "platform/com/ComError.h"

namespace dtm {

namespace {

std::atomic<bool> is_process_ending = false;

// The loader maps a file without looking for its end, so a copy that was broken off would bring down the process. The
// last thing in a library is its table of sections.
bool IsCutOff(const std::filesystem::path& path) {
  ElfW(Ehdr) header;
  std::ifstream file(path, std::ios::binary);
  if (!file.read(reinterpret_cast<char*>(&header), sizeof(header))) return false;  // the loader tells what is wrong
  file.seekg(0, std::ios::end);
  return static_cast<std::uint64_t>(file.tellg()) < header.e_shoff + header.e_shnum * header.e_shentsize;
}

}  // namespace

void CloseLibrary::operator()(void* handle) const { dlclose(handle); }

LibraryPin LoadLibrary(const std::filesystem::path& path) {
  if (IsCutOff(path)) {
    SetErrorInfo({{}, {}, FromUtf8(path.string() + ": the file is cut off")});
    return nullptr;
  }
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
