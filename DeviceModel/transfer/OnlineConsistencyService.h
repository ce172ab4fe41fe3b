#pragma once

#include <atomic>

#include "DeviceModel/transfer/TransferService.h"

namespace dtm {

// Reads the values that decide which online parameters are visible, and remembers whether that was done. The reading
// runs on the DTM's worker thread; the controls follow it by notifications. The other operations may be called from any
// thread.
class COnlineConsistencyService {
 public:
  explicit COnlineConsistencyService(const CUpDownLoadEnvironment& environment) : environment_(environment) {}

  // Reads the values into the online image. The user learns why the device refuses. When the connection fails, telling
  // the user is left to the caller. After a failure, nobody is told of further attempts until one succeeds. Never
  // raises.
  CTransferResult::End CreateConsistentOnlineDataSet();
  // Has all values read again at the next attempt, because the device refuses to tell them now. The user learns the
  // reason once; an empty reason is not shown.
  void Fail(std::u16string_view reason);
  // Whether the last attempt failed, so that nobody is told of the next one.
  bool HasFailed() const { return has_failed_; }
  // For a control that waits for the values: it is told of the next attempt again.
  void ForgetFailure() { has_failed_ = has_told_ = false; }
  // Ends the reading before its next command. Without effect when no reading is running.
  void Abort();

  // With 0, reads the values that decide which parameters are visible; with any other number, all readable values.
  void SetReadListSelector(std::int32_t selector) { read_list_ = selector; }

  // Whether the values were read over the present connection.
  bool IsConsistent() const;
  void ResetConsistent() { connection_ = kNone; }
  // To be called after a successful transfer, which may have brought the values.
  void CheckConsistent();

 private:
  // Returns the number of the connection over which the values came.
  std::uint32_t Read();
  void CheckAbort();
  void ReportProgress(std::u16string_view text, std::uint16_t percent, bool show = true) const;
  void NotifyControls(NotificationCode code, std::u16string_view text) const;

  const CUpDownLoadEnvironment environment_;
  enum class State : std::uint8_t { kIdle, kRunning, kAborted };
  std::atomic<State> state_ = State::kIdle;
  static constexpr std::uint32_t kNone = 0;
  std::atomic<std::uint32_t> connection_ = kNone;  // over which the values came
  std::atomic<bool> has_failed_ = false;
  std::atomic<bool> has_told_ = false;  // the user knows the reason of the failure
  std::atomic<std::int32_t> read_list_ = 0;
  bool is_repeated_ = false;  // this attempt follows a failure; for the worker thread
};

}  // namespace dtm
