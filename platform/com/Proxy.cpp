/*
 * Lets apartments use each other's objects. Lend wraps an object in an ObjectReference, tied to
 * the apartment it was lent in unless the object is agile. Take then gives the object itself at
 * home, and elsewhere a proxy from the factory registered for the interface, while Call and Post
 * bring work to the home. Waitable::Lock guards an apartment's lent objects; the factories have
 * their own mutex.
 */
#include "platform/com/Proxy.h"

#include <map>
#include <mutex>

namespace dtm {

namespace {

// The proxies that libraries bring, several perhaps for the same interface. Libraries come and go while threads call
// each other.
struct Factories {
  std::mutex mutex;  // guards the rest
  std::multimap<Guid, proxy::Factory> by_interface;

  static Factories& Known() {
    // Never deleted, so threads that still run while the process ends can use it.
    static auto& known = *new Factories;
    return known;
  }
};

const LibraryObject<ProxyRegistration<IUnknown>> unknown;
const LibraryObject<ProxyRegistration<IDispatch>> dispatch;

}  // namespace

void proxy::Register(const Guid& iid, Factory factory) {
  auto& known = Factories::Known();
  const std::lock_guard lock(known.mutex);
  known.by_interface.emplace(iid, factory);
}

void proxy::Withdraw(Factory factory) {
  auto& known = Factories::Known();
  const std::lock_guard lock(known.mutex);
  // Another library's factory for the same interface stays, and Find can still return it.
  std::erase_if(known.by_interface, [&](const auto& entry) { return entry.second == factory; });
}

proxy::Factory proxy::Find(const Guid& iid) {
  auto& known = Factories::Known();
  const std::lock_guard lock(known.mutex);
  const auto found = known.by_interface.find(iid);
  return found == known.by_interface.end() ? nullptr : found->second;
}

std::shared_ptr<ObjectReference> ObjectReference::Lend(IUnknown* object, const Guid& iid) {
  if (!object) return nullptr;
  void* known = nullptr;
  // The answer to this id is the address of a shared_ptr, not a counted interface, so nothing is
  // released here. Sharing that reference keeps its home instead of adding a second one.
  if (Succeeded(object->QueryInterface(proxy::kReferenceIid, &known)) && known) {
    const auto& reference = *static_cast<std::shared_ptr<const ObjectReference>*>(known);
    return std::const_pointer_cast<ObjectReference>(reference);
  }
  std::shared_ptr<ObjectReference> reference(new ObjectReference);
  reference->iid_ = iid;
  reference->object_ = object;
  object->AddRef();
  ComPtr<IUnknown> agile;
  object->QueryInterface(IAgileObject::kIid, reinterpret_cast<void**>(agile.Out()));
  if (auto* home = Apartment::Current(); home && !agile) {
    const std::lock_guard lock(Waitable::Lock());
    reference->home_ = home->shared_from_this();
    home->lent_.insert(&reference->object_);
  }
  return reference;
}

ObjectReference::~ObjectReference() {
  if (home_) {
    const std::lock_guard lock(Waitable::Lock());
    if (home_->lent_.erase(&object_) == 0) return;  // the apartment has ended and released the object
    if (home_.get() != Apartment::Current()) {
      // The work captures the pointer and not `this`, which is being destroyed.
      home_->Push([object = object_](bool) { RunInNewChain([object] { object->Release(); }); });
      return;
    }
  }
  object_->Release();
}

HRESULT ObjectReference::Call(const std::function<HRESULT(IUnknown*)>& function) const {
  // Tests `object_` when the call runs, not when it is made, since the apartment may release the
  // object in between.
  const auto call = [&] { return object_ ? function(object_) : RPC_E_DISCONNECTED; };
  return home_ ? home_->Call(call) : call();
}

void ObjectReference::Post(std::function<void()> function) const {
  if (!home_ || home_.get() == Apartment::Current()) return function();
  struct Work {
    void operator()(bool is_alive) const {
      if (is_alive) RunInNewChain(run);
    }
    std::shared_ptr<void> library;  // released after `run`, whose code it holds
    std::function<void()> run;
  };
  // The return address lies in the code that called Post, so that code's library stays loaded
  // until the work is gone.
  Work work{PinLibraryOf(__builtin_return_address(0)), std::move(function)};
  const std::lock_guard lock(Waitable::Lock());
  if (home_->sleeper_) home_->Push(std::move(work));
}

HRESULT ObjectReference::Take(void** object) const {
  *object = nullptr;
  const bool is_at_home = !home_ || home_.get() == Apartment::Current();
  if (is_at_home && object_) {  // null when an ending apartment has released it: calls of the proxy then fail
    // The object's first word points to its virtual table, which lies in the library that
    // implements it.
    if (!home_) UseLibraryOf(*reinterpret_cast<const void* const*>(object_));
    object_->AddRef();
    *object = object_;
    return S_OK;
  }
  const auto create = proxy::Find(iid_);
  if (!create) return E_NOINTERFACE;
  *object = create(shared_from_this());
  return S_OK;
}

HRESULT ObjectReference::Query(const Guid& iid, void** object) const {
  if (iid == iid_) return Take(object);
  *object = nullptr;
  std::shared_ptr<ObjectReference> reference;
  // Lend runs inside the call, so the found interface gets the object's apartment as its home.
  // Take runs after it on the caller's thread, and chooses between object and proxy there.
  const HRESULT result = Call([&](IUnknown* own) {
    ComPtr<IUnknown> found;
    const HRESULT answer = own->QueryInterface(iid, reinterpret_cast<void**>(found.Out()));
    reference = Lend(found.Get(), iid);
    return answer;
  });
  if (Failed(result)) return result;
  return reference ? reference->Take(object) : E_NOINTERFACE;
}

}  // namespace dtm
