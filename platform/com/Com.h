#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace dtm {

// The result of every call that crosses a library boundary: negative numbers are failures.
using HRESULT = std::int32_t;

constexpr HRESULT S_OK = 0;
constexpr HRESULT S_FALSE = 1;
constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
constexpr HRESULT E_NOINTERFACE = static_cast<HRESULT>(0x80004002);
constexpr HRESULT E_POINTER = static_cast<HRESULT>(0x80004003);
constexpr HRESULT E_ABORT = static_cast<HRESULT>(0x80004004);
constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
constexpr HRESULT E_UNEXPECTED = static_cast<HRESULT>(0x8000FFFF);
constexpr HRESULT E_ACCESSDENIED = static_cast<HRESULT>(0x80070005);
constexpr HRESULT E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E);
constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);

constexpr bool Succeeded(HRESULT result) { return result >= 0; }
constexpr bool Failed(HRESULT result) { return result < 0; }

// A truth value that crosses a library boundary. Only VARIANT_TRUE means yes.
using VARIANT_BOOL = std::int16_t;
constexpr VARIANT_BOOL VARIANT_TRUE = -1;
constexpr VARIANT_BOOL VARIANT_FALSE = 0;

// Names an interface or a class.
struct Guid {
  std::uint32_t data1 = 0;
  std::uint16_t data2 = 0;
  std::uint16_t data3 = 0;
  std::uint8_t data4[8] = {};

  auto operator<=>(const Guid&) const = default;
};

// "{036D1499-387B-11D4-86E1-00E0987270B9}"
std::u16string ToString(const Guid& guid);
// Reads the text form, with or without braces; false for any other text.
bool FromString(std::u16string_view text, Guid& guid);
// Returns a new, unique id.
Guid CreateGuid();

// The root of all interfaces. An interface `IFoo` names itself with `static constexpr Guid kIid`. An interface that
// inherits from another interface than IUnknown or IDispatch also names its parent, with `using Parent = IBar`: its
// objects then answer for both interfaces.
class IUnknown {
 public:
  static constexpr Guid kIid{0x00000000, 0x0000, 0x0000, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

  virtual HRESULT QueryInterface(const Guid& iid, void** object) = 0;
  virtual std::uint32_t AddRef() = 0;
  virtual std::uint32_t Release() = 0;

 protected:
  ~IUnknown() = default;
};

// The base of the interfaces between frame, DTM and controls. Elsewhere it lets scripts call an object; no script does
// so here, and it has no operations.
class IDispatch : public IUnknown {
 public:
  static constexpr Guid kIid{0x00020400, 0x0000, 0x0000, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

 protected:
  ~IDispatch() = default;
};

template <typename Interface>
struct ParentOfInterface {
  static constexpr bool kIsDispatch = std::derived_from<Interface, IDispatch> && !std::same_as<Interface, IDispatch>;
  using Type = std::conditional_t<kIsDispatch, IDispatch, IUnknown>;
};
template <typename Interface>
requires requires { typename Interface::Parent; }
struct ParentOfInterface<Interface> {
  using Type = typename Interface::Parent;
};
template <typename Interface>
using ParentOf = typename ParentOfInterface<Interface>::Type;

// Holds one counted reference to an interface.
template <typename Interface>
class ComPtr {
 public:
  ComPtr() = default;
  ComPtr(std::nullptr_t) {}
  ComPtr(Interface* object) : object_(object) {
    if (object_) object_->AddRef();
  }
  ComPtr(const ComPtr& other) : ComPtr(other.object_) {}
  ComPtr(ComPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <std::derived_from<Interface> Other>
  ComPtr(const ComPtr<Other>& other) : ComPtr(other.Get()) {}
  ~ComPtr() { Reset(); }

  ComPtr& operator=(ComPtr other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  Interface* Get() const { return object_; }
  Interface* operator->() const { return object_; }
  Interface& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  bool operator==(const ComPtr&) const = default;

  void Reset() {
    if (auto* object = std::exchange(object_, nullptr)) object->Release();
  }
  // Gives up the reference: the caller must release it.
  Interface* Detach() { return std::exchange(object_, nullptr); }
  // The place where a call writes an interface with a reference that this object then owns. Releases the present one.
  Interface** Out() {
    Reset();
    return &object_;
  }

  // Another interface of the same object; empty when the object does not have it.
  template <typename Other>
  ComPtr<Other> As() const {
    ComPtr<Other> other;
    if (object_) object_->QueryInterface(Other::kIid, reinterpret_cast<void**>(other.Out()));
    return other;
  }

 private:
  Interface* object_ = nullptr;
};

}  // namespace dtm
