#pragma once

#include "platform/fdt/SilentObject_test.h"

namespace dtm {

// Passes everything on to a DTM, unless the test lets one of these interfaces fail.
template <typename... Interfaces>
class RelayTo : public Unknown<Interfaces...> {
 public:
  explicit RelayTo(ComPtr<IDtm> dtm) : dtm_(std::move(dtm)) {}

  bool fails = false;

 protected:
  template <typename Owner, typename... Parameters>
  HRESULT Forward(HRESULT (Owner::*operation)(Parameters...), std::type_identity_t<Parameters>... arguments) {
    return fails ? E_FAIL : (dtm_.As<Owner>().Get()->*operation)(arguments...);
  }

 private:
  void* FindInterface(const Guid& iid) override {
    if (auto* own = Unknown<Interfaces...>::FindInterface(iid)) return own;
    ComPtr<IUnknown> other;
    dtm_->QueryInterface(iid, reinterpret_cast<void**>(other.Out()));
    return other.Get();  // the DTM lives as long as this object
  }

  const ComPtr<IDtm> dtm_;
};

using Relay = Implementation<IDtm, Implementation<IParameterAccess, RelayTo<IDtm, IParameterAccess>>>;

}  // namespace dtm
