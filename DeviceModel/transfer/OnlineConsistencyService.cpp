/*
 * Fills the online image command by command and remembers the number of the connection that
 * brought the values, so that they count only while that same connection lasts.
 * CreateConsistentOnlineDataSet frames an attempt: Read does the exchange and raises when it can't
 * go on, and the catch blocks turn the exception into the returned end and a notification. Abort
 * and the failure flags may be changed from other threads meanwhile, so the shared state is
 * atomic. After a failure, attempts run silently until ForgetFailure clears the flags.
 */
#include "DeviceModel/transfer/OnlineConsistencyService.h"

#include <algorithm>

#include "DeviceModel/transfer/ReadList.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// Ends the reading when the device answers but does not tell a value.
struct Refusal {
  std::u16string_view reason;  // a language key
};

}  // namespace

void COnlineConsistencyService::Abort() {
  // The exchange succeeds only from kRunning, so an idle service stays idle. It needs a variable,
  // because it writes the state it found back into it.
  auto running = State::kRunning;
  state_.compare_exchange_strong(running, State::kAborted);
}

bool COnlineConsistencyService::IsConsistent() const {
  auto* access = environment_.interfaces.hart_access;
  return connection_ != kNone && access->IsConnected() && access->GetConnectionNumber() == connection_;
}

void COnlineConsistencyService::CheckConsistent() {
  // Taken before the values are checked: if the connection changes meanwhile, the old number is
  // stored and IsConsistent stays false.
  const auto connection = environment_.interfaces.hart_access->GetConnectionNumber();
  {
    const auto online = environment_.parameters.GetVirtualMemory(kOnlineImage);
    const auto is_current = [&](ParameterId id) { return online->GetPrimitiveParameter(id).IsUpToDate(); };
    if (!std::ranges::all_of(online->GetUpdaterParameterIds(), is_current)) return;
  }
  const bool is_news = !IsConsistent();  // somebody may wait for it
  connection_ = connection;
  ForgetFailure();
  if (is_news) NotifyControls(NotificationCode::kConsistencyEnded, u"success");
}

CTransferResult::End COnlineConsistencyService::CreateConsistentOnlineDataSet() {
  using enum CTransferResult::End;
  state_ = State::kRunning;
  // Kept for the whole attempt, since ForgetFailure may clear has_failed_ while the reading runs.
  is_repeated_ = has_failed_;
  connection_ = kNone;
  auto end = kSuccess;
  std::u16string reason;
  try {
    connection_ = Read();
    ForgetFailure();
  } catch (const Refusal& refusal) {
    reason = Translate(refusal.reason);
    end = kFailed;
  } catch (...) {
    LogCaught(HERE);
    // After Abort, any exception counts as a cancellation. For other errors the reason stays
    // empty, so Fail shows no message.
    end = state_ == State::kAborted ? kCanceled : kFailed;
  }
  ReportProgress({}, 100);
  if (end == kFailed) {
    Fail(reason);
  } else {
    NotifyControls(NotificationCode::kConsistencyEnded, end == kSuccess ? u"success" : u"canceled");
  }
  ReportProgress({}, 100, false);
  state_ = State::kIdle;
  return end;
}

void COnlineConsistencyService::Fail(std::u16string_view reason) {
  connection_ = kNone;
  // An empty reason does not use up the one message: the exchange is reached only when there is a
  // text to show.
  if (!reason.empty() && !has_told_.exchange(true)) environment_.interfaces.SignalError(reason);
  if (has_failed_.exchange(true)) return;
  NotifyControls(NotificationCode::kConsistencyEnded, u"error");
}

std::uint32_t COnlineConsistencyService::Read() {
  const auto& [interfaces, services, parameters, device, communication, methods, assembler, identification] =
      environment_;
  CheckAbort();
  if (!is_repeated_) NotifyControls(NotificationCode::kConsistencyStarted, {});
  ReportProgress({}, 0);

  // Each Lock() below lasts for one statement, so the image is not held while a command waits for
  // its answer.
  const auto online = parameters.GetImage(kOnlineImage);
  const auto wanted = read_list_ == 0 ? online.Lock()->GetUpdaterParameterIds() : online.Lock()->GetReadableIds();
  const auto reads = ListReads(device.selector, assembler, *online.Lock(), wanted);
  std::uint32_t connection = kNone;
  // Counts commands, while the percentage divides by parameters: 8 parameters in 3 commands give
  // 12, 25 and 37.
  std::size_t done = 0;
  for (const auto& read : reads) {
    CheckAbort();
    const auto shown = FindShown(read, *online.Lock());
    if (!shown) continue;
    const auto result = communication.ReadParameter(
        *shown, {.shows_messages = false, .waits_while_busy = !is_repeated_, .insists = !is_repeated_});
    using enum CParameterResult::End;
    // Any other refusal lets the loop go on with the next command.
    if (result.end == kRefused && result.code == kDeviceBusy) throw Refusal{u"TRANSFER_DEVICE_BUSY"};
    if (result.end == kNoData) throw Refusal{u"COMMUNICATION_SERVICE_ERROR_COMM_SYNC"};
    const auto present = interfaces.hart_access->GetConnectionNumber();
    // The values must come over one connection, since a new one may lead to another device.
    if (connection != kNone && connection != present) throw CBaseException(HERE, kErrorConnectionAborted);
    connection = present;
    // One answer brings several values, so the last command comes before 100 %.
    ReportProgress(Translate(u"ONLINE_CONSISTENCY_LOADING"), static_cast<std::uint16_t>(100 * ++done / wanted.size()));
  }
  return connection;
}

void COnlineConsistencyService::CheckAbort() {
  if (state_ == State::kAborted) throw CBaseException(HERE, u"Online Consistency Aborted");
}

void COnlineConsistencyService::ReportProgress(std::u16string_view text, std::uint16_t percent, bool show) const {
  if (is_repeated_) return;
  if (environment_.interfaces.notification) environment_.interfaces.notification->SignalProgress(text, percent, show);
  if (show) NotifyControls(NotificationCode::kConsistencyProgress, CConversions::ToString(std::uint32_t{percent}));
}

void COnlineConsistencyService::NotifyControls(NotificationCode code, std::u16string_view text) const {
  if (environment_.interfaces.ui_manager) environment_.interfaces.ui_manager->NotifyAllControls(code, text);
}

}  // namespace dtm
