#include "HART/ResponseBuffer.h"

#include <algorithm>

#include "foundation/threads/CancellableWork.h"

namespace dtm {

namespace {

// How often a wait looks whether its work was cancelled.
constexpr Clock::milliseconds kLookout = std::chrono::seconds(1);

// The most that cancelled work grants a channel for being slow, before its patience begins to run out.
constexpr Clock::milliseconds kMostDelay = std::chrono::seconds(10);

}  // namespace

void CResponseBuffer::SetRunning(bool is_running) {
  const std::lock_guard lock(mutex_);
  is_running_ = is_running;
  max_silence_ = Clock::kForever;
  usual_delay_ = {};
  if (is_running) return;
  ++stops_;
  changed_.Set();
}

bool CResponseBuffer::IsRunning() const {
  const std::lock_guard lock(mutex_);
  return is_running_;
}

void CResponseBuffer::LimitSilence(Clock::milliseconds time) {
  const std::lock_guard lock(mutex_);
  max_silence_ = time;
  changed_.Set();
}

void CResponseBuffer::SetDispatchMessagesWhileWaiting(bool dispatch) {
  const std::lock_guard lock(mutex_);
  pump_ = dispatch ? Pump::kMessages : Pump::kNothing;
}

bool CResponseBuffer::StoreResponse(CommunicationResponse response) {
  const std::lock_guard lock(mutex_);
  if (!is_running_) return false;
  responses_.push_back(std::move(response));
  changed_.Set();
  return true;
}

CResponseBuffer::Result CResponseBuffer::WaitForResponse(std::u16string_view invoke_id, Clock::milliseconds timeout,
                                                         CommunicationResponse& response) {
  std::unique_lock lock(mutex_);
  if (Take(invoke_id, response)) return Result::kResponse;
  if (awaited_since_) return Result::kBusy;
  awaited_since_ = Clock::Elapsed();
  Clock::milliseconds silence(0);
  const int stops = stops_;
  const auto known_delay = usual_delay_;
  auto result = Result::kStopped;
  while (is_running_ && stops == stops_) {
    const auto end = std::min({timeout, max_silence_, silence + kLookout});
    const auto pump = pump_;
    lock.unlock();
    const auto begin = Clock::Elapsed();
    Wait::For(changed_, std::max({}, end - silence), pump);
    // A long call that this thread serves may hold up the answer too, so its time does not count as silence.
    silence += std::min(Clock::Elapsed() - begin, kLookout);
    const bool gives_up = CCancellableWork::GivesUp(silence - known_delay);
    lock.lock();
    // Looks for the answer also when the time is over: an answer that comes in the last moment counts.
    if (Take(invoke_id, response)) {
      result = Result::kResponse;
      // A slow answer counts less with each later one.
      if (!response.has_failed) usual_delay_ = std::clamp(silence, usual_delay_ * 19 / 20, kMostDelay);
      break;
    }
    if (gives_up) break;
    if (silence >= max_silence_) {
      is_running_ = false;
    } else if (silence >= timeout) {
      result = Result::kTimeOut;
      break;
    }
  }
  awaited_since_.reset();
  return result;
}

Clock::milliseconds CResponseBuffer::GetSilence() const {
  const std::lock_guard lock(mutex_);
  return awaited_since_ ? Clock::Elapsed() - *awaited_since_ : Clock::milliseconds(0);
}

void CResponseBuffer::RemoveStoredResponse(std::u16string_view invoke_id) {
  const std::lock_guard lock(mutex_);
  CommunicationResponse response;
  Take(invoke_id, response);
}

void CResponseBuffer::DropResponses() {
  const std::lock_guard lock(mutex_);
  responses_.clear();
}

bool CResponseBuffer::Take(std::u16string_view invoke_id, CommunicationResponse& response) {
  const auto found = std::ranges::find_if(
      responses_, [&](const auto& stored) { return invoke_id.empty() || stored.invoke_id == invoke_id; });
  if (found == responses_.end()) return false;
  response = std::move(*found);
  responses_.erase(found);
  return true;
}

}  // namespace dtm
