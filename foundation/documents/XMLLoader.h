#pragma once

#include <filesystem>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>

#include "platform/xml/XmlDocument.h"
#include "platform/xml/XmlSchemas.h"

namespace dtm {

// The prefixes that queries on FDT documents use. Every FDT namespace is "x-schema:" and the file name of its schema.
extern const std::span<const XmlPrefix> kFdtPrefixes;

enum class Validation { kNone, kSchemas };

// Reads XML texts and files. A text or file that can't be read raises kErrorInvalidXml, whose details tell the place.
// Safe to use from any thread.
class CXMLLoader {
 public:
  // Queries on the document can use the prefixes. When no schemas are loaded, a document is not validated, and a
  // warning is logged.
  XmlDocument LoadFromString(std::u16string_view xml, Validation validation = Validation::kNone,
                             std::span<const XmlPrefix> prefixes = {}) const;
  XmlDocument LoadFromFile(const std::filesystem::path& path, Validation validation = Validation::kNone,
                           std::span<const XmlPrefix> prefixes = {}, XmlParts parts = XmlParts::kNone) const;

  // Raises kErrorInvalidXml for a text that does not load; `context` names the place of the check in the details.
  void Validate(std::u16string_view context, std::u16string_view xml, Validation validation) const;
  // Raises the same error for a document in memory that breaks its schemas. The document is not changed.
  void Validate(std::u16string_view context, const XmlDocument& document) const;
  // Returns whether the text loads. The reason why it does not is logged.
  bool IsValid(std::u16string_view context, std::u16string_view xml, Validation validation) const;

  // Adds every schema file (*.xml) of a folder, and returns whether any was added. Skips hidden files, and schemas
  // whose name is known already. A file that can't be read is logged.
  bool LoadSchemas(const std::filesystem::path& folder, bool recurse);
  void ReleaseSchemaCache();

 private:
  std::shared_ptr<const XmlSchemas> GetSchemas(Validation validation) const;

  mutable std::mutex mutex_;  // guards the rest
  std::shared_ptr<const XmlSchemas> schemas_;
};

CXMLLoader& GetXMLLoader();

// Raises kErrorInvalidXml when the document neither declares nor uses the namespace.
void CheckNamespace(const XmlDocument& document, std::u16string_view uri);

}  // namespace dtm
