/*
 * Reads version information from the package note inside an ELF file. ReadFromModule and
 * ReadFromClassId only find a file name and pass it to ReadFromFile, which goes through the
 * program headers and keeps the first matching note in note_. GetFileVersion looks into that text
 * through Find, so a successful read must come first. After a failed read note_ is empty, and so
 * is the version.
 */
#include "foundation/FileVersionReader.h"

#include <algorithm>
#include <dlfcn.h>
#include <elf.h>
#include <fstream>
#include <link.h>
#include <vector>

#include "platform/Text.h"
#include "platform/com/ClassRegistry.h"

namespace dtm {

namespace {

// The length 4 includes the final zero, because n_namesz counts it too.
constexpr std::string_view kOwner("FDO", 4);
constexpr ElfW(Word) kPackage = 0xCAFE1A7E;
constexpr std::size_t kMaxNotes = 1 << 16;

template <typename Value>
bool Read(std::ifstream& file, std::size_t position, Value* values, std::size_t count = 1) {
  file.seekg(static_cast<std::streamoff>(position));
  return static_cast<bool>(
      file.read(reinterpret_cast<char*>(values), static_cast<std::streamsize>(count * sizeof(Value))));
}

// The package's note among those of a segment; empty when there is none.
std::string FindPackageNote(std::string_view notes) {
  const auto take = [&notes](std::size_t size) {
    const auto taken = notes.substr(0, size);
    // Fields are padded to 4 bytes: 5 bytes of content take up 8. The minimum keeps a note that is
    // cut short from moving past the end.
    notes.remove_prefix(std::min(notes.size(), (size + 3) / 4 * 4));
    return taken;
  };
  while (notes.size() > sizeof(ElfW(Nhdr))) {
    ElfW(Nhdr) header;
    take(sizeof(header)).copy(reinterpret_cast<char*>(&header), sizeof(header));
    const auto owner = take(header.n_namesz);
    const auto content = take(header.n_descsz);
    if (owner == kOwner && header.n_type == kPackage) return std::string(content);
  }
  return {};
}

}  // namespace

bool CFileVersionReader::ReadFromFile(const std::filesystem::path& name) {
  note_.clear();
  std::ifstream file(name, std::ios::binary);
  ElfW(Ehdr) header;
  if (!Read(file, 0, &header) || !std::equal(ELFMAG, ELFMAG + SELFMAG, header.e_ident)) return false;
  std::vector<ElfW(Phdr)> segments(header.e_phnum);
  // The headers are read as one block, so their size in the file must equal the size of the
  // struct.
  if (header.e_phentsize != sizeof(ElfW(Phdr)) || !Read(file, header.e_phoff, segments.data(), segments.size())) {
    return false;
  }
  for (const auto& segment : segments) {
    // p_filesz comes from the file, so it is limited before it sets the size of a buffer.
    if (segment.p_type != PT_NOTE || segment.p_filesz > kMaxNotes || !note_.empty()) continue;
    std::string notes(segment.p_filesz, '\0');
    if (Read(file, segment.p_offset, notes.data(), notes.size())) note_ = FindPackageNote(notes);
  }
  return !note_.empty();
}

bool CFileVersionReader::ReadFromModule(const void* address) {
  Dl_info info = {};
  // An address in no loaded module gives an empty name, which can't be opened, so the result is
  // false.
  return ReadFromFile(dladdr(address, &info) != 0 && info.dli_fname ? info.dli_fname : "");
}

bool CFileVersionReader::ReadFromClassId(const Guid& class_id) {
  const auto entry = ClassRegistry::Find(class_id);
  return ReadFromFile(entry ? entry->library : std::filesystem::path());
}

std::u16string CFileVersionReader::GetFileVersion() const {
  auto version = Find("version");
  // "1,2,3" becomes "1.2.3".
  std::ranges::replace(version, u',', u'.');
  return version;
}

// The note is JSON, and its values are plain texts.
std::u16string CFileVersionReader::Find(std::string_view key) const {
  // The quotes keep "version" from matching inside "subversion". A search that starts at npos
  // finds nothing, so a missing name or colon carries on to `begin`, and the test below catches
  // it.
  const auto name = note_.find('"' + std::string(key) + '"');
  const auto colon = note_.find(':', name);
  const auto begin = note_.find('"', colon);
  const auto end = note_.find('"', begin + 1);
  if (name == note_.npos || begin == note_.npos || end == note_.npos) return {};
  return FromUtf8(std::string_view(note_).substr(begin + 1, end - begin - 1));
}

}  // namespace dtm
