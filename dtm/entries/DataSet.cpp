#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"

namespace dtm {

// How a frame stores and restores the DTM. These entries tell a failure with their HRESULT.

HRESULT CDTMCore::GetClassID(Guid* class_id) { return Answer(HERE, {}, class_id, NotBuilt(HERE), E_FAIL); }

HRESULT CDTMCore::IsDirty() { return Do(HERE, {}, NotBuilt(HERE), S_FALSE); }

HRESULT CDTMCore::Load(IStream*) { return Do(HERE, DtmCondition::kPersistLoad, NotBuilt(HERE), E_FAIL); }

HRESULT CDTMCore::Save(IStream*, bool) { return Do(HERE, DtmCondition::kPersistSave, NotBuilt(HERE), E_FAIL); }

HRESULT CDTMCore::GetSizeMax(std::uint64_t* size) { return Answer(HERE, {}, size, NotBuilt(HERE), E_FAIL); }

HRESULT CDTMCore::InitNew() {
  return Do(
      HERE, DtmCondition::kPersistInitNew, [](CDTMCoreImpl& core) { core.GetStatus().SetState(DtmState::kNewCreated); },
      E_FAIL);
}

}  // namespace dtm
