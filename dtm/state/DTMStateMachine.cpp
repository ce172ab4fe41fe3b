/*
 * Checks moves and calls against the marks in a table row, and tells the observers of each change.
 * SetState queues the change under the mutex; whoever finds the queue empty tells that change and
 * those that join it meanwhile, with the mutex released.
 */
#include "dtm/state/DTMStateMachine.h"

#include <utility>

#include "dtm/state/StateTables.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

DtmState CDTMStateMachine::GetState() const {
  const std::lock_guard lock(mutex_);
  return state_;
}

void CDTMStateMachine::SetState(DtmState state, std::u16string_view details) {
  std::unique_lock lock(mutex_);
  if (state == state_) return;
  if (!IsMarked(RowOf(state_).marks, state)) {
    throw CBaseException(HERE, kErrorInvalidStateTransition,
                         std::u16string(GetStateName(state_)).append(u" -> ").append(GetStateName(state)));
  }
  // A change leaves the queue only after it was told, so a second entry means that somebody is
  // still telling. That may be this very thread, when an observer calls SetState: the inner call
  // returns and the outer loop takes over.
  changes_.push_back({std::exchange(state_, state), state, std::u16string(details)});
  if (changes_.size() > 1) return;  // the thread that tells the first change goes on with this one

  for (; !changes_.empty(); changes_.pop_front()) {
    // The reference stays valid while unlocked: a push at the back of a deque moves no element,
    // and only this loop pops.
    const auto& change = changes_.front();
    lock.unlock();
    Tell(change);
    lock.lock();
  }
}

void CDTMStateMachine::Tell(const Change& change) const {
  for (auto* observer : observers_) {
    try {
      observer->OnStateChanged(change.previous, change.state, change.details);
    } catch (...) {
      LogCaught(HERE);
    }
  }
}

void CDTMStateMachine::VerifyCondition(DtmCondition condition) const {
  const auto& call = RowOf(condition);
  const auto state = GetState();
  if (IsMarked(call.marks, state)) return;
  throw CBaseException(HERE, kErrorStateRejected,
                       std::u16string(call.name).append(u" [State:").append(GetStateName(state)).append(u"]"));
}

std::u16string_view GetStateName(DtmState state) { return RowOf(state).name; }

bool IsCommunicationSet(DtmState state) {
  return state == DtmState::kCommunicationSet || state == DtmState::kGoingOnline || state == DtmState::kOnline ||
         state == DtmState::kGoingOffline;
}

}  // namespace dtm
