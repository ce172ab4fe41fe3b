#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>

#include "foundation/errors/Logger.h"

namespace dtm {

// Returns a copy of the text that lives as long as the library is loaded. Equal texts share one copy.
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

// Names of parameters, methods and commands, and their ids. A name keeps the first id that is added for it, and an id
// its first name. Filled while the model starts, and only read afterwards.
class CLookupService {
 public:
  void AddName(std::uint32_t id, std::u16string_view name);
  void RemoveName(std::u16string_view name);
  bool HasName(std::u16string_view name) const { return ids_.contains(name); }
  bool HasID(std::uint32_t id) const { return names_.contains(id); }
  // Returns "No name for 12" for an id without a name.
  std::u16string GetNameForID(std::uint32_t id) const;
  // Raises kErrorWithText for an unknown name.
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
