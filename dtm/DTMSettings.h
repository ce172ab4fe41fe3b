#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace dtm {

// The settings of the installation for all DTMs.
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

// A setting that the file lacks keeps its default, and so does every setting that follows something unreadable.
DTMSettings ReadSettings(const std::filesystem::path& file);

// Without effect when the settings name no log file, and when the log writes already.
void ConfigureLogger(const DTMSettings& settings);

}  // namespace dtm
