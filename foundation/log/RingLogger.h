#pragma once

#include <atomic>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <string>
#include <utility>

#include "foundation/errors/Logger.h"

namespace dtm {

// Writes entries to a ring of files, each up to a size: Dtm.log, Dtm_1.log, Dtm_2.log and again from the start. Other
// processes may write to the same files. Without a file, and while the file can't be written, the entries go to the
// standard error output. Each entry is in the file when the call returns. When somebody removes or renames a file, the
// entries go on in a new one.
class CRingLogger : public CLogger {
 public:
  bool IsLogged(LogKind kind, std::int32_t level) const override;
  bool LogEx(LogKind kind, std::int32_t level, std::u16string_view logger, std::u16string_view location,
             std::u16string_view message, std::u16string_view details) override;

  // Attributes of `Configuration`: outFile, truncate, maxSizeInBytes, numberOfMaxLogFiles, logLevel,
  // logLevelCommunication (a name such as LOG_LEVEL_TRACE or a number), logFormat (LOG_FORMAT_CSV or LOG_FORMAT_XML),
  // logFormatDetails (the separator, or LOG4NET).
  bool Configure(std::u16string_view configuration) override;

 private:
  std::filesystem::path FileName(std::uint32_t index) const;
  void ChooseFile(bool truncate);
  void GoOnInNextFile();
  void Open(std::uint32_t index, bool truncate);
  bool IsFull(std::uint32_t index) const;
  // Whether the open file still has its name.
  bool IsInPlace() const;
  void Write(const std::string& entry);

  std::atomic<bool> is_on_ = false;
  std::atomic<std::int32_t> level_ = kLogWarning;
  std::atomic<std::int32_t> communication_level_ = kLogWarning;

  std::mutex mutex_;  // guards all that follows
  bool has_file_ = false;
  std::filesystem::path path_;
  std::ofstream file_;
  std::pair<std::uint64_t, std::uint64_t> file_id_;
  std::uint64_t max_size_ = 0;  // 0: no limit
  std::uint32_t file_count_ = 1;
  std::uint32_t current_ = 0;
  std::u16string (*format_)(const struct LogEntry&, std::u16string_view) = nullptr;
  std::u16string separator_ = u";";
};

}  // namespace dtm
