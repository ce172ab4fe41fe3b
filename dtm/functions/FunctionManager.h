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

// A function that the frame offers for this DTM. It either opens a control, which the frame creates by its ProgID, or
// runs code of the DTM.
struct DtmFunction {
  enum class Needs {
    kNothing,
    kCommunication,
    kNoCommunication,
    kInstalledControl,  // the control belongs to another product
  };

  std::int32_t id;
  std::optional<ApplicationId> application = {};  // for a function that FDT knows
  std::u16string_view label = {};                 // for any other function; a language key
  std::u16string_view prog_id = {};
  Needs needs = Needs::kNothing;
  bool is_printable = false;
  // The code of a function without a control. It must call SignalFunctionFinished of the frame, during the call or
  // later.
  std::function<void(std::u16string_view invoke_id)> run = {};
};

// The functions of this DTM. The frame names a function in a document, the function call. Any other text raises
// kErrorInvalidXml, an unknown function kErrorFunctionNotFound.
class CFunctionManager {
 public:
  CFunctionManager(const IDTMStatus& status, const CUIManager& ui_manager, IFrame& frame);

  // Adds a function. AddFunction, SetLayout and SetDefaultFunctionId must be called before the frame asks for the
  // functions. Raises kErrorInvalidKey when another function has the same id.
  void AddFunction(DtmFunction function);
  // Sets a document like that of GetXML, which arranges the functions differently, for example in groups, or leaves
  // some out. Attributes in braces are language keys. Functions that are added later are appended to the first group of
  // the layout.
  void SetLayout(std::u16string_view layout);
  // Sets the function that the frame offers first.
  void SetDefaultFunctionId(std::int32_t function_id) { default_function_ = function_id; }

  // Returns all functions as a document, in the present language. A function is disabled while its control is open, and
  // while it lacks what it needs. `operation_phase` must be the frame's document with its operation phase: any other
  // text raises kErrorInvalidXml. The phase itself does not change the result.
  std::u16string GetXML(std::u16string_view operation_phase) const;

  // The ProgID of a function's control, also for a disabled function.
  std::u16string FindActiveXProgId(std::u16string_view function_call) const;
  // The class id of a function's control, without braces. Raises kErrorInvalidProgId when the control is not installed.
  std::u16string FindActiveXClassId(std::u16string_view function_call) const;

  // Runs a function that has no control. Raises kErrorFunctionNotFound for a function that is disabled or has a
  // control. A function without code ends at once, without success.
  void ExecuteFunction(std::u16string_view invoke_id, std::u16string_view function_call) const;
  // The function call with which the DTM names a function to the frame. Raises kErrorFunctionNotFound for a disabled
  // function.
  std::u16string GetFunctionCall(std::int32_t function_id, OperationPhase phase,
                                 std::optional<ApplicationId> application = {}) const;
  // Asks the frame to open a function's control. Returns false when the frame refuses.
  bool OpenFunctionControl(std::int32_t function_id) const;

  // The id of the function that the frame wants to print. GetPrintedFunction and GetPrintFunctionCall raise
  // kErrorFunctionNotFound for a function that can't be printed.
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
  std::size_t arranged_ = 0;  // the number of functions, from the first one on, that the layout arranges
};

}  // namespace dtm
