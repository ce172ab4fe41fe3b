/*
 * Takes messages and progress from any thread and lets queued events bring them to the frame.
 * Callers change only the shared state, under its mutex, and push an event if none is on its way
 * for that text or progress; the event picks up what waits when it runs. Messages and progress
 * have queues of their own, while the joined rest and the end of the progress go through the
 * frame's other events.
 */
#include "dtm/state/QueuedMessages.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kTimeToCall{300};  // until a call that has begun has reached the frame

}  // namespace

void CQueuedMessages::SignalError(std::u16string_view text) {
  const std::lock_guard lock(waiting_->mutex);
  if (text == waiting_->shown) return;
  const bool waits = std::erase(waiting_->texts, text) > 0;
  waiting_->texts.emplace_back(text);
  // One event for each waiting text: with b and c waiting, another b makes c, b and needs no third
  // event.
  if (!waits) texts_.Push([frame = frame_, waiting = waiting_] { BringText(*frame, *waiting); });
}

void CQueuedMessages::BringText(IFrame& frame, Waiting& waiting) {
  std::unique_lock lock(waiting.mutex);
  // SendRest may have emptied the list after this event was queued.
  if (waiting.texts.empty()) return;
  const auto text = std::move(waiting.texts.front());
  waiting.texts.pop_front();
  waiting.shown = text;
  lock.unlock();
  frame.SignalError(text);
  lock.lock();
  waiting.shown.reset();
}

void CQueuedMessages::SendRest() {
  std::u16string rest;
  {
    const std::lock_guard lock(waiting_->mutex);
    for (const auto& text : std::exchange(waiting_->texts, {})) rest += (rest.empty() ? u"" : u"\n") + text;
  }
  if (!rest.empty()) events_.PushAtOnce([frame = frame_, rest] { frame->SignalError(rest); });
}

void CQueuedMessages::SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) {
  if (!show) return EndProgress(frame_, text, percent);
  const std::lock_guard lock(waiting_->mutex);
  const bool waits = waiting_->progress.has_value();
  waiting_->progress.emplace(text, percent);
  if (!waits) progress_.Push([frame = frame_, waiting = waiting_] { BringProgress(*frame, *waiting); });
}

void CQueuedMessages::BringProgress(IFrame& frame, Waiting& waiting) {
  std::unique_lock lock(waiting.mutex);
  const auto progress = std::exchange(waiting.progress, {});
  lock.unlock();
  if (progress) frame.SignalProgress(progress->first, progress->second, true);
}

void CQueuedMessages::EndProgress(const std::shared_ptr<IFrame>& frame, std::u16string_view text,
                                  std::uint16_t percent) {
  {
    const std::lock_guard lock(waiting_->mutex);
    waiting_->progress.reset();
  }
  events_.PushAtOnce([=, text = std::u16string(text), earlier = progress_] {
    // The reset has dropped the progress that waited, so only a call already under way is given
    // time to come before the end.
    earlier.Finish(kTimeToCall);
    frame->SignalProgress(text, percent, false);
  });
}

}  // namespace dtm
