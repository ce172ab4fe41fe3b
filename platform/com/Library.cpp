#include "platform/com/Library.h"

#include <cstdlib>
#include <dlfcn.h>
#include <fstream>
#include <link.h>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "platform/Clock.h"
#include "platform/Text.h"
#include "platform/com/Com.h"
#include "platform/com/ComError.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kTimeToLeave = std::chrono::seconds(5);

struct Library {
  // Whether only the calling thread has used the library, as far as is known. The library's own threads do not count:
  // they hold a pin.
  bool IsUsedHereAlone() const { return !has_other_users && (!user || *user == std::this_thread::get_id()); }
  void NoteUser() {
    has_other_users = !IsUsedHereAlone();
    user = std::this_thread::get_id();
  }

  HRESULT (*can_unload)() = nullptr;
  int pins = 0;
  std::optional<std::thread::id> user = {};
  bool has_other_users = false;
  std::optional<Clock::milliseconds> unused_since = {};
};

// The loaded libraries, each with one reference at the system's loader. The loader has its own lock and runs code of
// the libraries under it, so it is never called while `mutex` is held.
struct Libraries {
  std::mutex mutex;  // guards by_handle
  std::map<void*, Library> by_handle;
  std::recursive_mutex unloading;  // held while a library is unloaded, and for good when the process ends

  static Libraries& Known() {
    static auto& known = *new Libraries;
    return known;
  }
};

thread_local bool is_unloading = false;

// Whether the end of the file is missing, as after an interrupted copy. The loader does not check that, and the process
// would crash. The last part of a library is its table of sections.
bool IsCutOff(const std::filesystem::path& path) {
  ElfW(Ehdr) header;
  std::ifstream file(path, std::ios::binary);
  if (!file.read(reinterpret_cast<char*>(&header), sizeof(header))) return false;  // the loader tells what is wrong
  file.seekg(0, std::ios::end);
  return static_cast<std::uint64_t>(file.tellg()) < header.e_shoff + header.e_shnum * header.e_shentsize;
}

// Takes over a reference to the library that the loader has counted.
LibraryPin Pin(void* handle, bool is_user) {
  const Library found{reinterpret_cast<HRESULT (*)()>(dlsym(handle, "DllCanUnloadNow"))};
  auto& known = Libraries::Known();
  std::unique_lock lock(known.mutex);
  const auto [place, is_new] = known.by_handle.try_emplace(handle, found);
  auto& library = place->second;
  ++library.pins;
  if (is_user) library.NoteUser();
  lock.unlock();
  if (!is_new) {
    dlclose(handle);
  } else {
    // Of the functions that run at the end of the process, the last registered runs first. So no library is unloaded
    // while its static objects end.
    std::atexit([] { Libraries::Known().unloading.lock(); });
  }
  return LibraryPin(handle);
}

// The library that contains the address, or null for the program itself. The address of the link map is also the
// loader's handle.
link_map* FindLibrary(const void* address) {
  dl_find_object found = {};
  const bool is_known = _dl_find_object(const_cast<void*>(address), &found) == 0;
  return is_known && *found.dlfo_link_map->l_name ? found.dlfo_link_map : nullptr;
}

bool MayUnload(Library& library) {
  if (library.pins > 0 || (library.can_unload && library.can_unload() != S_OK)) {
    library.unused_since.reset();
    return false;
  }
  if (library.IsUsedHereAlone()) return true;
  const auto now = Clock::Elapsed();
  if (!library.unused_since) library.unused_since = now;
  return now - *library.unused_since >= kTimeToLeave;
}

}  // namespace

void LetLibraryGo::operator()(void* handle) const {
  auto& known = Libraries::Known();
  const std::lock_guard lock(known.mutex);
  auto& library = known.by_handle.at(handle);
  --library.pins;
  library.unused_since.reset();
}

LibraryPin LoadLibrary(const std::filesystem::path& path) {
  if (IsCutOff(path)) {
    SetErrorInfo({{}, {}, FromUtf8(path.string() + ": the file is cut off")});
    return nullptr;
  }
  void* handle = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (handle) return Pin(handle, true);
  SetErrorInfo({{}, {}, FromUtf8(dlerror())});
  return nullptr;
}

LibraryPin PinLibraryOf(const void* address) {
  link_map* library = FindLibrary(address);
  if (!library) return nullptr;
  auto& known = Libraries::Known();
  std::unique_lock lock(known.mutex);
  if (const auto found = known.by_handle.find(library); found != known.by_handle.end()) {
    ++found->second.pins;
    return LibraryPin(library);
  }
  lock.unlock();
  return Pin(dlopen(library->l_name, RTLD_NOW | RTLD_NOLOAD), false);
}

void UseLibraryOf(const void* address) {
  auto& known = Libraries::Known();
  const std::lock_guard lock(known.mutex);
  if (const auto found = known.by_handle.find(FindLibrary(address)); found != known.by_handle.end()) {
    found->second.NoteUser();
  }
}

void FreeUnusedLibraries() {
  std::vector<void*> unused;
  auto& known = Libraries::Known();
  std::unique_lock lock(known.mutex);
  for (auto next = known.by_handle.begin(); next != known.by_handle.end();) {
    const auto library = next++;
    if (!MayUnload(library->second)) continue;
    unused.push_back(library->first);
    known.by_handle.erase(library);
  }
  lock.unlock();
  const std::lock_guard unloading(known.unloading);
  const bool was_unloading = std::exchange(is_unloading, true);
  for (void* handle : unused) dlclose(handle);
  is_unloading = was_unloading;
}

bool IsUnloadingLibrary() { return is_unloading; }

}  // namespace dtm
