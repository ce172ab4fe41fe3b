/*
 * Serves the frame's calls to store and restore the DTM. Where GetLastDataSet gives an image,
 * IsDirty, Save and GetSizeMax answer from it without the core; otherwise the work goes to the
 * persistence manager through Do or Answer.
 */
#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"

namespace dtm {

// How a frame stores and restores the DTM. These entries tell a failure with their HRESULT.

namespace {

// Exceptions must end here, as this path does not run through Do.
HRESULT Save(CDataSetImage& data_set, IStream* stream, bool clear_dirty) try {
  CDataSetImage::Save(data_set, clear_dirty).Write(stream);
  return S_OK;
} catch (...) {
  LogCaught(HERE);
  return E_FAIL;
}

}  // namespace

HRESULT CDTMCore::GetClassID(Guid* class_id) {
  TraceEntry(GetCore(), HERE);
  if (!class_id) return E_POINTER;
  *class_id = kClassId;
  return S_OK;
}

HRESULT CDTMCore::IsDirty() {
  if (const auto last = GetLastDataSet()) return last->IsModified() ? S_OK : S_FALSE;
  // If the call fails before the lambda has set it, this stays false and the frame gets S_FALSE.
  bool is_modified = false;
  Do(HERE, {}, [&](CDTMCoreImpl& core) { is_modified = core.GetPersistenceManager().IsModified(); });
  return is_modified ? S_OK : S_FALSE;
}

HRESULT CDTMCore::Load(IStream* stream) {
  return Do(
      HERE, DtmCondition::kPersistLoad,
      [stream](CDTMCoreImpl& core) {
        // The state changes last, so a stream that cannot be loaded does not lead to
        // kExistingCreated.
        core.GetPersistenceManager().LoadFromStream(stream);
        core.UseSlaveAddress();
        core.GetStatus().SetState(DtmState::kExistingCreated);
      },
      E_FAIL);
}

HRESULT CDTMCore::Save(IStream* stream, bool clear_dirty) {
  // The qualified name is needed, as the member Save hides the function above.
  if (const auto last = GetLastDataSet()) return dtm::Save(*last, stream, clear_dirty);
  return Do(
      HERE, DtmCondition::kPersistSave,
      [=](CDTMCoreImpl& core) { core.GetPersistenceManager().SaveToStream(stream, clear_dirty); }, E_FAIL);
}

HRESULT CDTMCore::GetSizeMax(std::uint64_t* size) {
  // A null pointer is left to Answer, even if there is a last data set.
  if (const auto last = GetLastDataSet(); size && last) {
    *size = last->GetSize();
    return S_OK;
  }
  return Answer(
      HERE, {}, size, [](CDTMCoreImpl& core) -> std::uint64_t { return core.GetPersistenceManager().GetSizeMax(); },
      E_FAIL);
}

HRESULT CDTMCore::InitNew() {
  return Do(
      HERE, DtmCondition::kPersistInitNew, [](CDTMCoreImpl& core) { core.GetStatus().SetState(DtmState::kNewCreated); },
      E_FAIL);
}

}  // namespace dtm
