#pragma once

#include <string>
#include <string_view>

#include "foundation/documents/FdtEnumerations.h"

namespace dtm {

// Remove from the DTM's documents all that a frame of this FDT version does not know. Each removal is logged under the
// DTM's tag. An unreadable document is logged and stays as it is.
void FilterParameterDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag);
void FilterInformationDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag);
void FilterFunctionsDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag);

// Returns the document that the frame gets. The document is filtered only when it breaks the schemas that the frame
// brought. Errors that remain after the filter are logged.
using DocumentFilter = void(std::u16string& xml, FdtVersion version, std::u16string_view tag);
std::u16string MakeFitForFrame(std::u16string xml, DocumentFilter* filter, FdtVersion version, std::u16string_view tag);

}  // namespace dtm
