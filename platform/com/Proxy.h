#pragma once

#include <atomic>
#include <concepts>
#include <memory>
#include <tuple>

#include "platform/com/Apartment.h"
#include "platform/com/Com.h"
#include "platform/com/ComError.h"
#include "platform/com/Operations.h"
#include "platform/com/Unknown.h"
#include "platform/com/Variant.h"

namespace dtm {

// An interface pointer that other threads may hold. Only the apartment that lent the object touches it, and runs the
// calls of other threads. An object lent by a thread without an apartment may be called on any thread.
class ObjectReference : public std::enable_shared_from_this<ObjectReference> {
 public:
  // Returns null for a null pointer, and for a proxy the reference that the proxy uses.
  static std::shared_ptr<ObjectReference> Lend(IUnknown* object, const Guid& iid);
  ~ObjectReference();

  // Gives the interface for use on the calling thread, with a reference: the object itself on its own thread, a proxy
  // on any other. Returns E_NOINTERFACE when a proxy is needed and the interface has none.
  HRESULT Take(void** object) const;
  // Another interface of the object, for use on the calling thread.
  HRESULT Query(const Guid& iid, void** object) const;
  HRESULT Call(const std::function<HRESULT(IUnknown*)>& function) const;
  // Runs the function on the object's thread: at once when that is the calling thread, otherwise like a call, but
  // nobody waits for it. Nothing runs when the object's apartment has ended. The function must not raise.
  void Post(std::function<void()> function) const;

 private:
  ObjectReference() = default;

  Guid iid_;
  std::shared_ptr<Apartment> home_;
  IUnknown* object_ = nullptr;
};

// An object with this interface may be called on any thread: it never needs a proxy.
class IAgileObject : public IUnknown {
 public:
  static constexpr Guid kIid{0x3D6B1F70, 0x52A9, 0x4C1E, {0xB8, 0x04, 0x6E, 0x93, 0xD7, 0x2A, 0x50, 0xC6}};

 protected:
  ~IAgileObject() = default;
};

namespace proxy {

using Factory = void* (*)(std::shared_ptr<const ObjectReference>);
void Register(const Guid& iid, Factory factory);
void Withdraw(Factory factory);
// Returns null for an interface without a proxy, which can't cross threads.
Factory Find(const Guid& iid);

// QueryInterface with this id gives the ObjectReference that a proxy uses.
constexpr Guid kReferenceIid{0xC9A52B1E, 0x6D0F, 0x4E53, {0x8C, 0x1B, 0x27, 0x5E, 0x90, 0x4A, 0x6F, 0x31}};

template <typename Type>
concept ComInterface = std::derived_from<Type, IUnknown>;

template <ComInterface Interface>
ComPtr<Interface> Take(const std::shared_ptr<ObjectReference>& reference) {
  ComPtr<Interface> object;
  if (reference) reference->Take(reinterpret_cast<void**>(object.Out()));
  return object;
}

// Carries one argument to the other apartment and back. `There` runs in the other apartment, and its result lives until
// the operation returns.
template <typename Type>
struct Passage {
  static bool IsOpen() { return true; }
  explicit Passage(Type argument) : value(argument) {}
  Type There() { return value; }
  void Back() {}

  Type value;
};

template <ComInterface Interface>
struct Passage<Interface*> {
  struct Guest {
    operator Interface*() const { return object.Get(); }
    ComPtr<Interface> object;
  };

  static bool IsOpen() { return Find(Interface::kIid) != nullptr; }
  explicit Passage(Interface* argument) : lent(ObjectReference::Lend(argument, Interface::kIid)) {}
  Guest There() { return {Take<Interface>(lent)}; }
  void Back() {}

  std::shared_ptr<ObjectReference> lent;
};

template <ComInterface Interface>
struct Passage<Interface**> {
  struct Guest {
    ~Guest() { passage.lent = ObjectReference::Lend(object.Get(), Interface::kIid); }
    operator Interface**() { return passage.target ? object.Out() : nullptr; }
    Passage& passage;
    ComPtr<Interface> object;
  };

  static bool IsOpen() { return Find(Interface::kIid) != nullptr; }
  explicit Passage(Interface** argument) : target(argument) {}
  Guest There() { return {*this, {}}; }
  void Back() {
    if (target) *target = Take<Interface>(lent).Detach();
  }

  Interface** target;
  std::shared_ptr<ObjectReference> lent;
};

// A Variant may hold an object, which is lent like an argument of its own.
template <>
struct Passage<const Variant&> {
  static bool IsOpen() { return true; }
  explicit Passage(const Variant& argument)
      : value(argument), lent(ObjectReference::Lend(argument.object.Get(), IUnknown::kIid)) {
    value.object.Reset();
  }
  Variant There() const {
    auto there = value;
    there.object = Take<IUnknown>(lent);
    return there;
  }
  void Back() {}

  Variant value;
  std::shared_ptr<ObjectReference> lent;
};

template <>
struct Passage<Variant*> {
  struct Guest {
    ~Guest() { passage.held = Passage<const Variant&>(value); }
    operator Variant*() { return passage.target ? &value : nullptr; }
    Passage& passage;
    Variant value;
  };

  static bool IsOpen() { return true; }
  explicit Passage(Variant* argument) : target(argument), held(target ? *target : Variant()) {}
  Guest There() { return {*this, held.There()}; }
  void Back() {
    if (target) *target = held.There();
  }

  Variant* target;
  Passage<const Variant&> held;
};

// Not defined: the interface behind a void** is not known, so no proxy can carry it.
template <>
struct Passage<void**>;

}  // namespace proxy

// Keeps an interface for all threads: Get returns it for use on the calling thread, or null when there is none.
template <typename Interface>
class GlobalInterface {
 public:
  GlobalInterface() = default;
  // Raises E_NOINTERFACE for an interface without a proxy.
  explicit GlobalInterface(Interface* object) : reference_(ObjectReference::Lend(object, Interface::kIid)) {
    if (object && !proxy::Find(Interface::kIid)) throw ComError(E_NOINTERFACE);
  }

  explicit operator bool() const { return reference_ != nullptr; }
  ComPtr<Interface> Get() const { return proxy::Take<Interface>(reference_); }

 private:
  std::shared_ptr<ObjectReference> reference_;
};

// Stands for an object of another apartment. An interface that crosses threads has one line in a source file, in its
// own namespace, which makes its proxy known as long as the library is loaded:
//
//   PROXY(IFoo, Bar, Baz);  // all its operations but the inherited ones
//
// The receiver of an interface pointer, as an argument or as a result, may use it on its own thread. An operation with
// a parameter whose interface has no proxy returns E_NOINTERFACE. The caller owns the texts and objects that a call
// gives back, also when the call failed.
#define PROXY(Interface, ...)         \
  OPERATIONS(Interface, __VA_ARGS__); \
  const LibraryObject<ProxyRegistration<Interface>> Interface##Registration

template <typename Interface>
class Proxy : public Interface {
 public:
  explicit Proxy(std::shared_ptr<const ObjectReference> reference) : reference_(std::move(reference)) {
    ++living_objects;
  }
  virtual ~Proxy() { --living_objects; }

  HRESULT QueryInterface(const Guid& iid, void** object) override {
    if (iid != proxy::kReferenceIid) return reference_->Query(iid, object);
    *object = &reference_;
    return S_OK;
  }
  std::uint32_t AddRef() override { return ++count_; }
  std::uint32_t Release() override {
    const std::uint32_t left = --count_;
    if (left == 0) delete this;
    return left;
  }

 protected:
  template <typename Owner, typename... Parameters>
  HRESULT Forward(HRESULT (Owner::*operation)(Parameters...), std::type_identity_t<Parameters>... arguments) {
    if (!(proxy::Passage<Parameters>::IsOpen() && ...)) return E_NOINTERFACE;
    std::tuple<proxy::Passage<Parameters>...> passages{arguments...};
    return std::apply(
        [&](auto&... passage) {
          const HRESULT result = reference_->Call(
              [&](IUnknown* object) { return (static_cast<Interface*>(object)->*operation)(passage.There()...); });
          (passage.Back(), ...);
          return result;
        },
        passages);
  }

 private:
  std::shared_ptr<const ObjectReference> reference_;
  std::atomic<std::uint32_t> count_ = 0;
};

template <typename Interface>
class ProxyRegistration {
 public:
  ProxyRegistration() { proxy::Register(Interface::kIid, Create); }
  ProxyRegistration(const ProxyRegistration&) = delete;
  ProxyRegistration& operator=(const ProxyRegistration&) = delete;
  ~ProxyRegistration() { proxy::Withdraw(Create); }

 private:
  static void* Create(std::shared_ptr<const ObjectReference> reference) {
    Interface* object = new Implementation<Interface, Proxy<Interface>>(std::move(reference));
    object->AddRef();
    return object;
  }
};

}  // namespace dtm
