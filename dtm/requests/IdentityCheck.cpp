/*
 * Compares the connected device with the expected type and records the result in the core, where
 * other requests find it. The online control is told of the start and the end, the end with 1 for
 * the expected device and 2 for another.
 */
#include "dtm/requests/IdentityCheck.h"

#include "DtmSpecific/MenuTable.h"
#include "dtm/DTMCoreImpl.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

bool CheckIdentity(CDTMCoreImpl& core, Confirmation confirmation) {
  auto& controls = core.GetUIManager();
  controls.NotifyControl(kOnlineControl, NotificationCode::kIdentityCheckStarted, {});
  auto& identification = *core.GetDeviceModel().GetIdentificationService();
  const bool is_expected = identification.IsExpectedDeviceTypeConnected();
  core.GetConnectedDevice() = is_expected ? ConnectedDevice::kExpected : ConnectedDevice::kOther;
  controls.NotifyControl(kOnlineControl, NotificationCode::kIdentityCheckEnded, is_expected ? u"1" : u"2");

  const auto title = Translate(u"DTMCOREIMPL_DEVICE_IDENTITY_DLG_TITLE");
  // Another device is reported under either confirmation; kHide only leaves out the good news.
  if (!is_expected) {
    // Comes before the dialog, so the connection is not kept while the user reads.
    core.GetHartAccess().Close();
    core.GetUserDialog().ShowDialog(MessageType::kStop, title, identification.GetErrorText());
  } else if (confirmation == Confirmation::kShow) {
    core.GetUserDialog().ShowDialog(MessageType::kInformation, title,
                                    Translate(u"DTMCOREIMPL_DEVICE_IDENTITY_DLG_OK_MSG"));
  }
  return is_expected;
}

}  // namespace dtm
