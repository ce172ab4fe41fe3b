/*
 * Answers the frame's steps for taking the DTM out of service: first the communication is prepared
 * for release and released, then the DTM itself is released or deleted. Each step is bound to a
 * condition of the DTM's state, and all but ReleaseCommunication are refused while the DTM is
 * busy. The two preparing steps for a release end with an event, so their answer tells only that
 * they have begun or were accepted.
 */
#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"

namespace dtm {

// How a frame takes the DTM out of service.

namespace {

void CheckIdle(CDTMCoreImpl& core) {
  if (core.GetStatus().IsBusy()) throw CBaseException(HERE, kErrorBusy);
}

}  // namespace

HRESULT CDTMCore::PrepareToReleaseCommunication(VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kPrepareToReleaseCommunication, accepted, [](CDTMCoreImpl& core) {
    CheckIdle(core);
    return core.PrepareToReleaseCommunication();
  });
}

HRESULT CDTMCore::ReleaseCommunication(VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kReleaseCommunication, accepted, [](CDTMCoreImpl& core) {
    core.ReleaseCommunication();
    return true;
  });
}

HRESULT CDTMCore::PrepareToRelease(VARIANT_BOOL* accepted) {
  const auto running = GetCore();
  if (accepted && (!running || running->IsEnding())) {  // an earlier call is answered by its event
    *accepted = VARIANT_TRUE;
    return S_OK;
  }
  return Answer(HERE, DtmCondition::kPrepareToRelease, accepted, [this](CDTMCoreImpl& core) {
    CheckIdle(core);
    if (!core.PrepareToRelease()) return false;
    // The image is kept before Terminate, so that the data set can still be given out after the
    // core has gone. An empty image does not replace one kept earlier.
    if (const auto data_set = core.GetPersistenceManager().GetImage(); data_set->GetSize() > 0) {
      const std::lock_guard lock(mutex_);
      last_data_set_ = data_set;
    }
    // Comes before the event, because the frame may go on with its next step inside the event.
    Terminate();
    core.GetFrame().SignalPreparedToRelease(core.GetFrameEvents());
    return true;
  });
}

HRESULT CDTMCore::PrepareToDelete(VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kPrepareToDelete, accepted, [](CDTMCoreImpl& core) {
    CheckIdle(core);
    if (core.GetUIManager().HasControl({})) throw CBaseException(HERE, kErrorViewsOpen);
    core.GetStatus().SetState(DtmState::kDestroyed);
    return true;
  });
}

}  // namespace dtm
