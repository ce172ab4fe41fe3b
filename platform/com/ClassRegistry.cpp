#include "platform/com/ClassRegistry.h"

#include <algorithm>
#include <fstream>
#include <functional>
#include <limits>
#include <mutex>
#include <sstream>

#include "platform/FileLock.h"
#include "platform/System.h"
#include "platform/Text.h"

namespace dtm {

namespace {

using Entries = std::vector<ClassEntry>;

std::mutex mutex;  // guards the name of the file, not the file

std::filesystem::path& FileName() {
  static auto& name = *new std::filesystem::path(GetAppDataFolder() / "dtm/classes.txt");
  return name;
}

std::filesystem::path File() {
  const std::lock_guard lock(mutex);
  return FileName();
}

[[noreturn]] void RefuseToWrite(const std::filesystem::path& file) {
  throw std::runtime_error("The registry of classes can't be written: " + file.string());
}

// Each line describes a class, in three parts between tabs: its id with the ids of its categories, its ProgID, and its
// library.
Entries Read(const std::filesystem::path& name) {
  Entries entries;
  std::ifstream file(name);
  for (std::string line; std::getline(file, line);) {
    const auto first = line.find('\t');
    const auto second = line.find('\t', first + 1);
    if (first == line.npos || second == line.npos) continue;
    ClassEntry entry{{}, FromUtf8(line.substr(first + 1, second - first - 1)), line.substr(second + 1)};
    std::istringstream ids(line.substr(0, first));
    std::string id;
    if (!(ids >> id) || !FromString(FromUtf8(id), entry.class_id)) continue;
    for (Guid category; ids >> id;) {
      if (FromString(FromUtf8(id), category)) entry.categories.push_back(category);
    }
    entries.push_back(std::move(entry));
  }
  return entries;
}

// Writes a new file and moves it into the old one's place, so that readers find a complete file at any time.
void Write(const Entries& entries, const std::filesystem::path& name) {
  auto part = name;
  part += ".new";
  std::ofstream file(part, std::ios::trunc);
  for (const auto& entry : entries) {
    file << ToUtf8(ToString(entry.class_id));
    for (const auto& category : entry.categories) file << ' ' << ToUtf8(ToString(category));
    file << '\t' << ToUtf8(entry.prog_id) << '\t' << entry.library.string() << '\n';
  }
  file.close();
  if (!file) RefuseToWrite(name);
  std::filesystem::rename(part, name);
}

void Change(const std::function<void(Entries&)>& change) {
  const auto file = File();
  std::filesystem::create_directories(file.parent_path());
  auto lock_file = file;
  const FileLock lock(lock_file += ".lock");
  if (!lock) RefuseToWrite(file);
  auto entries = Read(file);
  change(entries);
  Write(entries, file);
}

// How well an entry fits `prog_id`. A newer version has a greater rank, an entry with exactly this name the greatest,
// and another class has 0.
std::uint64_t Rank(const ClassEntry& entry, std::u16string_view prog_id) {
  std::u16string_view version = entry.prog_id;
  if (version == prog_id) return std::numeric_limits<std::uint64_t>::max();
  if (!version.starts_with(prog_id)) return 0;
  version.remove_prefix(prog_id.size());
  if (version.size() < 2 || version.front() != u'.') return 0;
  std::uint64_t rank = 1;
  for (const auto digit : version.substr(1)) {
    if (digit < u'0' || digit > u'9') return 0;
    rank = rank * 10 + (digit - u'0');
  }
  return rank;
}

// The entry with the greatest rank, and of several such entries the last. None when all ranks are 0.
template <typename RankOf>
std::optional<ClassEntry> FindBest(RankOf rank) {
  const auto entries = Read(File());
  const auto best = std::max_element(entries.rbegin(), entries.rend(),
                                     [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
  return best == entries.rend() || rank(*best) == 0 ? std::nullopt : std::optional(*best);
}

}  // namespace

void ClassRegistry::SetFile(std::filesystem::path file) {
  const std::lock_guard lock(mutex);
  FileName() = std::move(file);
}

void ClassRegistry::Add(const ClassEntry& entry) {
  Change([&](Entries& entries) {
    std::erase_if(entries, [&](const ClassEntry& old) { return old.class_id == entry.class_id; });
    entries.push_back(entry);
  });
}

void ClassRegistry::Remove(const Guid& class_id) {
  Change([&](Entries& entries) {
    std::erase_if(entries, [&](const ClassEntry& entry) { return entry.class_id == class_id; });
  });
}

std::optional<ClassEntry> ClassRegistry::Find(const Guid& class_id) {
  return FindBest([&](const ClassEntry& entry) { return entry.class_id == class_id ? 1 : 0; });
}

std::optional<ClassEntry> ClassRegistry::Find(std::u16string_view prog_id) {
  return FindBest([&](const ClassEntry& entry) { return Rank(entry, prog_id); });
}

std::vector<ClassEntry> ClassRegistry::FindCategory(const Guid& category) {
  auto entries = Read(File());
  std::erase_if(entries, [&](const ClassEntry& entry) { return std::ranges::count(entry.categories, category) == 0; });
  return entries;
}

}  // namespace dtm
