#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace dtm {

// What the installation sets for all DTMs.
struct DTMSettings {
  std::u16string log_file;                                // empty: no log
  std::u16string log_folder = u"Ostrelsoft\\DTMlogging";  // below the user's application data
  std::u16string log_level = u"1";
  std::u16string truncate_log = u"1";
  std::u16string max_log_size_in_bytes;
  std::u16string max_log_files;
  std::uint32_t cyclic_reading_ms = 10000;
  bool dispatches_messages = false;  // while the DTM waits for the device
};

// What the file lacks keeps its default, and so does all that follows something unreadable.
DTMSettings ReadSettings(const std::filesystem::path& file);

// Without effect when there is no log file, and on a log that writes already.
void ConfigureLogger(const DTMSettings& settings);

}  // namespace dtm
