#pragma once

#include <cstdint>
#include <filesystem>
#include <libxml/tree.h>
#include <optional>
#include <string>
#include <string_view>

#include "platform/xml/XmlDocument.h"
#include "platform/xml/XmlPointers.h"

namespace dtm {

using XmlDocPtr = XmlPointer<xmlDoc, xmlFreeDoc>;

// The bytes of an XML text, with what the parser must know about them.
struct XmlSource {
  // Raises XmlParseError for what is no XML. A document type may declare entities, but these can't include files
  // outside of `folder`, nor let the text grow without limit.
  XmlDocPtr Parse() const;
  // Reads a file of `folder`. Returns nothing when the file can't be read or is not in UTF-8.
  std::optional<std::string> ReadPart(std::u16string_view name) const;

  XmlParseError::Place PlaceAt(std::int32_t code, std::int32_t line, std::int32_t column, std::u16string reason) const;

  std::string bytes;
  bool is_utf8 = false;  // whatever encoding the text declares
  std::u16string url;
  std::filesystem::path folder = {};  // whose files the text may include; none when empty
};

}  // namespace dtm
