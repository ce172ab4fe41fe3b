#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "platform/com/Com.h"

namespace dtm {

// Reads what a program or library tells of the product that it belongs to: the note that a package's build leaves in it
// (section .note.package). Never raises: without such a note, or a part of it, the texts are empty.
class CFileVersionReader {
 public:
  // All three tell whether there is a note.
  bool ReadFromFile(const std::filesystem::path& file);
  // The program or library that holds this address.
  bool ReadFromModule(const void* address);
  // The library with a registered class.
  bool ReadFromClassId(const Guid& class_id);

  // With full stops, also where the note has commas.
  std::u16string GetFileVersion() const;
  std::u16string GetProductVersion() const { return GetFileVersion(); }
  std::u16string GetProductName() const { return Find("name"); }

 private:
  std::u16string Find(std::string_view key) const;

  std::string note_;  // {"name":"plant-tool","version":"2.1"}
};

}  // namespace dtm
