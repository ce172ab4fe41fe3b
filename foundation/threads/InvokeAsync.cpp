#include "foundation/threads/InvokeAsync.h"

#include <system_error>
#include <utility>

#include "foundation/errors/BaseException.h"
#include "platform/com/Apartment.h"
#include "platform/com/Waits.h"

namespace dtm {

bool InvokeAsync(std::function<void()> function) try {
  if (!function) return false;
  Thread::Detached([function = std::move(function)]() mutable {
    const Apartment::Scope apartment;
    try {
      std::exchange(function, nullptr)();
    } catch (...) {
      LogCaught(HERE);
    }
  });
  return true;
} catch (const std::system_error&) {
  return false;
}

}  // namespace dtm
