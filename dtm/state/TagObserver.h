#pragma once

#include <functional>
#include <memory>

#include "DeviceModel/parameters/Parameters.h"
#include "dtm/state/EventQueue.h"
#include "dtm/state/IFrame.h"
#include "foundation/data/StringObject.h"

namespace dtm {

// Whether anybody has given a device this tag. Blanks and question marks are what a new device tells.
bool IsGivenTag(std::u16string_view tag);

// Lets the DTM's tag follow the tag that the device tells, or that an upload brings. The frame then learns that
// parameters changed, and the data set is published. A device without a tag leaves the DTM its own.
class CTagObserver : public IParameterObserver {
 public:
  // `publish` is called under the lock of the images: it may only queue.
  CTagObserver(const IDTMStatus& status, std::shared_ptr<CStringObject> tag, std::shared_ptr<IFrame> frame,
               CEventQueue& frame_events, std::function<void()> publish)
      : status_(status),
        tag_(std::move(tag)),
        frame_(std::move(frame)),
        frame_events_(frame_events),
        publish_(std::move(publish)) {}

  // The parameters must live as long as this object is used.
  void Observe(const CParameters& parameters);

  void OnParameterChanging(ParameterId, std::int32_t) override {}  // an edit counts when it is applied or written
  void OnParameterChanged(ParameterId parameter, std::int32_t image_key) override;

 private:
  const IDTMStatus& status_;
  const std::shared_ptr<CStringObject> tag_;
  const std::shared_ptr<IFrame> frame_;
  CEventQueue& frame_events_;
  const std::function<void()> publish_;
  const CParameters* parameters_ = nullptr;
};

}  // namespace dtm
