#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/documents/FdtEnumerations.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// The document with which an FDT channel tells that a communication failed. Error code and
// descriptor are left out when empty.
std::u16string CreateCommunicationErrorXml(CommunicationError error, std::u16string_view tag,
                                           std::u16string_view error_code, std::u16string_view descriptor,
                                           std::u16string_view root_namespace);
bool IsCommunicationErrorXml(std::u16string_view xml);
// The same for a document that was loaded with the FDT prefixes.
bool IsCommunicationError(const XmlNode& document);

}  // namespace dtm
