#pragma once

#include <atomic>
#include <mutex>

#include "DeviceModel/transfer/TransferService.h"

namespace dtm {

// Reads what decides which online parameters show, and remembers whether that was done. The reading runs on the DTM's
// worker thread; the controls follow it by notifications. The other operations may be called from any thread.
class COnlineConsistencyService {
 public:
  explicit COnlineConsistencyService(const CUpDownLoadEnvironment& environment) : environment_(environment) {}

  // A reading is queued: it can be aborted from now on.
  void Prepare();
  // Reads into the online image. The user learns why it fails. Never raises.
  bool CreateConsistentOnlineDataSet();
  // Ends the reading before its next command. Without effect when none is queued or running.
  void Abort();

  // Until the connection ends over which the values came.
  bool IsConsistent() const;
  void ResetConsistent() { connection_ = kNone; }
  // A transfer brought the values.
  void SetConsistent();

 private:
  // Of the reading that is queued or running.
  struct Request {
    bool is_wanted = false;
    bool is_running = false;
    bool is_aborted = false;
  };

  // Tells the number of the connection.
  std::uint32_t Read();
  void CheckAbort();
  bool IsAborted();
  void ReportProgress(std::u16string_view text, std::uint16_t percent, bool show = true) const;
  void NotifyControls(NotificationCode code, std::u16string_view text) const;

  const CUpDownLoadEnvironment environment_;
  std::mutex mutex_;
  Request request_;
  static constexpr std::uint32_t kNone = 0;
  std::atomic<std::uint32_t> connection_ = kNone;  // over which the values came
};

}  // namespace dtm
