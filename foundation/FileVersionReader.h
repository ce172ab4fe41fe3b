#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "platform/com/Com.h"

namespace dtm {

// Reads the name and version of the product to which a program or library belongs, from the note that a package's build
// leaves in the file (section .note.package). Never raises: when the note or a part of it is missing, the texts are
// empty.
class CFileVersionReader {
 public:
  // The next three return whether there is a note.
  bool ReadFromFile(const std::filesystem::path& file);
  // Reads the program or library that contains this address.
  bool ReadFromModule(const void* address);
  // Reads the library of a registered class.
  bool ReadFromClassId(const Guid& class_id);

  // The version's numbers with full stops between them, also when the note has commas.
  std::u16string GetFileVersion() const;
  std::u16string GetProductVersion() const { return GetFileVersion(); }
  std::u16string GetProductName() const { return Find("name"); }

 private:
  std::u16string Find(std::string_view key) const;

  std::string note_;  // {"name":"plant-tool","version":"2.1"}
};

}  // namespace dtm
