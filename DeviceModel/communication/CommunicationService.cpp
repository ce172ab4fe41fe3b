/*
 * Reads and writes parameters, and surrounds the command that does it with what gives the values
 * their meaning. Read and UploadParameter lead to ExecuteReadCommand, which runs the actions
 * before the read, reads units and switches if asked to, executes the command and runs the actions
 * after it. WriteParameter and DownloadParameters meet in Write, which can read the value back and
 * then read the dependents. An image is locked only while it is looked at, not while commands or
 * actions run.
 */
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

constexpr Clock::milliseconds kRefusedSwitchInterval(30000);  // a shorter interval would slow down the readings

CParameterResult ToParameterResult(const CCommandResult& result) {
  using enum CParameterResult::End;
  // The first case that applies wins. Values that came with a refusal or with another unit are not
  // passed on.
  if (result.has_other_unit) return {kOtherUnit};
  if (result.is_refused) return {kRefused, result.code, {}, result.remark};
  return {result.is_complete ? kDone : kNoData, result.code, result.brought, result.remark};
}

// A sensor that fails can spoil the answer with the unit. The reading in this unit comes with the unit, too, and with
// the sensor's own status. None for a parameter that is no unit.
ParameterId FindReadingIn(ParameterId unit, const CVirtualMemory& image) {
  const auto values = image.GetValuesIn(unit);
  const auto reading = std::ranges::find_if(values, [&](ParameterId id) {
    return image.GetPrimitiveParameter(id).Attributes().quality_parameter != kNoParameter;
  });
  return reading == values.end() ? kNoParameter : *reading;
}

}  // namespace

std::optional<RequestValue> GetUnit(const CVirtualMemory& image, ParameterId parameter) {
  // None when the image lacks the parameter or the parameter has no unit. The unit's value can be
  // empty, which Confirm takes for a lost connection.
  const auto* value = image.FindValue(parameter);
  const auto id = value ? value->Attributes().unit_parameter : kNoParameter;
  if (id == kNoParameter) return std::nullopt;
  return RequestValue{id, value->GetShownUnit()};
}

CParameterResult CCommunicationService::Read(ParameterId parameter, const SharedImage& image, bool reads_context,
                                             const CommandOptions& options) try {
  if (!IsOpen(parameter, *image.Lock(), Handling::kRead) || !selector_.HasReadCommand(parameter)) {
    return {CParameterResult::End::kNotPossible};
  }
  const auto ask = [&](ParameterId id) {
    const auto& identifier = selector_.GetCommandIdentifierForParameterRead(id);
    return ToParameterResult(ExecuteReadCommand(identifier, image, reads_context, options));
  };
  const auto reading = FindReadingIn(parameter, *image.Lock());
  if (reading == kNoParameter) return ask(parameter);
  try {
    // The unit's own answer counts only when it is complete and its code is 0. Otherwise, and for
    // invalid data, the reading is asked for instead; other errors go on to Fail.
    if (auto result = ask(parameter); result.IsDone() && result.code == 0) return result;
  } catch (const CBaseException& error) {
    if (error.GetCode() != kErrorInvalidData) throw;
  }
  // This command must deliver the unit too. ReadUnits leaves out what is delivered, so it does not
  // ask for the same unit again and come back here.
  return ask(reading);
} catch (...) {
  Fail(HERE, u"Error reading parameter", u"COMMUNICATION_SERVICE_ERROR_READING_PARAM", parameter,
       options.shows_messages);
}

CParameterResult CCommunicationService::WriteParameter(ParameterId parameter, const DeviceEntry& entry,
                                                       bool read_dependents) {
  auto unit = GetUnit(*parameters_.GetVirtualMemory(kOnlineImage), parameter);
  // The unit that came with the entry replaces that of the image, so that Confirm can notice a
  // change between the two.
  if (unit) unit->value = entry.unit;
  return Write({{parameter, entry.value}}, unit, read_dependents, {.id = entry.device_id, .is_asked = true});
}

CParameterResult CCommunicationService::UploadParameter(ParameterId parameter, const SharedImage& image,
                                                        const CommandOptions& options) try {
  // Without context, so neither units nor switches are read. ReadSwitches calls this method and
  // would otherwise start over for the switch.
  return Read(parameter, image, false, options);
} catch (const CBaseException& error) {
  if (error.GetCode() != kErrorInvalidData) throw;
  // Invalid data becomes a result without data. By then, Fail has logged the error, and shown it
  // if the options ask for messages.
  return {CParameterResult::End::kNoData};
}

CParameterResult CCommunicationService::DownloadParameters(std::span<const ParameterId> parameters,
                                                           const CVirtualMemory& settings, DeviceId device_id) {
  std::vector<RequestValue> values;
  for (const auto id : parameters) values.push_back(GetRequestValue(settings.GetPrimitiveParameter(id)));
  // `parameters` must not be empty: the first one gives the unit, and Write chooses the command by
  // it. As `is_asked` is not set, the value is not read back.
  return Write(values, GetUnit(settings, parameters.front()), true, {.id = device_id});
}

CParameterResult CCommunicationService::Write(const std::vector<RequestValue>& values,
                                              const std::optional<RequestValue>& unit, bool read_dependents,
                                              const Addressee& device) try {
  const auto parameter = values.front().parameter;
  const auto online = parameters_.GetImage(kOnlineImage);
  const auto is_open = [&](const RequestValue& value) {
    return IsOpen(value.parameter, *online.Lock(), Handling::kWrite);
  };
  if (!std::ranges::all_of(values, is_open)) return {CParameterResult::End::kNotPossible};
  // A copy, because the values of this write go into it.
  auto identifier = selector_.GetCommandIdentifierForParameterWrite(parameter);
  const auto sent = commands_.GetAssembler().GetRequestParameters(identifier, *online.Lock());
  RunActions(sent, online, &ParameterActions::pre_write);
  identifier.values = values;
  const auto result = commands_.WriteValues(identifier, {.shows_messages = false}, unit, device);
  if (!result.IsAccepted()) return ToParameterResult(result);
  for (const auto& value : values) {
    const auto image = online.Lock();
    if (auto* known = image->FindValue(value.parameter)) known->SetRefusal(CPrimitiveParameter::Refused::kEntry, {});
  }

  auto written = ToParameterResult(result);
  if (device.is_asked && unit && written.IsDone()) {
    // The device may have taken another value than the one sent. If its answer holds the value,
    // that one is confirmed.
    const auto taken = std::ranges::find(written.brought, parameter, &RequestValue::parameter);
    written.end = Confirm(taken == written.brought.end() ? values.front() : *taken, *unit);
  }
  RunActions(sent, online, &ParameterActions::post_write);
  if (read_dependents) {
    for (const auto& value : values) ReadDependents(value.parameter);
  }
  return written;
} catch (...) {
  Fail(HERE, u"Error writing parameter", u"ERROR_WRITING_PARAM", values.front().parameter, false);
}

// When the unit changes right before the write, the value means something else than its user thinks.
CParameterResult::End CCommunicationService::Confirm(const RequestValue& taken, const RequestValue& unit) {
  using enum CParameterResult::End;
  const auto online = parameters_.GetImage(kOnlineImage);
  const auto device = commands_.GetDeviceId();
  // Reads the context too, so that the unit is as fresh as the value.
  const auto now = Read(taken.parameter, online, true, {.shows_messages = false});
  if (!now.IsDone() || commands_.GetDeviceId() != device) return kNoData;
  const auto image = online.Lock();
  const auto& parameter = image->GetPrimitiveParameter(taken.parameter);
  const auto held = std::ranges::find(now.brought, taken.parameter, &RequestValue::parameter);
  const bool has_value = held != now.brought.end() && parameter.LooksAlike(held->value, taken.value);
  const auto unit_now = GetUnit(*image, taken.parameter);
  if (has_value && unit_now && unit_now->value.empty()) return kNoData;  // the connection was lost in between
  // Both must match. If 1.5 was written in bar and the unit has since become mbar, the read brings
  // 1.5 again, but the units differ and the result is kUnitChanged.
  return has_value && unit_now == unit ? kDone : kUnitChanged;
}

void CCommunicationService::ExecuteCommandDocument(std::u16string_view xml) {
  const auto root = GetXMLLoader().LoadFromString(xml, Validation::kSchemas).Select(u"CommandIdentifier");
  if (!root) return;
  const auto read = [&](std::u16string_view name) {
    return CConversions::ToByte(CXMLUtilities::GetAttributeValue(root, name), 10);
  };
  const CCommandIdentifier identifier{read(u"commandNumber"), read(u"commandTransaction")};
  const auto* transaction = store_.FindTransaction(identifier.command, identifier.transaction);
  // A document names a command but gives no values, which a write needs. It is turned away before
  // anything is sent.
  if (transaction && transaction->use == TransactionDefinition::Use::kWrites) {
    const auto reason = FormatText(Translate(u"COMMAND_DOCUMENT_WRITES"), identifier.command);
    interfaces_.SignalError(reason);
    throw CBaseException(HERE, reason);
  }
  commands_.ExecuteCommand(identifier);
}

CCommandResult CCommunicationService::ExecuteReadCommand(const CCommandIdentifier& identifier, const SharedImage& image,
                                                         bool reads_context, const CommandOptions& options) {
  const auto delivered = commands_.GetAssembler().GetResponseParameters(identifier, *image.Lock());
  try {
    RunActions(delivered, image, &ParameterActions::pre_read);
    if (reads_context) {
      ReadUnits(delivered, image, options);
      ReadSwitches(delivered, image, options);
    }
  } catch (...) {
    // The command does not run, and old values may not pass for new ones.
    commands_.InvalidateResponse(identifier, image);
    throw;
  }
  // If this raises, the actions after the read do not run. A refusal comes back as a result, and
  // then they do run.
  const auto result = commands_.ExecuteCommand(identifier, image, options);
  // The list is made anew: the answer can decide what a value is for.
  RunActions(commands_.GetAssembler().GetResponseParameters(identifier, *image.Lock()), image,
             &ParameterActions::post_read);
  return result;
}

bool CCommunicationService::IsOpen(ParameterId id, const CVirtualMemory& image, Handling direction) const {
  const bool has_command = direction == Handling::kRead ? selector_.HasReadCommand(id) : selector_.HasWriteCommand(id);
  // A parameter that the image lacks passes when it has a command, so the caller goes on and fails
  // with an error instead of returning kNotPossible.
  if (has_command && !image.FindParameter(id)) return true;
  // From here on, the command plays no part: Read checks for it separately, and Write raises when
  // there is none.
  const auto& parameter = image.GetPrimitiveParameter(id);
  const auto handling = parameter.Attributes().handling;
  return parameter.IsVisible() && (handling == direction || handling == Handling::kBoth);
}

void CCommunicationService::RunActions(const std::vector<ParameterId>& parameters, const SharedImage& image,
                                       MethodId ParameterActions::*action) const {
  if (!operations_) return;
  for (const auto id : parameters) {
    // The lock ends with this statement, so the method can use the image itself.
    const auto method = image.Lock()->GetPrimitiveParameter(id).GetActions().*action;
    if (method == 0) continue;
    bool has_succeeded = false;
    try {
      has_succeeded = operations_->StartMethod(method, {});
    } catch (...) {
      services_.logger.Log(kLogError, u"Error executing action", Caught(HERE).GetErrorText());
    }
    // A method that returns false counts like one that raises, and the remaining actions do not
    // run.
    if (!has_succeeded) throw CBaseException(HERE, u"Error executing action");
  }
}

// Also reads a unit that another thread asks for: that answer may come too late, or never.
void CCommunicationService::ReadUnits(const std::vector<ParameterId>& delivered, const SharedImage& image,
                                      const CommandOptions& options) {
  std::set<ParameterId> units;
  {
    const auto known = image.Lock();
    for (const auto id : delivered) units.insert(known->GetPrimitiveParameter(id).Attributes().unit_parameter);
  }
  units.erase(kNoParameter);
  for (const auto id : delivered) units.erase(id);
  // A refused unit is only a result and does not stop the reading. An error does, and
  // ExecuteReadCommand then invalidates the answer.
  for (const auto unit : units) Read(unit, image, true, options);
}

void CCommunicationService::ReadSwitches(const std::vector<ParameterId>& delivered, const SharedImage& image,
                                         const CommandOptions& options) {
  std::set<ParameterId> switches;
  {
    const auto known = image.Lock();
    for (const auto id : delivered) {
      const auto control = known->GetPrimitiveParameter(id).Attributes().switch_parameter;
      if (control == kNoParameter) continue;
      const auto& power = known->GetPrimitiveParameter(control);
      // A refused switch waits until the time that the latest refusal set, and this time holds for
      // all refused switches. After a refusal at 100 s, none of them is asked before 130 s, while
      // a switch without a refusal is asked whenever it is not up to date.
      const bool is_due = power.GetRefusal().empty() || Clock::Elapsed() >= ask_refused_switches_at_.load();
      if (!power.IsUpToDate() && is_due) switches.insert(control);
    }
  }
  for (const auto control : switches) {
    const auto result = UploadParameter(
        control, image, {.shows_messages = false, .waits_while_busy = false, .insists = options.insists});
    // A busy device says nothing about the switch, so it starts no waiting time.
    const bool is_refused = result.end == CParameterResult::End::kRefused && result.code != kDeviceBusy;
    if (is_refused) ask_refused_switches_at_ = Clock::Elapsed() + kRefusedSwitchInterval;
  }
}

void CCommunicationService::ReadDependents(ParameterId parameter) {
  const auto online = parameters_.GetImage(kOnlineImage);
  std::set<ParameterId> dependents;
  {
    const auto image = online.Lock();
    const auto* written = image->FindParameter(parameter);
    if (!written) return;
    // The cast holds for what Write passes, since IsOpen has already fetched the same id as a
    // primitive parameter.
    for (const auto* dependent : static_cast<const CPrimitiveParameter*>(written)->GetDependents()) {
      dependents.insert(dependent->GetId());
    }
  }
  // Keeps each reading registered until the method ends. If one answer brings two dependents,
  // NeedsRead returns null for the second, and the device is asked once.
  std::vector<std::shared_ptr<const CCommunicationOptimizer::Reading>> readings;
  for (const auto id : dependents) {
    readings.push_back(commands_.GetOptimizer().NeedsRead(id));
    if (!readings.back()) continue;
    try {
      Read(id, online, false, {.shows_messages = false});
    } catch (...) {
      // The parameter itself is written.
    }
  }
}

void CCommunicationService::Fail(const Place& place, std::u16string_view message, std::u16string_view key,
                                 ParameterId parameter, bool shows_messages) {
  // Must run inside a catch block, as Caught takes the exception being handled. That error is
  // raised at the end, and not the text, so callers can still tell its code.
  auto error = Caught(place);
  const auto* known = parameters_.GetVirtualMemory(kOnlineImage)->FindParameter(parameter);
  const auto text = known ? FormatText(Translate(key), Translate(known->GetLabel()))
                          : FormatText(Translate(u"COMMUNICATION_SERVICE_PARAM_NOT_EXIST"), parameter);
  services_.logger.Log(kLogError, message, text);
  if (shows_messages) interfaces_.SignalError(text);
  throw error;
}

}  // namespace dtm
