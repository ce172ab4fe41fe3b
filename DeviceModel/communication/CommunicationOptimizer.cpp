/*
 * Registers readings under way, each as the list of parameters that its answer brings, so that a
 * second one for the same parameter can be left out. The readings are held weakly: one ends when
 * its caller lets go of it, and later calls drop the ended ones.
 */
#include "DeviceModel/communication/CommunicationOptimizer.h"

#include <algorithm>

namespace dtm {

namespace {

bool Brings(const CCommunicationOptimizer::Reading& reading, ParameterId parameter) {
  return std::ranges::find(reading, parameter) != reading.end();
}

}  // namespace

// Empty for a parameter that no command reads, and when the image lacks something that the command delivers.
std::vector<ParameterId> CCommunicationOptimizer::GetDeliveredWith(ParameterId parameter) const try {
  if (!selector_.HasReadCommand(parameter)) return {};
  return assembler_.GetResponseParameters(selector_.GetCommandIdentifierForParameterRead(parameter),
                                          *parameters_.GetVirtualMemory(kOnlineImage));
} catch (...) {
  return {};
}

std::shared_ptr<const CCommunicationOptimizer::Reading> CCommunicationOptimizer::NeedsRead(ParameterId parameter) {
  const auto reading = std::make_shared<const Reading>(GetDeliveredWith(parameter));
  if (reading->empty()) return nullptr;
  // The search and the entry happen under one lock; otherwise two threads could both find nothing
  // and ask twice.
  const std::lock_guard lock(mutex_);
  std::erase_if(readings_, [](const auto& other) { return other.expired(); });
  const bool is_asked = std::ranges::any_of(readings_, [&](const auto& weak) {
    const auto other = weak.lock();
    return other && Brings(*other, parameter);
  });
  if (is_asked) return nullptr;
  readings_.push_back(reading);
  return reading;
}

void CCommunicationOptimizer::InvalidateCommandParameters(ParameterId parameter) {
  const std::lock_guard lock(mutex_);
  std::erase_if(readings_, [&](const auto& weak) {
    const auto reading = weak.lock();
    // A reading that still goes on is dropped as well, so the next NeedsRead can register a new
    // one beside it.
    return !reading || Brings(*reading, parameter);
  });
}

}  // namespace dtm
