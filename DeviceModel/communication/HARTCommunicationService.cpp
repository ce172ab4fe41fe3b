#include "DeviceModel/communication/HARTCommunicationService.h"

#include <algorithm>
#include <optional>

#include "DeviceModel/communication/AutoHARTAccessRelease.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "platform/Clock.h"
#include "platform/Format.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

namespace {

constexpr std::int32_t kReadAdditionalStatus = 48;
constexpr std::uint8_t kExpandedCommand = 31;  // carries the number of a command that one byte can't name
constexpr std::uint8_t kMoreStatusAvailable = 0x10;
constexpr std::uint8_t kBusy = 32;
constexpr int kRetries = 11;
constexpr Clock::milliseconds kRetryPause(200);

}  // namespace

// The controls learn when the first command begins and when the last has ended.
class CHARTCommunicationService::Communicating {
 public:
  explicit Communicating(CHARTCommunicationService& service) : service_(service) {
    const std::lock_guard lock(service_.running_mutex_);
    if (service_.running_++ == 0)
      service_.NotifyControls(NotificationCode::kDtmInfo, u"<DTMInfo isCommunicating='1' />");
  }
  Communicating(const Communicating&) = delete;
  Communicating& operator=(const Communicating&) = delete;
  ~Communicating() {
    const std::lock_guard lock(service_.running_mutex_);
    if (--service_.running_ == 0)
      service_.NotifyControls(NotificationCode::kDtmInfo, u"<DTMInfo isCommunicating='0' />");
  }

 private:
  CHARTCommunicationService& service_;
};

CHARTCommunicationService::CHARTCommunicationService(const CBaseLibraryInterfaces& interfaces,
                                                     CCommonServices& services, const CParameters& parameters,
                                                     const DeviceDescription& device,
                                                     CHARTIdentificationService* identification)
    : interfaces_(interfaces),
      services_(services),
      parameters_(parameters),
      commands_(device.commands),
      selector_(device.selector),
      identification_(identification),
      assembler_(device.commands, parameters),
      optimizer_(device.selector, assembler_, parameters) {}

CCommandResult CHARTCommunicationService::ExecuteCommand(const CCommandIdentifier& identifier, Dialogs dialogs) {
  return Execute([&] { return Ending{identifier, Exchange(identifier)}; }, dialogs);
}

CCommandResult CHARTCommunicationService::WriteValues(const CCommandIdentifier& identifier, Dialogs dialogs) {
  return Execute([&] { return TryToWrite(identifier); }, dialogs);
}

template <typename Attempt>
CCommandResult CHARTCommunicationService::Execute(Attempt attempt, Dialogs dialogs) try {
  Ending ending;
  {
    const Communicating communicating(*this);
    ending = attempt();
    const auto is_busy = [&] { return ending.result.answered && ending.result.code == kBusy; };
    const auto& [command, transaction, values] = ending.command;
    int retries = 0;
    for (; is_busy() && retries < kRetries; ++retries) {
      services_.logger.Log(
          kLogWarning,
          FormatText(u"HART Command %d, Transaction %d failed because the device is busy. Retry to communicate.",
                     command, transaction));
      Clock::Sleep(kRetryPause);
      ending = attempt();
    }
    if (is_busy()) {
      const auto text = FormatText(Translate(u"COMMUNICATION_HART_RETRIES_EXCEEDED"), command, transaction);
      SignalError(text, dialogs);
      services_.logger.Log(kLogError, text);
    } else if (ending.result.IsAccepted() && retries > 0) {
      services_.logger.Log(
          kLogWarning,
          FormatText(u"HART Command %d, Transaction %d: Retry of communication successful.", command, transaction));
    }
  }
  AnalyseDataExchangeStatus(ending, dialogs);
  return ending.result;
} catch (...) {
  LogCaught(HERE);
  optimizer_.Clear();
  SignalError(Translate(u"COMMUNICATION_SERVICE_ERROR_COMM_SYNC"), dialogs);
  Rethrow(HERE);
}

CHARTCommunicationService::Ending CHARTCommunicationService::TryToWrite(const CCommandIdentifier& identifier) {
  if (!identification_) throw CBaseException(HERE, kErrorNotInitialized);
  const CAutoHARTAccessRelease device(*interfaces_.hart_access, 10000);
  std::vector<CCommandIdentifier> reads;
  for (const auto id : assembler_.GetRequestParameters(identifier)) {
    if (std::ranges::find(identifier.values, id, &RequestValue::parameter) != identifier.values.end()) continue;
    const auto& read = selector_.GetCommandIdentifierForParameterRead(id);
    if (std::ranges::find(reads, read) != reads.end()) continue;
    reads.push_back(read);
    const auto result = Exchange(read);
    if (!result.IsAccepted()) return {read, result};
  }
  return {identifier, Exchange(identifier)};
}

CCommandResult CHARTCommunicationService::SendCommand(const CCommandIdentifier& identifier) {
  const Communicating communicating(*this);
  try {
    return Exchange(identifier, 5000);
  } catch (...) {
    const auto error = Caught(HERE);
    const auto name =
        services_.names.GetNameForID(CCommandStore::GetNameId(static_cast<std::uint16_t>(identifier.command)));
    services_.logger.Log(kLogError, u"Error reading from device.",
                         FormatText(u"Error during execution of command %s; number %u transaction %u \n", name,
                                    identifier.command, identifier.transaction));
    constexpr std::u16string_view kText = u"Error during communication with synchronizer!";
    services_.logger.Log(kLogError, kText, error.Format(u"%s %m %d"));
    SignalError(Translate(u"DEVICE_COMMUNICATION_ERROR"));
    optimizer_.Clear();
    throw CBaseException(HERE, std::u16string(kText));
  }
}

CCommandResult CHARTCommunicationService::Exchange(const CCommandIdentifier& identifier, std::uint32_t timeout_ms) {
  std::optional<CAutoHARTAccessRelease> device;  // until the image shows how the exchange ended
  try {
    if (!identification_) throw CBaseException(HERE, kErrorNotInitialized);
    device.emplace(*interfaces_.hart_access, timeout_ms);
    const auto request = assembler_.AssembleRequest(identifier);
    ForgetWhatChanges(identifier);
    auto result = Ask(identifier, request);
    if (result.IsAccepted()) TakeAnswer(identifier, request, result);
    if (!result.is_complete) InvalidateResponse(identifier);
    return result;
  } catch (...) {
    InvalidateResponse(identifier);
    Rethrow(HERE);
  }
}

CCommandResult CHARTCommunicationService::Ask(const CCommandIdentifier& identifier,
                                              std::span<const std::uint8_t> request) {
  const auto& [command, transaction, values] = identifier;
  const bool is_expanded = command > 0xFF;
  std::vector<std::uint8_t> data(request.begin(), request.end());
  if (is_expanded) {
    data.insert(data.begin(), {static_cast<std::uint8_t>(command >> 8), static_cast<std::uint8_t>(command)});
  }
  Trace(u"Command execution started with Command number:", command);
  Trace(u"Command execution started with Transaction number:", transaction);
  Trace(data.empty() ? u"No data sent to the device" : u"Raw Data Sent to the device", data);

  CCommandResult result;
  result.answered = false;
  try {
    identification_->EnsureConnection();
    const auto number = is_expanded ? kExpandedCommand : static_cast<std::uint8_t>(command);
    result.data = interfaces_.hart_access->DataExchange(number, result, data);
  } catch (...) {
    StoreDeviceStatus(result);
    Rethrow(HERE);
  }
  StoreDeviceStatus(result);
  Trace(result.answered ? u"Response Code:" : u"Communication Status:", result.code);
  Trace(u"Device Status:", result.device_status);
  Trace(u"Raw data received from device", result.data);
  // An expanded command's answer repeats the number.
  if (is_expanded)
    result.data.erase(result.data.begin(), result.data.begin() + std::min<std::ptrdiff_t>(2, std::ssize(result.data)));
  return result;
}

void CHARTCommunicationService::TakeAnswer(const CCommandIdentifier& identifier, std::span<const std::uint8_t> request,
                                           CCommandResult& result) {
  const auto& data = result.data;
  const auto expected = assembler_.GetExpectedResponseLength(identifier);
  result.is_complete = !data.empty() || expected == 0;
  if (data.empty()) return;
  if (data.size() != expected) {
    services_.logger.Log(kLogWarning, u"Retrieved data length does not equal the expected data length:",
                         FormatText(u"Expected data length:%d, actual data length: %d, response:%s", expected,
                                    data.size(), CConversions::ByteArrayToString(data)));
    if (data.size() < expected) {
      throw CBaseException(HERE, u"Length of data received from device does not match the expected data length");
    }
  }
  result.brought = assembler_.DisassembleResponse(identifier, request, data);
  optimizer_.RemoveParameters(result.brought);
}

// The status belongs to the device, whichever image an answer fills. A damaged telegram does not tell it.
void CHARTCommunicationService::StoreDeviceStatus(const CDataExchangeStatus& status) const {
  const auto store = [&](CVirtualMemory& image) {
    if (status.answered) {
      image.WriteRaw(kDeviceStatus, {&status.device_status, 1});
    } else {
      image.Invalidate(kDeviceStatus);
    }
  };
  const auto selected = parameters_.GetSelectedVirtualMemory();
  store(*selected);
  if (!selected->IsOnline()) store(*parameters_.GetVirtualMemory(kOnlineImage));
}

// What changes in the device behind the back of the online image: by a reset, and by a write from another image, which
// gets the answer.
void CHARTCommunicationService::ForgetWhatChanges(const CCommandIdentifier& identifier) const {
  using enum TransactionDefinition::Use;
  const auto* transaction = commands_.FindTransaction(identifier.command, identifier.transaction);
  const auto online = parameters_.GetVirtualMemory(kOnlineImage);
  if (transaction && transaction->use == kResets) online->InvalidateAll();
  if (!transaction || transaction->use != kWrites || parameters_.GetSelectedVirtualMemory()->IsOnline()) return;
  for (const auto id : assembler_.GetRequestParameters(identifier)) online->Invalidate(id);
}

void CHARTCommunicationService::InvalidateResponse(const CCommandIdentifier& identifier) const try {
  const auto image = parameters_.GetSelectedVirtualMemory();
  for (const auto id : assembler_.GetResponseParameters(identifier)) image->Invalidate(id);
  image->RunUpdaters(true);
} catch (...) {
  LogCaught(HERE);
}

// What goes wrong here does not change how the command ended.
void CHARTCommunicationService::AnalyseDataExchangeStatus(const Ending& ending, Dialogs dialogs) try {
  ReadAdditionalStatus(ending, dialogs);
  if (ending.result.answered) {
    if (!suppresses_response_codes_) HandleResponseCode(ending, dialogs);
  } else if (ending.result.code != 0) {
    NotifyControls(NotificationCode::kCommunicationStatus, CConversions::ToString(std::int32_t{ending.result.code}));
  }
} catch (...) {
  LogCaught(HERE, u"CHARTCommunicationService::AnalyseDataExchangeStatus");
}

void CHARTCommunicationService::ReadAdditionalStatus(const Ending& ending, Dialogs dialogs) try {
  if (ending.command.command != kReadAdditionalStatus && (ending.result.device_status & kMoreStatusAvailable) != 0 &&
      reads_additional_status_ && commands_.HasCommand(kReadAdditionalStatus)) {
    ExecuteCommand({kReadAdditionalStatus, 0}, dialogs);
  }
} catch (...) {
  // The user was told, and learns next how his own command ended.
}

void CHARTCommunicationService::HandleResponseCode(const Ending& ending, Dialogs dialogs) const {
  const auto& [command, transaction, values] = ending.command;
  const auto code = ending.result.code;
  if (!commands_.FindTransaction(command, transaction)) return;
  const auto* meaning = commands_.FindResponseCode(command, code);
  if (!meaning) {
    services_.logger.Log(kLogWarning, u"Unknown response code received",
                         FormatText(u"No response code defined for Command %d Transaction %d. Command response was: %d",
                                    command, transaction, code));
    return;
  }

  const auto description = Translate(meaning->description);
  const auto type = static_cast<std::int32_t>(meaning->type);
  XmlDocument document;
  auto info = document.AddElement(u"ResponseCodeInfo");
  info.SetAttribute(u"commandNumber", CConversions::ToString(command));
  info.SetAttribute(u"commandTransaction", CConversions::ToString(transaction));
  info.SetAttribute(u"responseCode", CConversions::ToString(std::int32_t{code}));
  info.SetAttribute(u"responseCodeType", CConversions::ToString(type));
  info.SetAttribute(u"responseCodeDescription", description);
  info.SetAttribute(u"responseCodeHelp", {});
  NotifyControls(NotificationCode::kResponseCode, document.Xml());
  if (code == 0) return;

  const auto message = FormatText(Translate(u"HART_COMMUNICATION_SERVICE_RESPONSE_CODE_MESSAGE"), command, transaction,
                                  code, description);
  const bool is_warning = meaning->type == ResponseCodeType::kWarning;
  const bool is_error = meaning->type >= ResponseCodeType::kDataEntryError;
  if (interfaces_.user_dialog && dialogs == Dialogs::kShow && code != kBusy && (is_warning || is_error)) {
    interfaces_.user_dialog->ShowDialog(is_warning ? MessageType::kInformation : MessageType::kStop,
                                        Translate(u"RESPONSE_CODE"), message, MessageButtons::kOk, MessageButton::kOk);
  }
  services_.logger.Log(kLogTrace, message);
}

// Never raises: a control that fails does not stop the communication.
void CHARTCommunicationService::NotifyControls(NotificationCode notification, std::u16string_view text) const try {
  if (interfaces_.ui_manager) interfaces_.ui_manager->NotifyAllControls(notification, text);
} catch (...) {
  LogCaught(HERE);
}

void CHARTCommunicationService::Trace(std::u16string_view message, std::int32_t number) const {
  services_.logger.Log(kLogLibraryTrace, message, CConversions::ToString(number));
}

void CHARTCommunicationService::Trace(std::u16string_view message, std::span<const std::uint8_t> data) const {
  if (!GetLogger().IsLogged(LogKind::kDefault, kLogLibraryTrace)) return;
  services_.logger.Log(kLogLibraryTrace, message, CConversions::ByteArrayToString(data));
}

void CHARTCommunicationService::SignalError(std::u16string_view text, Dialogs dialogs) const {
  if (interfaces_.notification && dialogs == Dialogs::kShow) interfaces_.notification->SignalError(text);
}

}  // namespace dtm
