/*
 * Holds the values that describe the DTM to others, each read and written under one mutex. A
 * setter for a value that is stored with the data set also marks the status as modified, which
 * lasts until ResetModified. Controls are told while the lock is still held, and only when a value
 * really differs from the one before. A new device type is marked but not told.
 */
#include "dtm/DTMStatus.h"

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"

namespace dtm {

DataSetState CDTMStatus::GetDataSetState() const {
  const std::lock_guard lock(mutex_);
  return data_set_state_;
}

void CDTMStatus::SetDataSetState(DataSetState state) {
  const std::lock_guard lock(mutex_);
  // Stores and compares in one step under the lock, so setting the same state again neither marks
  // the data set nor reaches the controls.
  if (std::exchange(data_set_state_, state) == state) return;
  is_modified_ = true;
  TellControls(u"dataSetState", DataSetStateToString(state));
}

bool CDTMStatus::IsModifiedInDevice() const {
  const std::lock_guard lock(mutex_);
  return is_modified_in_device_;
}

void CDTMStatus::SetIsModifiedInDevice(bool modified) {
  const std::lock_guard lock(mutex_);
  if (std::exchange(is_modified_in_device_, modified) == modified) return;
  is_modified_ = true;
  TellControls(u"modifiedInDevice", CConversions::ToString(modified));
}

std::u16string CDTMStatus::GetDeviceType() const {
  const std::lock_guard lock(mutex_);
  // An empty text stands for a device type that was not set yet.
  if (device_type_.empty()) throw CBaseException(HERE, kErrorNotInitialized);
  return device_type_;
}

void CDTMStatus::SetDeviceType(std::u16string_view document) {
  const CDeviceType device_type(document);
  // Runs before the lock is taken: a refused type throws here and leaves the old type and the
  // modified mark as they were, and the callback may read this status without a deadlock.
  take_device_type_(device_type);
  const std::lock_guard lock(mutex_);
  device_type_ = device_type.WriteToXML();
  is_modified_ = true;
}

bool CDTMStatus::IsModified() const {
  const std::lock_guard lock(mutex_);
  return is_modified_;
}

void CDTMStatus::ResetModified() {
  const std::lock_guard lock(mutex_);
  is_modified_ = false;
}

bool CDTMStatus::IsPrivateDialogEnabled() const {
  const std::lock_guard lock(mutex_);
  return is_private_dialog_enabled_;
}

bool CDTMStatus::SetPrivateDialogEnabled(bool enabled) {
  const std::lock_guard lock(mutex_);
  // Leaves is_modified_ alone, since this permission is not stored with the data set.
  if (std::exchange(is_private_dialog_enabled_, enabled) == enabled) return false;
  TellControls(u"isPrivateDialogEnabled", CConversions::ToString(enabled));
  return true;
}

void CDTMStatus::TellControls(std::u16string_view property, std::u16string_view value) {
  ui_manager_.NotifyAllControls(
      NotificationCode::kDtmInfo,
      std::u16string(u"<DTMInfo ").append(property).append(u"='").append(value).append(u"' />"));
}

}  // namespace dtm
