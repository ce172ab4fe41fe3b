#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/documents/FdtEnumerations.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// Makes the document with which an FDT channel tells that a communication failed. The document has no error code and no
// descriptor when these are empty.
std::u16string CreateCommunicationErrorXml(CommunicationError error, std::u16string_view tag,
                                           std::u16string_view error_code, std::u16string_view descriptor,
                                           std::u16string_view root_namespace);
bool IsCommunicationErrorXml(std::u16string_view xml);
// The document must have been loaded with kFdtPrefixes.
bool IsCommunicationError(const XmlNode& document);

}  // namespace dtm
