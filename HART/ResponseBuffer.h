#pragma once

#include <list>
#include <mutex>
#include <optional>
#include <string>

#include "platform/com/Waits.h"

namespace dtm {

// How a request to the channel ended.
struct CommunicationResponse {
  std::u16string invoke_id;  // of the request
  std::u16string xml;
  bool has_failed = false;  // the connection ended before the answer came
};

// Where the thread that sent a request meets the one that brings the answer. It may come before anybody waits for it.
class CResponseBuffer {
 public:
  enum class Result : std::int32_t { kTimeOut, kStopped, kBusy, kResponse };
  // Who owes an answer for this long may not be there any more.
  static constexpr Clock::milliseconds kLongSilence = std::chrono::seconds(30);

  // A stopped buffer refuses responses, and ends every wait. At its next start, an answer may take its time again.
  void SetRunning(bool is_running);
  bool IsRunning() const;
  // A wait that lasts this long without its answer stops the buffer, the present one too.
  void LimitSilence(Clock::milliseconds time);
  // Serves the waiting thread's messages meanwhile.
  void SetDispatchMessagesWhileWaiting(bool dispatch);

  // False when the buffer is stopped.
  bool StoreResponse(CommunicationResponse response);
  // Waits for the answer to the request; an empty id takes the oldest of all. One thread may wait at a time, another
  // gets kBusy. Cancelled work does not wait long (CCancellableWork).
  Result WaitForResponse(std::u16string_view invoke_id, Clock::milliseconds timeout, CommunicationResponse& response);
  // How long the present wait has lasted.
  Clock::milliseconds GetSilence() const;
  void RemoveStoredResponse(std::u16string_view invoke_id);
  void DropResponses();

 private:
  bool Take(std::u16string_view invoke_id, CommunicationResponse& response);

  mutable std::mutex mutex_;                    // guards the rest but the event
  std::list<CommunicationResponse> responses_;  // in the order in which they came
  bool is_running_ = true;
  std::optional<Clock::milliseconds> awaited_since_;
  Pump pump_ = Pump::kNothing;
  int stops_ = 0;
  Clock::milliseconds max_silence_ = Clock::kForever;
  Event changed_{Event::Reset::kAutomatic};  // something for the waiting thread to look at
};

}  // namespace dtm
