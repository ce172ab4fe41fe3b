#pragma once

#include <atomic>
#include <utility>

#include "platform/com/Com.h"

namespace dtm {

// The objects of this library that are alive. Each library counts its own.
__attribute__((visibility("hidden"))) inline std::atomic<std::int32_t> living_objects = 0;

// Counts references and answers for the interfaces of an object and what they inherit from, the first that fits. The
// object ends with its last reference. Inside another object (aggregated), the outer one counts and answers instead.
// A constructor may hand the object out only when nothing can fail any more: an error ends the object, whoever holds
// it.
template <typename First, typename... Others>
class Unknown : public First, public Others... {
 public:
  HRESULT QueryInterface(const Guid& iid, void** object) final { return outer_->QueryInterface(iid, object); }
  std::uint32_t AddRef() final { return outer_->AddRef(); }
  std::uint32_t Release() final { return outer_->Release(); }

  // Makes a new object part of an outer one, which takes it over through the interface that this returns.
  IUnknown* AggregateInto(IUnknown* outer) {
    if (outer) outer_ = outer;
    return &inner_;
  }

 protected:
  Unknown() { ++living_objects; }
  virtual ~Unknown() { --living_objects; }

  // The part of the object that answers for an interface, if there is one. An object that does not always offer all of
  // its interfaces overrides this.
  virtual void* FindInterface(const Guid& iid) {
    void* found = FindIn<First>(this, iid);
    (void)(found || ... || (found = FindIn<Others>(this, iid)));
    return found;
  }

 private:
  // Answers for the object alone.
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

// The way to make an object: a plain `new` leaves its first reference to be taken over.
template <typename Object, typename... Arguments>
ComPtr<Object> MakeCom(Arguments&&... arguments) {
  ComPtr<Object> object;
  *object.Out() = new Object(std::forward<Arguments>(arguments)...);
  return object;
}

}  // namespace dtm
