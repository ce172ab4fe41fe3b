#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string_view>

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

// What stands at one place of a command's data: a constant byte, a parameter, or the parameter at the end of a path. An
// item with a mask takes some bits of a group of bytes that it shares with its neighbours.
class CommandItem {
 public:
  enum class Kind : std::uint8_t { kConstant, kParameter, kPath };

  constexpr CommandItem(ParameterId id, std::uint32_t bits = 0) : CommandItem(Kind::kParameter, id, bits, {}) {}
  static constexpr CommandItem Constant(std::uint8_t byte) { return {Kind::kConstant, byte, 0, {}}; }
  static constexpr CommandItem Path(ParameterId group, std::array<PathStep, 3> steps, std::uint32_t bits = 0) {
    return {Kind::kPath, group, bits, steps};
  }

  Kind kind;
  std::uint32_t value;  // the byte, the parameter, or the group where the path begins
  std::uint32_t mask;
  std::array<PathStep, 3> path;  // a shorter path leaves the last steps unused

 private:
  constexpr CommandItem(Kind item_kind, std::uint32_t item_value, std::uint32_t bits, std::array<PathStep, 3> steps)
      : kind(item_kind), value(item_value), mask(bits), path(steps) {}
};

// Decides how the user learns of a response code.
enum class ResponseCodeType : std::uint8_t {
  kSuccess = 0,
  kWarning = 1,
  kDataEntryWarning = 2,
  kDataEntryError = 3,
  kModeError = 4,
  kProcessError = 5,
  kOtherError = 6,
};
constexpr bool IsError(ResponseCodeType type) { return type >= ResponseCodeType::kDataEntryError; }

struct CHARTResponseCode {
  std::uint8_t code;
  ResponseCodeType type;
  std::u16string_view description;  // a language key
  bool tells_old_values = false;    // the device could not renew all values of the answer
};

struct CommandDefinition {
  std::uint16_t number;
  std::span<const CHARTResponseCode> response_codes;
};

// A command may ask for the same kind of data in several ways, for instance for each sensor. Request and response stand
// in the order of the wire.
struct TransactionDefinition {
  // What a transaction is used for: kReads reads the parameters of its answer, kReadsSelected those of a SelectedRead,
  // and kWrites writes the parameters of its request. kResets can change everything in the device.
  enum class Use : std::uint8_t { kOther, kReads, kWrites, kReadsSelected, kResets };

  std::uint16_t command;
  std::uint8_t number;
  Use use;
  std::initializer_list<CommandItem> request;
  std::initializer_list<CommandItem> response;
};

// Reads `parameters` with a transaction that delivers them only when the bytes of `request` stand in its request.
struct SelectedRead {
  struct RequestByte {
    ParameterId parameter;
    std::uint8_t value;
  };

  std::uint16_t command;
  std::uint8_t transaction;
  std::initializer_list<RequestByte> request;
  std::initializer_list<ParameterId> parameters;
};

// Parameters that a command may change in the device, although its answer does not hold them.
struct SideEffect {
  std::uint16_t command;  // or kEveryWrite
  std::initializer_list<ParameterId> parameters;
};
constexpr std::uint16_t kEveryWrite = 0xFFFF;

// Every answer repeats a byte of its request in the place of `parameter`, and so tells which request it answers.
struct RepeatedByte {
  ParameterId parameter;
  std::uint8_t request_byte;
};

// All commands of a device. Where several transactions deliver a parameter, the first of them in the table reads it.
struct CommandTable {
  std::span<const CommandDefinition> commands;
  std::span<const TransactionDefinition> transactions;
  std::span<const SelectedRead> selected_reads;
  std::span<const RepeatedByte> repeated_bytes = {};
  std::span<const SideEffect> side_effects = {};
  std::span<const std::uint16_t> uncounted_writes = {};  // writes that the device does not count as changed settings
};

}  // namespace dtm
