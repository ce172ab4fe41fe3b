/*
 * Brings the user's edits of the offline image into the data set and lets the frame know. Commit
 * and Apply both go through Publish, which takes the data set lock, turns back while an upload
 * runs, lets the caller's function change the image, and only then marks the data set as modified
 * and publishes it. Apply first enters its value through the UI service, while Discard drops the
 * edits without a lock because the data set stays as it is.
 */
#include "dtm/entries/OfflineEdits.h"

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DtmSpecific/MenuTable.h"
#include "dtm/DTMCoreImpl.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

// `change` returns whether it changed the data set.
template <typename Change>
void COfflineEdits::Publish(Change change) {
  // Held until the function returns, so the change, the new state and the publishing happen under
  // one lock.
  const CDataSetLock lock(core_.GetPersistenceManager());
  if (!lock) {
    core_.GetFrame().SignalError(CBaseException(HERE, kErrorCannotLockDataSet).GetErrorText());
    return;
  }
  if (core_.GetDeviceModel().GetUploadService().IsBusy()) {  // an upload would replace what is applied now
    core_.GetFrame().SignalError(Translate(u"OFFLINEUI_CANNOT_APPLY_DATA"));
    return;
  }
  std::u16string tag;
  bool is_new_tag = false;
  {
    const auto image = core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage);
    const auto& value = image->GetPrimitiveParameter(kTag);
    // Has to be read before the change. A tag counts as new only if it was edited before and no
    // longer is afterwards, so applying another parameter alone leaves a waiting tag edit
    // unannounced.
    const bool was_edited = value.IsEdited();
    if (!change(*image)) return;
    is_new_tag = was_edited && !value.IsEdited();
    tag = value.GetEngineeringValue();
  }
  if (is_new_tag) {
    if (IsGivenTag(tag)) core_.GetTag().Update(tag);
    core_.GetFrame().SignalParameterChanged();
  }
  core_.GetStatus().SetDataSetState(DataSetState::kValidModified);
  core_.GetPersistenceManager().Publish();
}

void COfflineEdits::Commit() {
  if (!core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage)->HasEditChanges()) return;
  Publish([](CVirtualMemory& image) { return image.CommitEdit(); });
}

void COfflineEdits::Apply(ParameterId parameter, std::u16string_view text) {
  const auto refusal = core_.GetDeviceModel().GetUIService().SetEngineeringValue(kOfflineImage, parameter, text);
  RefreshMenu();
  if (!refusal.empty()) return;
  Publish([parameter](CVirtualMemory& image) {
    // Asked before CommitValue, since afterwards the value no longer tells whether it was edited.
    // When it was not, Publish returns without marking the data set.
    const bool is_new = image.GetPrimitiveParameter(parameter).IsEdited();
    image.CommitValue(parameter);
    return is_new;
  });
}

void COfflineEdits::Discard() { core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage)->CancelEdit(); }

void COfflineEdits::AskWhatToKeep() {
  if (!core_.GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage)->HasEditChanges()) return;
  const auto answer = core_.GetUserDialog().ShowDialog(MessageType::kQuestion, Translate(u"OFFLINEUI_MSGBOX_TITLE"),
                                                       Translate(u"OFFLINEUI_ASK_USER_CLOSE_UI_V11"),
                                                       MessageButtons::kYesNo, MessageButton::kYes);
  if (answer == MessageAnswer::kYes) Commit();
  if (answer == MessageAnswer::kNo) Discard();
}

void COfflineEdits::RefreshMenu() {
  const auto menu = core_.GetDeviceModel().GetUIService().GetNavigationLayoutDescription(
      core_.GetUserInfo().GetRoles(), kOfflineControl, kOfflineImage);
  if (!menu.empty()) core_.GetUIManager().NotifyControl(kOfflineControl, NotificationCode::kMenuChanged, menu);
}

}  // namespace dtm
