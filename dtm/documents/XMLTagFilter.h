#pragma once

#include <string>
#include <string_view>

#include "foundation/documents/FdtEnumerations.h"

namespace dtm {

// Take out of the DTM's documents what a frame of this FDT version does not know. The log tells what went, under the
// DTM's tag. A document that can't be read stays as it is.
void FilterParameterDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag);
void FilterInformationDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag);
void FilterFunctionsDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag);

// The document as the frame gets it: filtered when it breaks the schemas that the frame brought. What breaks them even
// then is logged.
using DocumentFilter = void(std::u16string& xml, FdtVersion version, std::u16string_view tag);
std::u16string MakeFitForFrame(std::u16string xml, DocumentFilter* filter, FdtVersion version, std::u16string_view tag);

}  // namespace dtm
