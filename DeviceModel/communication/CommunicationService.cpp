#include "DeviceModel/communication/CommunicationService.h"

#include <algorithm>
#include <set>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"

namespace dtm {

namespace {

CParameterResult ToParameterResult(const CCommandResult& result) {
  using enum CParameterResult::End;
  if (result.has_other_unit) return {kOtherUnit};
  if (result.is_refused) return {kRefused, result.code, {}, result.remark};
  return {result.is_complete ? kDone : kNoData, result.code, result.brought, result.remark};
}

}  // namespace

std::optional<RequestValue> GetUnit(const CVirtualMemory& image, ParameterId parameter) {
  const auto* value = dynamic_cast<const CPrimitiveParameter*>(image.FindParameter(parameter));
  const auto id = value ? value->Attributes().unit_parameter : kNoParameter;
  if (id == kNoParameter) return std::nullopt;
  return RequestValue{id, value->GetShownUnit()};
}

CParameterResult CCommunicationService::Read(ParameterId parameter, bool reads_units, Dialogs dialogs) try {
  CParameterResult result{CParameterResult::End::kNotPossible};
  if (IsOpen(parameter, Handling::kRead) && selector_.HasReadCommand(parameter)) {
    const auto& identifier = selector_.GetCommandIdentifierForParameterRead(parameter);
    result = ToParameterResult(ExecuteReadCommand(identifier, reads_units, dialogs));
  }
  return result;
} catch (...) {
  Fail(HERE, u"Error reading parameter", u"COMMUNICATION_SERVICE_ERROR_READING_PARAM", parameter, dialogs);
}

CParameterResult CCommunicationService::WriteParameter(ParameterId parameter, const DeviceEntry& entry,
                                                       bool read_dependents) {
  auto unit = GetUnit(*parameters_.GetVirtualMemory(kOnlineImage), parameter);
  if (unit) unit->value = entry.unit;
  return Write({{parameter, entry.value}}, unit, read_dependents, entry.device_id);
}

CParameterResult CCommunicationService::UploadParameter(ParameterId parameter) try {
  return Read(parameter, false, Dialogs::kHoldBack);
} catch (const CBaseException& error) {
  if (error.GetCode() != kErrorInvalidData) throw;
  return {CParameterResult::End::kNoData};
}

CParameterResult CCommunicationService::DownloadParameters(std::span<const ParameterId> parameters,
                                                           const CVirtualMemory& settings) {
  std::vector<RequestValue> values;
  for (const auto id : parameters) values.push_back(GetRequestValue(settings.GetPrimitiveParameter(id)));
  return Write(values, GetUnit(settings, parameters.front()), true);
}

CParameterResult CCommunicationService::Write(const std::vector<RequestValue>& values,
                                              const std::optional<RequestValue>& unit, bool read_dependents,
                                              std::uint32_t device_id) try {
  const auto parameter = values.front().parameter;
  const CParameters::Selection online(parameters_, kOnlineImage);
  const auto is_open = [&](const RequestValue& value) { return IsOpen(value.parameter, Handling::kWrite); };
  if (!std::ranges::all_of(values, is_open)) return {CParameterResult::End::kNotPossible};
  auto identifier = selector_.GetCommandIdentifierForParameterWrite(parameter);
  const auto sent = commands_.GetAssembler().GetRequestParameters(identifier);
  RunActions(sent, &ParameterActions::pre_write);
  identifier.values = values;
  const auto result = commands_.WriteValues(identifier, Dialogs::kHoldBack, unit, device_id);
  if (!result.IsAccepted()) return ToParameterResult(result);

  RunActions(sent, &ParameterActions::post_write);
  if (read_dependents) {
    for (const auto& value : values) ReadDependents(value.parameter);
  }
  return ToParameterResult(result);
} catch (...) {
  Fail(HERE, u"Error writing parameter", u"ERROR_WRITING_PARAM", values.front().parameter, Dialogs::kHoldBack);
}

void CCommunicationService::ExecuteCommandDocument(std::u16string_view xml) {
  const auto root = GetXMLLoader().LoadFromString(xml, Validation::kSchemas).Select(u"CommandIdentifier");
  if (!root) return;
  const auto read = [&](std::u16string_view name) {
    return CConversions::ToByte(CXMLUtilities::GetAttributeValue(root, name), 10);
  };
  commands_.ExecuteCommand({read(u"commandNumber"), read(u"commandTransaction")});
}

CCommandResult CCommunicationService::ExecuteReadCommand(const CCommandIdentifier& identifier, bool reads_units,
                                                         Dialogs dialogs) {
  const auto delivered = commands_.GetAssembler().GetResponseParameters(identifier);
  try {
    RunActions(delivered, &ParameterActions::pre_read);
    if (reads_units) ReadUnits(delivered, dialogs);
  } catch (...) {
    commands_.InvalidateResponse(identifier);  // the command does not run, and old values may not pass for new ones
    throw;
  }
  const auto result = commands_.ExecuteCommand(identifier, dialogs);
  // Asked again: what came can decide what a value is for.
  RunActions(commands_.GetAssembler().GetResponseParameters(identifier), &ParameterActions::post_read);
  return result;
}

bool CCommunicationService::IsOpen(ParameterId id, Handling direction) const {
  const auto image = parameters_.GetSelectedVirtualMemory();
  const bool has_command = direction == Handling::kRead ? selector_.HasReadCommand(id) : selector_.HasWriteCommand(id);
  if (has_command && !image->FindParameter(id)) return true;
  const auto& parameter = image->GetPrimitiveParameter(id);
  const auto handling = parameter.Attributes().handling;
  return parameter.IsVisible() && (handling == direction || handling == Handling::kBoth);
}

void CCommunicationService::RunActions(const std::vector<ParameterId>& parameters,
                                       MethodId ParameterActions::*action) const {
  if (!operations_) return;
  for (const auto id : parameters) {
    const auto method = parameters_.GetSelectedVirtualMemory()->GetPrimitiveParameter(id).GetActions().*action;
    if (method == 0) continue;
    bool has_succeeded = false;
    try {
      has_succeeded = operations_->StartMethod(method, {});
    } catch (...) {
      services_.logger.Log(kLogError, u"Error executing action", Caught(HERE).GetErrorText());
    }
    if (!has_succeeded) throw CBaseException(HERE, u"Error executing action");
  }
}

// Also one that another thread asks for: its answer may come too late, or never.
void CCommunicationService::ReadUnits(const std::vector<ParameterId>& delivered, Dialogs dialogs) {
  std::set<ParameterId> units;
  {
    const auto image = parameters_.GetSelectedVirtualMemory();
    for (const auto id : delivered) units.insert(image->GetPrimitiveParameter(id).Attributes().unit_parameter);
  }
  units.erase(kNoParameter);
  for (const auto id : delivered) units.erase(id);
  for (const auto unit : units) ReadParameter(unit, dialogs);
}

void CCommunicationService::ReadDependents(ParameterId parameter) {
  std::set<ParameterId> dependents;
  {
    const auto image = parameters_.GetSelectedVirtualMemory();
    const auto* written = image->FindParameter(parameter);
    if (!written) return;
    for (const auto* dependent : static_cast<const CPrimitiveParameter*>(written)->GetDependents()) {
      dependents.insert(dependent->GetId());
    }
  }
  std::vector<std::shared_ptr<const CCommunicationOptimizer::Reading>> readings;
  for (const auto id : dependents) {
    readings.push_back(commands_.GetOptimizer().NeedsRead(id));
    if (!readings.back()) continue;
    try {
      Read(id, false, Dialogs::kHoldBack);
    } catch (...) {
      // The parameter itself is written.
    }
  }
}

void CCommunicationService::Fail(const Place& place, std::u16string_view message, std::u16string_view key,
                                 ParameterId parameter, Dialogs dialogs) {
  auto error = Caught(place);
  const auto* known = parameters_.GetSelectedVirtualMemory()->FindParameter(parameter);
  const auto text = known ? FormatText(Translate(key), Translate(known->GetLabel()))
                          : FormatText(Translate(u"COMMUNICATION_SERVICE_PARAM_NOT_EXIST"), parameter);
  services_.logger.Log(kLogError, message, text);
  if (interfaces_.notification && dialogs == Dialogs::kShow) interfaces_.notification->SignalError(text);
  throw error;
}

}  // namespace dtm
