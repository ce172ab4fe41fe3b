#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "dtm/documents/DeviceType.h"
#include "dtm/state/DTMStateMachine.h"
#include "dtm/state/PersistenceManager.h"
#include "dtm/state/UIManager.h"
#include "foundation/data/StringObject.h"

namespace dtm {

// The DTM's state, as others may know it: where the DTM stands in its life, what its data set is worth, and what the
// frame allows. The open controls hear of every change. Safe to use from any thread.
class CDTMStatus : public IDTMStatus, public IInternalPersistenceAdapter {
 public:
  // Raises an error for a device type that the DTM does not support. The first supported one starts the device model.
  using TakeDeviceType = std::function<void(const CDeviceType& device_type)>;

  CDTMStatus(std::shared_ptr<const CStringObject> tag, std::vector<IStateObserver*> observers, CUIManager& ui_manager,
             TakeDeviceType take_device_type)
      : tag_(std::move(tag)),
        ui_manager_(ui_manager),
        take_device_type_(std::move(take_device_type)),
        state_(std::move(observers)) {}

  DtmState GetState() const override { return state_.GetState(); }
  void SetState(DtmState state, std::u16string_view details = {}) override { state_.SetState(state, details); }
  void VerifyCondition(DtmCondition condition) const override { state_.VerifyCondition(condition); }
  std::u16string GetLogTag() const override { return tag_->GetValue(); }

  // These values are stored with the data set.
  DataSetState GetDataSetState() const override;
  void SetDataSetState(DataSetState state) override;
  bool IsModifiedInDevice() const override;
  void SetIsModifiedInDevice(bool modified) override;

  // Raises kErrorNotInitialized before the DTM has a device type.
  std::u16string GetDeviceType() const override;
  void SetDeviceType(std::u16string_view document) override;

  bool IsModified() const override;
  void ResetModified() override;

  bool IsPrivateDialogEnabled() const;
  // Sets whether the DTM may open dialogs of its own, and returns whether that has changed.
  bool SetPrivateDialogEnabled(bool enabled);

  // Set while something runs that may not be interrupted, such as a function without a control. The frame then gets
  // back neither its channel nor the DTM.
  bool IsBusy() const { return is_busy_; }
  void SetBusy(bool is_busy) { is_busy_ = is_busy; }

 private:
  // To be called under the lock, so that the controls hear of changes in their order.
  void TellControls(std::u16string_view property, std::u16string_view value);

  const std::shared_ptr<const CStringObject> tag_;
  CUIManager& ui_manager_;
  const TakeDeviceType take_device_type_;
  CDTMStateMachine state_;
  std::atomic<bool> is_busy_ = false;

  mutable std::mutex mutex_;  // guards all below
  DataSetState data_set_state_ = DataSetState::kDefault;
  bool is_modified_in_device_ = false;
  std::u16string device_type_;
  bool is_modified_ = true;  // one of the values above, since they were last stored
  bool is_private_dialog_enabled_ = false;
};

}  // namespace dtm
