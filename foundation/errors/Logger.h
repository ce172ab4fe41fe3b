#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/errors/BaseException.h"

namespace dtm {

enum LogLevel : std::int32_t {
  kLogError = 1,
  kLogWarning = 2,
  kLogInfo = 3,
  kLogTrace = 4,
  kLogLibraryTrace = 5,
};

enum class LogKind : std::int32_t { kDefault = 0, kDirect = 1, kCommunication = 2 };

// The process-wide log. Any thread may write; no operation ever raises. An entry that is filtered out costs one
// comparison.
class CLogger {
 public:
  virtual ~CLogger() = default;

  // Whether an entry would be written: ask before building costly texts.
  virtual bool IsLogged(LogKind kind, std::int32_t level) const = 0;
  // Returns true when the entry was written.
  virtual bool LogEx(LogKind kind, std::int32_t level, std::u16string_view logger, std::u16string_view location,
                     std::u16string_view message, std::u16string_view details) = 0;
  // Configures the log once, from an XML text with the root `Configuration`; returns whether logging is on.
  virtual bool Configure(std::u16string_view configuration) = 0;

  bool Log(std::int32_t level, std::u16string_view logger, std::u16string_view location, std::u16string_view message,
           std::u16string_view details = {}) {
    return LogEx(LogKind::kDefault, level, logger, location, message, details);
  }
  bool Log(std::int32_t level, std::u16string_view logger, const Place& place, std::u16string_view message,
           std::u16string_view details = {}) {
    return IsLogged(LogKind::kDefault, level) && Log(level, logger, FormatLocation(place), message, details);
  }
  bool LogDirect(std::u16string_view message) { return LogEx(LogKind::kDirect, kLogInfo, {}, {}, message, {}); }
};

CLogger& GetLogger();
// For tests: replaces the log that GetLogger returns, and returns the former log.
CLogger* ReplaceLogger(CLogger* logger);

}  // namespace dtm
