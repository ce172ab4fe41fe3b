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
  const std::lock_guard lock(parameters_.GetLock());
  if (pending_.contains(parameter)) return false;
  const auto delivered = GetDeliveredWith(parameter);
  pending_.insert(delivered.begin(), delivered.end());
  return !delivered.empty();
}

void CCommunicationOptimizer::AddParameter(ParameterId parameter) {
  const std::lock_guard lock(parameters_.GetLock());
  pending_.insert(parameter);
}

void CCommunicationOptimizer::RemoveParameter(ParameterId parameter) {
  const std::lock_guard lock(parameters_.GetLock());
  pending_.erase(parameter);
}

void CCommunicationOptimizer::InvalidateCommandParameters(ParameterId parameter) {
  const std::lock_guard lock(parameters_.GetLock());
  for (const auto delivered : GetDeliveredWith(parameter)) pending_.erase(delivered);
}

void CCommunicationOptimizer::Clear() {
  const std::lock_guard lock(parameters_.GetLock());
  pending_.clear();
}

}  // namespace dtm
