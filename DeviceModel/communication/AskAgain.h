#pragma once

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

// Whether the channel has reported that the exchange failed: it refused the request, or answered with an error.
inline bool IsReportedByChannel(const CBaseException& error) {
  const auto code = error.GetCode();
  return code == kErrorCommunication || code == kErrorRequestDenied || code == kErrorComCaught;
}

// Keeps a single lost or damaged answer from ending what takes long: asks up to three times for an answer that is
// sound. Does not ask again once the connection is gone. Only for what may reach the device twice.
template <typename Ask, typename IsSound>
auto AskAgain(IHartAccess* access, Ask ask, IsSound is_sound) {
  constexpr int kMostTries = 3;
  for (int tries = 1;; ++tries) {
    try {
      auto answer = ask();
      if (tries == kMostTries || is_sound(answer)) return answer;
    } catch (const CBaseException& error) {
      const bool is_lost = IsReportedByChannel(error) || error.GetCode() == kErrorInvalidData;
      if (tries == kMostTries || !is_lost || !access->IsConnected()) throw;
    }
  }
}

// The same where every answer is sound.
template <typename Ask>
auto AskAgain(IHartAccess* access, Ask ask) {
  return AskAgain(access, ask, [](const auto&) { return true; });
}

}  // namespace dtm
