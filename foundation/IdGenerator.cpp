/*
 * Gives out numbers from an atomic counter, and GUIDs as text.
 */
#include "foundation/IdGenerator.h"

#include <atomic>

#include "foundation/errors/Logger.h"
#include "platform/com/Com.h"

namespace dtm {

std::uint32_t CIdGenerator::GetId() {
  static std::atomic<std::uint32_t> counter = 1;
  const std::uint32_t id = ++counter;
  // After 4294967295 the counter wraps to 0, and the second call gives 1.
  if (id != 0) return id;
  GetLogger().Log(kLogWarning, {}, HERE, u"Id overflow -> 0");
  return GetId();
}

std::u16string CIdGenerator::GetGuid() { return ToString(CreateGuid()).substr(1, 36); }

}  // namespace dtm
