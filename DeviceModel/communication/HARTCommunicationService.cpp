#include "DeviceModel/communication/HARTCommunicationService.h"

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

bool IsExpanded(const CCommandIdentifier& identifier) { return identifier.command > 0xFF; }

}  // namespace

CAutoHARTAccessRelease::CAutoHARTAccessRelease(IHartAccess& access, std::uint32_t timeout_ms) : access_(access) {
  if (!access.ObtainOwnership(timeout_ms)) throw CBaseException(HERE, u"Timeout on Device Access object occured.");
}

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
                                                     const DeviceDescription& device)
    : interfaces_(interfaces),
      services_(services),
      parameters_(parameters),
      commands_(device.commands),
      assembler_(device.commands, parameters),
      optimizer_(device.selector, assembler_) {}

CDataExchangeStatus CHARTCommunicationService::ExecuteCommand(const CCommandIdentifier& identifier) {
  CDataExchangeStatus status;
  {
    const Communicating communicating(*this);
    status = ExecuteOnce(identifier);
    int retries = 0;
    for (; status.answered && status.code == kBusy && retries < kRetries; ++retries) {
      services_.logger.Log(
          kLogWarning,
          FormatText(u"HART Command %d, Transaction %d failed because the device is busy. Retry to communicate.",
                     identifier.command, identifier.transaction));
      Clock::Sleep(kRetryPause);
      status = ExecuteOnce(identifier);
    }
    if (status.answered && status.code == kBusy) {
      const auto text =
          FormatText(Translate(u"COMMUNICATION_HART_RETRIES_EXCEEDED"), identifier.command, identifier.transaction);
      SignalError(text);
      services_.logger.Log(kLogError, text);
    } else if (status.answered && status.code == 0 && retries > 0) {
      services_.logger.Log(kLogWarning,
                           FormatText(u"HART Command %d, Transaction %d: Retry of communication successful.",
                                      identifier.command, identifier.transaction));
    }
  }
  AnalyseDataExchangeStatus(status, identifier);
  return status;
}

std::vector<std::uint8_t> CHARTCommunicationService::SendCommand(const CCommandIdentifier& identifier,
                                                                 CDataExchangeStatus& status) {
  const Communicating communicating(*this);
  const auto request = AssembleRequest(identifier);
  try {
    const auto response = Exchange(identifier, request, 5000, status);
    if (status.code == 0 && !response.empty()) TakeResponse(identifier, response);
    return response;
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

std::vector<std::uint8_t> CHARTCommunicationService::AssembleRequest(const CCommandIdentifier& identifier) const {
  auto data = assembler_.AssembleRequest(identifier);
  if (IsExpanded(identifier)) {
    const auto number = {static_cast<std::uint8_t>(identifier.command >> 8),
                         static_cast<std::uint8_t>(identifier.command)};
    data.insert(data.begin(), number);
  }
  return data;
}

// Gives the data of the answer.
std::vector<std::uint8_t> CHARTCommunicationService::Exchange(const CCommandIdentifier& identifier,
                                                              std::span<const std::uint8_t> request,
                                                              std::uint32_t timeout_ms, CDataExchangeStatus& status) {
  status = {};
  if (!interfaces_.hart_access) return {};
  auto& access = *interfaces_.hart_access;
  std::vector<std::uint8_t> response;
  {
    const CAutoHARTAccessRelease owned(access, timeout_ms);
    if (!access.IsConnected()) access.ConnectWithStoredParameters();
    const auto command = IsExpanded(identifier) ? kExpandedCommand : static_cast<std::uint8_t>(identifier.command);
    response = access.DataExchange(command, status, request);
  }
  Trace(status.answered ? u"Response Code:" : u"Communication Status:",
        CConversions::ToString(std::int32_t{status.code}));
  Trace(u"Device Status:", CConversions::ToString(std::int32_t{status.device_status}));
  Trace(u"Raw data received from device", CConversions::ByteArrayToString(response));

  // A damaged telegram says nothing of the device's state.
  if (status.answered) parameters_.GetSelectedVirtualMemory()->WriteRaw(kDeviceStatus, {&status.device_status, 1});
  // An expanded command's answer repeats the number.
  if (IsExpanded(identifier))
    response.erase(response.begin(), response.begin() + std::min<std::ptrdiff_t>(2, std::ssize(response)));
  return response;
}

CDataExchangeStatus CHARTCommunicationService::ExecuteOnce(const CCommandIdentifier& identifier) {
  Trace(u"Command execution started with Command number:", CConversions::ToString(identifier.command));
  Trace(u"Command execution started with Transaction number:", CConversions::ToString(identifier.transaction));
  const auto request = AssembleRequest(identifier);
  Trace(request.empty() ? u"No data sent to the device" : u"Raw Data Sent to the device",
        CConversions::ByteArrayToString(request));

  try {
    CDataExchangeStatus status;
    const auto response = Exchange(identifier, request, 10000, status);
    const auto expected = status.code == 0 ? assembler_.GetExpectedResponseLength(identifier) : 0;
    if (status.code != 0 || (response.empty() && expected != 0)) {
      InvalidateResponse(identifier);  // nothing came, and old values may not pass for new ones
    } else if (!response.empty()) {
      const auto received = static_cast<std::uint32_t>(response.size());
      if (received != expected) {
        services_.logger.Log(kLogWarning, u"Retrieved data length does not equal the expected data length:",
                             FormatText(u"Expected data length:%d, actual data length: %d, response:%s", expected,
                                        received, CConversions::ByteArrayToString(response)));
        if (received < expected) {
          throw CBaseException(HERE, u"Length of data received from device does not match the expected data length");
        }
        InvalidateResponse(identifier);
      }
      TakeResponse(identifier, response);
    }
    return status;
  } catch (...) {
    LogCaught(HERE);
    optimizer_.Clear();
    InvalidateResponse(identifier);
    SignalError(Translate(u"COMMUNICATION_SERVICE_ERROR_COMM_SYNC"));
    Rethrow(HERE);
  }
}

void CHARTCommunicationService::TakeResponse(const CCommandIdentifier& identifier,
                                             std::span<const std::uint8_t> response) {
  optimizer_.RemoveParameters(assembler_.DisassembleResponse(identifier, response));
}

void CHARTCommunicationService::InvalidateResponse(const CCommandIdentifier& identifier) const try {
  const auto image = parameters_.GetSelectedVirtualMemory();
  assembler_.InvalidateResponseParameters(identifier);
  image->RunUpdaters(true);
} catch (...) {
  LogCaught(HERE);
}

// What goes wrong here does not change how the command ended.
void CHARTCommunicationService::AnalyseDataExchangeStatus(const CDataExchangeStatus& status,
                                                          const CCommandIdentifier& identifier) try {
  if (identifier.command != kReadAdditionalStatus && (status.device_status & kMoreStatusAvailable) != 0 &&
      reads_additional_status_ && commands_.HasCommand(kReadAdditionalStatus)) {
    ExecuteCommand({kReadAdditionalStatus, 0});
  }
  if (status.answered) {
    if (!suppresses_response_codes_) HandleResponseCode(status.code, identifier);
  } else if (status.code != 0) {
    NotifyControls(NotificationCode::kCommunicationStatus, CConversions::ToString(std::int32_t{status.code}));
  }
} catch (...) {
  LogCaught(HERE, u"CHARTCommunicationService::AnalyseDataExchangeStatus");
}

void CHARTCommunicationService::HandleResponseCode(std::uint8_t code, const CCommandIdentifier& identifier) const {
  const auto command = identifier.command;
  const auto transaction = identifier.transaction;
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
  if (interfaces_.user_dialog && code != kBusy && (is_warning || is_error)) {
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

void CHARTCommunicationService::Trace(std::u16string_view message, std::u16string_view details) const {
  services_.logger.Log(kLogLibraryTrace, message, details);
}

void CHARTCommunicationService::SignalError(std::u16string_view text) const {
  if (interfaces_.notification) interfaces_.notification->SignalError(text);
}

}  // namespace dtm
