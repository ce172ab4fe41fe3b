#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/com/Com.h"

namespace dtm {

// What a library tells about a class that it can create.
struct ClassEntry {
  Guid class_id;
  std::u16string prog_id;
  std::filesystem::path library;
  std::vector<Guid> categories = {};  // what the class can be used for
};

// The classes that libraries on this machine offer, kept in a file for each user. Several processes may change the file
// at the same time.
namespace ClassRegistry {

// Sets where the file is. By default, it is `classes.txt` in the user's application data, in the folder `dtm`.
void SetFile(std::filesystem::path file);

// Replaces the class's earlier entry.
void Add(const ClassEntry& entry);
void Remove(const Guid& class_id);
std::optional<ClassEntry> Find(const Guid& class_id);
// "Some.Class" also finds "Some.Class.1", and of several versions the newest.
std::optional<ClassEntry> Find(std::u16string_view prog_id);
std::vector<ClassEntry> FindCategory(const Guid& category);

}  // namespace ClassRegistry

}  // namespace dtm
