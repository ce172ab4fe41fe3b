#include "dtm/functions/FunctionManager.h"

#include <algorithm>
#include <optional>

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

enum class Needs { kNothing, kCommunication };

struct Function {
  std::int32_t id;
  std::optional<ApplicationId> application;  // of a function that FDT knows
  std::u16string_view label;                 // of any other
  std::u16string_view prog_id;
  Needs needs;
  bool is_printable;
};

constexpr Function kFunctions[] = {
    {kOfflineFunction, ApplicationId::kOfflineParameterize, {}, kOfflineControl, Needs::kNothing, true},
    {kOnlineFunction, ApplicationId::kOnlineParameterize, {}, kOnlineControl, Needs::kCommunication, true},
    {kAboutFunction, {}, u"DTMCOREIMPL_ABOUTDTM_FUNCTION_LABEL", u"DTMAboutUI11.UICtrl", Needs::kNothing, false},
};

const Function* Find(std::int32_t id) {
  const auto* found = std::find_if(std::begin(kFunctions), std::end(kFunctions),
                                   [id](const auto& function) { return function.id == id; });
  return found == std::end(kFunctions) ? nullptr : found;
}

bool IsEnabled(const Function& function, const IDTMStatus& status, const CUIManager& ui_manager) {
  if (function.needs == Needs::kCommunication && !IsCommunicationSet(status.GetState())) return false;
  return !ui_manager.HasControlForFunction(function.prog_id, function.id);
}

void AddFunction(XmlNode functions, const Function& function, bool is_enabled) {
  const bool is_standard = function.application.has_value();
  auto element = functions.AddElement(is_standard ? u"StandardFunction" : u"Function", kFunctionNamespace);
  element.SetAttribute(u"fdt:name",
                       is_standard ? Translate(ApplicationIdToString(*function.application)) : function.label);
  element.SetAttribute(u"help", {});
  element.SetAttribute(is_standard ? u"printableStandardFunction" : u"printable",
                       CConversions::ToString(function.is_printable));
  if (!is_standard) {
    element.SetAttribute(u"label",
                         GetLanguageSupport().FindText(function.label).value_or(std::u16string(function.label)));
    element.SetAttribute(u"hasGUI", u"1");
    element.SetAttribute(u"resizable", u"1");
  }
  element.SetAttribute(u"functionId", CConversions::ToString(function.id));

  auto status = element.AddElement(u"Status", kFunctionNamespace);
  for (const auto* name : {u"toggle", u"checked", u"hidden"}) status.SetAttribute(name, u"0");
  status.SetAttribute(u"enabled", CConversions::ToString(is_enabled));
  status.SetAttribute(u"separator", u"0");
  if (is_standard) {
    element.AddElement(u"appId:ApplicationId", kApplicationNamespace)
        .SetAttribute(u"applicationId", ApplicationIdToString(*function.application));
  }
}

void CheckPrintable(std::int32_t function_id) {
  const auto* function = Find(function_id);
  if (function && function->is_printable) return;
  throw CBaseException(HERE, kErrorFunctionNotFound, CConversions::ToString(function_id));
}

std::int32_t GetFunctionId(std::u16string_view function_call) try {
  const auto document = GetXMLLoader().LoadFromString(function_call, Validation::kSchemas, kFdtPrefixes);
  CheckNamespace(document, kCallNamespace);
  const auto id = document.Select(u"//@*[local-name()='functionId']");
  return id ? CConversions::ToLong(id.Text(), 10) : 0;
} catch (...) {
  Rethrow(HERE);
}

}  // namespace

std::u16string CFunctionManager::GetXML(std::u16string_view operation_phase) const {
  CheckNamespace(GetXMLLoader().LoadFromString(operation_phase), kPhaseNamespace);

  XmlDocument document;
  auto root = document.AddElement(u"FDT", kFunctionNamespace);
  root.SetAttribute(u"xmlns:fdt", u"x-schema:FDTDataTypesSchema.xml");
  root.SetAttribute(u"xmlns:appId", kApplicationNamespace);
  auto functions = root.AddElement(u"Functions", kFunctionNamespace);
  functions.SetAttribute(u"label", Translate(u"dtmFunctions"));
  functions.SetAttribute(u"fdt:name", {});
  functions.SetAttribute(u"help", {});
  for (const auto& function : kFunctions) AddFunction(functions, function, IsEnabled(function, status_, ui_manager_));
  return document.Xml();
}

std::u16string CFunctionManager::FindActiveXProgId(std::u16string_view function_call) const {
  const auto* function = Find(GetFunctionId(function_call));
  if (!function) throw CBaseException(HERE, kErrorFunctionNotFound, std::u16string(function_call));
  return std::u16string(function->prog_id);
}

std::u16string CFunctionManager::FindActiveXClassId(std::u16string_view function_call) const {
  const auto prog_id = FindActiveXProgId(function_call);
  const auto control = ClassRegistry::Find(prog_id);
  if (!control) throw CBaseException(HERE, kErrorInvalidProgId, prog_id);
  return ToString(control->class_id).substr(1, 36);
}

void CFunctionManager::ExecuteFunction(std::u16string_view function_call) const {
  const auto id = GetFunctionId(function_call);
  const auto* function = Find(id);
  auto details = CConversions::ToString(id);
  if (function && IsEnabled(*function, status_, ui_manager_)) details += u" (is user interface!)";
  throw CBaseException(HERE, kErrorFunctionNotFound, std::move(details));
}

std::int32_t CFunctionManager::GetPrintedFunction(std::u16string_view function_call) const {
  const auto id = GetFunctionId(function_call);
  CheckPrintable(id);
  return id;
}

std::u16string CFunctionManager::GetPrintFunctionCall(std::int32_t function_id) const {
  CheckPrintable(function_id);
  XmlDocument document;
  auto root = document.AddElement(u"FDT", kCallNamespace);
  root.SetAttribute(u"xmlns:func", kFunctionNamespace);
  root.SetAttribute(u"xmlns:appId", kApplicationNamespace);
  root.SetAttribute(u"xmlns:ops", kPhaseNamespace);
  auto call = root.AddElement(u"FDTFunctionCall", kCallNamespace);
  call.SetAttribute(u"func:functionId", CConversions::ToString(function_id));
  call.SetAttribute(u"ops:operationPhase", OperationPhaseToString(OperationPhase::kNotSupported));
  return u"<?xml version=\"1.0\"?>" + document.Xml();
}

}  // namespace dtm
