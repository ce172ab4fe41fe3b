#pragma once

#include <deque>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/DtmState.h"

namespace dtm {

class IStateObserver {
 public:
  virtual ~IStateObserver() = default;

  // The DTM has moved to another state. The details are those of the change: a communication error, or empty. The
  // thread that changed the state may hold locks, and another thread may bring the news: an observer may only queue.
  virtual void OnStateChanged(DtmState previous, DtmState state, std::u16string_view details) = 0;
};

// Knows where the DTM stands in its life, what may follow and which calls that allows. Safe to use from any thread.
class CDTMStateMachine {
 public:
  // The observers hear of every change, in the order of the changes. An error that an observer raises is logged.
  explicit CDTMStateMachine(std::vector<IStateObserver*> observers) : observers_(std::move(observers)) {}

  DtmState GetState() const;
  // Raises kErrorInvalidStateTransition for a state that can't follow the present one. Setting the present state
  // changes nothing.
  void SetState(DtmState state, std::u16string_view details = {});
  // Raises kErrorStateRejected when the present state does not allow the call.
  void VerifyCondition(DtmCondition condition) const;

 private:
  struct Change {
    DtmState previous;
    DtmState state;
    std::u16string details;
  };
  void Tell(const Change& change) const;

  const std::vector<IStateObserver*> observers_;
  mutable std::mutex mutex_;  // guards the next two; never held while an observer runs
  DtmState state_ = DtmState::kUp;
  std::deque<Change> changes_;  // changes that not all observers have heard of
};

// Such as "CommunicationSet".
std::u16string_view GetStateName(DtmState state);
// True from IDtm::SetCommunication to IDtm::ReleaseCommunication.
bool IsCommunicationSet(DtmState state);

}  // namespace dtm
