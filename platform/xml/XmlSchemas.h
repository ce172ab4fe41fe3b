#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// The schemas that a frame brings for its documents, in the form of XML-Data Reduced. Each stands for the namespace
// "x-schema:" and its file's name. Elements of a namespace without a schema are not examined. An examination that would
// take too long is given up, and the document counts as valid.
class XmlSchemas {
 public:
  // Returns false when there is a schema of this name already. Raises XmlParseError for a file that is no schema.
  bool Add(const std::filesystem::path& path);

  // Raises XmlParseError when the document breaks a schema. The error's line is that of the element in the text from
  // which it was read, or 0 for an element that code has added.
  void Validate(const XmlDocument& document) const;
  // Validates the document, and adds missing attributes that have a default. Returns false when the examination was
  // given up, perhaps after some attributes were added.
  bool Complete(XmlDocument& document) const;

 private:
  struct Schema;
  class Reader;
  class Examiner;

  std::map<std::u16string, std::shared_ptr<const Schema>, std::less<>> schemas_;
};

}  // namespace dtm
