#pragma once

#include <cstdint>
#include <libxml/tree.h>
#include <string>

#include "platform/xml/XmlDocument.h"
#include "platform/xml/XmlPointers.h"

namespace dtm {

using XmlDocPtr = XmlPointer<xmlDoc, xmlFreeDoc>;

// A text in the form of a file, on its way into a document.
struct XmlSource {
  // Raises XmlParseError for what is no XML. A document type declaration is refused: through it a text could name files
  // to read and grow without limit, and no document of this system has one.
  XmlDocPtr Parse() const;

  XmlParseError::Place PlaceAt(std::int32_t code, std::int32_t line, std::int32_t column, std::u16string reason) const;

  std::string bytes;
  bool is_utf8 = false;  // whatever encoding the text declares
  std::u16string url;
};

}  // namespace dtm
