#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "dtm/state/UIManager.h"
#include "foundation/ControlContract.h"

namespace dtm {

// The functions that the frame offers for this DTM. Each is a control, which the frame creates by its ProgID. The frame
// names a function with a function call, a document; any other text raises error 526, and a function that is not there
// error 530.
class CFunctionManager {
 public:
  CFunctionManager(const IDTMStatus& status, const CUIManager& ui_manager) : status_(status), ui_manager_(ui_manager) {}

  // All functions as a document, in the present language. Disabled are those whose control is open, and those that need
  // a connection while there is none. Raises error 526 when the text is not the frame's document with its operation
  // phase, which changes nothing here.
  std::u16string GetXML(std::u16string_view operation_phase) const;

  // Also for a disabled function.
  std::u16string FindActiveXProgId(std::u16string_view function_call) const;
  // Without braces. Raises error 535 when the control is not installed.
  std::u16string FindActiveXClassId(std::u16string_view function_call) const;

  // Refuses every call with error 530: no function runs without its control.
  [[noreturn]] void ExecuteFunction(std::u16string_view function_call) const;

  // Both raise error 530 for a function that can't be printed.
  std::int32_t GetPrintedFunction(std::u16string_view function_call) const;
  // The function call with which the DTM asks the frame to print.
  std::u16string GetPrintFunctionCall(std::int32_t function_id) const;

 private:
  const IDTMStatus& status_;
  const CUIManager& ui_manager_;
};

}  // namespace dtm
