#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/errors/Logger.h"
#include "platform/Clock.h"

namespace dtm {

struct LogEntry {
  CalendarTime time;
  std::int32_t thread;
  std::int32_t level;
  std::u16string logger;  // with the kind of the entry
  std::u16string_view location;
  std::u16string_view message;
  std::u16string_view details;
};

// One line with the separator between its fields. Nothing is escaped here, unlike in the XML forms below.
std::u16string FormatCsv(const LogEntry& entry, std::u16string_view separator);
// An element `LogEntry` with a child for each field.
std::u16string FormatXml(const LogEntry& entry, std::u16string_view);
// An element `log4net:event`, as log viewers read it.
std::u16string FormatLog4net(const LogEntry& entry, std::u16string_view);

}  // namespace dtm
