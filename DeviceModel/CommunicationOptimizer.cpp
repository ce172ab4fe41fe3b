/*
 * Avoids reading twice what one answer delivers together. NeedsRead marks all parameters of that
 * answer as pending, and refuses further reads for them until they are removed.
 */
#include "DeviceModel/CommunicationOptimizer.h"

// Empty for a parameter that no command reads.
std::vector<ParameterId> CCommunicationOptimizer::GetDeliveredWith(ParameterId parameter) const try {
  if (!assembler_.GetStore().HasReadCommand(parameter)) return {};
  const auto& identifier = assembler_.GetStore().GetReadCommand(parameter);
  // Must come before the answer is resolved, since its paths may depend on the request value.
  assembler_.ApplyRequestValue(identifier);
  return assembler_.GetResponseParameters(identifier);
} catch (...) {
  // A failure gives no partial list, so nothing is marked or erased for it.
  return {};
}

bool CCommunicationOptimizer::NeedsRead(ParameterId parameter) {
  const std::lock_guard lock(mutex_);
  if (pending_.contains(parameter)) return false;
  const auto delivered = GetDeliveredWith(parameter);
  pending_.insert(delivered.begin(), delivered.end());
  return !delivered.empty();
}

void CCommunicationOptimizer::AddParameter(ParameterId parameter) {
  const std::lock_guard lock(mutex_);
  pending_.insert(parameter);
}

void CCommunicationOptimizer::RemoveParameter(ParameterId parameter) {
  const std::lock_guard lock(mutex_);
  pending_.erase(parameter);
}

void CCommunicationOptimizer::InvalidateCommandParameters(ParameterId parameter) {
  const std::lock_guard lock(mutex_);
  // Frees the whole answer, so that NeedsRead can ask for it again.
  for (const auto delivered : GetDeliveredWith(parameter)) pending_.erase(delivered);
}

void CCommunicationOptimizer::Clear() {
  const std::lock_guard lock(mutex_);
  pending_.clear();
}
