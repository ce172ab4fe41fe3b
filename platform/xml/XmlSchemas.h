#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// The schemas that a frame brings for its documents, in the form of XML-Data Reduced. Each stands for the namespace
// "x-schema:" and its file's name. What a document says in a namespace without a schema is not examined, and nothing is
// where a schema would need too long for it.
class XmlSchemas {
 public:
  // False when there is a schema of this name already. Raises XmlParseError for a file that is no schema.
  bool Add(const std::filesystem::path& path);

  // Raises XmlParseError for what breaks a schema. The place is where the element stood in the text that it was read
  // from, line 0 for one that was built.
  void Validate(const XmlDocument& document) const;
  // The same, and adds the attributes that have a default. False when it gave up, perhaps after some of them.
  bool Complete(XmlDocument& document) const;

 private:
  struct Schema;
  class Reader;
  class Examiner;

  std::map<std::u16string, std::shared_ptr<const Schema>, std::less<>> schemas_;
};

}  // namespace dtm
