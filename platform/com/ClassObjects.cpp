#include "platform/com/ClassObjects.h"

#include <dlfcn.h>

#include "platform/Text.h"
#include "platform/com/ClassRegistry.h"
#include "platform/com/ComError.h"

namespace dtm {

namespace {

class ClassFactory : public Unknown<IClassFactory> {
 public:
  ClassFactory(const ClassDefinition& definition, std::atomic<std::int32_t>& in_use)
      : definition_(definition), in_use_(in_use) {
    ++in_use_;
  }

  HRESULT CreateInstance(IUnknown* outer, const Guid& iid, void** object) override {
    if (!object) return E_POINTER;
    *object = nullptr;
    return definition_.create(outer, iid, object);
  }
  HRESULT LockServer(bool lock) override {
    in_use_ += lock ? 1 : -1;
    return S_OK;
  }

 private:
  ~ClassFactory() override { --in_use_; }

  const ClassDefinition& definition_;
  std::atomic<std::int32_t>& in_use_;
};

template <typename Function>
Function* FindExport(const LibraryPin& library, const char* name) {
  return library ? reinterpret_cast<Function*>(dlsym(library.get(), name)) : nullptr;
}

HRESULT CallExport(const std::filesystem::path& path, const char* name) {
  const auto library = LoadLibrary(std::filesystem::absolute(path));
  auto* function = FindExport<HRESULT()>(library, name);
  return function ? function() : E_FAIL;
}

HRESULT Create(const std::optional<ClassEntry>& entry, IUnknown* outer, const Guid& iid, void** object) {
  if (!object) return E_POINTER;
  *object = nullptr;
  if (!entry) return REGDB_E_CLASSNOTREG;
  const auto library = LoadLibrary(entry->library);
  auto* get_class = FindExport<HRESULT(const Guid&, const Guid&, void**)>(library, "DllGetClassObject");
  if (!get_class) return E_FAIL;
  ComPtr<IClassFactory> factory;
  HRESULT result = get_class(entry->class_id, IClassFactory::kIid, reinterpret_cast<void**>(factory.Out()));
  if (Succeeded(result)) result = factory ? factory->CreateInstance(outer, iid, object) : E_FAIL;
  return Succeeded(result) && !*object ? E_NOINTERFACE : result;
}

}  // namespace

HRESULT CreateObject(const Guid& class_id, IUnknown* outer, const Guid& iid, void** object) {
  return Create(ClassRegistry::Find(class_id), outer, iid, object);
}

HRESULT CreateObject(std::u16string_view prog_id, IUnknown* outer, const Guid& iid, void** object) {
  return Create(ClassRegistry::Find(prog_id), outer, iid, object);
}

HRESULT RegisterLibrary(const std::filesystem::path& library) { return CallExport(library, "DllRegisterServer"); }
HRESULT UnregisterLibrary(const std::filesystem::path& library) { return CallExport(library, "DllUnregisterServer"); }

HRESULT library::GetClassObject(std::span<const ClassDefinition> classes, std::atomic<std::int32_t>& in_use,
                                const Guid& class_id, const Guid& iid, void** object) {
  if (!object) return E_POINTER;
  *object = nullptr;
  for (const auto& definition : classes) {
    if (definition.class_id == class_id) return MakeCom<ClassFactory>(definition, in_use)->QueryInterface(iid, object);
  }
  return CLASS_E_CLASSNOTAVAILABLE;
}

HRESULT library::Register(std::span<const ClassDefinition> classes, const void* address, bool add) try {
  Dl_info info = {};
  if (dladdr(address, &info) == 0) return E_FAIL;
  for (const auto& definition : classes) {
    if (add) {
      ClassRegistry::Add({definition.class_id,
                          std::u16string(definition.prog_id),
                          std::filesystem::absolute(info.dli_fname),
                          {definition.categories.begin(), definition.categories.end()}});
    } else {
      ClassRegistry::Remove(definition.class_id);
    }
  }
  return S_OK;
} catch (const std::exception& error) {
  SetErrorInfo({{}, {}, FromUtf8(error.what())});
  return E_FAIL;
}

}  // namespace dtm
