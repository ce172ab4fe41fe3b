#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"

namespace dtm {

// How a frame stores and restores the DTM. These entries tell a failure with their HRESULT.

namespace {

HRESULT WriteTo(IStream* stream, const std::vector<std::uint8_t>& bytes) try {
  CStreamWrapper source(CreateMemoryStream(bytes));
  CStreamWrapper target(stream);
  CopyStream(source, target, static_cast<std::uint32_t>(bytes.size()));
  return S_OK;
} catch (...) {
  LogCaught(HERE);
  return E_FAIL;
}

}  // namespace

HRESULT CDTMCore::GetClassID(Guid* class_id) {
  return Answer(
      HERE, {}, class_id, [](CDTMCoreImpl&) { return kClassId; }, E_FAIL);
}

HRESULT CDTMCore::IsDirty() {
  bool is_modified = false;
  Do(HERE, {}, [&](CDTMCoreImpl& core) { is_modified = core.GetPersistenceManager().IsModified(); });
  return is_modified ? S_OK : S_FALSE;
}

HRESULT CDTMCore::Load(IStream* stream) {
  return Do(
      HERE, DtmCondition::kPersistLoad,
      [stream](CDTMCoreImpl& core) {
        core.GetPersistenceManager().LoadFromStream(stream);
        core.UseSlaveAddress();
        core.GetStatus().SetState(DtmState::kExistingCreated);
      },
      E_FAIL);
}

HRESULT CDTMCore::Save(IStream* stream, bool clear_dirty) {
  if (const auto last = GetLastDataSet(); !last.empty()) return WriteTo(stream, last);
  return Do(
      HERE, DtmCondition::kPersistSave,
      [=](CDTMCoreImpl& core) { core.GetPersistenceManager().SaveToStream(stream, clear_dirty); }, E_FAIL);
}

HRESULT CDTMCore::GetSizeMax(std::uint64_t* size) {
  if (const auto last = GetLastDataSet(); size && !last.empty()) {
    *size = last.size();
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
