#include "dtm/requests/OnlineValues.h"

#include "DtmSpecific/MenuTable.h"
#include "dtm/DTMCoreImpl.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

namespace {

// While it is read, older values have to do as well.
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

// Another device, or none: the next request begins with a new connection.
void GiveUp(CDTMCoreImpl& core, const CHARTIdentificationService& identification) {
  const auto reason = identification.GetErrorText();
  const bool is_news = core.GetConnectedDevice().SetFailed(reason);
  core.GetHartAccess().Close();
  if (!is_news) return;
  if (identification.HasFoundOther()) {
    core.GetUserDialog().ShowDialog(MessageType::kStop, Translate(u"DTMCOREIMPL_DEVICE_IDENTITY_DLG_TITLE"), reason);
  } else {
    core.GetFrame().SignalError(reason);
  }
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
