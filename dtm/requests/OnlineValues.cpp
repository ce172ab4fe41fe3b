#include "dtm/requests/OnlineValues.h"

#include <optional>

#include "dtm/DTMCoreImpl.h"

namespace dtm {

namespace {

// The first reading takes long. Until its end, values that were read before do not count as too old.
class LongerAge {
 public:
  explicit LongerAge(CUIServiceBase& user_interface) : user_interface_(user_interface) {
    user_interface.SetMaxValueAge(std::chrono::minutes(4));
  }
  LongerAge(const LongerAge&) = delete;
  LongerAge& operator=(const LongerAge&) = delete;
  ~LongerAge() { user_interface_.SetMaxValueAge(kOldestReading); }

 private:
  CUIServiceBase& user_interface_;
};

CTransferResult::End Read(CDTMCoreImpl& core) {
  auto& model = core.GetDeviceModel();
  std::optional<LongerAge> age;
  if (!model.GetConsistencyService().HasFailed()) age.emplace(model.GetUIService());
  const auto connection = core.GetHartAccess().GetConnectionNumber();
  const auto end = model.GetConsistencyService().CreateConsistentOnlineDataSet();
  if (end != CTransferResult::End::kFailed || !core.GetConnectedDevice().ReachAgain()) return end;
  const bool has_new_connection = core.GetHartAccess().GetConnectionNumber() != connection;
  return has_new_connection ? model.GetConsistencyService().CreateConsistentOnlineDataSet() : end;
}

}  // namespace

bool ReachDevice(CDTMCoreImpl& core) {
  const bool is_reached = core.GetConnectedDevice().Reach();
  auto& methods = core.GetDeviceModel().GetMethods();
  if (is_reached) methods.FollowSensors();
  methods.UpdateWarnings();  // also when a device of another kind answers, which counts as not reached
  return is_reached;
}

bool PrepareOnlineValues(CDTMCoreImpl& core) {
  if (!ReachDevice(core)) return false;
  if (core.GetDeviceModel().GetConsistencyService().IsConsistent()) return true;
  using enum CTransferResult::End;
  auto end = Read(core);
  while (end == kCanceled) end = Read(core);  // by a control that closed and did not know of this request
  return end == kSuccess;
}

bool RefreshOnlineValues(CDTMCoreImpl& core) {
  if (!ReachDevice(core) || core.GetDeviceModel().GetConsistencyService().IsConsistent()) return false;
  Read(core);
  return true;
}

}  // namespace dtm
