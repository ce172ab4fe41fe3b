#include "dtm/requests/OnlineValues.h"

#include "dtm/DTMCoreImpl.h"

namespace dtm {

namespace {

// Reading takes its time, in which values that were read before do not count as too old.
class LongerAge {
 public:
  explicit LongerAge(CUIServiceBase& user_interface) : user_interface_(user_interface) {
    user_interface.SetMaxValueAge(std::chrono::minutes(4));
  }
  LongerAge(const LongerAge&) = delete;
  LongerAge& operator=(const LongerAge&) = delete;
  ~LongerAge() { user_interface_.SetMaxValueAge(std::chrono::seconds(10)); }

 private:
  CUIServiceBase& user_interface_;
};

}  // namespace

bool PrepareOnlineValues(CDTMCoreImpl& core) {
  auto& device = core.GetConnectedDevice();
  if (!device.Reach()) return false;
  auto& model = core.GetDeviceModel();
  if (model.GetConsistencyService().IsConsistent()) return true;
  using enum CTransferResult::End;
  const LongerAge age(model.GetUIService());
  const auto end = model.GetConsistencyService().CreateConsistentOnlineDataSet();
  if (end == kFailed && device.IsStillThere()) device.LeaveAlone();
  return end == kSuccess;
}

}  // namespace dtm
