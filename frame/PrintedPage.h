#pragma once

#include <string>
#include <string_view>

#include "platform/fdt/DtmInterfaces.h"

namespace dtm {

// What the DTM prints for a function, as an HTML page. Its title tells whose values these are, or which detector has
// told none, and the time. Empty when the DTM prints nothing.
std::u16string PrintPage(const ComPtr<IDtm>& dtm, std::u16string_view function_call);

}  // namespace dtm
