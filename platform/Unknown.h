#pragma once

#include <atomic>
#include <utility>

#include "platform/Com.h"

// Counts references and answers for the interfaces of an object, which ends with its last reference. The first
// interface also stands for IUnknown.
template <typename First, typename... Others>
class Unknown : public First, public Others... {
 public:
  HRESULT QueryInterface(const Guid& iid, void** object) override {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (iid == IUnknown::kIid || iid == First::kIid) *object = static_cast<First*>(this);
    ((iid == Others::kIid ? void(*object = static_cast<Others*>(this)) : void()), ...);
    if (!*object) return E_NOINTERFACE;
    AddRef();
    return S_OK;
  }
  std::uint32_t AddRef() override { return ++references_; }
  std::uint32_t Release() override {
    const std::uint32_t left = --references_;
    if (left == 0) delete this;
    return left;
  }

 protected:
  virtual ~Unknown() = default;

 private:
  std::atomic<std::uint32_t> references_ = 0;
};

template <typename Object, typename... Arguments>
ComPtr<Object> MakeCom(Arguments&&... arguments) {
  return ComPtr<Object>(new Object(std::forward<Arguments>(arguments)...));
}
