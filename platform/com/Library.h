#pragma once

#include <filesystem>
#include <memory>
#include <mutex>
#include <type_traits>
#include <utility>

namespace dtm {

// A LibraryPin keeps a library loaded as long as it lives. A library without pins stays loaded until
// FreeUnusedLibraries is called, and is unloaded on the thread that calls it.
struct LetLibraryGo {
  void operator()(void* handle) const;
};
using LibraryPin = std::unique_ptr<void, LetLibraryGo>;

// Loads a library for the calling thread; empty when that fails, and the error info tells why.
LibraryPin LoadLibrary(const std::filesystem::path& path);
// Pins the library that contains this address; empty for the program itself.
LibraryPin PinLibraryOf(const void* address);
// Notes that the calling thread uses the library that contains this address. For a thread that does not tell when it
// has left the library's code.
void UseLibraryOf(const void* address);

// Unloads the libraries of which nothing is in use. A library that only the calling thread has used is unloaded at
// once. Any other must have been found unused for some seconds, since a thread may just be leaving its code. A
// library's own threads and messages keep it loaded.
void FreeUnusedLibraries();

// Whether the calling thread is just unloading a library. A static object that ends at any other time ends because the
// process does.
bool IsUnloadingLibrary();

// The objects that end when this library is unloaded. Each library has its own list.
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
  std::mutex mutex_;  // guards last_ while ends are added
  End* last_ = nullptr;
};
__attribute__((visibility("hidden"))) inline constinit LibraryEnds library_ends;

// For a static variable that other threads may use. The object ends when its library is unloaded, but not when the
// process ends, since other threads may still run then. The variable itself has no destructor, because that could run
// while another thread unloads the library.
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
