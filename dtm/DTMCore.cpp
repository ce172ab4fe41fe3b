#include "dtm/DTMCore.h"

#include <utility>

#include "dtm/DTMCoreImpl.h"
#include "foundation/errors/Logger.h"
#include "platform/System.h"

namespace dtm {

CDTMCore::CDTMCore() try : core_(CDTMCoreImpl::Create(GetModuleDirectory(&living_objects))) {
} catch (...) {
  LogCaught(HERE);
  const auto error = Caught(HERE);
  throw ComError(E_FAIL, {IDtm::kIid, u"Velmor_Zemla.DTMCore", error.GetErrorText() + u": " + error.GetDetails()});
}

CDTMCore::~CDTMCore() { Terminate(); }

void CDTMCore::Terminate() {
  std::unique_lock lock(mutex_);
  const auto core = std::exchange(core_, nullptr);
  lock.unlock();
  try {
    if (core) core->Terminate();
  } catch (...) {
    LogCaught(HERE, core->GetTag().GetValue());
  }
}

std::shared_ptr<CDTMCoreImpl> CDTMCore::GetCore() const {
  const std::lock_guard lock(mutex_);
  return core_;
}

void CDTMCore::Trace(const Place& place) const {
  if (!GetLogger().IsLogged(LogKind::kDefault, kLogLibraryTrace)) return;
  const auto core = GetCore();
  GetLogger().Log(kLogLibraryTrace, core ? core->GetTag().GetValue() : u"_tag_not_available", place, {});
}

std::optional<CBaseException> CDTMCore::Run(const Place& place, Condition condition,
                                            const std::function<void(CDTMCoreImpl&)>& work) {
  const ComPtr<IDtm> self(this);
  const auto core = GetCore();
  // Controls that close late come here in normal use, so it is no error for the log.
  if (!core) return CBaseException(place, kErrorNotInitialized);
  try {
    if (condition) core->GetStatus().VerifyCondition(*condition);
    work(*core);
    return std::nullopt;
  } catch (...) {
    LogCaught(place, core->GetTag().GetValue());
    return Caught(place);
  }
}

}  // namespace dtm
