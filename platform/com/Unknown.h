#pragma once

#include <atomic>
#include <utility>

#include "platform/com/Com.h"

namespace dtm {

// The number of living objects of this library. Each library has its own count.
__attribute__((visibility("hidden"))) inline std::atomic<std::int32_t> living_objects = 0;

// Implements IUnknown for an object with these interfaces. QueryInterface also finds the interfaces from which they
// inherit, and gives the first that fits. The object ends with its last reference. When it is part of an outer object
// (aggregated), the outer object counts references and answers QueryInterface instead. A constructor may hand the
// object out only when nothing can fail any more: an error ends the object, even if others hold references.
template <typename First, typename... Others>
class Unknown : public First, public Others... {
 public:
  HRESULT QueryInterface(const Guid& iid, void** object) final { return outer_->QueryInterface(iid, object); }
  std::uint32_t AddRef() final { return outer_->AddRef(); }
  std::uint32_t Release() final { return outer_->Release(); }

  // Makes a new object part of an outer object, or leaves it on its own when `outer` is null. The caller owns the
  // object's first reference through the returned interface.
  IUnknown* AggregateInto(IUnknown* outer) {
    if (outer) outer_ = outer;
    return &inner_;
  }

 protected:
  Unknown() { ++living_objects; }
  virtual ~Unknown() { --living_objects; }

  // Returns the object's pointer for an interface, or null when the object does not have the interface. An object that
  // does not always offer all of its interfaces overrides this.
  virtual void* FindInterface(const Guid& iid) {
    void* found = FindIn<First>(this, iid);
    (void)(found || ... || (found = FindIn<Others>(this, iid)));
    return found;
  }

 private:
  // The object's own IUnknown, which an outer object uses.
  class Inner final : public IUnknown {
   public:
    explicit Inner(Unknown& object) : object_(object) {}

    HRESULT QueryInterface(const Guid& iid, void** object) override {
      if (!object) return E_POINTER;
      *object = iid == IUnknown::kIid ? this : object_.FindInterface(iid);
      if (!*object) return E_NOINTERFACE;
      static_cast<IUnknown*>(*object)->AddRef();
      return S_OK;
    }
    std::uint32_t AddRef() override { return ++references_; }
    std::uint32_t Release() override {
      const std::uint32_t left = --references_;
      if (left == 0) {
        references_ = 1;  // a destructor may lend the object out once more
        delete &object_;
      }
      return left;
    }

   private:
    Unknown& object_;
    std::atomic<std::uint32_t> references_ = 1;  // the creator's: a constructor may hand the object out
  };

  template <typename Interface>
  static void* FindIn(Interface* part, const Guid& iid) {
    if constexpr (std::same_as<Interface, IUnknown>) {
      return nullptr;
    } else {
      return iid == Interface::kIid ? part : FindIn<ParentOf<Interface>>(part, iid);
    }
  }

  Inner inner_{*this};
  IUnknown* outer_ = &inner_;
};

// Makes an object. Use it in place of `new`, after which somebody must still take over the first reference.
template <typename Object, typename... Arguments>
ComPtr<Object> MakeCom(Arguments&&... arguments) {
  ComPtr<Object> object;
  *object.Out() = new Object(std::forward<Arguments>(arguments)...);
  return object;
}

}  // namespace dtm
