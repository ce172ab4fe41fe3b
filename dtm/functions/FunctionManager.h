#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "dtm/state/UIManager.h"
#include "foundation/ControlContract.h"

namespace dtm {

// A function that the frame offers for this DTM: a control, which the frame creates by its ProgID, or what the DTM does
// when it is asked.
struct DtmFunction {
  enum class Needs {
    kNothing,
    kCommunication,
    kNoCommunication,
    kInstalledControl,  // another product brings it
  };

  std::int32_t id;
  std::optional<ApplicationId> application = {};  // of one that FDT knows
  std::u16string_view label = {};                 // of any other: its text's key
  std::u16string_view prog_id = {};
  Needs needs = Needs::kNothing;
  bool is_printable = false;
  // In place of a control. It tells the frame with SignalFunctionFinished how it ended, during the call or later.
  std::function<void(std::u16string_view invoke_id)> run = {};
};

// The functions of this DTM. The frame names one with a function call, a document; any other text raises error 526, and
// a function that is not there error 530.
class CFunctionManager {
 public:
  CFunctionManager(const IDTMStatus& status, const CUIManager& ui_manager, IFrame& frame);

  // All three before the frame asks for the functions. Raises error 523 for an id that another one has.
  void AddFunction(DtmFunction function);
  // A document as GetXML gives it, which arranges the functions in another way, such as in groups, or leaves some out.
  // Attributes in braces are language keys. Functions that are added later follow in its first group.
  void SetLayout(std::u16string_view layout);
  // The one that the frame offers first.
  void SetDefaultFunctionId(std::int32_t function_id) { default_function_ = function_id; }

  // All functions as a document, in the present language. Disabled are those whose control is open, and those that lack
  // what they need. Raises error 526 when the text is not the frame's document with its operation
  // phase, which changes nothing here.
  std::u16string GetXML(std::u16string_view operation_phase) const;

  // Also for a disabled function.
  std::u16string FindActiveXProgId(std::u16string_view function_call) const;
  // Without braces. Raises error 535 when the control is not installed.
  std::u16string FindActiveXClassId(std::u16string_view function_call) const;

  // Runs a function without a control, and refuses a disabled one with error 530. One that does nothing ends at once,
  // without success.
  void ExecuteFunction(std::u16string_view invoke_id, std::u16string_view function_call) const;
  // The function call with which the DTM names a function to the frame. Raises error 530 for a disabled one.
  std::u16string GetFunctionCall(std::int32_t function_id, OperationPhase phase,
                                 std::optional<ApplicationId> application = {}) const;
  // Asks the frame to open a function's control; false when it refuses.
  bool OpenFunctionControl(std::int32_t function_id) const;

  // Both raise error 530 for a function that can't be printed.
  std::int32_t GetPrintedFunction(std::u16string_view function_call) const;
  // The function call with which the DTM asks the frame to print.
  std::u16string GetPrintFunctionCall(std::int32_t function_id) const;

 private:
  const DtmFunction* Find(std::int32_t id) const;
  const DtmFunction& FindEnabled(std::int32_t id) const;
  bool IsEnabled(const DtmFunction& function) const;
  void CheckPrintable(std::int32_t function_id) const;

  const IDTMStatus& status_;
  const CUIManager& ui_manager_;
  IFrame& frame_;
  std::vector<DtmFunction> functions_;
  std::optional<std::int32_t> default_function_;
  std::u16string layout_;
  std::size_t arranged_ = 0;  // by the layout: the first functions
};

}  // namespace dtm
