#pragma once

#include "DeviceModel/commands/CommandStore.h"

namespace dtm {

// Knows which command reads each parameter, and which command writes it. A selector never changes, so all models of a
// device share the same one.
class CCommandSelector {
 public:
  // `groups` are the groups through which the paths of the commands lead.
  CCommandSelector(const CCommandStore& store, std::span<const GroupDefinition> groups);

  bool HasReadCommand(ParameterId parameter) const { return reads_.contains(parameter); }
  bool HasWriteCommand(ParameterId parameter) const { return writes_.contains(parameter); }
  // Log and raise kErrorWithText when there is no such command.
  const CCommandIdentifier& GetCommandIdentifierForParameterRead(ParameterId parameter) const;
  const CCommandIdentifier& GetCommandIdentifierForParameterWrite(ParameterId parameter) const;

 private:
  std::unordered_map<ParameterId, CCommandIdentifier> reads_;
  std::unordered_map<ParameterId, CCommandIdentifier> writes_;
};

}  // namespace dtm
