/*
 * Keeps the ids of the observed parameters in the order of their addition and describes them as
 * XML from the online image. Controls are notified only when the list really changes, not when an
 * id is added twice or an absent one is removed.
 */
#include "DeviceModel/views/ObserveService.h"

#include <algorithm>

#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

void CObserveService::AddObservedParameter(ParameterId id) {
  const std::lock_guard lock(mutex_);
  if (std::ranges::find(observed_, id) != observed_.end()) return;
  observed_.push_back(id);
  Announce();
}

void CObserveService::RemoveObservedParameter(ParameterId id) {
  const std::lock_guard lock(mutex_);
  if (std::erase(observed_, id) != 0) Announce();
}

// Both callers hold mutex_ during the notification.
void CObserveService::Announce() const {
  if (ui_manager_) ui_manager_->NotifyAllControls(NotificationCode::kObservedChanged, {});
}

std::u16string CObserveService::GetObserveUIParams() const try {
  XmlDocument document;
  auto root = document.AddElement(u"ObserveUIParams");
  const auto image = parameters_.GetVirtualMemory(kOnlineImage);
  const std::lock_guard lock(mutex_);
  for (const auto id : observed_) {
    // The cast gives null for anything but a primitive parameter, such as a collection. Its id
    // stays observed but isn't described.
    const auto* parameter = dynamic_cast<const CPrimitiveParameter*>(image->GetParameter(id));
    if (!parameter) continue;
    auto element = root.AddElement(u"Parameter");
    element.SetAttribute(u"parameterID", CConversions::ToString(id));
    element.SetAttribute(u"name", parameter->GetName());
    element.SetAttribute(u"label", Translate(parameter->GetLabel()));
    element.SetAttribute(u"unit", parameter->GetUnitText());
  }
  return document.Xml();
} catch (...) {
  // A failure gives an empty string, never a partial document.
  LogCaught(HERE);
  return {};
}

}  // namespace dtm
