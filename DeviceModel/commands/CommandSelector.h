#pragma once

#include "DeviceModel/commands/CommandStore.h"

namespace dtm {

// Knows the command that reads, and the one that writes, each parameter. It never changes, so all models of a device
// share one.
class CCommandSelector {
 public:
  // The groups are those in which the paths of the commands lead.
  CCommandSelector(const CCommandStore& store, std::span<const GroupDefinition> groups);

  bool HasReadCommand(ParameterId parameter) const { return reads_.contains(parameter); }
  bool HasWriteCommand(ParameterId parameter) const { return writes_.contains(parameter); }
  // Raise error 512 when there is none, and log it.
  const CCommandIdentifier& GetCommandIdentifierForParameterRead(ParameterId parameter) const;
  const CCommandIdentifier& GetCommandIdentifierForParameterWrite(ParameterId parameter) const;

 private:
  std::unordered_map<ParameterId, CCommandIdentifier> reads_;
  std::unordered_map<ParameterId, CCommandIdentifier> writes_;
};

}  // namespace dtm
