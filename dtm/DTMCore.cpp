/*
 * Ties the core's life to that of the COM object: the constructor creates it, and Terminate, which
 * the destructor calls too, detaches it, so that GetCore returns null from then on.
 */
#include "dtm/DTMCore.h"

#include <utility>

#include "dtm/DTMCoreImpl.h"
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
    // Runs without the mutex, so an entry that calls GetCore meanwhile gets null at once instead
    // of waiting.
    if (core) core->Terminate();
  } catch (...) {
    LogCaught(HERE, core->GetTag().GetValue());
  }
}

std::shared_ptr<CDTMCoreImpl> CDTMCore::GetCore() const {
  const std::lock_guard lock(mutex_);
  return core_;
}

std::shared_ptr<CDataSetImage> CDTMCore::GetLastDataSet() const {
  const std::lock_guard lock(mutex_);
  return last_data_set_;
}

}  // namespace dtm
