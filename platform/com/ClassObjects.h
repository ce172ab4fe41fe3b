#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <span>
#include <string_view>

#include "platform/com/Com.h"
#include "platform/com/ComError.h"
#include "platform/com/Library.h"
#include "platform/com/Unknown.h"

namespace dtm {

constexpr HRESULT CLASS_E_NOAGGREGATION = static_cast<HRESULT>(0x80040110);
constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = static_cast<HRESULT>(0x80040111);
constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);

class IClassFactory : public IUnknown {
 public:
  static constexpr Guid kIid{0x00000001, 0x0000, 0x0000, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

  // An outer object that aggregates the new object must ask for IUnknown.
  virtual HRESULT CreateInstance(IUnknown* outer, const Guid& iid, void** object) = 0;
  // Keeps the library loaded without an object.
  virtual HRESULT LockServer(bool lock) = 0;

 protected:
  ~IClassFactory() = default;
};

// Creates an object of a registered class, and loads the class's library when needed. The error info tells why that
// failed.
HRESULT CreateObject(const Guid& class_id, IUnknown* outer, const Guid& iid, void** object);
HRESULT CreateObject(std::u16string_view prog_id, IUnknown* outer, const Guid& iid, void** object);
template <typename Class, typename Interface>
HRESULT CreateObject(const Class& id, ComPtr<Interface>& object) {
  return CreateObject(id, nullptr, Interface::kIid, reinterpret_cast<void**>(object.Out()));
}
// Lets a library write its classes into the registry, or take them out. The error info tells why that failed.
HRESULT RegisterLibrary(const std::filesystem::path& library);
HRESULT UnregisterLibrary(const std::filesystem::path& library);

// A class that a library offers, as EXPORT_CLASSES takes it.
struct ClassDefinition {
  Guid class_id;
  std::u16string_view prog_id;  // "Some.Class.1" may also be asked for without its version
  HRESULT (*create)(IUnknown* outer, const Guid& iid, void** object);
  std::span<const Guid> categories = {};
};

// A constructor that can't make its object raises a ComError. The caller gets the error's result and error info.
template <typename Object>
HRESULT CreateInstanceOf(IUnknown* outer, const Guid& iid, void** object) try {
  if (outer && iid != IUnknown::kIid) return CLASS_E_NOAGGREGATION;
  ComPtr<IUnknown> inner;
  *inner.Out() = (new Object)->AggregateInto(outer);
  return inner->QueryInterface(iid, object);
} catch (const ComError& error) {
  SetErrorInfo(error.Info());
  return error.Result();
} catch (const std::bad_alloc&) {
  return E_OUTOFMEMORY;
} catch (...) {
  return E_UNEXPECTED;
}

namespace library {

HRESULT GetClassObject(std::span<const ClassDefinition> classes, std::atomic<std::int32_t>& in_use,
                       const Guid& class_id, const Guid& iid, void** object);
HRESULT Register(std::span<const ClassDefinition> classes, const void* address, bool add);

}  // namespace library

// Defines the four exports of a library that offers classes, from a table of ClassDefinitions.
#define EXPORT_CLASSES(classes)                                                                                       \
  extern "C" {                                                                                                        \
  __attribute__((visibility("default"))) HRESULT DllGetClassObject(const Guid& class_id, const Guid& iid, void** o) { \
    return library::GetClassObject(classes, living_objects, class_id, iid, o);                                        \
  }                                                                                                                   \
  __attribute__((visibility("default"))) HRESULT DllCanUnloadNow() { return living_objects == 0 ? S_OK : S_FALSE; }   \
  __attribute__((visibility("default"))) HRESULT DllRegisterServer() {                                                \
    return library::Register(classes, &living_objects, true);                                                         \
  }                                                                                                                   \
  __attribute__((visibility("default"))) HRESULT DllUnregisterServer() {                                              \
    return library::Register(classes, &living_objects, false);                                                        \
  }                                                                                                                   \
  }

}  // namespace dtm
