#include "dtm/functions/FunctionManager.h"

#include <algorithm>

#include "DtmSpecific/MenuTable.h"
#include "dtm/state/DTMStateMachine.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "platform/com/ClassRegistry.h"

namespace dtm {

namespace {

constexpr std::u16string_view kFunctionNamespace = u"x-schema:DTMFunctionsSchema.xml";
constexpr std::u16string_view kCallNamespace = u"x-schema:DTMFunctionCallSchema.xml";
constexpr std::u16string_view kPhaseNamespace = u"x-schema:FDTOperationPhaseSchema.xml";
constexpr std::u16string_view kApplicationNamespace = u"x-schema:FDTApplicationIdSchema.xml";

constexpr std::u16string_view kUsualLayout =
    u"<FDT xmlns='x-schema:DTMFunctionsSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml' "
    u"xmlns:appId='x-schema:FDTApplicationIdSchema.xml'><Functions label='{dtmFunctions}' fdt:name='' help=''/></FDT>";

void WriteFunction(XmlNode functions, const DtmFunction& function) {
  const bool is_standard = function.application.has_value();
  auto element = functions.AddElement(is_standard ? u"StandardFunction" : u"Function", kFunctionNamespace);
  element.SetAttribute(u"fdt:name",
                       is_standard ? Translate(ApplicationIdToString(*function.application)) : function.label);
  element.SetAttribute(u"help", {});
  element.SetAttribute(is_standard ? u"printableStandardFunction" : u"printable",
                       CConversions::ToString(function.is_printable));
  if (!is_standard) {
    element.SetAttribute(u"label", {});
    const bool has_control = !function.prog_id.empty();
    element.SetAttribute(u"hasGUI", CConversions::ToString(has_control));
    if (has_control) element.SetAttribute(u"resizable", u"1");
  }
  element.SetAttribute(u"functionId", CConversions::ToString(function.id));

  auto status = element.AddElement(u"Status", kFunctionNamespace);
  for (const auto* name : {u"toggle", u"checked", u"hidden", u"enabled", u"separator"}) status.SetAttribute(name, u"0");
  if (is_standard) {
    element.AddElement(u"appId:ApplicationId", kApplicationNamespace)
        .SetAttribute(u"applicationId", ApplicationIdToString(*function.application));
  }
}

// The function's entry in a layout may lack the status or the label.
void UpdateFunction(XmlNode entry, const DtmFunction& function, bool is_enabled) {
  if (auto enabled = entry.Select(u"Status/@enabled")) enabled.SetText(CConversions::ToString(is_enabled));
  if (function.label.empty() || !entry.Attribute(u"label")) return;
  entry.SetAttribute(u"label", GetLanguageSupport().FindText(function.label).value_or(std::u16string(function.label)));
}

std::int32_t GetFunctionId(std::u16string_view function_call) try {
  const auto document = GetXMLLoader().LoadFromString(function_call, Validation::kSchemas, kFdtPrefixes);
  CheckNamespace(document, kCallNamespace);
  const auto id = document.Select(u"//@*[local-name()='functionId']");
  return id ? CConversions::ToLong(id.Text(), 10) : 0;
} catch (...) {
  Rethrow(HERE);
}

XmlDocument MakeFunctionCall(std::int32_t function_id, std::u16string_view phase_namespace) {
  XmlDocument document;
  auto root = document.AddElement(u"FDT", kCallNamespace);
  root.SetAttribute(u"xmlns:func", kFunctionNamespace);
  root.SetAttribute(u"xmlns:appId", kApplicationNamespace);
  root.SetAttribute(u"xmlns:ops", phase_namespace);
  root.AddElement(u"FDTFunctionCall", kCallNamespace)
      .SetAttribute(u"func:functionId", CConversions::ToString(function_id));
  return document;
}

std::u16string WriteFunctionCall(std::int32_t function_id, OperationPhase phase,
                                 std::optional<ApplicationId> application = {}) {
  const auto document = MakeFunctionCall(function_id, kPhaseNamespace);
  auto call = document.Root().FirstChild();
  call.SetAttribute(u"ops:operationPhase", OperationPhaseToString(phase));
  if (application) {
    call.AddElement(u"appId:ApplicationId", kApplicationNamespace)
        .SetAttribute(u"applicationId", ApplicationIdToString(*application));
  }
  return document.XmlWithDeclaration();
}

}  // namespace

CFunctionManager::CFunctionManager(const IDTMStatus& status, const CUIManager& ui_manager, IFrame& frame)
    : status_(status), ui_manager_(ui_manager), frame_(frame), layout_(kUsualLayout) {
  AddFunction({.id = kOfflineFunction,
               .application = ApplicationId::kOfflineParameterize,
               .prog_id = kOfflineControl,
               .is_printable = true});
  AddFunction({.id = kOnlineFunction,
               .application = ApplicationId::kOnlineParameterize,
               .prog_id = kOnlineControl,
               .needs = DtmFunction::Needs::kCommunication,
               .is_printable = true});
  AddFunction({.id = kAboutFunction,
               .label = u"DTMCOREIMPL_ABOUTDTM_FUNCTION_LABEL",
               .prog_id = u"DTMAboutUI11.UICtrl",
               .needs = DtmFunction::Needs::kInstalledControl});
}

void CFunctionManager::AddFunction(DtmFunction function) {
  if (Find(function.id)) throw CBaseException(HERE, kErrorInvalidKey);
  functions_.push_back(std::move(function));
}

void CFunctionManager::SetLayout(std::u16string_view layout) {
  CheckNamespace(GetXMLLoader().LoadFromString(layout), kFunctionNamespace);
  layout_ = layout;
  arranged_ = functions_.size();
}

const DtmFunction* CFunctionManager::Find(std::int32_t id) const {
  const auto found = std::ranges::find(functions_, id, &DtmFunction::id);
  return found == functions_.end() ? nullptr : &*found;
}

bool CFunctionManager::IsEnabled(const DtmFunction& function) const {
  if (function.needs == DtmFunction::Needs::kInstalledControl && !ClassRegistry::Find(function.prog_id)) return false;
  const bool is_communicating = IsCommunicationSet(status_.GetState());
  const auto unfit = is_communicating ? DtmFunction::Needs::kNoCommunication : DtmFunction::Needs::kCommunication;
  const bool is_open = !function.prog_id.empty() && ui_manager_.HasControlForFunction(function.prog_id, function.id);
  return function.needs != unfit && !is_open;
}

const DtmFunction& CFunctionManager::FindEnabled(std::int32_t id) const {
  const auto* function = Find(id);
  if (!function || !IsEnabled(*function))
    throw CBaseException(HERE, kErrorFunctionNotFound, CConversions::ToString(id));
  return *function;
}

void CFunctionManager::CheckPrintable(std::int32_t function_id) const {
  const auto* function = Find(function_id);
  if (function && function->is_printable) return;
  throw CBaseException(HERE, kErrorFunctionNotFound, CConversions::ToString(function_id));
}

std::u16string CFunctionManager::GetXML(std::u16string_view operation_phase) const {
  CheckNamespace(GetXMLLoader().LoadFromString(operation_phase), kPhaseNamespace);

  const auto document = GetXMLLoader().LoadFromString(layout_);
  TranslateAttributeValues(document);
  if (default_function_) {
    document.Root().SetAttribute(u"defaultFunctionId", CConversions::ToString(*default_function_));
  }
  for (std::size_t i = 0; i < functions_.size(); ++i) {
    const auto& function = functions_[i];
    if (i >= arranged_) WriteFunction(document.Select(u"//Functions"), function);
    for (const auto& entry : document.SelectAllWith(u"//*", u"functionId", CConversions::ToString(function.id))) {
      UpdateFunction(entry, function, IsEnabled(function));
    }
  }
  return document.Xml();
}

std::u16string CFunctionManager::FindActiveXProgId(std::u16string_view function_call) const {
  const auto* function = Find(GetFunctionId(function_call));
  if (!function || function->prog_id.empty()) {
    throw CBaseException(HERE, kErrorFunctionNotFound, std::u16string(function_call));
  }
  return std::u16string(function->prog_id);
}

std::u16string CFunctionManager::FindActiveXClassId(std::u16string_view function_call) const {
  const auto prog_id = FindActiveXProgId(function_call);
  const auto control = ClassRegistry::Find(prog_id);
  if (!control) throw CBaseException(HERE, kErrorInvalidProgId, prog_id);
  return ToString(control->class_id).substr(1, 36);
}

void CFunctionManager::ExecuteFunction(std::u16string_view invoke_id, std::u16string_view function_call) const {
  const auto& function = FindEnabled(GetFunctionId(function_call));
  if (!function.prog_id.empty()) {
    throw CBaseException(HERE, kErrorFunctionNotFound, CConversions::ToString(function.id) + u" (is user interface!)");
  }
  function.run ? function.run(invoke_id) : frame_.SignalFunctionFinished(invoke_id, false);
}

std::u16string CFunctionManager::GetFunctionCall(std::int32_t function_id, OperationPhase phase,
                                                 std::optional<ApplicationId> application) const {
  return WriteFunctionCall(FindEnabled(function_id).id, phase, application);
}

// The namespace of the phase is misspelt on purpose: frames have always got it in this spelling.
bool CFunctionManager::OpenFunctionControl(std::int32_t function_id) const {
  return frame_.OpenActiveXRequest(
      MakeFunctionCall(function_id, u"xschema:FDTOperationPhaseSchema.xml").XmlWithDeclaration());
}

std::int32_t CFunctionManager::GetPrintedFunction(std::u16string_view function_call) const {
  const auto id = GetFunctionId(function_call);
  CheckPrintable(id);
  return id;
}

std::u16string CFunctionManager::GetPrintFunctionCall(std::int32_t function_id) const {
  CheckPrintable(function_id);
  return WriteFunctionCall(function_id, OperationPhase::kNotSupported);
}

}  // namespace dtm
