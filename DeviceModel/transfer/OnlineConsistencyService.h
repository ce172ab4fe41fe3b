#pragma once

#include <atomic>

#include "DeviceModel/transfer/TransferService.h"

namespace dtm {

// Reads what decides which online parameters show, and remembers whether that was done. The reading runs on the DTM's
// worker thread; the controls follow it by notifications. The other operations may be called from any thread.
class COnlineConsistencyService {
 public:
  explicit COnlineConsistencyService(const CUpDownLoadEnvironment& environment) : environment_(environment) {}

  // Reads into the online image. The user learns why the device refuses it; a link that fails is for its keeper to
  // tell. After that, nobody is told of further attempts, but of the one that succeeds. Never raises.
  CTransferResult::End CreateConsistentOnlineDataSet();
  // All must be read again, when the device tells it. The user learns the reason once.
  void Fail(std::u16string_view reason);
  // Whether the next attempt is one of those of which nobody is told.
  bool HasFailed() const { return has_failed_; }
  // For a control that waits: what happens next is news.
  void ForgetFailure() { has_failed_ = has_told_ = false; }
  // Ends the reading before its next command. Without effect when none is running.
  void Abort();

  // 0 reads what decides which parameters show, any other number all that can be read.
  void SetReadListSelector(std::int32_t selector) { read_list_ = selector; }

  // Until the connection ends over which the values came.
  bool IsConsistent() const;
  void ResetConsistent() { connection_ = kNone; }
  // After a good transfer, which may have brought the values.
  void CheckConsistent();

 private:
  // Tells the number of the connection.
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
  std::atomic<bool> has_told_ = false;  // the user why
  std::atomic<std::int32_t> read_list_ = 0;
  bool is_repeated_ = false;  // for the worker thread
};

}  // namespace dtm
