#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "DeviceModel/CommonServices.h"
#include "DeviceModel/commands/CommandDefinition.h"

namespace dtm {

// A value on its way to the device or from it, in the bytes of the image.
struct RequestValue {
  ParameterId parameter;
  std::vector<std::uint8_t> value;

  bool operator==(const RequestValue&) const = default;
};

// Names a command with one of its transactions, and the values that the request carries in place of the image's values.
// A default identifier names no command.
struct CCommandIdentifier {
  std::int32_t command = -1;
  std::int32_t transaction = -1;
  std::vector<RequestValue> values = {};

  // Null for a parameter that has no value here.
  const std::vector<std::uint8_t>* FindValue(ParameterId parameter) const {
    const auto found = std::ranges::find(values, parameter, &RequestValue::parameter);
    return found == values.end() ? nullptr : &found->value;
  }
  bool operator==(const CCommandIdentifier&) const = default;
};

// Finds commands in a device's table. A store never changes, so all models of a device share the same one.
class CCommandStore {
 public:
  // The table must outlive the store.
  explicit CCommandStore(const CommandTable& table);

  const CommandTable& GetTable() const { return table_; }
  bool HasCommand(std::int32_t command) const { return response_codes_.contains(command); }
  // Null for a transaction that the command does not have.
  const TransactionDefinition* FindTransaction(std::int32_t command, std::int32_t transaction) const;
  // Whether the command asks the device something, and changes nothing there.
  bool OnlyReads(const CCommandIdentifier& command) const;
  const CHARTResponseCode* FindResponseCode(std::int32_t command, std::int32_t code) const;
  // Whether the response code means that the device refused the command; otherwise the device carried it out, perhaps
  // with a warning. Where the command's own table lacks the code, the meaning that HART fixes for all commands holds.
  bool IsRefusal(std::int32_t command, std::int32_t code) const;
  // Whether an answer with this response code holds values of an earlier time.
  bool TellsOldValues(std::int32_t command, std::int32_t code) const;

  // Enters all commands into the name lookup. A command's name is its number; its id is beyond those of parameters and
  // methods.
  void RegisterNames(CLookupService& names) const;
  static std::uint32_t GetNameId(std::uint16_t command) { return command < 29999 ? command + 30000u : command; }

 private:
  const CommandTable& table_;
  std::unordered_map<std::uint64_t, const TransactionDefinition*> transactions_;  // by command and transaction
  std::unordered_map<std::int32_t, std::span<const CHARTResponseCode>> response_codes_;
};

}  // namespace dtm
