#pragma once

#include <string>
#include <string_view>

namespace dtm {

class CDTMCoreImpl;

// Returns the document that the frame prints for a function. For online parameters, the device is read first;
// meanwhile the calling thread, which is the frame's, serves its messages. Returns an empty text when there is nothing
// to print, and also when a method runs, a transfer keeps the device or the channel stays silent, of which the user is
// told. Raises kErrorFunctionNotFound for a function that can't be printed.
std::u16string GetPrintout(CDTMCoreImpl& core, std::u16string_view function_call);

}  // namespace dtm
