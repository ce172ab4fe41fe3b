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
  const std::lock_guard lock(mutex_);
  if (pending_.contains(parameter)) return false;
  pending_.insert(delivered.begin(), delivered.end());
  return !delivered.empty();
}

void CCommunicationOptimizer::AddParameter(ParameterId parameter) {
  const std::lock_guard lock(mutex_);
  pending_.insert(parameter);
}

void CCommunicationOptimizer::RemoveParameters(std::span<const ParameterId> parameters) {
  const std::lock_guard lock(mutex_);
  for (const auto parameter : parameters) pending_.erase(parameter);
}

void CCommunicationOptimizer::InvalidateCommandParameters(ParameterId parameter) {
  RemoveParameters(GetDeliveredWith(parameter));
}

void CCommunicationOptimizer::Clear() {
  const std::lock_guard lock(mutex_);
  pending_.clear();
}

}  // namespace dtm
