#include "platform/com/ClassRegistry.h"

#include <algorithm>
#include <fstream>
#include <mutex>

#include "platform/System.h"
#include "platform/Text.h"

namespace dtm {

namespace {

std::mutex mutex;
std::filesystem::path registry_file;

const std::filesystem::path& File() {
  if (registry_file.empty()) registry_file = GetAppDataFolder() / "dtm/classes.txt";
  return registry_file;
}

// One class a line: class id, ProgID and library, parted by tabs.
std::vector<ClassEntry> Read() {
  std::vector<ClassEntry> entries;
  std::ifstream file(File());
  for (std::string line; std::getline(file, line);) {
    const auto first = line.find('\t');
    const auto second = line.find('\t', first + 1);
    if (first == line.npos || second == line.npos) continue;
    ClassEntry entry{{}, FromUtf8(line.substr(first + 1, second - first - 1)), line.substr(second + 1)};
    if (FromString(FromUtf8(line.substr(0, first)), entry.class_id)) entries.push_back(std::move(entry));
  }
  return entries;
}

// Written beside the file and moved into its place, so that it is whole at any time.
void Write(const std::vector<ClassEntry>& entries) {
  std::filesystem::create_directories(File().parent_path());
  auto part = File();
  part += ".new";
  std::ofstream file(part, std::ios::trunc);
  for (const auto& entry : entries) {
    file << ToUtf8(ToString(entry.class_id)) << '\t' << ToUtf8(entry.prog_id) << '\t' << entry.library.string() << '\n';
  }
  file.close();
  if (!file) throw std::runtime_error("The registry of classes can't be written: " + File().string());
  std::filesystem::rename(part, File());
}

template <typename Predicate>
std::optional<ClassEntry> FindIf(Predicate predicate) {
  const std::lock_guard lock(mutex);
  const auto entries = Read();
  const auto found = std::find_if(entries.begin(), entries.end(), predicate);
  return found == entries.end() ? std::nullopt : std::optional(*found);
}

}  // namespace

void ClassRegistry::SetFile(std::filesystem::path file) {
  const std::lock_guard lock(mutex);
  registry_file = std::move(file);
}

void ClassRegistry::Add(const ClassEntry& entry) {
  const std::lock_guard lock(mutex);
  auto entries = Read();
  std::erase_if(entries, [&](const ClassEntry& old) { return old.class_id == entry.class_id; });
  entries.push_back(entry);
  Write(entries);
}

void ClassRegistry::Remove(const Guid& class_id) {
  const std::lock_guard lock(mutex);
  auto entries = Read();
  if (std::erase_if(entries, [&](const ClassEntry& entry) { return entry.class_id == class_id; }) > 0) Write(entries);
}

std::optional<ClassEntry> ClassRegistry::Find(const Guid& class_id) {
  return FindIf([&](const ClassEntry& entry) { return entry.class_id == class_id; });
}

std::optional<ClassEntry> ClassRegistry::Find(std::u16string_view prog_id) {
  return FindIf([&](const ClassEntry& entry) { return entry.prog_id == prog_id; });
}

}  // namespace dtm
