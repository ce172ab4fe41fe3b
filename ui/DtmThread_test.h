#pragma once

#include "frame/Workplace.h"
#include "platform/com/Apartment_test.h"
#include "platform/com/Proxy.h"

namespace dtm {

// Makes a DTM that lives on the server's thread.
inline HRESULT CreateDtmOn(TestApartment& server, ComPtr<IDtm>& dtm) {
  GlobalInterface<IDtm> shared;
  const HRESULT result = server->Call([&] {
    ComPtr<IDtm> own;
    const HRESULT created = InstalledDtm::CreateDtm(own);
    shared = GlobalInterface(own.Get());
    return created;
  });
  dtm = shared.Get();
  return result;
}

}  // namespace dtm
