#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <unordered_map>

#include "DeviceModel/CommandDefinition.h"
#include "DeviceModel/CommonServices.h"

// Names a command with one of its transactions, and what its request must ask for. By itself it names none.
struct CCommandIdentifier {
  std::int32_t command = -1;
  std::int32_t transaction = -1;
  ParameterId request_parameter = kNoParameter;  // is set to the value before the command runs
  std::uint32_t request_value = 0;

  bool operator==(const CCommandIdentifier&) const = default;
};

// What a transaction sends and what comes back, in the order of the wire.
struct CommandTransaction {
  std::span<const ItemDefinition> request;
  std::span<const ItemDefinition> response;
};

// Finds commands in a device's table. It never changes, so all models of a device share one.
class CCommandStore {
 public:
  // The groups are those in which the paths of the table lead.
  CCommandStore(const CommandTable& table, std::span<const GroupDefinition> groups);

  bool HasCommand(std::uint16_t command) const { return commands_.contains(command); }
  // Null for a transaction that the command does not have.
  const CommandTransaction* FindTransaction(std::int32_t command, std::int32_t transaction) const;
  const CHARTResponseCode* FindResponseCode(std::uint16_t command, std::uint8_t code) const;

  bool HasReadCommand(ParameterId parameter) const { return reads_.contains(parameter); }
  bool HasWriteCommand(ParameterId parameter) const { return writes_.contains(parameter); }
  // The way to read or write a parameter. Raises error 512 when there is none, and logs it.
  const CCommandIdentifier& GetReadCommand(ParameterId parameter) const;
  const CCommandIdentifier& GetWriteCommand(ParameterId parameter) const;

  // A command's name is its number; its id is beyond those of parameters and methods.
  void RegisterNames(CLookupService& names) const;
  static std::uint32_t GetNameId(std::uint16_t command) { return command < 29999 ? command + 30000u : command; }

 private:
  using Selection = std::unordered_map<ParameterId, CCommandIdentifier>;

  std::unordered_map<std::uint64_t, CommandTransaction> transactions_;  // by command and transaction
  std::unordered_map<std::uint16_t, std::span<const CHARTResponseCode>> commands_;
  Selection reads_;
  Selection writes_;
};
