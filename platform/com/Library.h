#pragma once

#include <filesystem>
#include <memory>

namespace dtm {

// Keeps a library loaded as long as it lives. The library ends where the last one is let go: never do that under a
// lock.
struct CloseLibrary {
  void operator()(void* handle) const;
};
using LibraryPin = std::unique_ptr<void, CloseLibrary>;

// Loads a library; empty when that fails, and the error info tells why.
LibraryPin LoadLibrary(const std::filesystem::path& path);
// Keeps the library that holds this address; empty for the program itself.
LibraryPin PinLibraryOf(const void* address);

// Whether the process is ending. Threads may still run then, so the destructor of a static object lets stay what they
// use; when its library is unloaded, it ends that. Only objects that exist when NoteEndOfProcess is called learn of it.
bool IsProcessEnding();
bool NoteEndOfProcess();

}  // namespace dtm
