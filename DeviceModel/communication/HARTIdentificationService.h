#pragma once

#include <atomic>
#include <mutex>
#include <optional>
#include <set>
#include <span>
#include <string>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/DeviceDescription.h"
#include "DeviceModel/parameters/Parameters.h"
#include "platform/Clock.h"

namespace dtm {

// Checks that the connected device is one of those that the model describes. The values of the online image count as
// current for one connection, whoever made it: on the next connection, another device may answer.
class CHARTIdentificationService {
 public:
  // All arguments outlive the service, which needs a way to the device.
  CHARTIdentificationService(const CBaseLibraryInterfaces& interfaces, const CParameters& parameters,
                             const DeviceDescription& device);

  // Connects when needed, and asks the device who it is. Never raises. When this returns false, GetErrorText tells the
  // user the reason, and nothing online counts as current.
  bool IsExpectedDeviceTypeConnected();
  // The same with a single question, whose answer may get lost: when this returns false, the online values can still
  // count as current. Whoever needs the device next asks again, with IsExpectedDeviceTypeConnected or an exchange.
  bool IsStillConnected() { return Check(false); }
  const std::u16string& GetErrorText() const { return error_text_; }
  // Whether the reason is another device, and not a missing answer.
  bool HasFoundOther() const { return has_found_other_; }
  // Returns the id of the device that was asked last.
  DeviceId GetDeviceId() const { return parameters_.GetVirtualMemory(kOnlineImage)->GetDeviceId(); }
  // How often the device's settings have been changed, as far as is known. Begins again after the largest number.
  std::uint16_t GetChangeCounter() const { return change_counter_; }
  // Whether the device counts them itself, as its last answer to command 0 shows. Otherwise, changes of others stay
  // unknown.
  bool HasChangeCounter() const { return has_change_counter_; }
  // To be called for each change that was made from here and is surely counted by the device. After any other change,
  // no setting in the online image counts as current. So a call too few makes the settings be read again, and a call
  // too many would hide somebody else's change.
  void AddOwnChange() { ++change_counter_; }

  // To be called before an exchange, by the thread that owns the device. Connects when needed, and asks the device on a
  // new connection who it is. Now and then asks on an old connection too, to learn how often the settings were changed:
  // the device's mark for changes is not enough, as others clear it. Raises an error when another device than expected
  // answers, and closes the connection again. Returns the number of the connection.
  std::uint32_t EnsureConnection();
  // Makes the next EnsureConnection ask the device on an old connection as well.
  void CheckAgain() { must_check_ = true; }
  // To be called when an exchange has failed that began at this time. Another device may answer next.
  void TakeLoss(Clock::milliseconds asked_at);
  // Must be called after each exchange. Values that came over a connection that is lost by now do not count as current.
  // All controls learn when an alarm has come or gone.
  void EndExchange();
  // To be called for each answer to command 0, before its values go into an image: each tells whether somebody has
  // changed a setting.
  void TakeChanges(std::span<const std::uint8_t> identity);
  // To be called before a value is read for somebody who sees settings beside it. Asks the device whether somebody has
  // changed any, unless an answer has told that lately. Returns false when the expected device does not answer that.
  bool FollowChanges();
  // To be called for each answer of the device: after a restart, nothing online counts as current any more.
  void TakeStatus(const CDataExchangeStatus& status);
  // Whether the device reports an alarm, as far as the online image knows.
  bool HasAlarm() const { return parameters_.GetVirtualMemory(kOnlineImage)->HasAlarm(device_.extended_status); }
  // To be called when nobody wants to know of the device any more, or when another one may stand in its place. There is
  // no alarm until a device answers on a later connection.
  void ForgetAlarm();
  // The time since the device last told whether there is an alarm, or was last asked who it is.
  Clock::milliseconds GetSilence() const;
  // How often the device told that it had restarted, whatever it was asked.
  std::uint32_t CountRestarts() const { return restarts_; }
  // To be called when the connection is lost: nothing online counts as current any more. Waits for nobody.
  void ForgetDevice() const { parameters_.GetVirtualMemory(kOnlineImage)->InvalidateAll(); }

 private:
  void Connect();
  bool Check(bool insists);
  // Connects when needed, and returns the result of FindMismatch. With `insists`, asks again when the answer gets lost,
  // at last over a new connection. What was asked in vain a moment ago counts.
  std::optional<std::u16string> Identify(bool insists);
  // Sends command 0, and again for a while when the device is busy or its answer is damaged. Returns the data of the
  // answer, which are empty when the device gives none. Raises an error when the device stays silent.
  std::vector<std::uint8_t> AskForIdentity(CDataExchangeStatus& status);
  // The reason why the connected device is not the expected one.
  std::optional<std::u16string> FindMismatch();
  // Puts into the online image what an answer to command 0 tells of the device's state.
  void StoreState(const CDataExchangeStatus& status, std::span<const std::uint8_t> data);
  void TellAlarm();

  const CBaseLibraryInterfaces& interfaces_;
  IHartAccess& access_;
  const CParameters& parameters_;
  const DeviceDescription& device_;
  static constexpr Clock::milliseconds kLongAgo = std::chrono::hours(-1);
  std::atomic<Clock::milliseconds> asked_at_ = kLongAgo;
  std::atomic<bool> has_told_alarm_ = false;
  std::atomic<std::uint16_t> change_counter_ = 0;
  std::atomic<bool> has_change_counter_ = false;
  std::atomic<std::uint32_t> restarts_ = 0;
  std::atomic<std::uint32_t> last_forgotten_ = 0;  // the connections up to this one tell of no alarm
  // Changes only with the ownership of the device.
  std::atomic<std::uint32_t> connection_ = 0;  // to which the next exchange and the online image belong
  // Guarded by the ownership of the device.
  struct Loss {
    Clock::milliseconds at = kLongAgo;
    bool was_late = false;  // the channel took long to report it
    int tries = 0;          // how often in a row the device was asked in vain who it is
  };
  Loss loss_;                            // the latest lost answer, unless the device has told since who it is
  bool must_check_ = false;              // it is not known who answers, or whether somebody has changed the settings
  Clock::milliseconds checked_at_ = {};  // also counts the computer's sleep
  std::u16string error_text_;
  bool has_found_other_ = false;

  std::mutex log_mutex_;                   // guards the errors
  std::set<std::uint16_t> logged_errors_;  // since the device answered last: it is asked for again and again
};

}  // namespace dtm
