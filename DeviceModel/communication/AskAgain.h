#pragma once

#include <functional>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

constexpr int kMostTries = 3;

// Whether the channel has reported that the exchange failed, or has brought something else than its answer. An answer
// that never came (kErrorNoResponse) is no such loss: the connection has ended, the channel has kept silent for
// minutes, or the work was cancelled. The same question would have no answer either.
inline bool IsAnswerLost(const CBaseException& error) {
  const auto code = error.GetCode();
  return code == kErrorCommunication || code == kErrorRequestDenied || code == kErrorComCaught ||
         code == kErrorInvalidData;
}

// Keeps a single lost or damaged answer from costing anybody his work: asks up to three times for an answer that is
// sound. Does not ask again once the connection is gone. Only for what may reach the device twice.
template <typename Ask, typename IsSound>
auto AskAgain(IHartAccess* access, Ask ask, IsSound is_sound) {
  for (int tries = 1;; ++tries) {
    try {
      auto answer = ask();
      if (tries == kMostTries || std::invoke(is_sound, answer)) return answer;
    } catch (const CBaseException& error) {
      if (tries == kMostTries || !IsAnswerLost(error) || !access->IsConnected()) throw;
    }
  }
}

}  // namespace dtm
