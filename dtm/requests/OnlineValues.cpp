#include "dtm/requests/OnlineValues.h"

#include "DtmSpecific/MenuTable.h"
#include "dtm/DTMCoreImpl.h"
#include "foundation/LanguageSupport.h"
#include "foundation/threads/InvokeAsync.h"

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

// Another device, or none: the next request begins with a new connection. Nobody waits for the user, who may be away.
void GiveUp(CDTMCoreImpl& core, const CHARTIdentificationService& identification) {
  core.GetHartAccess().Close();
  const auto reason = identification.GetErrorText();
  if (core.IsClosing() || !core.GetConnectedDevice().SetFailed(reason)) return;
  if (!identification.HasFoundOther()) return core.GetFrame().SignalError(reason);
  InvokeAsync([dtm = core.shared_from_this(), reason] {
    dtm->GetUserDialog().ShowDialog(MessageType::kStop, Translate(u"DTMCOREIMPL_DEVICE_IDENTITY_DLG_TITLE"), reason);
  });
}

// The online control shows the check, unless it only repeats one that failed.
bool CheckIdentity(CDTMCoreImpl& core) {
  auto& device = core.GetConnectedDevice();
  if (device.IsExpected()) return true;
  if (device.IsLeftAlone()) return false;
  auto& identification = *core.GetDeviceModel().GetIdentificationService();
  const bool is_repeated = device.HasFailed();
  const auto tell = [&](NotificationCode code, std::u16string_view text) {
    core.GetUIManager().NotifyControl(kOnlineControl, code, text);
  };
  if (!is_repeated) tell(NotificationCode::kIdentityCheckStarted, {});
  if (identification.IsExpectedDeviceTypeConnected()) {
    device.SetExpected();
    tell(NotificationCode::kIdentityCheckEnded, u"1");
    return true;
  }
  if (!is_repeated) tell(NotificationCode::kIdentityCheckEnded, u"2");
  GiveUp(core, identification);
  return false;
}

}  // namespace

bool PrepareOnlineValues(CDTMCoreImpl& core) {
  if (!IsCommunicationSet(core.GetStatus().GetState()) || !CheckIdentity(core)) return false;
  auto& model = core.GetDeviceModel();
  if (model.GetConsistencyService().IsConsistent()) return true;
  using enum CTransferResult::End;
  const LongerAge age(model.GetUIService());
  const auto end = model.GetConsistencyService().CreateConsistentOnlineDataSet();
  if (end == kFailed && IsDeviceStillThere(core)) core.GetConnectedDevice().SetFailed({});
  return end == kSuccess;
}

bool IsDeviceStillThere(CDTMCoreImpl& core) {
  auto& identification = *core.GetDeviceModel().GetIdentificationService();
  const bool is_there = identification.IsExpectedDeviceTypeConnected();
  if (!is_there) GiveUp(core, identification);
  return is_there;
}

}  // namespace dtm
