#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>

#include "foundation/errors/Logger.h"

namespace dtm {

// The same text for as long as the library is loaded, and one copy of equal ones.
std::u16string_view KeepText(std::u16string_view text);

// Writes the device model's entries into the log.
class CDeviceModelLogger {
 public:
  CDeviceModelLogger();
  ~CDeviceModelLogger();
  CDeviceModelLogger(const CDeviceModelLogger&) = delete;
  CDeviceModelLogger& operator=(const CDeviceModelLogger&) = delete;

  void Log(LogLevel level, std::u16string_view message, std::u16string_view details = {}) const;
  void LogInfo(std::u16string_view message) const { Log(kLogInfo, message); }
};

// Names of parameters, methods and commands, and their ids. The first id of a name counts, and the first name of an id.
// Filled while the model starts, and only read afterwards.
class CLookupService {
 public:
  void AddName(std::uint32_t id, std::u16string_view name);
  void RemoveName(std::u16string_view name);
  bool HasName(std::u16string_view name) const { return ids_.contains(name); }
  bool HasID(std::uint32_t id) const { return names_.contains(id); }
  // "No name for 12" when there is none.
  std::u16string GetNameForID(std::uint32_t id) const;
  // Raises error 512 for an unknown name.
  std::uint32_t GetIDForName(std::u16string_view name) const;

 private:
  std::unordered_map<std::uint32_t, std::u16string_view> names_;
  std::unordered_map<std::u16string_view, std::uint32_t> ids_;
};

struct CCommonServices {
  CDeviceModelLogger logger;
  CLookupService names;
};

}  // namespace dtm
