/*
 * Provides what the parts of a device model share: lasting copies of texts, a logger that marks
 * its entries, and a lookup between names and ids. The lookup stores only views, and relies on
 * KeepText for the text behind them.
 */
#include "DeviceModel/CommonServices.h"

#include <mutex>
#include <unordered_set>

#include "foundation/errors/BaseException.h"
#include "platform/Format.h"
#include "platform/com/Library.h"

namespace dtm {

std::u16string_view KeepText(std::u16string_view text) {
  struct Hash : std::hash<std::u16string_view> {
    using is_transparent = void;
  };
  struct Texts {
    std::mutex mutex;  // guards `set`
    std::unordered_set<std::u16string, Hash, std::equal_to<>> set;
  };
  static const LibraryObject<Texts> kept;
  const std::lock_guard lock(kept->mutex);
  // The transparent hash lets a view be looked up without building a string. Elements of this set
  // stay in place when it grows and none is erased, so views handed out earlier remain valid.
  const auto known = kept->set.find(text);
  return known != kept->set.end() ? *known : *kept->set.emplace(text).first;
}

CDeviceModelLogger::CDeviceModelLogger() { LogInfo(u"Device Model Logger created."); }
CDeviceModelLogger::~CDeviceModelLogger() { LogInfo(u"Device Model Logger terminated."); }

void CDeviceModelLogger::Log(LogLevel level, std::u16string_view message, std::u16string_view details) const {
  GetLogger().Log(level, u">>DeviceModel<<", std::u16string_view(), message, details);
}

void CLookupService::AddName(std::uint32_t id, std::u16string_view name) {
  // The caller's text may be gone soon, while both maps keep views of it.
  const auto kept = KeepText(name);
  names_.emplace(id, kept);
  ids_.emplace(kept, id);
}

void CLookupService::RemoveName(std::u16string_view name) {
  const auto known = ids_.find(name);
  if (known == ids_.end()) return;
  // Erased first, because `known` is invalid once its own entry is gone.
  names_.erase(known->second);
  ids_.erase(known);
}

std::u16string CLookupService::GetNameForID(std::uint32_t id) const {
  const auto known = names_.find(id);
  return known != names_.end() ? std::u16string(known->second) : FormatText(u"No name for %d", id);
}

std::uint32_t CLookupService::GetIDForName(std::u16string_view name) const {
  const auto known = ids_.find(name);
  if (known == ids_.end()) throw CBaseException(HERE, FormatText(u"no id for name %s found", name));
  return known->second;
}

}  // namespace dtm
