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

// Passes answers from the channel's thread to the thread that sent the request. An answer may come before a thread
// waits for it.
class CResponseBuffer {
 public:
  enum class Result : std::int32_t { kTimeOut, kStopped, kBusy, kResponse };
  // A channel that owes an answer for this long may not be there any more.
  static constexpr Clock::milliseconds kLongSilence = std::chrono::seconds(30);

  // A stopped buffer refuses responses, and ends every wait. Each call also removes the limit of LimitSilence, and
  // forgets how long answers took.
  void SetRunning(bool is_running);
  bool IsRunning() const;
  // A wait that lasts this long without its answer stops the buffer. The limit also holds for the present wait.
  void LimitSilence(Clock::milliseconds time);
  // Whether a thread that waits for a response serves its calls and messages meanwhile.
  void SetDispatchMessagesWhileWaiting(bool dispatch);

  // Returns false when the buffer is stopped.
  bool StoreResponse(CommunicationResponse response);
  // Waits for the answer to the request; an empty id takes the oldest answer of all. Only one thread may wait at a
  // time; another gets kBusy. Cancelled work waits only a few seconds longer than answers have taken
  // lately (CCancellableWork).
  Result WaitForResponse(std::u16string_view invoke_id, Clock::milliseconds timeout, CommunicationResponse& response);
  // How long the present wait has lasted; 0 when no thread waits.
  Clock::milliseconds GetSilence() const;
  void RemoveStoredResponse(std::u16string_view invoke_id);
  void DropResponses();

 private:
  bool Take(std::u16string_view invoke_id, CommunicationResponse& response);

  mutable std::mutex mutex_;                    // guards all members but changed_
  std::list<CommunicationResponse> responses_;  // in the order in which they came
  bool is_running_ = true;
  std::optional<Clock::milliseconds> awaited_since_;
  Clock::milliseconds usual_delay_{};  // of answers
  Pump pump_ = Pump::kNothing;
  int stops_ = 0;
  Clock::milliseconds max_silence_ = Clock::kForever;
  Event changed_{Event::Reset::kAutomatic};  // the waiting thread must look at the members again
};

}  // namespace dtm
