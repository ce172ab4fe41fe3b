/*
 * Asks the connected HART device who it is with command 0 and keeps the online image in step with
 * the answers. Check and EnsureConnection both go through Identify, which connects, lets
 * FindMismatch ask and compare, and repeats the question when an answer gets lost. What one round
 * learns stays in must_check_, loss_ and connection_ for the next, so the order of calls matters:
 * EnsureConnection comes before an exchange, and EndExchange after it discards what came over a
 * lost connection.
 */
#include "DeviceModel/communication/HARTIdentificationService.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "DeviceModel/communication/AskAgain.h"
#include "DeviceModel/communication/AutoHARTAccessRelease.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/LanguageSupport.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/Format.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

CHARTIdentificationService::CHARTIdentificationService(const CBaseLibraryInterfaces& interfaces,
                                                       const CParameters& parameters, const DeviceDescription& device)
    : interfaces_(interfaces),
      access_(*interfaces.hart_access),
      parameters_(parameters),
      device_(device),
      error_text_(Translate(u"ERROR_IDENTIFICATION")) {}

// The image is dropped here and not in Check, because IsStillConnected shares Check and a single
// lost answer must not cost the values.
bool CHARTIdentificationService::IsExpectedDeviceTypeConnected() {
  const bool is_connected = Check(true);
  if (!is_connected) ForgetDevice();
  return is_connected;
}

bool CHARTIdentificationService::Check(bool insists) try {
  has_found_other_ = false;
  const CAutoHARTAccessRelease owned(access_, 10000);
  const auto mismatch = Identify(insists);
  error_text_ = mismatch.value_or(Translate(u"ERROR_IDENTIFICATION"));
  if (!mismatch) {
    const std::lock_guard lock(log_mutex_);
    logged_errors_.clear();
  }
  return !mismatch;
} catch (...) {
  error_text_ = Translate(u"CANNOT_CONNECT_TO_DEVICE");
  const std::lock_guard lock(log_mutex_);
  // insert tells whether the code is new, so the same failure is logged once until the expected
  // device has answered.
  if (logged_errors_.insert(Caught(HERE).GetCode()).second) LogCaught(HERE);
  return false;
}

std::uint32_t CHARTIdentificationService::EnsureConnection() {
  constexpr std::chrono::seconds kInterval(30);  // a shorter interval would slow down an upload
  const bool is_known = access_.IsConnected() && access_.GetConnectionNumber() == connection_ && !must_check_;
  // Sleep counts as well: after a minute's sleep the 30 s are over, even if the program itself ran
  // for only a second.
  if (is_known && Clock::ElapsedWithSleep() - checked_at_ < kInterval) return connection_;
  try {
    // Thrown inside the try, so that the handler closes the connection to a foreign device too and
    // the next call has to connect and ask anew.
    if (const auto mismatch = Identify(true)) throw CBaseException(HERE, *mismatch);
  } catch (...) {
    if (!CCancellableWork::GivesUp({})) access_.Close();  // else the failure tells nothing of the device
    Rethrow(HERE);
  }
  return connection_;
}

void CHARTIdentificationService::EndExchange() {
  if (!access_.IsConnected() || access_.GetConnectionNumber() != connection_) ForgetDevice();
  TellAlarm();
}

void CHARTIdentificationService::StoreState(const CDataExchangeStatus& status, std::span<const std::uint8_t> data) {
  constexpr std::size_t kExtendedStatus = 16;  // its place in a long answer
  const auto online = parameters_.GetVirtualMemory(kOnlineImage);
  online->WriteRaw(kDeviceStatus, {&status.device_status, 1});
  // The extended status is the byte at index 16, so an answer needs at least 17 bytes to bring
  // one.
  if (data.size() <= kExtendedStatus || device_.extended_status == kNoParameter) return;
  online->WriteRaw(device_.extended_status, data.subspan(kExtendedStatus, 1));
}

void CHARTIdentificationService::ForgetAlarm() {
  // TellAlarm compares with this number: after forgetting on connection 4, connection 4 tells of
  // no alarm, but connection 5 does again.
  last_forgotten_ = access_.GetConnectionNumber();
  TellAlarm();
}

Clock::milliseconds CHARTIdentificationService::GetSilence() const {
  const auto since_asked = Clock::Elapsed() - asked_at_.load();
  const auto online = parameters_.GetVirtualMemory(kOnlineImage);
  const auto* status = online->FindValue(device_.extended_status);
  return status ? std::min(since_asked, status->GetAge()) : since_asked;
}

void CHARTIdentificationService::TellAlarm() {
  const auto online = parameters_.GetVirtualMemory(kOnlineImage);  // held until all are told, for the right order
  // An answer may just have come when the device was forgotten.
  auto* status = online->FindValue(device_.extended_status);
  if (status && connection_ <= last_forgotten_) status->SetTold(false);
  const bool has_alarm = HasAlarm();
  // The exchange comes first, so the new state is remembered even without a user interface, and
  // controls hear of changes only.
  if (has_told_alarm_.exchange(has_alarm) == has_alarm || !interfaces_.ui_manager) return;
  XmlDocument info;
  info.AddElement(u"DTMInfo").SetAttribute(u"alarm", has_alarm ? Translate(u"DEVICE_REPORTS_ALARM") : u"");
  interfaces_.ui_manager->NotifyAllControls(NotificationCode::kDtmInfo, info.Xml());
}

void CHARTIdentificationService::TakeChanges(std::span<const std::uint8_t> identity) {
  has_change_counter_ = identity.size() >= 16;
  if (!has_change_counter_) return;  // damaged, or of an old device that does not count
  asked_at_ = Clock::Elapsed();
  const auto changes = static_cast<std::uint16_t>(identity[14] << 8 | identity[15]);
  // Own changes are already in the counter. If it stood at 7 and one own change made it 8, an
  // answer of 8 keeps the settings, while 9 means that somebody else changed one.
  if (change_counter_.exchange(changes) != changes) parameters_.GetVirtualMemory(kOnlineImage)->InvalidateSettings();
}

bool CHARTIdentificationService::FollowChanges() {
  constexpr std::chrono::seconds kInterval(8);  // the next reading may come 2 s later
  return Clock::Elapsed() - asked_at_.load() < kInterval || IsStillConnected();
}

void CHARTIdentificationService::TakeStatus(const CDataExchangeStatus& status) {
  if (!status.TellsRestart()) return;
  ++restarts_;
  ForgetDevice();
}

void CHARTIdentificationService::Connect() {
  if (!access_.IsConnected()) {
    ForgetDevice();
    access_.ConnectWithStoredParameters();
  }
  const auto connection = access_.GetConnectionNumber();
  // The number also differs when somebody else has closed and reopened the connection. IsConnected
  // is true then, and only the lines below drop the old values.
  if (connection_.exchange(connection) == connection) return;
  must_check_ = true;
  loss_.was_late = true;  // where nobody has answered yet, a single late error is enough
  ForgetDevice();
}

void CHARTIdentificationService::TakeLoss(Clock::milliseconds asked_at) {
  constexpr std::chrono::seconds kLong(5);
  must_check_ = true;
  loss_.at = Clock::Elapsed();
  // Asked at 100 s and failed at 106 s is late, failed at 101 s is not. The tries are left alone,
  // as only Identify counts its own questions.
  loss_.was_late = loss_.at - asked_at >= kLong;
}

std::optional<std::u16string> CHARTIdentificationService::Identify(bool insists) {
  constexpr std::chrono::seconds kAWhile(10);
  // Older losses say nothing about the device now, so the full number of tries is available again.
  if (Clock::Elapsed() - loss_.at >= kAWhile) loss_ = {};
  for (;;) {
    if (loss_.tries >= kMostTries - 1) access_.Close();  // it may have ended without a word
    Connect();
    try {
      auto mismatch = FindMismatch();
      // A foreign device resets the losses too, since somebody did answer.
      loss_ = {};
      return mismatch;
    } catch (const CBaseException& error) {
      if (!IsAnswerLost(error)) throw;
      // Read before TakeLoss overwrites it, as two late losses in a row are needed below.
      const bool was_late = loss_.was_late;
      TakeLoss(asked_at_);
      ++loss_.tries;
      // A channel that takes long to report an error has looked for the device more than once.
      const bool is_gone = loss_.tries >= kMostTries || (was_late && loss_.was_late);
      // Without insisting, one question is sent, but its loss stays counted and shortens the next
      // call that insists.
      if (is_gone || !insists) throw;
    }
  }
}

std::vector<std::uint8_t> CHARTIdentificationService::AskForIdentity(CDataExchangeStatus& status) {
  // The revision stands in the answer. Since the sixth, devices count the changes of their settings.
  const auto is_cut = [](std::span<const std::uint8_t> data) {
    // With revision 7, 16 bytes are cut and 17 are whole; with revision 5, 12 are enough.
    return data.size() < 12 || (data[4] >= 6 && data.size() < 17);
  };
  for (int retries = 0;; ++retries) {
    status = {};
    auto data = access_.DataExchange(0, status, {});
    // Done for each try, as the restart may be told in an answer that is then thrown away.
    TakeStatus(status);
    // Only an answer with code 0 is measured, so a short one that reports an error does not pass
    // for damaged.
    const bool is_damaged = !status.answered || (status.code == 0 && is_cut(data));
    // The last try is returned as it is, even damaged, so FindMismatch has to check the length
    // itself.
    if (retries == kBusyRetries || (!is_damaged && !status.IsBusy())) {
      return status.answered ? data : std::vector<std::uint8_t>();
    }
    Clock::Sleep(kBusyPause);
  }
}

std::optional<std::u16string> CHARTIdentificationService::FindMismatch() {
  // Set before asking, so that an exception on the way leaves the device unchecked and the next
  // EnsureConnection asks again.
  must_check_ = true;
  asked_at_ = Clock::Elapsed();
  checked_at_ = Clock::ElapsedWithSleep();
  CDataExchangeStatus status;
  const auto data = AskForIdentity(status);
  if (data.empty()) return Translate(u"ERROR_IDENTIFICATION");
  if (data.size() < 6) throw std::invalid_argument("The answer to command 0 is too short");

  const DeviceIdentity found{data[1], data[2], data[5]};
  const bool is_expected = std::ranges::find(device_.identities, found) != device_.identities.end();
  const bool tells_id = data.size() >= 12;
  // The id ends at index 11. A foreign device may answer with less, because its type alone settles
  // the mismatch.
  if (is_expected && !tells_id) throw std::invalid_argument("The answer to command 0 tells no device from another");
  DeviceId id;
  if (tells_id) {
    // The last three bytes form one number, highest first: 1, 2, 3 give 0x010203.
    id = {static_cast<std::uint16_t>(data[1] << 8 | data[2]), data[9] * 0x10000U + data[10] * 0x100U + data[11]};
  }
  parameters_.GetVirtualMemory(kOnlineImage)->SetDeviceId(id);
  TakeChanges(data);
  must_check_ = !is_expected;
  // A foreign device's state must not appear in the image as that of the expected one.
  if (is_expected) StoreState(status, data);
  TellAlarm();
  if (is_expected) {
    access_.ConfirmDevice();
    return std::nullopt;
  }
  has_found_other_ = true;
  // The text names the first identity as the expected one, so the description must hold at least
  // one.
  const auto& expected = device_.identities.front();
  return FormatText(Translate(u"ERROR_MISMATCH_COMMAND_0"), expected.manufacturer, expected.device_type,
                    expected.device_revision, found.manufacturer, found.device_type, found.device_revision);
}

}  // namespace dtm
