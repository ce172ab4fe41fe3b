/*
 * Filters and formats log entries and appends them to the current file of a ring, or to standard
 * error. Configure fills in the settings under the mutex and sets is_on_ last; until then LogEx
 * refuses every entry, so the null format_ is never called. LogEx filters without the mutex, then
 * holds it from the time stamp to the end of Write. Write moves along the ring through
 * GoOnInNextFile when the current file is full, and Open is the one place where current_ and
 * file_id_ change.
 */
#include "foundation/log/RingLogger.h"

#include <algorithm>
#include <iostream>
#include <sys/stat.h>
#include <unistd.h>

#include "foundation/FileVersionReader.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/log/LogFormats.h"
#include "foundation/text/Conversions.h"
#include "platform/FileLock.h"
#include "platform/Format.h"
#include "platform/System.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// A missing text and an unreadable number give the same empty result, so callers cover both with
// value_or.
std::optional<std::uint32_t> ToNumber(const std::optional<std::u16string>& text) {
  if (!text) return std::nullopt;
  try {
    return CConversions::ToULong(*text, 10);
  } catch (const std::exception&) {
    return std::nullopt;
  }
}

// Reads a setting that is one of the names, or the number of a name, counted from `first`. Returns `first` for any
// other text.
std::int32_t ReadChoice(std::u16string_view text, std::int32_t first,
                        std::initializer_list<std::u16string_view> names) {
  if (const auto number = ToNumber(std::u16string(text))) {
    // With five names counted from 1, "3" has index 2 and is kept, while "9" has index 8 and falls
    // back to 1. The signed 64-bit type lets "0" become -1 instead of wrapping round.
    const auto index = static_cast<std::int64_t>(*number) - first;
    return index >= 0 && index < static_cast<std::int64_t>(names.size()) ? static_cast<std::int32_t>(*number) : first;
  }
  const auto* known = std::find(names.begin(), names.end(), text);
  return known == names.end() ? first : first + static_cast<std::int32_t>(known - names.begin());
}

// The names have to stand in the order of LogLevel, since their position gives the value.
std::int32_t ReadLevel(std::u16string_view text) {
  return ReadChoice(
      text, kLogError,
      {u"LOG_LEVEL_ERROR", u"LOG_LEVEL_WARNING", u"LOG_LEVEL_INFO", u"LOG_LEVEL_TRACE", u"LOG_LEVEL_LIBRARY_TRACE"});
}

std::u16string_view NameOf(LogKind kind) {
  return kind == LogKind::kDirect ? u"Direct" : kind == LogKind::kCommunication ? u"Communication" : u"Default";
}

std::string WithWindowsLineEnds(std::u16string_view text) {
  std::string result;
  for (const char c : ToUtf8(text)) {
    if (c == '\n') result += '\r';
    result += c;
  }
  return result;
}

// Two names with the same id are one file. Zero for a file that is missing.
std::pair<std::uint64_t, std::uint64_t> GetFileId(const std::filesystem::path& file) {
  struct stat state = {};
  return stat(file.c_str(), &state) == 0 ? std::pair(state.st_dev, state.st_ino) : std::pair<dev_t, ino_t>();
}

}  // namespace

bool CRingLogger::IsLogged(LogKind kind, std::int32_t level) const {
  if (!is_on_) return false;
  return kind == LogKind::kDirect || level <= (kind == LogKind::kCommunication ? communication_level_ : level_);
}

bool CRingLogger::LogEx(LogKind kind, std::int32_t level, std::u16string_view logger, std::u16string_view location,
                        std::u16string_view message, std::u16string_view details) {
  if (!IsLogged(kind, level)) return false;
  try {
    std::u16string name(logger);
    if (!name.empty()) name += u'.';
    name += NameOf(kind);

    // Locked before the clock is read, so that the entries of this process are stamped in the
    // order in which they are written.
    const std::lock_guard lock(mutex_);
    const LogEntry entry{ToLocalTime(Clock::Now()), gettid(), level, name, location, message, details};
    Write(WithWindowsLineEnds(format_(entry, separator_)));
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

bool CRingLogger::Configure(std::u16string_view configuration) {
  {
    const std::lock_guard lock(mutex_);
    // A later call changes nothing once the log is on. After a failed call is_on_ is still false,
    // so another attempt is possible.
    if (is_on_) return true;
    try {
      const auto document = GetXMLLoader().LoadFromString(configuration);
      const auto root = document.Root().Name() == u"Configuration" ? document.Root() : XmlNode();

      if (const auto file = root.Attribute(u"outFile")) {
        path_ = ToPath(*file);
        max_size_ = ToNumber(root.Attribute(u"maxSizeInBytes")).value_or(0);
        file_count_ = ToNumber(root.Attribute(u"numberOfMaxLogFiles")).value_or(1);
        ChooseFile(root.Attribute(u"truncate") == u"1");
        if (!file_.is_open()) return false;
        has_file_ = true;
      }
      const auto read_level = [&root](std::u16string_view name) {
        const auto text = root.Attribute(name);
        return text ? ReadLevel(*text) : kLogWarning;
      };
      level_ = read_level(u"logLevel");
      communication_level_ = read_level(u"logLevelCommunication");

      const auto details = root.Attribute(u"logFormatDetails");
      if (ReadChoice(root.Attribute(u"logFormat").value_or(u""), 1, {u"LOG_FORMAT_CSV", u"LOG_FORMAT_XML"}) == 1) {
        format_ = FormatCsv;
        separator_ = details.value_or(separator_);
      } else {
        format_ = ReadChoice(details.value_or(u""), 0, {u"", u"LOG4NET"}) == 1 ? FormatLog4net : FormatXml;
      }
    } catch (const std::exception&) {
      return false;
    }
    is_on_ = true;
  }

  // The block above has released the mutex by now. LogDirect locks it again through LogEx, and a
  // std::mutex must not be locked twice by one thread.
  const auto system = GetSystemInformation();
  LogDirect(u"OS Name:                  " + system.description);
  LogDirect(u"OS Version:               " + system.version);
  const auto program = GetProgramFile();
  if (CFileVersionReader reader; reader.ReadFromFile(program)) {
    LogDirect(u"FrameApplication:         " + reader.GetProductName());
    LogDirect(u"FrameApplication Version: " + reader.GetProductVersion());
  } else if (!program.empty()) {
    LogDirect(u"FrameApplication:         " + program.filename().u16string());
  }
  LogDirect(configuration);
  return true;
}

std::filesystem::path CRingLogger::FileName(std::uint32_t index) const {
  if (index == 0) return path_;
  auto name = path_.stem();
  name += "_" + std::to_string(index);
  name += path_.extension();
  return path_.parent_path() / name;
}

// Goes on in the first file that has room; a full ring begins again with its first file.
void CRingLogger::ChooseFile(bool truncate) {
  if (!truncate && max_size_ > 0) {
    for (std::uint32_t i = 0; i < file_count_; ++i) {
      std::error_code missing;
      const auto size = std::filesystem::file_size(FileName(i), missing);
      if (missing || size < max_size_) return Open(i, false);
    }
  }
  // Without truncate a full first file is opened but not emptied; Write then finds it full and
  // lets GoOnInNextFile choose.
  Open(0, truncate);
}

bool CRingLogger::IsFull(std::uint32_t index) const {
  std::error_code missing;
  const auto size = std::filesystem::file_size(FileName(index), missing);
  // A file is full only above the limit: with a limit of 1000, a file of 1000 bytes still takes
  // one more entry and may end beyond it.
  return max_size_ > 0 && !missing && size > max_size_;
}

// Called when the present file is full. Another process may have gone on to a later file already: that file is used
// while it has room.
void CRingLogger::GoOnInNextFile() {
  // Every process locks by the name of the first file, whichever file it is writing, so that one
  // at a time decides which file to empty.
  const FileLock lock(FileName(0));
  std::error_code missing;
  // For a missing file this gives the earliest possible time, so it counts as the oldest.
  const auto written = [&](std::uint32_t index) { return std::filesystem::last_write_time(FileName(index), missing); };
  const auto after = [this](std::uint32_t index) { return index + 1 < file_count_ ? index + 1 : 0; };
  auto last = current_;
  for (std::uint32_t i = 0; i < file_count_ && std::filesystem::exists(FileName(i), missing); ++i) {
    if (written(i) > written(last)) last = i;
  }
  if (!IsFull(last)) return Open(last, false);
  const auto next = after(last);
  // A next file with room that is at least as new as the last one was begun by another process,
  // and emptying it would lose those entries. In a ring of one file, next is the full file itself,
  // so it is emptied.
  const bool has_just_begun = !IsFull(next) && written(next) >= written(last);
  Open(next, !has_just_begun);
}

// Opens the file so that every entry goes to its end, since other processes may write to it as well.
void CRingLogger::Open(std::uint32_t index, bool truncate) {
  current_ = index;
  file_.close();
  file_.clear();
  // Append mode never empties a file, so a temporary stream does it first and closes at once.
  if (truncate) std::ofstream(FileName(index), std::ios::trunc);
  file_.open(FileName(index), std::ios::binary | std::ios::app);
  file_id_ = GetFileId(FileName(index));
}

// A missing file has the id zero, so without the first check two missing files would count as the
// same.
bool CRingLogger::IsInPlace() const { return file_id_.second != 0 && file_id_ == GetFileId(FileName(current_)); }

void CRingLogger::Write(const std::string& entry) {
  const bool is_full = has_file_ && IsFull(current_);
  // A file count of 0 means no ring: once the file is full, entries go to standard error.
  const bool has_room = has_file_ && (!is_full || file_count_ > 0);
  if (has_room && is_full) GoOnInNextFile();
  bool is_written = false;
  for (int i = 0; i < 2 && has_room && !is_written; ++i) {  // again when the file goes in this moment
    if (!file_ || !IsInPlace()) Open(current_, false);
    // The flush brings the entry into the file and shows write errors at once. The name is checked
    // again afterwards, because the file may have been renamed during the write; the entry is then
    // repeated in the new file.
    is_written = file_.write(entry.data(), static_cast<std::streamsize>(entry.size())).flush().good() && IsInPlace();
  }
  if (!is_written) std::cerr << entry;
}

}  // namespace dtm
