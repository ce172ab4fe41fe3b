#pragma once

#include <cstdlib>
#include <filesystem>
#include <functional>

#include "frame/OwnClassRegistry.h"
#include "platform/TemporaryFolder.h"
#include "platform/com/ClassObjects.h"
#include "platform/com/ComError.h"
#include "platform/fdt/DtmInterfaces.h"

namespace dtm {

using CreateDtm = std::function<HRESULT(ComPtr<IDtm>& dtm)>;

// The DTM's library as its setup leaves it on a machine: registered, and with a folder for its log. Registry and folder
// belong to this process. The folder is deleted with this object.
class InstalledDtm {
 public:
  InstalledDtm() {
    setenv("XDG_DATA_HOME", folder_.Path().c_str(), 1);
    UseOwnClassRegistry();
    Check(RegisterLibrary(library_));
  }

  ~InstalledDtm() { FreeUnusedLibraries(); }

  const std::filesystem::path& Library() const { return library_; }
  // Moves the library to a folder without the libraries that it needs, and registers it alone.
  void MoveAway() {
    Check(UnregisterLibrary(library_));
    std::filesystem::copy(library_, folder_.Path());
    library_ = folder_.Path() / library_.filename();
    ClassRegistry::SetFile(folder_.Path() / "classes.txt");
    Check(RegisterLibrary(library_));
  }
  std::string ReadLog() const { return folder_.Read("Ostrelsoft/DTMlogging/Velmor_Zemla.log"); }

  // Creates a DTM as any frame does.
  static HRESULT CreateDtm(ComPtr<IDtm>& dtm) { return CreateObject(u"Velmor_Zemla.DTMCore", dtm); }

 private:
  const TemporaryFolder folder_;
  std::filesystem::path library_ = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "libVelmor_Zemla.so";
};

}  // namespace dtm
