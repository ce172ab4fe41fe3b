/*
 * Copies a tag that changes in the online or offline image into the DTM's own, then queues the
 * frame's event and publishes. Observe must come first, as it sets the parameters that
 * OnParameterChanged reads.
 */
#include "dtm/state/TagObserver.h"

#include "DeviceModel/parameters/ParameterFactory.h"

namespace dtm {

// An empty tag counts as not given, too.
bool IsGivenTag(std::u16string_view tag) { return tag.find_first_not_of(u"? ") != tag.npos; }

void CTagObserver::Observe(const CParameters& parameters) {
  parameters_ = &parameters;
  for (const auto key : {kOnlineImage, kOfflineImage}) {
    parameters.GetVirtualMemory(key)->GetPrimitiveParameter(kTag).AddObserver(*this);
  }
}

void CTagObserver::OnParameterChanged(ParameterId parameter, std::int32_t image_key) {
  if (status_.GetState() == DtmState::kUp) return;  // a stored data set is being loaded, which holds the DTM's own tag
  const auto tag = parameters_->GetVirtualMemory(image_key)->GetPrimitiveParameter(parameter).GetEngineeringValue();
  if (!IsGivenTag(tag) || tag == tag_->GetValue()) return;
  tag_->Update(tag);
  frame_events_.Push([frame = frame_] { frame->SignalParameterChanged(); });
  publish_();
}

}  // namespace dtm
