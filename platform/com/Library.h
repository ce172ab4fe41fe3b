#pragma once

#include <filesystem>
#include <memory>
#include <mutex>
#include <type_traits>
#include <utility>

namespace dtm {

// Keeps a library loaded as long as it lives. Afterwards the library waits for FreeUnusedLibraries: it ends on no other
// thread than the one that calls that.
struct LetLibraryGo {
  void operator()(void* handle) const;
};
using LibraryPin = std::unique_ptr<void, LetLibraryGo>;

// Loads a library for the calling thread; empty when that fails, and the error info tells why.
LibraryPin LoadLibrary(const std::filesystem::path& path);
// Keeps the library that holds this address; empty for the program itself.
LibraryPin PinLibraryOf(const void* address);
// For a thread that gets something of the library that holds this address, and tells nobody when it has left it.
void UseLibraryOf(const void* address);

// Unloads the libraries that nothing of is in use: at once those that only the calling thread has used, others when
// they have been found unused for some seconds, since a thread may be just leaving one. A library's own threads and
// messages keep it.
void FreeUnusedLibraries();

// Whether the calling thread is just unloading a library. When a static object ends otherwise, the process does.
bool IsUnloadingLibrary();

// What ends with this library: each has its own.
class LibraryEnds {
 public:
  constexpr LibraryEnds() = default;
  ~LibraryEnds() {
    while (IsUnloadingLibrary() && last_) {
      const std::unique_ptr<End> end(std::exchange(last_, last_->before));
      end->run(end->object);
    }
  }
  void Add(void (*run)(void* object), void* object) {
    const std::lock_guard lock(mutex_);
    last_ = new End{run, object, last_};
  }

 private:
  struct End {
    void (*run)(void*);
    void* object;
    End* before;
  };
  std::mutex mutex_;  // guards the next one while ends are added
  End* last_ = nullptr;
};
__attribute__((visibility("hidden"))) inline constinit LibraryEnds library_ends;

// What a static variable holds when other threads may use it: it ends with its library, but not with the process, in
// which they may still run. The variable itself has nothing to end: that could come while another thread unloads its
// library.
template <typename Object>
class LibraryObject {
 public:
  template <typename... Arguments>
  explicit LibraryObject(Arguments&&... arguments) : object_(*new Object(std::forward<Arguments>(arguments)...)) {
    library_ends.Add([](void* object) { delete static_cast<Object*>(object); },
                     const_cast<std::remove_const_t<Object>*>(&object_));
  }
  LibraryObject(const LibraryObject&) = delete;
  LibraryObject& operator=(const LibraryObject&) = delete;

  Object& operator*() const { return object_; }
  Object* operator->() const { return &object_; }

 private:
  Object& object_;
};

}  // namespace dtm
