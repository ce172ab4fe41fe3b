/*
 * Lets objects be used from apartments other than their own. Lend wraps an object in a shared
 * reference that notes the apartment it was lent in. Call runs a function there, and Take hands
 * out the object itself at home or, elsewhere, a proxy from the factory registered for the
 * interface. The apartment's lists of lent objects and waiting calls are changed here under
 * Waitable::Lock.
 */
#include "platform/Proxy.h"

#include <map>
#include <mutex>

namespace {

// The map is made at its first use, so registrations in other files may come before this file's
// globals are set up.
std::map<Guid, proxy::Factory>& Factories() {
  static std::map<Guid, proxy::Factory> factories;
  return factories;
}

struct IUnknownProxy : Proxy<IUnknown> {
  using Proxy::Proxy;
};
const ProxyRegistration<IUnknownProxy> registration;

}  // namespace

// Registration happens while libraries are loaded, which is one thread at a time.
void proxy::Register(const Guid& iid, Factory factory) { Factories()[iid] = factory; }

std::shared_ptr<ObjectReference> ObjectReference::Lend(IUnknown* object, const Guid& iid) {
  if (!object) return nullptr;
  void* known = nullptr;
  // An object that answers here already stands for a reference, which is passed on whatever the
  // iid.
  if (Succeeded(object->QueryInterface(proxy::kReferenceIid, &known))) {
    const auto& reference = *static_cast<std::shared_ptr<const ObjectReference>*>(known);
    return std::const_pointer_cast<ObjectReference>(reference);
  }
  std::shared_ptr<ObjectReference> reference(new ObjectReference);
  reference->iid_ = iid;
  reference->object_ = object;
  object->AddRef();
  if (auto* home = Apartment::Current()) {
    const std::lock_guard lock(Waitable::Lock());
    reference->home_ = home->shared_from_this();
    home->lent_.emplace(reference.get(), object);
  }
  return reference;
}

ObjectReference::~ObjectReference() {
  if (home_) {
    const std::lock_guard lock(Waitable::Lock());
    if (home_->lent_.erase(this) == 0) return;  // the apartment ended and let the object go
    if (home_.get() != Apartment::Current()) {
      // Captures the pointer and not this, which is gone when the home apartment gets to the call.
      home_->calls_.push_back([object = object_](bool) { object->Release(); });
      home_->WakeUp();
      return;
    }
  }
  // The lock ended with the block above, so the object is not released under it.
  object_->Release();
}

HRESULT ObjectReference::Call(const std::function<HRESULT(IUnknown*)>& function) const {
  return home_ ? home_->Call([&] { return function(object_); }) : function(object_);
}

HRESULT ObjectReference::Take(void** object) const {
  *object = nullptr;
  if (!home_ || home_.get() == Apartment::Current()) {
    object_->AddRef();
    *object = object_;
    return S_OK;
  }
  const auto factory = Factories().find(iid_);
  if (factory == Factories().end()) return E_NOINTERFACE;
  *object = factory->second(shared_from_this());
  return S_OK;
}

HRESULT ObjectReference::Query(const Guid& iid, void** object) const {
  if (iid == iid_) return Take(object);
  *object = nullptr;
  std::shared_ptr<ObjectReference> reference;
  // Lend runs inside the call, where the object's own apartment is the current one, so the new
  // reference gets the same home.
  const HRESULT result = Call([&](IUnknown* own) {
    ComPtr<IUnknown> found;
    const HRESULT answer = own->QueryInterface(iid, reinterpret_cast<void**>(found.Out()));
    reference = Lend(found.Get(), iid);
    return answer;
  });
  return Failed(result) ? result : reference->Take(object);
}
