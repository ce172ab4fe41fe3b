/*
 * MakeSilent gives a test an object with one interface whose operations do nothing: calls end in
 * Forward, which answers E_NOTIMPL and leaves the out parameters as they were.
 */
#pragma once

#include "platform/com/Operations.h"
#include "platform/com/Unknown.h"
#include "platform/fdt/Interfaces.h"

namespace dtm {

FDT_INTERFACES(OPERATIONS);

// For tests: has these interfaces, and nothing to say.
template <typename... Interfaces>
class Silent : public Unknown<Interfaces...> {
 protected:
  template <typename Owner, typename... Parameters>
  HRESULT Forward(HRESULT (Owner::*)(Parameters...), std::type_identity_t<Parameters>...) {
    return E_NOTIMPL;
  }
};

template <typename Interface>
ComPtr<Interface> MakeSilent() {
  return MakeCom<Implementation<Interface, Silent<Interface>>>();
}

}  // namespace dtm
