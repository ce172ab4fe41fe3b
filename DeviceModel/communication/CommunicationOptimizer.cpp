#include "DeviceModel/communication/CommunicationOptimizer.h"

namespace dtm {

// Empty for a parameter that no command reads, and when the image lacks something that the command delivers.
std::vector<ParameterId> CCommunicationOptimizer::GetDeliveredWith(ParameterId parameter) const try {
  if (!selector_.HasReadCommand(parameter)) return {};
  return assembler_.GetResponseParameters(selector_.GetCommandIdentifierForParameterRead(parameter));
} catch (...) {
  return {};
}

bool CCommunicationOptimizer::NeedsRead(ParameterId parameter) {
  const auto delivered = GetDeliveredWith(parameter);
  const auto* image = GetImage();
  const std::lock_guard lock(mutex_);
  if (pending_.contains({image, parameter})) return false;
  for (const auto id : delivered) pending_.emplace(image, id);
  return !delivered.empty();
}

void CCommunicationOptimizer::AddParameter(ParameterId parameter) {
  const auto* image = GetImage();
  const std::lock_guard lock(mutex_);
  pending_.emplace(image, parameter);
}

void CCommunicationOptimizer::RemoveParameters(std::span<const ParameterId> parameters) {
  const auto* image = GetImage();
  const std::lock_guard lock(mutex_);
  for (const auto id : parameters) pending_.erase({image, id});
}

void CCommunicationOptimizer::InvalidateCommandParameters(ParameterId parameter) {
  RemoveParameters(GetDeliveredWith(parameter));
}

void CCommunicationOptimizer::Clear() {
  const std::lock_guard lock(mutex_);
  pending_.clear();
}

}  // namespace dtm
