#pragma once

#include <cstdlib>
#include <filesystem>

#include "frame/OwnClassRegistry.h"
#include "platform/TemporaryFolder.h"
#include "platform/com/ClassObjects.h"
#include "platform/com/ComError.h"
#include "platform/fdt/DtmInterfaces.h"

namespace dtm {

// The DTM's library as its setup leaves it on a machine: registered, with a place for its log, which is gone with
// this object. Both are the process's own.
class InstalledDtm {
 public:
  InstalledDtm() {
    setenv("XDG_DATA_HOME", folder_.Path().c_str(), 1);
    UseOwnClassRegistry();
    Check(RegisterLibrary(library_));
  }

  ~InstalledDtm() { FreeUnusedLibraries(); }

  const std::filesystem::path& Library() const { return library_; }
  // Takes the library to a place where it stands alone, also in the registry.
  void MoveAway() {
    Check(UnregisterLibrary(library_));
    std::filesystem::copy(library_, folder_.Path());
    library_ = folder_.Path() / library_.filename();
    ClassRegistry::SetFile(folder_.Path() / "classes.txt");
    Check(RegisterLibrary(library_));
  }
  std::string ReadLog() const { return folder_.Read("Ostrelsoft/DTMlogging/Velmor_Zemla.log"); }

  // As any frame does it.
  static HRESULT CreateDtm(ComPtr<IDtm>& dtm) { return CreateObject(u"Velmor_Zemla.DTMCore", dtm); }

 private:
  const TemporaryFolder folder_;
  std::filesystem::path library_ = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "libVelmor_Zemla.so";
};

}  // namespace dtm
