#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "DeviceModel/HARTDeviceModel.h"
#include "foundation/data/StringObject.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

// The device model's place in the DTM and in its data set. The place is there before the model, which starts on the
// frame's thread.
class CDeviceModelSlot : public IPersistence {
 public:
  void Start(std::unique_ptr<CHARTDeviceModel> model) { model_ = std::move(model); }
  bool HasStarted() const { return model_ != nullptr; }
  // Raises kErrorNotInitialized before the start.
  CHARTDeviceModel& Get() const {
    if (!model_) throw CBaseException(HERE, kErrorNotInitialized);
    return *model_;
  }

  void SetValue(std::u16string_view value) override {
    if (model_) model_->GetPersistence().SetValue(value);
  }
  std::u16string GetValue() const override { return model_ ? model_->GetPersistence().GetValue() : u""; }
  bool IsModified() const override { return model_ && model_->GetPersistence().IsModified(); }
  void ResetModified() override {
    if (model_) model_->GetPersistence().ResetModified();
  }

 private:
  std::unique_ptr<CHARTDeviceModel> model_;
};

// Ends the model together with itself. The model's place stands before all that the model uses; a member of this class
// stands after it, and so ends the model in time.
class CDeviceModelEnd {
 public:
  explicit CDeviceModelEnd(CDeviceModelSlot& slot) : slot_(slot) {}
  CDeviceModelEnd(const CDeviceModelEnd&) = delete;
  CDeviceModelEnd& operator=(const CDeviceModelEnd&) = delete;
  ~CDeviceModelEnd() { slot_.Start(nullptr); }

 private:
  CDeviceModelSlot& slot_;
};

}  // namespace dtm
