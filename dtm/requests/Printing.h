#pragma once

#include <string>
#include <string_view>

namespace dtm {

class CDTMCoreImpl;

// What the frame prints for a function. For online parameters the device is read before; the frame's thread, which
// calls, serves its messages meanwhile. Empty when there is nothing to print, or when the channel stays silent: the
// user is told. Raises error 530 for a function that can't be printed.
std::u16string GetPrintout(CDTMCoreImpl& core, std::u16string_view function_call);

}  // namespace dtm
