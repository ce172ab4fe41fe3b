/*
 * Executes HART commands and keeps the images in step with what the device answers.
 * ExecuteCommand, ExecuteForMethod and WriteValues each pack their work into an attempt; Execute
 * asks again and handles errors around it, and RepeatWhileBusy takes the access to the device and
 * waits while it is busy. Below them, Exchange handles one request and its answer, and Ask sends
 * the telegram. SendCommand goes to Exchange directly. What an answer fails to bring is
 * invalidated, so that no old value passes for a new one. An image is locked to assemble a request
 * or to take an answer, but not while the device is asked.
 */
#include "DeviceModel/communication/HARTCommunicationService.h"

#include <algorithm>
#include <utility>

#include "DeviceModel/communication/AskAgain.h"
#include "DeviceModel/communication/AutoHARTAccessRelease.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

namespace {

constexpr std::int32_t kIdentify = 0;
constexpr std::int32_t kReadAdditionalStatus = 48;
constexpr Clock::milliseconds kAdditionalStatusInterval(2000);  // in an alarm, the readings need the link
constexpr std::uint8_t kExpandedCommand = 31;  // carries the number of a command that one byte can't name

// The pause for commands that nobody breaks off: the answer true lets the repeating go on.
bool Sleep(Clock::milliseconds pause) {
  Clock::Sleep(pause);
  return true;
}

// Marks values that the device did not tell, or told only as they were before. The remark is the device's own; without
// a remark, the answer is missing. A unit that comes without its values stays: a sensor that fails can spoil an answer
// that also brings the unit of another, and the readings tell each unit anew.
void Invalidate(std::vector<ParameterId> parameters, CVirtualMemory& image, std::u16string_view remark = {}) {
  // The test below needs the whole list while erase_if is already moving the elements of the other
  // one.
  const auto all = parameters;
  // Drops a unit from the list when it has values but none of them is listed. With A and B in one
  // unit, the list {unit} loses the unit and leaves it valid, while {unit, A} keeps it and
  // invalidates both.
  std::erase_if(parameters, [&](ParameterId id) {
    const auto values = image.GetValuesIn(id);
    return !values.empty() && std::ranges::find_first_of(values, all) == values.end();
  });
  const auto reason = remark.empty() ? Translate(u"COMMUNICATION_SERVICE_ERROR_COMM_SYNC")
                                     : FormatText(Translate(u"DEVICE_REFUSES_VALUE"), Translate(remark));
  for (const auto id : parameters) image.Invalidate(id, reason);
  image.RunUpdaters(true);
}

// The status says nothing of gas: without any of these bits, the device need not be all right.
Diagnosis ToDiagnosis(const CDataExchangeStatus& status) {
  constexpr std::uint8_t kCurrentFixed = 0x08;
  constexpr std::uint8_t kSaturatedOrBeyondLimits = 0x07;
  if (!status.answered) return Diagnosis::kNone;
  // The first match wins when several bits are set: without a malfunction, 0x0C meets both masks
  // below and gives kFunctionalCheck, not kOffSpecification.
  if ((status.device_status & kMalfunction) != 0) return Diagnosis::kFailure;
  if ((status.device_status & kCurrentFixed) != 0) return Diagnosis::kFunctionalCheck;
  return (status.device_status & kSaturatedOrBeyondLimits) != 0 ? Diagnosis::kOffSpecification : Diagnosis::kNone;
}

}  // namespace

// The controls learn when the first command begins and when the last has ended.
class CHARTCommunicationService::Communicating {
 public:
  // Objects can nest, as when the additional status is read within another command; only the step
  // from 0 to 1 is told. The lock is held while telling, so that the messages come in the order in
  // which the count changed.
  explicit Communicating(CHARTCommunicationService& service) : service_(service) {
    const std::lock_guard lock(service_.running_mutex_);
    if (service_.running_++ == 0)
      service_.NotifyControls(NotificationCode::kDtmInfo, u"<DTMInfo isCommunicating='1' />");
  }
  // A copy would count down a second time without having counted up.
  Communicating(const Communicating&) = delete;
  Communicating& operator=(const Communicating&) = delete;
  ~Communicating() {
    const std::lock_guard lock(service_.running_mutex_);
    if (--service_.running_ > 0) return;
    const auto diagnosis = service_.diagnosis_.load();
    // The exchange stores the diagnosis and compares it with the one told last. If two commands in
    // a row end with kFailure, the second message comes without the attribute.
    const bool is_news = service_.told_diagnosis_.exchange(diagnosis) != diagnosis;
    const auto news = is_news ? FormatText(u" diagnosis='%d'", static_cast<int>(diagnosis)) : std::u16string();
    service_.NotifyControls(NotificationCode::kDtmInfo, u"<DTMInfo isCommunicating='0'" + news + u" />");
  }

 private:
  CHARTCommunicationService& service_;
};

// `identification` may be null. IsConnected then says no, and GetAccess raises an error before an
// attempt could use the pointer.
CHARTCommunicationService::CHARTCommunicationService(const CBaseLibraryInterfaces& interfaces,
                                                     CCommonServices& services, const CParameters& parameters,
                                                     const DeviceDescription& device,
                                                     CHARTIdentificationService* identification)
    : interfaces_(interfaces),
      services_(services),
      parameters_(parameters),
      device_(device),
      commands_(device.commands),
      selector_(device.selector),
      identification_(identification),
      assembler_(device.commands),
      optimizer_(device.selector, assembler_, parameters) {}

CCommandResult CHARTCommunicationService::ExecuteCommand(const CCommandIdentifier& identifier, const SharedImage& image,
                                                         const CommandOptions& options) {
  // The connection belongs to the attempt, so each repetition makes sure of it again.
  const auto attempt = [&] {
    identification_->EnsureConnection();
    return Ending{identifier, Exchange(identifier, image)};
  };
  return Execute(identifier, image, attempt, options, Sleep);
}

CCommandResult CHARTCommunicationService::ExecuteForMethod(const CCommandIdentifier& identifier,
                                                           const SharedImage& image, MethodDevice& device,
                                                           const Pause& pause) {
  const auto attempt = [&] {
    // Stands for a command that was not sent because the method is over. It is not an answer, so
    // no response code is taken from it.
    const Ending unsent{identifier, {{.answered = false}}};
    // Asks with a pause of no length, just to learn whether to go on. This is done again after
    // connecting, since the method can have ended meanwhile.
    const auto is_over = [&] { return pause && !pause({}); };
    if (is_over()) return unsent;
    identification_->EnsureConnection();
    CheckDevice(device.id);
    if (is_over()) return unsent;
    // Binds the method to the device that answers its first command. An unknown id passes the
    // check above; from here on, another device raises an error.
    device.id = GetDeviceId();
    // Taken after the id is set and before the request is counted: a refusal takes back the count
    // and the mark, but not the id. When Exchange raises an error, nothing is taken back, because
    // the command may have reached the device.
    const auto before = device;
    ++device.requests;
    device.may_have_acted = true;
    Ending ending{identifier, Exchange(identifier, image)};
    if (ending.result.is_refused) device = before;
    return ending;
  };
  // Without a pause, nothing may be repeated, and the empty function must not be called.
  const bool repeats = pause != nullptr;
  return Execute(identifier, image, attempt,
                 {.shows_messages = false, .tells_controls = false, .waits_while_busy = repeats, .insists = repeats},
                 pause);
}

CCommandResult CHARTCommunicationService::WriteValues(const CCommandIdentifier& identifier,
                                                      const CommandOptions& options,
                                                      const std::optional<RequestValue>& unit,
                                                      const Addressee& device) {
  const auto attempt = [&] {
    constexpr int kMostAttempts = 4;
    // An attempt without an ending has sent no write, so a new one can't write twice. After the
    // fourth, the device counts as one that keeps changing.
    for (int i = 0; i < kMostAttempts; ++i) {
      if (auto ending = TryToWrite(identifier, unit, device)) return *std::move(ending);
    }
    // No telegram stands behind this result. It is marked as refused, with a remark that tells why
    // nothing was written.
    CCommandResult result;
    result.answered = false;
    result.is_refused = true;
    result.remark = u"DEVICE_KEEPS_CHANGING";
    return Ending{identifier, std::move(result)};
  };
  return Execute(identifier, parameters_.GetImage(kOnlineImage), attempt, options, Sleep);
}

// The try covers the whole body, so an error of the access also means no connection.
bool CHARTCommunicationService::IsConnected() const try {
  return identification_ && interfaces_.hart_access->IsConnected();
} catch (...) {
  return false;  // there is not even a channel
}

// An unknown id fits any device. The comparison is with the device identified last, so the
// connection has to be ensured before.
void CHARTCommunicationService::CheckDevice(DeviceId device_id) const {
  if (device_id.IsKnown() && device_id != GetDeviceId()) throw CBaseException(HERE, Translate(u"METHOD_OTHER_DEVICE"));
}

// The frame that ExecuteCommand, ExecuteForMethod and WriteValues share. A refusal is returned as
// a result; an error is logged, invalidates the values that the answer should have brought, and is
// raised again.
template <typename Attempt>
CCommandResult CHARTCommunicationService::Execute(const CCommandIdentifier& identifier, const SharedImage& image,
                                                  Attempt attempt, const CommandOptions& options,
                                                  const Pause& pause) try {
  const auto ask = [&] { return RepeatWhileBusy(attempt, options, pause); };
  const auto is_sound = [](const Ending& ending) { return ending.result.IsSound(); };
  // Only a command that merely reads is asked again after a bad answer. A write whose answer got
  // lost may have worked, and would then act twice.
  const bool insists = options.insists && commands_.OnlyReads(identifier);
  const auto ending = insists ? AskAgain(interfaces_.hart_access, ask, is_sound) : ask();
  // The ending's command counts, not the identifier: a write can end with the reading before it,
  // which has changed nothing in the device.
  if (ending.result.IsAccepted() && ChangesSettings(ending.command) && interfaces_.status) {
    interfaces_.status->SetIsModifiedInDevice(true);
  }
  AnalyseDataExchangeStatus(ending, options);
  return ending.result;
} catch (...) {
  LogCaught(HERE);
  // Exchange does this for its own errors, but an error raised earlier, such as a failed
  // connection, would leave the old values standing.
  InvalidateResponse(identifier, image);
  if (options.shows_messages) interfaces_.SignalError(Translate(u"COMMUNICATION_SERVICE_ERROR_COMM_SYNC"));
  Rethrow(HERE);
}

// Makes one attempt and, if the options allow, up to kBusyRetries more while the device is busy.
// The last ending is returned, even if it is still busy.
template <typename Attempt>
CHARTCommunicationService::Ending CHARTCommunicationService::RepeatWhileBusy(Attempt attempt,
                                                                             const CommandOptions& options,
                                                                             const Pause& pause) {
  const auto try_once = [&] {
    // The inner function gives the access back before the additional status is read, which takes
    // it itself, and before the pause between two attempts.
    auto ending = [&] {
      const CAutoHARTAccessRelease device(GetAccess(), 10000);
      return attempt();
    }();
    ReadAdditionalStatus(ending, options);
    return ending;
  };
  // Spans the repetitions and their pauses, so the controls see one communication and not one for
  // each attempt.
  const Communicating communicating(*this);
  Ending ending = try_once();
  if (!options.waits_while_busy) return ending;
  // These names refer into `ending` and follow each assignment below. That matters for a write,
  // where one attempt can end with a reading and the next with the write.
  const auto& [command, transaction, values] = ending.command;
  int retries = 0;
  // The order of the conditions counts: the pause is made only if another attempt may follow, and
  // its answer false ends the loop.
  for (; ending.result.IsBusy() && retries < kBusyRetries && pause(kBusyPause); ++retries) {
    services_.logger.Log(
        kLogWarning,
        FormatText(u"HART Command %d, Transaction %d failed because the device is busy. Retry to communicate.", command,
                   transaction));
    ending = try_once();
  }
  // Also reached when the pause broke the loop off, so the text can come before the retries are
  // used up.
  if (ending.result.IsBusy()) {
    const auto text = FormatText(Translate(u"COMMUNICATION_HART_RETRIES_EXCEEDED"), command, transaction);
    if (options.shows_messages) interfaces_.SignalError(text);
    services_.logger.Log(kLogError, text);
  } else if (ending.result.IsAccepted() && retries > 0) {
    services_.logger.Log(kLogWarning, FormatText(u"HART Command %d, Transaction %d: Retry of communication successful.",
                                                 command, transaction));
  }
  return ending;
}

// A command that the store does not know counts as changing nothing.
bool CHARTCommunicationService::ChangesSettings(const CCommandIdentifier& identifier) const {
  using enum TransactionDefinition::Use;
  const auto* transaction = commands_.FindTransaction(identifier.command, identifier.transaction);
  return transaction && (transaction->use == kWrites || transaction->use == kResets);
}

IHartAccess& CHARTCommunicationService::GetAccess() const {
  if (!identification_) throw CBaseException(HERE, kErrorNotInitialized);
  return *interfaces_.hart_access;
}

// Reads what the write needs and then sends it once. Returns nothing if the device or its settings
// changed in between, before anything was written; the caller then starts over. If a reading fails
// or the unit differs, the ending is that of the reading.
std::optional<CHARTCommunicationService::Ending> CHARTCommunicationService::TryToWrite(
    const CCommandIdentifier& identifier, const std::optional<RequestValue>& unit, const Addressee& device) {
  const auto online = parameters_.GetImage(kOnlineImage);
  const auto connection = identification_->EnsureConnection();
  // Taken before the first reading and compared right before the write, so a change made at any
  // time between them is noticed.
  const auto changes = identification_->GetChangeCounter();
  CheckDevice(device.id);
  // AskAgain can call this several times, and the connection may be lost between two calls.
  const auto ask = [&](const CCommandIdentifier& read) {
    const auto exchange = [&] {
      identification_->EnsureConnection();
      return Exchange(read, online);
    };
    return AskAgain(interfaces_.hart_access, exchange, &CCommandResult::IsSound);
  };
  if (unit) {
    const auto& read = selector_.GetCommandIdentifierForParameterRead(unit->parameter);
    auto result = ask(read);
    // Looks for the unit with this very value. An empty value, which stands for a unit not yet
    // known, is not found either, so such a write stops here.
    if (std::ranges::find(result.brought, *unit) == result.brought.end()) {
      // Only a complete, accepted answer proves another unit. If the device shows ppm and the
      // value is in percent, has_other_unit is set and is_refused is not; without an answer, both
      // stay false.
      result.has_other_unit = result.IsAccepted() && result.is_complete;
      result.is_refused = result.answered && !result.has_other_unit;  // also when the answer has no data
      return Ending{read, result};
    }
  }
  auto write = identifier;
  const auto carried = assembler_.GetRequestParameters(identifier, *online.Lock());
  for (const auto id : carried) {
    // Skips what the caller gives and what an earlier reading brought along, so one command is not
    // sent for each of its values.
    if (write.FindValue(id)) continue;
    const auto& read = selector_.GetCommandIdentifierForParameterRead(id);
    const auto result = ask(read);
    if (!result.IsAccepted()) return Ending{read, result};
    for (const auto& value : result.brought) {
      // The caller's value wins over the device's: if A=9 is to be written and the reading brings
      // A=3 and B=2, the request carries 9 and 2.
      if (!write.FindValue(value.parameter)) write.values.push_back(value);
    }
  }
  // On a new connection another device may answer, to which the values read so far do not belong.
  if (device.is_asked) identification_->CheckAgain();
  if (identification_->EnsureConnection() != connection) return std::nullopt;
  // Somebody else has changed settings since the readings began. Sending the values read so far
  // could undo that change.
  if (identification_->GetChangeCounter() != changes) return std::nullopt;
  CheckDevice(device.id);
  // Not wrapped in AskAgain like the readings, because a write must not be sent twice.
  auto result = Exchange(write, online);
  // The own write is added to the known changes, so that it does not pass for somebody else's next
  // time. Writes listed in uncounted_writes are left out.
  const bool is_counted = std::ranges::count(commands_.GetTable().uncounted_writes, write.command) == 0;
  if (result.IsAccepted() && is_counted) identification_->AddOwnChange();
  return Ending{identifier, std::move(result)};
}

// A single exchange, without repetitions while busy and without telling response codes. Any error
// is logged and shown to the user, and a new error with a fixed text replaces it; the details
// stand only in the log.
CCommandResult CHARTCommunicationService::SendCommand(const CCommandIdentifier& identifier) {
  const Communicating communicating(*this);
  const auto image = parameters_.GetImage(kOnlineImage);
  try {
    const CAutoHARTAccessRelease device(GetAccess(), 5000);
    identification_->EnsureConnection();
    return Exchange(identifier, image);
  } catch (...) {
    const auto error = Caught(HERE);
    const auto name =
        services_.names.GetNameForID(CCommandStore::GetNameId(static_cast<std::uint16_t>(identifier.command)));
    services_.logger.Log(kLogError, u"Error reading from device.",
                         FormatText(u"Error during execution of command %s; number %u transaction %u \n", name,
                                    identifier.command, identifier.transaction));
    constexpr std::u16string_view kText = u"Error during communication with synchronizer!";
    services_.logger.Log(kLogError, kText, error.Format(u"%s %m %d"));
    interfaces_.SignalError(Translate(u"DEVICE_COMMUNICATION_ERROR"));
    InvalidateResponse(identifier, image);
    throw CBaseException(HERE, std::u16string(kText));
  }
}

CCommandResult CHARTCommunicationService::Exchange(const CCommandIdentifier& identifier, const SharedImage& image) {
  // The list is made now, as the answer is about what is asked for now: a selection can be edited meanwhile.
  const auto awaited = assembler_.GetResponseParameters(identifier, *image.Lock());
  // Lists the request values that come from the image and not from the identifier. They decide
  // what the answer is about, so they are compared before and after the exchange.
  const auto select = [&](const CVirtualMemory& filled) {
    std::vector<RequestValue> selection;
    for (const auto id : assembler_.GetRequestParameters(identifier, filled)) {
      if (!identifier.FindValue(id)) selection.push_back(GetRequestValue(filled.GetPrimitiveParameter(id)));
    }
    return selection;
  };
  try {
    // Must come before the request is assembled, as the image is unlocked in between. An edit that
    // slips in then differs from `selected`, and the answer is dropped. In the other order, the
    // answer to the old request would pass for one to the new selection.
    const auto selected = select(*image.Lock());
    const auto request = assembler_.AssembleRequest(identifier, *image.Lock());
    // Done before sending: if the answer gets lost, the device may have changed all the same.
    ForgetWhatChanges(identifier, image);
    auto result = Ask(identifier, image, request);
    if (result.IsAccepted()) {
      if (identifier.command == kIdentify) identification_->TakeChanges(result.data);
      const bool is_old = commands_.TellsOldValues(identifier.command, result.code);
      // Locked from the comparison until the values are stored, so that the selection can't change
      // in between.
      const auto filled = image.Lock();
      if (select(*filled) != selected) {
        result.is_complete = true;  // it tells what was selected before, and the new selection stays
      } else if (is_old) {
        TakeOldAnswer(identifier, *filled, request, awaited, result);
      } else {
        TakeAnswer(identifier, *filled, request, result);
      }
    }
    // Covers a refusal, a missing answer and an answer without data. The remark is empty unless
    // the device gave a reason.
    if (!result.is_complete) Invalidate(awaited, *image.Lock(), result.remark);
    identification_->EndExchange();
    return result;
  } catch (...) {
    Invalidate(awaited, *image.Lock());
    Rethrow(HERE);
  }
}

// Sends one telegram and notes its status, without putting the answer's values into the image. A
// number above 255 travels as two leading bytes under kExpandedCommand: 600 is 0x0258 and goes out
// as 02 58 before the data. The same two bytes are cut from the answer, or fewer if it is shorter.
CCommandResult CHARTCommunicationService::Ask(const CCommandIdentifier& identifier, const SharedImage& image,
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
  // Set before the call, so that an exchange that raises an error early counts as unanswered and
  // makes the stored device status invalid.
  result.answered = false;
  const auto asked_at = Clock::Elapsed();
  try {
    const auto number = is_expanded ? kExpandedCommand : static_cast<std::uint8_t>(command);
    result.data = interfaces_.hart_access->DataExchange(number, result, data);
  } catch (...) {
    identification_->TakeLoss(asked_at);
    StoreDeviceStatus(result, image);
    Rethrow(HERE);
  }
  StoreDeviceStatus(result, image);
  result.restarts = CountRestarts();
  Trace(result.answered ? u"Response Code:" : u"Communication Status:", result.code);
  Trace(u"Device Status:", result.device_status);
  Trace(u"Raw data received from device", result.data);
  // An expanded command's answer repeats the number.
  if (is_expanded)
    result.data.erase(result.data.begin(), result.data.begin() + std::min<std::ptrdiff_t>(2, std::ssize(result.data)));
  // Without an answer, the code is a communication status, and looking it up as a response code
  // would give a wrong remark.
  const auto* meaning =
      result.answered && result.code != 0 ? commands_.FindResponseCode(command, result.code) : nullptr;
  if (meaning) result.remark = meaning->description;
  result.is_refused = result.answered && commands_.IsRefusal(command, result.code);
  return result;
}

// Stores an answer of at least the expected length. With 6 bytes expected, 8 are taken with a
// warning and 4 raise an error. None leave is_complete false, so that Exchange invalidates the
// values; if none are expected, the empty answer is complete.
void CHARTCommunicationService::TakeAnswer(const CCommandIdentifier& identifier, CVirtualMemory& image,
                                           std::span<const std::uint8_t> request, CCommandResult& result) {
  const auto& data = result.data;
  const auto expected = assembler_.GetExpectedResponseLength(identifier, image);
  result.is_complete = !data.empty() || expected == 0;
  if (data.empty()) return;
  if (data.size() != expected) {
    services_.logger.Log(kLogWarning, u"Retrieved data length does not equal the expected data length:",
                         FormatText(u"Expected data length:%d, actual data length: %d, response:%s", expected,
                                    data.size(), CConversions::ByteArrayToString(data)));
    if (data.size() < expected) {
      throw CBaseException(HERE, kErrorInvalidData,
                           u"Length of data received from device does not match the expected data length");
    }
  }
  // The values are read back from the image, so `brought` holds them as they were stored.
  for (const auto id : assembler_.DisassembleResponse(identifier, image, request, data)) {
    result.brought.push_back(GetRequestValue(image.GetPrimitiveParameter(id)));
  }
}

// The device could not renew all values. Only the quality that comes with a value tells that this one is new: of an
// answer without any, the image takes nothing.
void CHARTCommunicationService::TakeOldAnswer(const CCommandIdentifier& identifier, CVirtualMemory& image,
                                              std::span<const std::uint8_t> request,
                                              const std::vector<ParameterId>& awaited, CCommandResult& result) {
  const auto value = [&image](ParameterId id) -> const auto& { return image.GetPrimitiveParameter(id); };
  auto judged = awaited;
  std::erase_if(judged, [&](ParameterId id) { return value(id).Attributes().quality_parameter == kNoParameter; });
  if (judged.empty()) {
    // The answer goes into an image that is thrown away. Its length is still checked and `brought`
    // is filled, but the real image keeps nothing of it.
    CWorkingImage aside(device_.parameters, services_, u"OldValues", image.IsOnline());
    TakeAnswer(identifier, aside, request, result);
    Invalidate(awaited, image, result.remark);
  } else {
    TakeAnswer(identifier, image, request, result);
    // With the qualities stored, only the values in doubt stay in the list and become invalid.
    // Values without a quality are not judged, and stay as this answer brought them.
    std::erase_if(judged, [&](ParameterId id) { return !value(id).FindDoubt(); });
    Invalidate(judged, image, result.remark);
  }
}

// The status belongs to the device, whichever image an answer fills. A damaged telegram does not tell it.
void CHARTCommunicationService::StoreDeviceStatus(const CDataExchangeStatus& status, const SharedImage& image) {
  identification_->TakeStatus(status);
  const auto store = [&](CVirtualMemory& holder) {
    if (status.answered) {
      holder.WriteRaw(kDeviceStatus, {&status.device_status, 1});
    } else {
      holder.Invalidate(kDeviceStatus);
    }
  };
  store(*image.Lock());
  // When the answer goes to another image, the online image gets the status as well.
  if (const auto online = parameters_.GetImage(kOnlineImage); image != online) store(*online.Lock());
  // Kept for the end of the communication, when the destructor of Communicating tells it to the
  // controls.
  diagnosis_ = ToDiagnosis(status);
}

// Forgets online values that the command changes in the device, but that the answer does not bring to the online image:
// side effects, and what is written from another image, which then gets the answer.
void CHARTCommunicationService::ForgetWhatChanges(const CCommandIdentifier& identifier,
                                                  const SharedImage& filled) const {
  using enum TransactionDefinition::Use;
  const auto* transaction = commands_.FindTransaction(identifier.command, identifier.transaction);
  if (!transaction) return;
  const auto online = parameters_.GetVirtualMemory(kOnlineImage);
  // After a reset, no online value can be relied on, whatever the answer brings.
  if (transaction->use == kResets) online->InvalidateAll();
  for (const auto& [command, parameters] : commands_.GetTable().side_effects) {
    // An entry under kEveryWrite applies to each command that writes; any other entry applies to
    // its own command, whether that writes or not.
    const bool is_meant = command == kEveryWrite ? transaction->use == kWrites : command == transaction->command;
    if (!is_meant) continue;
    for (const auto id : parameters) online->Invalidate(id);
  }
  // If the online image gets the answer itself, the written values are renewed there. If settings
  // are written from the offline image, the online values stay unknown until they are read again.
  if (transaction->use != kWrites || filled == parameters_.GetImage(kOnlineImage)) return;
  for (const auto id : assembler_.GetRequestParameters(identifier, *online)) online->Invalidate(id);
}

// Runs while another error is being handled. An error of its own is only logged, so that the first
// one reaches the caller.
void CHARTCommunicationService::InvalidateResponse(const CCommandIdentifier& identifier, const SharedImage& image) const
    try {
  const auto filled = image.Lock();
  Invalidate(assembler_.GetResponseParameters(identifier, *filled), *filled);
} catch (...) {
  LogCaught(HERE);
}

// What goes wrong here does not change how the command ended.
void CHARTCommunicationService::AnalyseDataExchangeStatus(const Ending& ending, const CommandOptions& options) try {
  // The code has two meanings: a response code if the device answered, otherwise the status of the
  // communication.
  if (ending.result.answered) {
    if (options.tells_controls) HandleResponseCode(ending, options.shows_messages);
  } else if (ending.result.code != 0) {
    NotifyControls(NotificationCode::kCommunicationStatus, CConversions::ToString(std::int32_t{ending.result.code}));
  }
} catch (...) {
  LogCaught(HERE, u"CHARTCommunicationService::AnalyseDataExchangeStatus");
}

// Asks the device for details when its status announces them or an alarm lasts. Called after each
// attempt, with the access already given back.
void CHARTCommunicationService::ReadAdditionalStatus(const Ending& ending, const CommandOptions& options) try {
  if (!ending.result.answered) return;
  const auto now = Clock::Elapsed();
  // The bit alone does not tell of an alarm: the device takes it away when another system knows the status.
  const bool has_more = (ending.result.device_status & kMoreStatusAvailable) != 0 || identification_->HasAlarm();
  if (!has_more) additional_status_read_at_ = kLongAgo;  // the next alarm shows at once
  // If the status was read at 10000 ms, a command that ends at 11500 does not ask again, but one
  // that ends at 12000 does.
  const bool is_due = has_more && now - additional_status_read_at_.load() >= kAdditionalStatusInterval;
  const bool can_read = reads_additional_status_ && commands_.HasCommand(kReadAdditionalStatus);
  // ExecuteCommand comes back to this method, so the question must not lead to itself.
  if (!is_due || !can_read || ending.command.command == kReadAdditionalStatus) return;
  // Noted before asking, so that a question that fails is not repeated before the interval is
  // over.
  additional_status_read_at_ = now;
  ExecuteCommand({kReadAdditionalStatus, 0}, options);
} catch (...) {
  // The command itself has ended, whatever becomes of this question.
}

// Tells the controls each known response code, including 0. A code other than 0 is also logged,
// and shown to the user if it is a warning or an error.
void CHARTCommunicationService::HandleResponseCode(const Ending& ending, bool shows_messages) const {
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
  // A busy device gets no message here, because it may be asked again; RepeatWhileBusy reports it
  // when the retries have not helped.
  if (interfaces_.user_dialog && shows_messages && code != kDeviceBusy && (is_warning || IsError(meaning->type))) {
    interfaces_.user_dialog->ShowMessage(is_warning ? MessageType::kInformation : MessageType::kStop,
                                         Translate(u"RESPONSE_CODE"), message);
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
  services_.logger.Log(kLogTrace, message, CConversions::ToString(number));
}

void CHARTCommunicationService::Trace(std::u16string_view message, std::span<const std::uint8_t> data) const {
  // Checked first, to spare turning the bytes of each telegram into text that nobody logs.
  if (!GetLogger().IsLogged(LogKind::kDefault, kLogTrace)) return;
  services_.logger.Log(kLogTrace, message, CConversions::ByteArrayToString(data));
}

}  // namespace dtm
